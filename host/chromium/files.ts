import { VERSION_MAP } from '../content'
import { fileError, safePath } from '../paths'
import type { Files } from '../types'
import { readArchive } from './archive'
import { fileHandle, folderHandle, parentOf, removeAllDrafts, removeEntry, toFileError } from './storage'
import { fetchTo, post } from './transfer'

const waiting = new Map<string, Promise<unknown>>()

/** One thing after the other on the same file, so that no write overtakes another. */
function inTurn<T>(path: string, task: () => Promise<T>): Promise<T> {
  const result = (waiting.get(path) ?? Promise.resolve()).then(task)
  const ended = result
    .catch(() => {})
    .then(() => {
      if (waiting.get(path) === ended) waiting.delete(path)
    })
  waiting.set(path, ended)
  return result.catch(error => {
    throw toFileError(error, path)
  })
}

/** A new file is written here first and then takes its place: an empty one would be half of it. */
export const TEMPORARY = '_new'
type Movable = FileSystemFileHandle & { move(folder: FileSystemDirectoryHandle, name: string): Promise<void> }

const WRITING = 'file in scrittura'

/**
 * A run that was cut off may have left files behind. Who only reads need not wait for their end; while another window
 * writes, they are its own.
 */
const tidied = navigator.locks.request(
  WRITING,
  { ifAvailable: true },
  lock => lock && Promise.allSettled([removeEntry(TEMPORARY), removeAllDrafts()]),
)

const whileWriting = async <T>(write: () => Promise<T>): Promise<T> => {
  await tidied
  return navigator.locks.request(WRITING, { mode: 'shared' }, write) as Promise<T>
}

/** An existing file is replaced by the browser itself, when the stream is closed. */
async function put(path: string, data: string | Blob, append = false) {
  const { folder, name } = await parentOf(path, true)
  const existing = await folder.getFileHandle(name).catch(error => {
    if (error.name === 'NotFoundError') return null
    throw error
  })
  const handle = existing ?? (await fileHandle(`${TEMPORARY}/${crypto.randomUUID()}`, true))
  const stream = await handle.createWritable({ keepExistingData: append })
  try {
    if (append) await stream.seek((await handle.getFile()).size)
    await stream.write(data)
    await stream.close()
    if (!existing) await (handle as Movable).move(folder, name)
  } catch (error) {
    await stream.abort().catch(() => {})
    throw error
  }
}

/** Needs no room, so that it also works on a full device. */
async function rename(from: string, to: string) {
  const handle = (await fileHandle(from).catch(error => {
    throw toFileError(error, from)
  })) as Movable
  const { folder, name } = await parentOf(to, true)
  await handle.move(folder, name)
}

const getFile = async (path: string) => (await fileHandle(path)).getFile()

const write: Files['write'] = (path, data) => inTurn(path, () => whileWriting(() => put(path, data)))

/** Writes many files, a few at a time, and `last` once all the others are there. */
async function fill(names: string[], last: string | undefined, take: (name: string) => Promise<void>) {
  const rest = names.filter(name => name !== last)
  const worker = async () => {
    for (let name = rest.pop(); name !== undefined; name = rest.pop()) await take(name)
  }
  await Promise.all(Array.from({ length: 8 }, worker)).finally(() => rest.splice(0))
  if (last !== undefined) await take(last)
}

export const files: Files = {
  read: path => inTurn(path, async () => (await getFile(path)).text()),
  write,
  append: (path, text) => inTurn(path, () => whileWriting(() => put(path, text, true))),
  exists: path =>
    inTurn(path, async () => {
      const found = (lookUp: Promise<unknown>) =>
        lookUp.then(
          () => true,
          error => {
            if (error.name === 'NotFoundError' || error.name === 'TypeMismatchError') return false
            throw error
          },
        )
      return (await found(fileHandle(path))) || found(folderHandle(path))
    }),
  list: folder =>
    inTurn(folder, async () => {
      const names: string[] = []
      for await (const name of (await folderHandle(folder)).keys()) names.push(name)
      return names
    }),
  makeFolder: path => inTurn(path, async () => void (await folderHandle(path, true))),
  async move(from, to) {
    if (safePath(from) === safePath(to)) return
    const [first, second] = [from, to].sort() as [string, string]
    await inTurn(first, () => inTurn(second, () => rename(from, to)))
  },
  async copy(from, to) {
    const file = await inTurn(from, () => getFile(from))
    await write(to, file)
  },
  remove: path => inTurn(path, () => removeEntry(path)),
  url(path) {
    safePath(path)
    return `${location.origin}/_files/${path.split('/').map(encodeURIComponent).join('/')}`
  },
  async download(url, path, options = {}) {
    safePath(path)
    const pieces: BlobPart[] = []
    await fetchTo(url, piece => pieces.push(piece), options)
    await write(path, new Blob(pieces))
  },
  async upload(path, url, options = {}) {
    const file = await inTurn(path, () => getFile(path))
    return post(url, file.name, options.type ? new Blob([file], { type: options.type }) : file, options)
  },
  testArchive: path => inTurn(path, async () => [...(await readArchive(await getFile(path))).keys()]),
  async unzip(archive, folder, last) {
    const entries = await inTurn(archive, async () => readArchive(await getFile(archive)))
    if (last !== undefined && !entries.has(last)) throw fileError('missing', `not in the archive: ${last}`)
    await fill([...entries.keys()], last, name => {
      const path = `${folder}/${name}`
      return name.endsWith('/') ? files.makeFolder(path) : write(path, new Blob([entries.get(name) as BlobPart]))
    })
  },
  async copyPackage(folder, to, last) {
    const address = (name: string) => `/${safePath(`${folder}/${name}`).split('/').map(encodeURIComponent).join('/')}`
    const take = (name: string) => files.download(address(name), `${to}/${name}`)
    await take(VERSION_MAP)
    const names = Object.keys(JSON.parse(await files.read(`${to}/${VERSION_MAP}`)))
    await fill(names, last, take)
  },
}
