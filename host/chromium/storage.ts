import { fileError, safePath } from '../paths'
import type { FileError } from '../types'

/** The device's storage is the origin's private file system. */
const root = () => navigator.storage.getDirectory()

export async function parentOf(path: string, create: boolean) {
  const names = safePath(path).split('/')
  const name = names.pop() as string
  let folder = await root()
  for (const step of names) folder = await folder.getDirectoryHandle(step, { create })
  return { folder, name }
}

export async function fileHandle(path: string, create = false) {
  const { folder, name } = await parentOf(path, create)
  return folder.getFileHandle(name, { create })
}

export async function folderHandle(path: string, create = false) {
  const { folder, name } = await parentOf(path, create)
  return folder.getDirectoryHandle(name, { create })
}

export async function removeEntry(path: string) {
  const { folder, name } = await parentOf(path, false)
  await folder.removeEntry(name, { recursive: true })
}

/** The browser's refusals in the device's own words. */
export function toFileError(error: unknown, path: string): FileError {
  if (error instanceof Error && 'code' in error && typeof error.code === 'string') return error as FileError
  const { name, message } = error as DOMException
  if (name === 'NotFoundError') return fileError('missing', `no such file: ${path}`)
  return fileError(name === 'AbortError' ? 'aborted' : 'refused', `${path}: ${message}`)
}
