import type { Secrets } from '../types'

const request = <T>(asked: IDBRequest<T>) =>
  new Promise<T>((resolve, reject) => {
    asked.onsuccess = () => resolve(asked.result)
    asked.onerror = () => reject(asked.error)
  })

async function findKey(): Promise<CryptoKey> {
  const opening = indexedDB.open('device', 1)
  opening.onupgradeneeded = () => opening.result.createObjectStore('keys')
  const database = await request(opening)
  try {
    const store = (mode: IDBTransactionMode) => database.transaction('keys', mode).objectStore('keys')
    const found = await request<CryptoKey | undefined>(store('readonly').get('secrets'))
    if (found) return found
    const made = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, ['encrypt', 'decrypt'])
    await request(store('readwrite').add(made, 'secrets'))
    return made
  } finally {
    database.close()
  }
}

let key: Promise<CryptoKey> | undefined
const theKey = () => {
  key ??= findKey().catch(error => {
    key = undefined
    throw error
  })
  return key
}

const IV = 12

export const secrets: Secrets = {
  async protect(text) {
    const iv = crypto.getRandomValues(new Uint8Array(IV))
    const sealed = await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, await theKey(), new TextEncoder().encode(text))
    return btoa(String.fromCharCode(...iv) + Array.from(new Uint8Array(sealed), b => String.fromCharCode(b)).join(''))
  },
  async reveal(protectedText) {
    const bytes = Uint8Array.from(atob(protectedText), letter => letter.charCodeAt(0))
    const iv = bytes.subarray(0, IV)
    return new TextDecoder().decode(
      await crypto.subtle.decrypt({ name: 'AES-GCM', iv }, await theKey(), bytes.subarray(IV)),
    )
  },
}
