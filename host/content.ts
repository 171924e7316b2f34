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

/** The installed content stops counting as complete before its first file goes. */
export async function removeContent(host: Device, root: string) {
  await removeFolder(host, `${root}/morvik/${COMPLETE_MARKER}`)
  await removeFolder(host, `${root}/morvik`)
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

/** Rejects when the downloaded file is no whole archive of web content. To be asked before anything is deleted. */
export async function testArchive({ files }: Device, root: string) {
  const names = await files.testArchive(archive(root))
  for (const name of [COMPLETE_MARKER, LOADER])
    if (!names.includes(name)) throw fileError('refused', `the archive lacks ${name}`)
}

export const unpackArchive = ({ files }: Device, root: string) =>
  files.unzip(archive(root), `${root}/morvik`, COMPLETE_MARKER)
