import {
  basename,
  checkname,
  file_download,
  file_leggi,
  file_scrivi,
  isKept,
  kept_path,
  loadBackupMarkers,
  svuota_cartella,
} from '../kernel/files'
import { host } from '../kernel/host'
import { isConnected } from '../kernel/http'
import { webserviceAsync } from '../kernel/legacy'
import { decoded } from '../kernel/query'
import { record, text } from '../kernel/records'
import { state } from '../kernel/state'
import { parseJson } from '../kernel/util'
import './state'
import { hasCopy } from './lists'
import { isName, isPicture } from './names'
import { asGallery, type Gallery } from './records'

type Photo = Gallery['immagini'][number]

const savedGallery = async (alias: string) =>
  asGallery(parseJson(await file_leggi(`gallery/${alias}.json`).catch(() => '')))

/** Photos are kept without the number before their first "_", unless two of a gallery would then be one file. */
export function photoNames(photos: Photo[]): string[] {
  const taken = new Set<string>()
  return photos.map(({ src }) => {
    const full = basename(src).replaceAll(' ', '_')
    const short = full.slice(full.indexOf('_') + 1)
    const name = taken.has(checkname(short)) ? full : short
    taken.add(checkname(name))
    return name
  })
}

const readStamp = record({ ultima_modifica: text })

/** Brings the kept copy of a gallery up to date. */
export async function webservice_gallery(alias: string): Promise<void> {
  const copy = await savedGallery(alias)
  if (!copy) return webservice_gallery_remoto(alias)
  state.GALLERY[alias] = copy
  if (!copy.ultima_modifica) return
  const { responseJSON } = await webserviceAsync('cms_check.php', { tipo: 'gallery', alias }, { json: true })
  const isCurrent = readStamp(responseJSON).ultima_modifica === copy.ultima_modifica
  await (isCurrent ? webservice_gallery_download(alias, copy) : webservice_gallery_remoto(alias))
}

async function webservice_gallery_remoto(alias: string) {
  const { responseText } = await webserviceAsync('cms_1.1.php', { tipo: 'gallery', alias })
  const gallery = asGallery(parseJson(responseText))
  if (!responseText) delete state.GALLERY[alias]
  if (!gallery) return
  state.GALLERY[alias] = gallery
  await file_scrivi(`gallery/${alias}.json`, responseText)
  await svuota_cartella(`gallery/${alias}`).catch(() => {})
  await webservice_gallery_download(alias, gallery)
}

/** Fetches the photos that are not on the device yet. */
async function webservice_gallery_download(alias: string, { immagini }: Gallery) {
  await loadBackupMarkers(`gallery/${alias}`)
  for (const [i, name] of photoNames(immagini).entries()) {
    const copy = `gallery/${alias}/${name}`
    if (isPicture(name) && !isKept(copy))
      await file_download(immagini[i].src.replaceAll(' ', '%20'), copy).catch(() => {})
  }
}

/** A gallery from memory, from the device or from the server; nothing when the shop has none of this name. */
export async function loadGallery(alias: string, service = 'cms_1.1.php'): Promise<Gallery | undefined> {
  const copy = state.GALLERY[alias] ?? ((await hasCopy('gallery', alias)) ? await savedGallery(alias) : undefined)
  const gallery =
    copy ?? asGallery(parseJson((await webserviceAsync(service, { tipo: 'gallery', alias })).responseText))
  if (gallery) state.GALLERY[alias] = gallery
  return gallery
}

/** The photos to be shown, each with the address of its kept copy when there is one. */
export async function photosOf(alias: string, { immagini }: Gallery): Promise<(Photo & { shown: string })[]> {
  if (host() && isName(alias)) await loadBackupMarkers(`gallery/${alias}`)
  const names = photoNames(immagini)
  const isOnline = isConnected()
  let someKept = false
  return immagini
    .map((photo, i) => ({ ...photo, shown: kept_path(`gallery/${alias}/${names[i]}`, photo.src) }))
    .filter(({ src, shown }) => {
      someKept ||= shown !== src
      // What cannot be loaded is left out once there is something to see.
      return isOnline || shown !== src || !someKept
    })
}

/** The caption that the name of a photo's file holds: "1234_Sala_grande.jpg" is "Sala grande". */
export function gallery_name2text(address: string): string {
  const name = decoded(address.slice(address.lastIndexOf('/') + 1))
  return name
    .slice(name.indexOf('_') + 1)
    .replace('_', ' ')
    .replace('.jpg', '')
}
