import { state } from './state'
import { storedJson } from './util'

/** Storage may be missing, full or forbidden: the app then goes on without what it would have kept. */
export function readKey(key: string): string | null {
  try {
    return localStorage.getItem(key)
  } catch {
    return null
  }
}

/** Answers whether the value was kept. */
export function writeKey(key: string, value: string): boolean {
  try {
    localStorage.setItem(key, value)
    return true
  } catch {
    return false
  }
}

export function removeKey(key: string) {
  try {
    localStorage.removeItem(key)
  } catch {}
}

export function keysWith(start: string): string[] {
  try {
    return Object.keys(localStorage).filter(key => key.startsWith(start))
  } catch {
    return []
  }
}

/** Leaves a value for the next start of the main page in this window, which finds it once. */
export function leaveForNextStart(key: string, value: string) {
  try {
    sessionStorage.setItem(key, value)
  } catch {}
}

export function leftByLastStart(key: string): string | null {
  try {
    return sessionStorage.getItem(key)
  } catch {
    return null
  }
}

export function takeFromLastStart(key: string): string | null {
  const value = leftByLastStart(key)
  if (value !== null) sessionStorage.removeItem(key)
  return value
}

/** Keeps the values of two shops on one device apart. */
const expandLocalStorageKey = (key: string) => `${state.AREA_CLIENTI}.${key}`

export function setLocalStorageItem(key: string, value: unknown) {
  writeKey(expandLocalStorageKey(key), JSON.stringify(value))
}

export const getLocalStorageItem = <T = unknown>(key: string) => storedJson<T>(readKey(expandLocalStorageKey(key)))

/** A number that this device has not given out before; 0 when nothing can be kept. */
export function localStorage_progressivo(): number {
  const next = Number(readKey('id_progressivo')) || 1
  return writeKey('id_progressivo', String(next + 1)) ? next : 0
}
