/*
 * Serves the articles and galleries of the shop, with stamps that tell whether a copy held
 * elsewhere is still current. The check services send stamps without the full content, and the
 * others send the content itself. Both kinds go through gallery and items, so their stamps agree.
 */
import { contentType } from '../../../host/content-type'
import { escaped } from '../../common/markup'
import { picture, stamp } from '../../server/pictures'
import type { Instance } from '../../server/registry'
import { legacy } from '../../service'
import type { Item } from '../../shop/content'

/** What the list page of a category can do besides listing. */
const SETTINGS = { mappa: '', ricerca: '{0}', mostra_vicino: '{0}' }

/**
 * The address must begin with the shop's own prefix, since that many characters are cut off: one
 * that ends in /shop/pane.webp leaves pane.webp.
 */
const versionOf = (address: string, { url }: Instance) =>
  stamp(picture(decodeURI(address).slice(`${url}/shop/`.length)) ?? '')

function gallery(alias: string, to: Instance) {
  const immagini = to.cms.gallery[alias]
  if (!immagini) return undefined
  // The stamp covers each photo's record together with the version of its picture, so a change in
  // either one shows.
  const ultima_modifica = stamp(immagini.map(photo => [photo, versionOf(photo.src, to)]))
  return { ultima_modifica, numero: immagini.length, immagini }
}

const items = (alias: string, { cms }: Instance) =>
  cms.articoli[alias]?.map(item => ({ ...item, ultima_modifica: stamp(item) }))

legacy('cms_offline.php', 'anybody', (_, { cms }) => ({
  cms: { articoli: Object.keys(cms.articoli), gallery: Object.keys(cms.gallery) },
}))

legacy('cms_check.php', 'anybody', ({ alias = '' }, to) => ({
  ultima_modifica: gallery(alias, to)?.ultima_modifica ?? '',
}))

legacy('cms_check_1.1.php', 'anybody', ({ alias = '' }, to) => {
  const dati = items(alias, to)?.map(({ id, foto = '', ultima_modifica }) => ({ id, foto, ultima_modifica }))
  return dati ? { dati, ultima_modifica_info: stamp(SETTINGS) } : ''
})

legacy('cms.php', 'anybody', ({ alias = '' }, to) => gallery(alias, to) ?? '')

/** Of a category only the asked items or, when none are named, all. */
legacy('cms_1.1.php', 'anybody', ({ tipo, alias = '', ricerca, ricerca_cat }, to) => {
  if (tipo === 'gallery') return gallery(alias, to) ?? ''
  const dati = items(alias, to)
  if (!dati) return ''
  // Items with a foto are looked up in ricerca, those without in ricerca_cat. Both are ids joined
  // by underscores: "3_12" asks for 3 and 12. When only one list is sent, items that belong to the
  // other are left out.
  const isAsked = ({ id, foto }: Item) => (foto ? ricerca : ricerca_cat)?.split('_').includes(String(id))
  return { ...SETTINGS, ultima_modifica: stamp(SETTINGS), dati: ricerca || ricerca_cat ? dati.filter(isAsked) : dati }
})

/** Every picture that the configuration names, tile lists included, is kept on the device. */
legacy('immagini_offline.php', 'anybody', (_, to) => {
  // Searching the configuration as text also reaches the tile lists, which are JSON inside JSON.
  // The match ends at the first quote or backslash, as neither is in the character class.
  const addresses = JSON.stringify(to.shop).match(new RegExp(`${to.url}/shop/[\\w.-]+`, 'g')) ?? []
  const pictures = [...new Set(addresses)].filter(address => contentType(address).startsWith('image/'))
  return { images: pictures.map(address => `${address}|${versionOf(address, to)}`) }
})

/** Phones that cannot open a chat from an app open it from this page. */
legacy('whatsapp_share.php', 'anybody', ({ text = '', phone = '', buttonText = '' }) => {
  // The values are encoded for the query here, and the whole link is escaped again below because
  // it stands in an attribute.
  const chat = `whatsapp://send?text=${encodeURIComponent(text)}&phone=${encodeURIComponent(phone)}`
  return `<!doctype html><meta name="viewport" content="width=device-width"><p style="font:2rem system-ui;text-align:center;margin:40vh 0"><a href="${escaped(chat)}">${escaped(buttonText)}</a>`
})
