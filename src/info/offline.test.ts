/*
 * Runs whole syncs against a fake backend, with the device's files held in the `stored` map. Each
 * call of `start` stands for one launch of the app: it loads the modules afresh, so memory is
 * empty while `stored` keeps what earlier launches saved. Between launches the tests change the
 * backend's content or inject a fault, which lasts until the function that `fault` returned is
 * called. They then check what was requested, what lies in `stored` and what `state` holds, so the
 * order of the launches within a test matters.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type Backend, createBackend } from '../../backend/index'
import { testHost } from '../../tests/unit'
import type { Categoria } from './records'

/**
 * The folder of the card in `stored`. The app shows the same files under `/files/`, hence the
 * prefix where `backup_path` is checked.
 */
const CARD = '.lumenpass2015/cards/card_0'
let backend: Backend
let stored: Map<string, string>

// Backend and files are new for each test, because the tests change both in place.
beforeEach(async () => {
  backend = await createBackend()
  stored = new Map()
  vi.stubGlobal('LUMENPASS_ENV', { WEBSERVICE_ROOT: `${backend.url}/app/webservice/` })
})
afterEach(async () => {
  vi.unstubAllGlobals()
  await backend.close()
})

/** The app's next start on this device, up to the end of its sync, and the pictures that it has fetched. */
async function start() {
  // The modules are imported only after the reset, so that they share one new registry: the
  // `state` returned here is the very one that the sync fills.
  vi.stubGlobal('window', { host: testHost(stored) })
  vi.resetModules()
  const files = await import('../kernel/files')
  const offline = await import('./offline')
  const { loadGallery } = await import('./gallery')
  const { state } = await import('../kernel/state')
  // The backend counts on through all the launches of a test, so only the calls made from here on
  // belong to this one.
  const before = backend.calls.length
  await files.loadBackupMarkers()
  await offline.dati_offline()
  const calls = backend.calls.slice(before)
  const pictures = calls.flatMap(({ name }) => (name.startsWith('shop/') ? name.replace(/.*\//, '') : []))
  return { ...files, ...offline, loadGallery, state, calls, pictures }
}

/**
 * An item without a title is named by its id, and an empty place in the order stays null, so gaps
 * can be compared too.
 */
const names = (category?: Categoria) => category?.dati.map(item => item && (item.titolo || item.id))

test('a start fetches the pictures that are new, changed or incomplete', async () => {
  const list = (...images: string[]) =>
    backend.fault('immagini_offline.php', {
      body: JSON.stringify({ images: images.map(image => image && `${backend.url}/shop/${image}`) }),
    })
  // With no galleries and no categories, each picture requested comes from the list of
  // `immagini_offline.php`.
  backend.cms.gallery = backend.cms.articoli = {}
  const menu = `${backend.url}/shop/tile-menu.webp`

  // An entry is an address and, after the bar, its version. The empty one must be passed over, and
  // the last has no version: it is requested again at the second start, while the logo with its
  // unchanged version is not.
  list('logo.webp|1', '', 'tile-menu.webp|1', 'none.svg|1', 'icon.webp')
  const cut = backend.fault('shop/tile-menu.webp', { cut: 100 })
  const first = await start()
  expect(first.pictures).toEqual(['logo.webp', 'tile-menu.webp', 'none.svg', 'icon.webp'])
  // A picture that broke off after 100 bytes does not count as kept, so the page still gets the
  // server's address.
  expect(first.backup_path(menu)).toBe(menu)

  cut()
  const second = await start()
  expect(second.pictures).toEqual(['tile-menu.webp', 'none.svg', 'icon.webp'])
  expect(second.backup_path(menu)).toBe(`/files/${CARD}/downloads/tile-menu.webp`)

  list('logo.webp|1', 'tile-menu.webp|2')
  const gone = backend.fault('shop/tile-menu.webp', { gone: true })
  expect((await start()).pictures).toEqual(['tile-menu.webp'])
  gone()
  // After the failed request for version 2, the server once sends a page of text instead of the
  // picture. That must not pass for the picture: the next start asks again and gets the real one,
  // and the third has nothing left to fetch.
  backend.fault('shop/tile-menu.webp', { body: '<h1>Torniamo subito</h1>', times: 1 })
  for (const missing of [['tile-menu.webp'], ['tile-menu.webp'], []]) expect((await start()).pictures).toEqual(missing)
  // Without its marker a picture counts as missing, even though its file is still there.
  stored.delete(`${CARD}/downloads/logo.dlog`)
  expect((await start()).pictures).toEqual(['logo.webp'])
})

test('pictures of one name do not stand for each other, and the logo is there under its own', async () => {
  // The first two share a whole file name and the third differs from them only in its extension,
  // so a copy named by the last part alone would be overwritten.
  const [one, other, later, logo] = ['a/tile.webp', 'b/tile.webp', 'a/tile.png', 'logo_clienti.png'].map(
    name => `${backend.url}/shop/${name}`,
  )
  backend.cms.gallery = backend.cms.articoli = {}
  backend.fault(/^shop/, { body: 'a picture\0' })
  const list = (...images: string[]) =>
    backend.fault('immagini_offline.php', { body: JSON.stringify({ images: images.map(image => `${image}|1`) }) })
  list(one, logo)
  const first = await start()
  const kept = `/files/${CARD}/downloads`
  expect([one, ''].map(address => first.backup_path(address))).toEqual([`${kept}/tile.webp`, ''])
  // The group names `logo.webp`, which was not in the list, yet the path must be that of the kept
  // `logo_clienti.png`.
  first.state.GRUPPO = { logo: `${backend.url}/shop/logo.webp` } as never
  expect(first.logo_path()).toBe(`${kept}/logo_clienti.png`)

  // Now `tile.webp` is no longer unique. Three of the four addresses are fetched, and each of the
  // tiles gets a path of its own.
  list(one, other, later, logo)
  const { backup_path, pictures } = await start()
  expect(pictures).toHaveLength(3)
  expect(new Set([one, other, later].map(address => backup_path(address))).size).toBe(3)
  // The extension appears twice in such a name, as in `_tile_webp.webp`, and `\2` demands that
  // both are the same.
  expect([one, other, later].map(address => backup_path(address)).join()).toMatch(
    /^(\/files\/\S+_tile_(webp|png)\.\2,?){3}$/,
  )
  // The longer names must come out the same at each start, or the pictures would be fetched again.
  expect((await start()).pictures).toEqual([])
})

test('names of the server lead nowhere else', async () => {
  // These two files are what a bad name could overwrite: one in the card's folder, one outside it.
  const own = { [`${CARD}/dati.json`]: 'the customer', '.lumenpass2015/cards.json': 'the wallet' }
  for (const [path, text] of Object.entries(own)) stored.set(path, text)
  const address = (name: string) => `${backend.url}/shop/${name}`
  const images = ['dati_gruppo.php', '..', '', 'x/..%5C..%5Ccards.json', 'dati_offline.json', 'logo.dlog', 'a\\b.png']
  backend.fault(/^shop/, { body: 'a picture\0' })
  backend.fault('immagini_offline.php', { body: JSON.stringify({ images: images.map(name => `${address(name)}|1`) }) })
  // As an alias, `../../../cards` would turn `articoli/<alias>.json` into
  // `.lumenpass2015/cards.json`, the second file above. Of the whole list only 7 may remain.
  const lists = ['..', '../..', '', '.', 'a/b', '../../../cards', 7, null]
  backend.fault('cms_offline.php', { body: JSON.stringify({ cms: { articoli: lists, gallery: lists } }) })
  const record = {
    ultima_modifica: 1,
    immagini: ['1_..', '2_../../x.png', '3_dati.json', '4_'].map(name => ({ src: address(name), width: 1, height: 1 })),
    dati: ['..', 'dati.json', ''].map((name, id) => ({ id, posizione: id, foto: { src: address(name), w: 1, h: 1 } })),
  }
  backend.fault('cms_1.1.php', { body: JSON.stringify(record) })
  await start()
  expect(Object.fromEntries(stored)).toMatchObject(own)
  const others = [...stored.keys()].filter(path => !(path in own)).map(path => path.replace(`${CARD}/`, ''))
  // Just one picture gets through: the last part of `2_../../x.png` is `x.png`, a plain name, so
  // it lands in its gallery's own folder with its marker beside it.
  expect(others.sort()).toEqual([
    'articoli/7.json',
    'downloads/cms_offline.php',
    'gallery/7.json',
    'gallery/7/x.dlog',
    'gallery/7/x.png',
  ])
})

test('an empty list may have any form', async () => {
  backend.fault('cms_offline.php', { body: '{"cms":{"articoli":null,"gallery":{}}}' })
  backend.fault('immagini_offline.php', { body: `{"images":[null,"${backend.url}/shop/logo.webp|1"]}` })
  const { state, pictures } = await start()
  expect(state.cms_offline).toEqual({ articoli: [], gallery: [] })
  expect(pictures).toEqual(['logo.webp'])
})

test('a gallery is fetched once, then what is missing, and whole when the shop has changed it', async () => {
  backend.fault('immagini_offline.php', { body: '{}' })
  backend.cms.articoli = {}
  const photos = backend.cms.gallery.serate.slice(0, 3)
  backend.cms.gallery = { serate: photos }
  // One of the three photos breaks off, so the second start has exactly that one to fetch and the
  // third none.
  const cut = backend.fault(/forno/, { cut: 100 })
  expect((await start()).pictures).toHaveLength(3)
  cut()
  expect((await start()).pictures).toEqual(['102_Il forno a legna.jpg'])
  expect((await start()).pictures).toEqual([])

  // What the shop no longer wants there comes from the server, as it is now.
  const lists = `${CARD}/downloads/cms_offline.php`
  const before = stored.get(lists) as string
  stored.set(lists, '{"cms":{}}')
  photos[0] = photos[1]
  expect((await (await start()).loadGallery('serate'))?.immagini[0].src).toBe(photos[1].src)
  stored.set(lists, before)

  // The photos went from A, B, C to B, B, C above, and are now B, C. Both are fetched again
  // although copies were there, and the file of A must be gone.
  photos.shift()
  const { state, pictures } = await start()
  expect(pictures).toHaveLength(2)
  expect(state.GALLERY.serate.immagini).toHaveLength(2)
  expect([...stored.keys()].filter(path => path.includes('Cena'))).toEqual([])

  // Neither an answer that reports an error nor a server out of reach may cost the customer the
  // kept gallery.
  backend.fault('cms_check.php', { body: '{"error":"Manutenzione"}' })
  backend.fault('cms_1.1.php', { body: '{"error":"Manutenzione"}' })
  expect((await start()).state.GALLERY.serate.immagini).toHaveLength(2)
  backend.gone(true)
  expect((await start()).state.GALLERY.serate.immagini).toHaveLength(2)
})

test('a category follows the changes of its items, one by one', async () => {
  backend.fault('immagini_offline.php', { body: '{}' })
  backend.cms.gallery = {}
  const { novita } = backend.cms.articoli
  backend.cms.articoli = { novita }
  // Shortens the backend's own array, since `novita` is the same object. The changes further down
  // reach the server's answers in the same way.
  novita.splice(4)
  const cut = backend.fault(/zucca/, { cut: 100 })
  const first = await start()
  expect(first.pictures).toEqual(['tile-serate.webp', 'zucca.jpg', 'musica.jpg', 'sfoglia.jpg'])
  const shown = ['serate', 'È tornata la zucca', 'Giovedì in musica', 'Impara a tirare la sfoglia']
  expect(names(first.state.ARTICOLI.novita)).toEqual(shown)
  cut()
  expect((await start()).pictures).toEqual(['zucca.jpg'])

  novita[2] = { ...novita[2], titolo: 'Venerdì in musica' }
  // Takes the fourth item out and puts in one with another id and title but the same picture.
  novita.splice(3, 1, { ...novita[3], id: 9, titolo: 'Un corso nuovo', posizione: 7 })
  const changed = await start()
  const asked = Object.fromEntries(changed.calls.find(({ name }) => name === 'cms_1.1.php')?.fields ?? [])
  // Only the two changed articles are asked for, by their ids 2 and 9. No category entry changed,
  // so `ricerca_cat` is empty, and with nobody signed in `String(undefined)` gives the customer's
  // id.
  expect(asked).toMatchObject({ alias: 'novita', ricerca: '2_9', ricerca_cat: '', cliente_id: 'undefined' })
  // The new article has `posizione` 7 and comes out at index 8, with five empty places before it.
  const now = [shown[0], shown[1], 'Venerdì in musica', null, null, null, null, null, 'Un corso nuovo']
  expect(names(changed.state.ARTICOLI.novita)).toEqual(now)
  // The removed article's picture belongs to the new one as well.
  expect(stored.has(`${CARD}/articoli/novita/sfoglia.jpg`)).toBe(true)

  novita.pop()
  const removed = await start()
  // A removal shows in the list of the check alone, so the content need not be requested. The gaps
  // before the removed item go with it.
  expect(removed.calls.some(({ name }) => name === 'cms_1.1.php')).toBe(false)
  expect(names(removed.state.ARTICOLI.novita)).toEqual(now.slice(0, 3))
  expect(stored.has(`${CARD}/articoli/novita/sfoglia.jpg`)).toBe(false)

  // The copy is put into memory before the check is sent, so a useless answer leaves the category
  // on show.
  backend.fault('cms_check_1.1.php', { body: '<h1>Fatal error</h1>' })
  expect(names((await start()).state.ARTICOLI.novita)).toEqual(now.slice(0, 3))
})

test('a category comes from memory, from the device or from the server', async () => {
  const first = await start()
  backend.gone(true)
  const category = await first.ottieni_articoli('novita')
  // The same object, not merely an equal one: the second call is answered from memory.
  expect(await first.ottieni_articoli('novita')).toBe(category)
  expect(await first.ottieni_articoli('novita', { force_online: true })).toBeUndefined()
  await expect(first.ottieni_articoli('other', { tipo: 'async' })).rejects.toMatchObject({ status: 0 })
  // This empties the memory first, so with the server gone the names can only come from the
  // device.
  await first.webservice_load()
  expect(names(await first.ottieni_articoli('novita'))).toEqual(names(category))
  backend.gone(false)
  backend.cms.articoli.novita.pop()
  expect((await first.ottieni_articoli('novita', { force_online: true }))?.dati).toHaveLength(6)

  // Without a host the sync just empties the memory and walks through nothing. The category then
  // has to come from the server.
  vi.stubGlobal('window', {})
  await first.webservice_load()
  expect(first.state.ARTICOLI).toEqual({})
  expect((await first.ottieni_articoli('novita', { tipo: 'async' }))?.dati).toHaveLength(6)
})

test('a sync that is asked for meanwhile takes over', async () => {
  backend.cms.gallery = { serate: backend.cms.gallery.serate }
  backend.cms.articoli = { novita: backend.cms.articoli.novita }
  const { webservice_load } = await start()
  const before = backend.calls.length
  // All three calls raise the counter before the first walk begins, so the first two find
  // themselves outdated and skip their steps. Only the third sends its two checks, where three
  // full walks would send six.
  await Promise.all([webservice_load(), webservice_load(), webservice_load()])
  expect(backend.calls.slice(before).map(({ name }) => name)).toEqual(['cms_check.php', 'cms_check_1.1.php'])
})
