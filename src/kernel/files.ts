import { checkname, fileError, safePath } from '../../host/paths'
import type { FileError, TransferOptions, UploadResult } from '../../host/types'
import { readFromDisk, writeToDisk } from './disk'
import { device, host } from './host'
import { progress_circle } from './progress'
import { state } from './state'
import { readKey, removeKey, writeKey } from './storage'

/** The card's folder, the card's folder again, the folder for documents of other apps, the app's own folder. */
export type Root = 'no' | 'card' | 'ext' | 'app'

export const appRoot = () => `.${readKey('MAIN_LOCAL_APP_NAME') || state.NOME_APP}`
export const cardFolder = () => `${appRoot()}/cards/card_${state.CARD_INDEX}`

/** Only some operations know "ext" and "card"; for the others these mean the app's own folder. */
function place(name: string, root: Root = 'no', ...known: Root[]): string {
  return `${folderOf(root, known)}/${safePath(name)}`
}

/** Where a file lies that other apps may open. */
export const sharedPath = (name: string) => place(name, 'ext', 'ext')

const FILE = 'file://'

/** A file of the device, as the camera and `file_download` name it, or one of the app's folders. */
const source = (name: string, root?: Root) =>
  name.startsWith(FILE) ? safePath(name.slice(FILE.length)) : place(name, root)

function folderOf(root: Root, known: Root[]): string {
  if (root === 'no') return cardFolder()
  if (!known.includes(root)) return appRoot()
  return root === 'card' ? cardFolder() : `${cardFolder()}/${appRoot()}`
}

/**
 * The completion markers that are on the device, so that pictures can be drawn without waiting for a file. A picture on
 * screen stays as it is when its copy arrives: it would vanish for a moment.
 */
const markers = new Set<string>()

async function write(path: string, text: string) {
  await device().files.write(path, text)
  if (text === 'ok') markers.add(path)
  else markers.delete(path)
}

/** A missing file counts as removed. */
async function remove(path: string) {
  markers.delete(path)
  await device()
    .files.remove(path)
    .catch((error: FileError) => {
      if (error.code !== 'missing') throw error
    })
}

/** Called before the pictures of a folder of the card are drawn. */
export async function loadBackupMarkers(name = 'downloads'): Promise<void> {
  const { files } = device()
  const folder = place(name)
  const names = await files.list(folder).catch(() => [])
  await Promise.all(
    names
      .filter(name => name.endsWith('.dlog'))
      .map(async name => {
        if ((await files.read(`${folder}/${name}`).catch(() => '')) === 'ok') markers.add(`${folder}/${name}`)
      }),
  )
}

/** Whether a file of the card's folder, downloaded once, is complete. Its folder's markers must have been loaded. */
export const isKept = (name: string) => !!host() && markers.has(checkname(`${cardFolder()}/${name}`))

/** The address of a kept picture of the card's folder, or the given one while there is none. */
export const kept_path = (name: string, remote: string) =>
  isKept(name) ? device().files.url(`${cardFolder()}/${name}`) : remote

export const backup_path = (remote: string, folder = 'downloads') =>
  kept_path(`${folder}/${twinName(remote)}`, kept_path(`${folder}/${basename(remote)}`, remote))

/** The shop's logo. Its copy may have a name of its own. */
export function logo_path(): string {
  const { logo = '' } = state.GRUPPO ?? {}
  const copy = backup_path(logo)
  return copy === logo ? kept_path('downloads/logo_clienti.png', logo) : copy
}

export async function file_scrivi(name: string, text: string, root?: Root): Promise<void> {
  if (host()) await write(place(name, root, 'ext'), text)
}

/** In the web version a text lies in two places, of which the one is quicker and the other safer: the later one counts. */
type Kept = { number: number; text: string }
const countOf = (name: string) => `${name}#`
const numberOf = (name: string) => Number(readKey(countOf(name)))

/**
 * Keeps a text that must outlive a kill: once this resolves it is on the disk, where the browser's own storage comes
 * seconds later. On a full disk nothing is kept: what was there before holds no more. What lies in another folder than `kept` stays when the customer signs out.
 */
export async function keepText(name: string, text: string, folder = 'kept'): Promise<void> {
  if (!host()) {
    const number = numberOf(name) + 1
    if (!writeKey(name, text) || !writeKey(countOf(name), String(number))) removeKey(name)
    return writeToDisk(name, { number, text }).catch(console.warn)
  }
  removeKey(name)
  const file = `${folder}/${name}`
  await file_scrivi(file, text).catch(async failure => {
    await file_cancella(file, { no_check: true })
    throw failure
  })
}

/** Before there were such files, the app left these texts to its browser, too. */
export async function keptText(name: string, folder = 'kept'): Promise<string> {
  if (host()) return (await file_leggi(`${folder}/${name}`).catch(() => undefined)) ?? readKey(name) ?? ''
  const onDisk = await readFromDisk<Kept>(name).catch(() => undefined)
  // A browser that was killed has lost what it kept last.
  if (onDisk && onDisk.number > numberOf(name)) {
    writeKey(name, onDisk.text)
    writeKey(countOf(name), String(onDisk.number))
    return onDisk.text
  }
  return readKey(name) ?? ''
}

export async function file_append(name: string, text: string, root?: Root): Promise<void> {
  if (host()) await device().files.append(place(name, root), text)
}

export async function file_leggi(name: string, root?: Root): Promise<string> {
  return device().files.read(source(name, root))
}

/** How many files and folders a folder holds; a missing folder is made. */
export async function file_conta(folder: string, root?: Root): Promise<number> {
  const path = place(folder, root)
  await device().files.makeFolder(path)
  return (await device().files.list(path)).length
}

export async function file_sposta(name: string, to: string, root?: Root): Promise<void> {
  await device().files.move(place(name, root), place(to, root))
}

export async function file_copia(name: string, to: string, root?: Root): Promise<void> {
  await device().files.copy(source(name, root), place(to, root))
}

type Transfer = TransferOptions & {
  root?: Root
  /** Shows how far the transfer is in the `ProgressCircle` of this id. */
  circle?: string
}

async function withCircle<T>(
  { circle, ...options }: TransferOptions & { circle?: string },
  transfer: (options: TransferOptions) => Promise<T>,
): Promise<T> {
  if (!circle) return transfer(options)
  const progress = (loaded: number, total?: number) => {
    progress_circle(circle, loaded, total)
    options.progress?.(loaded, total)
  }
  return transfer({ ...options, progress }).finally(() => progress_circle(circle, 1, 1))
}

/** A download that nothing has come of for so long is lost: who waits for it must not wait for ever. */
const STALLED_MS = 15_000

export async function whileMoving<T>(
  { progress, signal }: TransferOptions,
  transfer: (options: TransferOptions) => Promise<T>,
  limit = STALLED_MS,
): Promise<T> {
  const stalled = new AbortController()
  let timer: ReturnType<typeof setTimeout>
  const moved = () => {
    clearTimeout(timer)
    timer = setTimeout(() => stalled.abort(), limit)
  }
  moved()
  return transfer({
    progress(loaded, total) {
      moved()
      progress?.(loaded, total)
    },
    signal: signal ? AbortSignal.any([signal, stalled.signal]) : stalled.signal,
  }).finally(() => clearTimeout(timer))
}

/**
 * Leaves the completion marker beside the file, unless `no_check` is set. Answers the file for the other operations.
 * Public networks, and servers in trouble, send a text of their own in its place and call it a success: it is not kept.
 */
export async function file_download(
  url: string,
  name: string,
  { no_check = false, root, ...options }: Transfer & { no_check?: boolean } = {},
): Promise<string> {
  const path = place(name, root, 'ext', 'card')
  const download = (transfer: TransferOptions) => device().files.download(url.replace(' ', '%20'), path, transfer)
  await withCircle(options, transfer => whileMoving(transfer, download))
  const { isGenuine } = await import('./genuine')
  if (!isGenuine(path, await device().files.read(path))) {
    await Promise.all([path, checkname(path)].map(remove))
    throw fileError('missing', `something else came for ${name}`)
  }
  // Without its marker the file counts as absent and is fetched again.
  if (!no_check) await write(checkname(path), 'ok').catch(console.warn)
  return FILE + path
}

/** The web version has no files: it sends nothing and answers nothing. */
export async function file_upload(
  name: string,
  url: string,
  { root, type = 'image/jpeg', ...options }: Transfer & { type?: string } = {},
): Promise<UploadResult | undefined> {
  const files = host()?.files
  return files && withCircle(options, transfer => files.upload(source(name, root), url, { type, ...transfer }))
}

/** Removes the file and, unless `no_check` is set, its completion marker. */
export async function file_cancella(
  name: string,
  { no_check = name.endsWith('dlog'), root }: { no_check?: boolean; root?: Root } = {},
): Promise<void> {
  if (!host()) return
  const path = place(name, root)
  await remove(path)
  if (!no_check) await remove(checkname(path)).catch(console.warn)
}

/** Removes a folder with everything in it. */
export async function svuota_cartella(name: string, root?: Root): Promise<void> {
  const path = place(name, root, 'ext')
  for (const marker of [...markers]) if (marker.startsWith(`${path}/`)) markers.delete(marker)
  await device().files.remove(path)
}

export { checkname }

/** The last name of an address, without its query. */
export const basename = (name: string) => name.slice(name.lastIndexOf('/') + 1).split('?')[0]

/** For pictures of one name in different folders, or with different endings: a marker would stand for both. */
export const twinName = (address: string) =>
  `${address.split('?')[0].replace(/\W+/g, '_')}${/\.\w+$/.exec(basename(address)) ?? ''}`

export const file_prepara = (text: string) => text.replace(' ', '_')
