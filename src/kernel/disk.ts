/**
 * What is on the disk of the web version's browser as soon as they are written. Its ordinary storage comes there some
 * seconds later: a browser that dies before then has forgotten them.
 */
const TEXTS = 'texts'

let opening: Promise<IDBDatabase> | undefined

const open = () =>
  (opening ??= new Promise<IDBDatabase>((resolve, reject) => {
    const request = indexedDB.open('kept', 1)
    request.onupgradeneeded = () => request.result.createObjectStore(TEXTS)
    request.onsuccess = () => resolve(request.result)
    request.onerror = () => reject(request.error)
  }))

export async function readFromDisk<T>(name: string): Promise<T | undefined> {
  const database = await open()
  return new Promise((resolve, reject) => {
    const request = database.transaction(TEXTS).objectStore(TEXTS).get(name)
    request.onsuccess = () => resolve(request.result)
    request.onerror = () => reject(request.error)
  })
}

export async function writeToDisk(name: string, value: unknown): Promise<void> {
  const database = await open()
  return new Promise((resolve, reject) => {
    const change = database.transaction(TEXTS, 'readwrite', { durability: 'strict' })
    change.objectStore(TEXTS).put(value, name)
    change.oncomplete = () => resolve()
    change.onabort = () => reject(change.error)
  })
}
