import { randomUuid } from '../kernel/identity'
import { state } from '../kernel/state'
import { screenOnTop } from '../nav/modal'
import { changeEntries, keptEntries } from './entries'
import type { Device } from './once'

const SOON_MS = 100

const asideOf = (sign: string) => `operazione ${sign} in sospeso`

const aside = <T>(sign: string, work: () => Promise<T>): Promise<T | null> =>
  navigator.locks.request(asideOf(sign), { ifAvailable: true }, lock => (lock ? work() : null))

/** In this window. */
const underWay = new Set<string>()

async function alone<T>(sign: string, work: () => Promise<T>): Promise<{ end: T } | undefined> {
  // She has tapped for it already, and sees that it is under way.
  if (underWay.has(sign)) return { end: undefined as T }
  underWay.add(sign)
  const screen = screenOnTop()
  const inTurn = async () => {
    let hasWaited = false
    const soon = setTimeout(() => (hasWaited = true), SOON_MS)
    const end = await navigator.locks.request(asideOf(sign), async () => {
      clearTimeout(soon)
      // Who has gone on meanwhile does not want it any more.
      return hasWaited && screenOnTop() !== screen ? undefined : work()
    })
    return { end: end as T }
  }
  return navigator.locks
    .request(`operazione ${sign}`, { ifAvailable: true }, lock => (lock ? inTurn() : undefined))
    .finally(() => underWay.delete(sign))
}

async function hash(...what: unknown[]) {
  // Of the same thing, however it was typed.
  const bytes = new TextEncoder().encode(JSON.stringify(what).replace(/\s/g, ''))
  const digest = new Uint8Array(await crypto.subtle.digest('SHA-256', bytes))
  return btoa(String.fromCharCode(...digest))
}

/** This device, with all the windows of its browser. */
export const device: Device = {
  read: keptEntries,
  write: changeEntries,
  alone,
  aside,
  newName: randomUuid,
  hash,
  who: () => state.DATI?.id ?? '',
}
