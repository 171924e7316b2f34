import { fileError } from './paths'
import type { FileError, Host, TransferOptions } from './types'

/** The one marker that decides: its text tells that the content is complete. It is always written last. */
export const COMPLETE_MARKER = 'download14.log'
export const COMPLETE = 'ok14'
/** Names every file of the content, with the time of its last change. */
export const VERSION_MAP = 'update_lumenpass_version.json'
export const LOADER = 'js/init.js'

type Device = Pick<Host, 'files'>

export const isInstalled = ({ files }: Device, root: string) =>
  files.read(`${root}/morvik/${COMPLETE_MARKER}`).then(
    text => text === COMPLETE,
    () => false,
  )

/** Whether there is whole content, be it that a newer one is asked for. */
export const hasContent = ({ files }: Device, root: string) => files.exists(`${root}/morvik/${COMPLETE_MARKER}`)

async function writeNo({ files }: Device, root: string, numbers: (number | '')[]) {
  for (const number of numbers) await files.write(`${root}/morvik/download${number}.log`, 'no')
}

/** Makes the next start install the content again. */
export const resetContentMarkers = (host: Device, root: string) => writeNo(host, root, ['', 9, 10, 12, 13, 14, 15])

/** Makes the next start install the content again, without the other marks of a new app version. */
export const requestInstall = (host: Device, root: string) => writeNo(host, root, [14])

/** Marks a start that failed, without giving the installed content up. */
export const markFailedStart = (host: Device, root: string) => writeNo(host, root, ['', 9, 10, 11, 12, 13])

/** A folder that is not there counts as removed. */
export const removeFolder = ({ files }: Device, path: string) =>
  files.remove(path).catch((error: FileError) => {
    if (error.code !== 'missing') throw error
  })

/** New content waits in this folder, beside the one that runs. */
export const WAITING = 'morvik_tmp'
/** Names the waiting files that belong into the content. Written once all of them are there, it makes them count. */
const READY = 'morvik_tmp.json'
/** Moved last: the loader that has begun can end it, and the marker tells that everything else is in place. */
const MOVED_LAST = [VERSION_MAP, LOADER, COMPLETE_MARKER]

/** Makes room for new files. The list goes first: it must never name what is only half there. */
export async function clearWaiting(host: Device, root: string) {
  await removeFolder(host, `${root}/${READY}`)
  await removeFolder(host, `${root}/${WAITING}`)
}

/** From now on a start puts these files into their places, however often it is cut off. */
export async function offerWaiting({ files }: Device, root: string, names: string[]) {
  // The moves themselves need no room, so that a full device cannot end them half-way.
  const folders = new Set(names.map(name => `${root}/morvik/${name}`.replace(/\/[^/]*$/, '')))
  for (const folder of folders) await files.makeFolder(folder)
  const rank = (name: string) => MOVED_LAST.indexOf(name)
  await files.write(`${root}/${READY}`, JSON.stringify(names.toSorted((a, b) => rank(a) - rank(b))))
}

/** Answers whether any files were waiting. */
export async function moveWaiting(host: Device, root: string): Promise<boolean> {
  const { files } = host
  const list = await files.read(`${root}/${READY}`).catch(() => '')
  if (!list) return false
  for (const name of JSON.parse(list) as string[]) {
    const [from, to] = [`${root}/${WAITING}/${name}`, `${root}/morvik/${name}`]
    // An earlier start has moved it.
    if (!(await files.exists(from))) continue
    await files.move(from, to).catch(async error => {
      const isFolder = await files.list(to).catch(() => false)
      if (!isFolder) throw error
      await files.remove(to)
      await files.move(from, to)
    })
  }
  await clearWaiting(host, root)
  return true
}

const archive = (root: string) => `${root}/morvik.zip`

/** A program may only come over a connection that proves the server. */
export function isSecure(address: string) {
  const { protocol, hostname } = new URL(address)
  const isLoopback = /^(127\.\d+\.\d+\.\d+|\[::1\]|(.+\.)?localhost)$/.test(hostname)
  return protocol === 'https:' || (protocol === 'http:' && isLoopback)
}

export function requireSecure(address: string) {
  if (!isSecure(address)) throw fileError('refused', `not a secure address: ${address}`)
}

export async function downloadArchive({ files }: Device, root: string, address: string, options?: TransferOptions) {
  requireSecure(address)
  await files.download(address, archive(root), options)
}

/** Lets the files of the downloaded archive wait for the next start. Rejects when it is no whole archive of web content. */
export async function unpackArchive(host: Device, root: string) {
  const names = await host.files.testArchive(archive(root))
  for (const name of [COMPLETE_MARKER, LOADER])
    if (!names.includes(name)) throw fileError('refused', `the archive lacks ${name}`)
  await clearWaiting(host, root)
  await host.files.unzip(archive(root), `${root}/${WAITING}`)
  await offerWaiting(
    host,
    root,
    names.filter(name => !name.endsWith('/')),
  )
}
