/*
 * Checks the file operations against a device whose files are a Map from path to text, and some
 * downloads against a local test server. Each test goes through `start`, which puts that device on
 * `window`, loads the modules afresh and reads the completion markers: the Map outlives such a
 * restart, the markers in memory do not. The tests then look into `stored`, or at the address that
 * `backup_path` answers. One that needs a failing device or none changes `window` after `start`,
 * because loading the markers takes a device.
 */
import { afterEach, expect, test, vi } from 'vitest'
import type { Files, TransferOptions } from '../../host/types'
import { testHost, testServer } from '../../tests/unit'

const CARD = '.lumenpass2015/cards/card_0'
const PICTURE = '\uFFFDPNG\0'
let stored: Map<string, string>

/** The program as it starts on a device with these files. */
async function start(files: Record<string, string> | Map<string, string> = {}) {
  // A Map is used as it is, not copied, so a second start finds what the first one wrote.
  stored = files instanceof Map ? files : new Map(Object.entries(files))
  vi.stubGlobal('window', { host: testHost(stored) })
  // Without the reset, the import would answer the module of the start before, with its markers
  // still in memory.
  vi.resetModules()
  const module = await import('./files')
  await module.loadBackupMarkers()
  return module
}
afterEach(() => vi.unstubAllGlobals())

test('names', async () => {
  const { basename, file_prepara } = await start()
  expect(basename('https://a.it/img/logo_clienti.png?var=17')).toBe('logo_clienti.png')
  expect(basename('')).toBe('')
  expect(file_prepara('il mio menu.pdf')).toBe('il_mio menu.pdf')
})

test('each root leads to its folder, and no name leads out of it', async () => {
  const files = await start()
  await files.file_scrivi('a.txt', 'card')
  // Writing knows only "ext" besides the default, so "app" leads to the app's own folder.
  await files.file_scrivi('a.txt', 'app', 'app')
  await files.file_scrivi('a.txt', 'ext', 'ext')
  expect(Object.fromEntries(stored)).toEqual({
    [`${CARD}/a.txt`]: 'card',
    '.lumenpass2015/a.txt': 'app',
    [`${CARD}/.lumenpass2015/a.txt`]: 'ext',
  })
  // Reading does not know "ext" and falls back to the app's own folder, hence the text "app" and
  // not "ext".
  expect(await files.file_leggi('a.txt', 'ext')).toBe('app')
  for (const name of ['../../cards.json', '', '/', 'a/../../b'])
    for (const act of [files.file_leggi, files.file_cancella, files.svuota_cartella])
      await expect(act(name)).rejects.toMatchObject({ code: 'refused' })
  expect(stored.size).toBe(3)
})

test('a picture comes from the device while its marker is there, also after a restart', async () => {
  const server = await testServer(({ url }) => (url.startsWith('/gone') ? [404, ''] : PICTURE))
  const remote = `${server.root}img/header.png`
  const kept = `/files/${CARD}/downloads/header.png`
  // The empty marker of `half.png` does not say "ok", so the picture counts as incomplete although
  // it is there.
  const first = await start({ [`${CARD}/downloads/half.png`]: 'x', [`${CARD}/downloads/half.dlog`]: '' })
  expect(first.backup_path(remote)).toBe(remote)
  expect(first.backup_path('half.png')).toBe('half.png')

  await expect(first.file_download(`${server.root}gone`, 'downloads/header.png')).rejects.toMatchObject({ status: 404 })
  // The picture arrives, but without a marker `backup_path` goes on answering the remote address.
  await first.file_download(remote, 'downloads/header.png', { no_check: true })
  expect(first.backup_path(remote)).toBe(remote)
  await first.file_download(remote, 'downloads/header.png', { root: 'card' })
  expect(first.backup_path(remote)).toBe(kept)

  const second = await start(stored)
  expect(second.backup_path(`${remote}?var=1`)).toBe(kept)
  // For a name that ends with "dlog", `no_check` is true by default: only the marker goes and the
  // picture stays.
  await second.file_cancella('downloads/header.dlog')
  expect(second.backup_path(remote)).toBe(remote)
  expect(stored.has(`${CARD}/downloads/header.png`)).toBe(true)
  await server.close()
})

test('a text of a server in trouble takes the place of no file', async () => {
  const page = '<!DOCTYPE html><html><svg></svg>Torniamo subito</html>'
  // What counts is the content, not the success of the answer: an SVG may come under the name of a
  // JPEG, while a page is kept only where a page was asked for.
  const came: [name: string, text: string, isKept: boolean][] = [
    ['a.jpg', PICTURE, true],
    ['a.jpg', '<?xml version="1.0"?><svg></svg>', true],
    ['a.jpg', page, false],
    ['a.jpg', '{"error":"Manutenzione"}', false],
    ['a.svg', page, false],
    ['a.pdf', '%PDF-1.4', true],
    ['a.pdf', page, false],
    ['a.js', 'export {}', true],
    ['a.js', page, false],
    ['a.js', '', false],
    ['index.html', page, true],
  ]
  // The path is the index of the case: "/2" answers the text of the third row.
  const server = await testServer(({ url }) => came[Number(url.slice(1))][1])
  for (const [i, [name, , isKept]] of came.entries()) {
    // Each case starts with an older file and its marker. A genuine text replaces the file and
    // leaves 2 entries; any other removes both, which leaves 0.
    const files = await start({ [`${CARD}/${name}`]: 'old', [`${CARD}/${name.replace(/\..*/, '.dlog')}`]: 'ok' })
    const failure = await files.file_download(`${server.root}${i}`, name).catch(({ code }) => code)
    expect([i, failure, stored.size]).toEqual(isKept ? [i, `file://${CARD}/${name}`, 2] : [i, 'missing', 0])
  }
  await server.close()
})

test('a picture of the camera is copied, sent and shown on its way', async () => {
  const files = await start({ 'camera/1.jpg': 'photo' })
  // Imported after `start`, so that it is the same instance of the module that the fresh file
  // operations report to.
  const { ProgressCircle } = await import('./progress')
  const circle = () => ProgressCircle({ id: 'photo' }, {} as never) as { props: object } | null
  const seen: unknown[] = []
  // Without a total there is no circle yet; 1 of 4 then draws it at 25. The failure at the end
  // shows that the circle also goes when a transfer breaks off.
  const upload = vi.fn(async (_path: string, _url: string, options?: TransferOptions) => {
    options?.progress?.(1)
    seen.push(circle())
    options?.progress?.(1, 4)
    seen.push(circle()?.props)
    throw new Error('lost')
  })
  Object.assign(window.host?.files ?? {}, { upload })
  await files.file_copia('file://camera/1.jpg', 'chat/1.jpg')
  expect(stored.get(`${CARD}/chat/1.jpg`)).toBe('photo')
  await expect(files.file_upload('chat/1.jpg', 'http://localhost/', { circle: 'photo' })).rejects.toThrow('lost')
  expect(upload.mock.calls[0][0]).toBe(`${CARD}/chat/1.jpg`)
  expect(seen).toEqual([null, expect.objectContaining({ 'aria-valuenow': 25 })])
  expect(circle()).toBeNull()
  await expect(files.file_copia('file://../1.jpg', 'chat/1.jpg')).rejects.toMatchObject({ code: 'refused' })
})

test('deleting takes the marker along, also of a file that is missing', async () => {
  const files = await start({ [`${CARD}/downloads/a.dlog`]: 'ok', [`${CARD}/downloads/b.dlog`]: 'ok' })
  // `a.png` itself does not exist. That counts as removed, so the deletion goes on to its marker.
  await files.file_cancella('downloads/a.png')
  expect([...stored.keys()]).toEqual([`${CARD}/downloads/b.dlog`])
  await files.svuota_cartella('downloads')
  expect(files.backup_path('b.png')).toBe('b.png')
  // Unlike the deletion of a file, emptying a folder passes on that it is missing.
  await expect(files.svuota_cartella('downloads')).rejects.toMatchObject({ code: 'missing' })
})

test('the web version has no files', async () => {
  const files = await start()
  vi.stubGlobal('window', {})
  await files.file_scrivi('a.txt', 'x')
  await files.file_cancella('a.txt')
  expect(await files.file_upload('a.jpg', 'http://localhost/')).toBeUndefined()
  await expect(files.file_leggi('a.txt')).rejects.toThrow()
})

test('a download that nothing comes of any more ends', async () => {
  vi.useFakeTimers()
  const files = await start()
  // Reports progress once, after 14 seconds, and then ends only by the abort signal.
  const download: Files['download'] = (_url, _path, { signal, progress } = {}) => {
    setTimeout(() => progress?.(1, 2), 14_000)
    return new Promise((_, reject) => signal?.addEventListener('abort', () => reject(new Error('stopped'))))
  }
  Object.assign(window.host?.files ?? {}, { download })
  const ended = vi.fn()
  files.file_download('http://localhost/a.pdf', 'a.pdf').catch(ended)
  // The progress at 14 s starts the limit of 15 s again, so the end comes at 29 s. Without it the
  // download would have ended at 15 s.
  await vi.advanceTimersByTimeAsync(28_000)
  expect(ended).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(1_000)
  expect(ended).toHaveBeenCalledOnce()
  vi.useRealTimers()
})

test('a text that finds no room takes the older one with it, on the device and in a browser', async () => {
  // A browser storage that can be read and cleared but takes nothing new.
  const browser = new Map([['cart', 'of an older version']])
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => browser.get(key) ?? null,
    removeItem: (key: string) => browser.delete(key),
    setItem() {
      throw new Error('full')
    },
  })
  const files = await start()
  expect(await files.keptText('cart')).toBe('of an older version')
  // On a device the text goes to a file and the browser's older copy is removed, hence the size 0.
  await files.keepText('cart', 'first')
  expect([await files.keptText('cart'), browser.size]).toEqual(['first', 0])
  // A second device over the same Map: reading and removing work as before, only writing fails.
  const host = testHost(stored)
  host.files.write = async () => {
    throw new Error('full')
  }
  vi.stubGlobal('window', { host })
  await expect(files.keepText('cart', 'second')).rejects.toThrow('full')
  expect(await files.keptText('cart')).toBe('')

  vi.stubGlobal('window', {})
  browser.set('cart', 'first')
  // The browser refuses the new text, so the older one is removed as well: an outdated cart must
  // not pass for the current one.
  await files.keepText('cart', 'second')
  expect(await files.keptText('cart')).toBe('')
})
