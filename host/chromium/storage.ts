import { fileError, safePath } from '../paths'
import type { FileError } from '../types'

/** Every step down a path costs the browser as much as the file itself, so folders are looked up once. */
let folders = new Map<string, FileSystemDirectoryHandle>()

/** The device's storage is the origin's private file system. */
async function folderAt(names: string[], create: boolean): Promise<FileSystemDirectoryHandle> {
  const known = folders
  const path = names.join('/')
  const folder =
    known.get(path) ??
    (names.length
      ? await (await folderAt(names.slice(0, -1), create)).getDirectoryHandle(names.at(-1) as string, { create })
      : await navigator.storage.getDirectory())
  known.set(path, folder)
  return folder
}

export async function parentOf(path: string, create: boolean) {
  const names = safePath(path).split('/')
  const name = names.pop() as string
  return { folder: await folderAt(names, create), name }
}

export async function fileHandle(path: string, create = false) {
  const { folder, name } = await parentOf(path, create)
  return folder.getFileHandle(name, { create })
}

export async function folderHandle(path: string, create = false) {
  const { folder, name } = await parentOf(path, create)
  return folder.getDirectoryHandle(name, { create })
}

/** The browser writes beside a file what is to take its place: "name.crswap", "name.1.crswap". A kill leaves it there. */
const DRAFT = '.crswap'

async function removeDrafts(folder: FileSystemDirectoryHandle, name: string) {
  const remove = (draft: string) =>
    folder.removeEntry(draft + DRAFT).then(
      () => true,
      () => false,
    )
  for (let count = 0; await remove(count ? `${name}.${count}` : name); count++);
}

/** In a folder and everything below it. */
export async function removeAllDrafts(folder?: FileSystemDirectoryHandle): Promise<unknown> {
  const within = folder ?? (await navigator.storage.getDirectory())
  const work: Promise<unknown>[] = []
  for await (const [name, entry] of within.entries())
    if (entry.kind === 'directory') work.push(removeAllDrafts(entry))
    else if (name.endsWith(DRAFT)) work.push(within.removeEntry(name))
  return Promise.allSettled(work)
}

export async function removeEntry(path: string) {
  const { folder, name } = await parentOf(path, false)
  await folder.removeEntry(name, { recursive: true }).finally(() => removeDrafts(folder, name))
  // A look-up that is still under way ends in the old map: it may have found what is gone.
  folders = new Map()
}

/** The browser's refusals in the device's own words. */
export function toFileError(error: unknown, path: string): FileError {
  if (error instanceof Error && 'code' in error && typeof error.code === 'string') return error as FileError
  const { name, message } = error as DOMException
  if (name === 'NotFoundError') return fileError('missing', `no such file: ${path}`)
  return fileError(name === 'AbortError' ? 'aborted' : 'refused', `${path}: ${message}`)
}
