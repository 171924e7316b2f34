import { shallowRef } from 'vue'
import { env } from '../kernel/env'
import { backup_path, basename, cardFolder, checkname, file_cancella, file_download, file_leggi } from '../kernel/files'
import { host } from '../kernel/host'
import { nocache } from '../kernel/http'
import { decoded } from '../kernel/query'
import { state } from '../kernel/state'
import type { Dati } from '../kernel/types'
import { PHOTO, sameCustomer } from './record'

const isKept = async (name: string) => (await file_leggi(checkname(name)).catch(() => '')) === 'ok'

/** The address of the photo in the header; none stands for a customer without one. */
export const headerPhoto = shallowRef('')

/** Shows the signed-in customer's photo in the header: the kept copy when there is one, unless `local` is "no". */
export async function set_img_thumb(local?: 'no') {
  const device = host()
  const hasCopy = !!device && local !== 'no' && (await isKept(PHOTO))
  const { foto = '' } = state.DATI ?? {}
  headerPhoto.value = nocache(foto && hasCopy ? device.files.url(`${cardFolder()}/${PHOTO}`) : foto)
}

/** The address of another customer's picture, by its path; of the one that stands in for it where she has none. */
export const chat_immagine_cliente = (path?: string) =>
  path
    ? backup_path(decoded((state.GRUPPO?.percorso_relativo ?? '') + path))
    : `${env.WEBSERVICE_ROOT}no_foto_cliente.png`

let download = new AbortController()

/** Keeps the customer's photo on the device, or that she has none, and shows it. */
export async function keepPhoto({ foto }: Dati): Promise<void> {
  const isStill = sameCustomer()
  // One at a time: a slow one must not take the place of the next, which may be another customer's.
  download.abort()
  download = new AbortController()
  const { signal } = download
  try {
    await (foto ? file_download(foto, PHOTO, { signal }) : file_cancella(PHOTO))
  } catch {
    return signal.aborted ? undefined : set_img_thumb('no')
  }
  if (signal.aborted) return
  if (!isStill()) return file_cancella(PHOTO)
  // She may have changed it meanwhile.
  const { DATI } = state
  return DATI && DATI.foto !== foto ? keepPhoto(DATI) : set_img_thumb()
}

/** The file for the picture of her card. The server names it: it must not take the place of a file of the app. */
function cardPicture(address = '') {
  const name = basename(address)
  return name.endsWith('_app.png') ? name : ''
}

/** The address of the copy that the device has of her card's picture. */
export async function keptCardPicture(): Promise<string | undefined> {
  const device = host()
  const name = cardPicture(state.DATI?.tipo_card_grafica)
  if (!device || !name || !(await isKept(name))) return undefined
  return nocache(device.files.url(`${cardFolder()}/${name}`))
}

/** Keeps the picture of the customer's card. `before` is the picture's date on the last visit. */
export async function keepCardPicture({ tipo_card_grafica, tipo_card_grafica_data }: Dati, before?: string) {
  const name = cardPicture(tipo_card_grafica)
  if (!host() || !name) return
  if (before !== tipo_card_grafica_data || !(await isKept(name))) await file_download(tipo_card_grafica, name)
}
