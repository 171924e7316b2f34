import type { FileError } from './types'

export const fileError = (code: FileError['code'], message: string, status?: number): FileError =>
  Object.assign(new Error(message), { code, status })

/** Whether a path, or one ending in "/" for a folder, names something inside the folder that it is put after. */
export function isSafePath(path: string): boolean {
  // biome-ignore lint/suspicious/noControlCharactersInRegex: they are what is looked for
  if (/[\\:\x00-\x1f\x7f]/.test(path)) return false
  return path
    .replace(/\/$/, '')
    .split('/')
    .every(name => name !== '' && name !== '.' && name !== '..')
}

/** The path without a "/" at its end; throws a `FileError` for one that could lead anywhere else. */
export function safePath(path: string): string {
  if (!isSafePath(path)) throw fileError('refused', `unsafe path: ${path}`)
  return path.replace(/\/$/, '')
}

/** The completion marker beside a downloaded file. */
export function checkname(filePath: string): string {
  const start = filePath.lastIndexOf('/') + 1
  const name = filePath.slice(start)
  const point = name.lastIndexOf('.')
  return `${filePath.slice(0, start)}${point < 0 ? '' : name.slice(0, point)}.dlog`
}
