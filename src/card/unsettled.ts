import { keepText, keptText } from '../kernel/files'
import { randomUuid } from '../kernel/identity'
import { state } from '../kernel/state'
import { writeKey } from '../kernel/storage'
import type { Dati } from '../kernel/types'
import { parseJson, sameId } from '../kernel/util'

type Unsettled = {
  /** Names the request, so that the server does it once however often it has to be sent. */
  richiesta: string
  cliente?: Dati['id']
}

export const newRequest = (): Unsettled => ({ richiesta: randomUuid(), cliente: state.DATI?.id })

/**
 * Keeps a request that must not happen twice until somebody knows what became of it: no kill can take it away. `key` is
 * its name on the device.
 */
export function unsettled<T extends Unsettled>(key: string) {
  return {
    keep(request?: T) {
      const text = request ? JSON.stringify(request) : ''
      // What a full disk does not take the browser may still have room for.
      return keepText(key, text).catch(() => void writeKey(key, text))
    },

    /** Who closes a browser's window does not sign out: what she leaves there is not for the next customer. */
    async find(): Promise<T | undefined> {
      const open = parseJson<T>(await keptText(key))
      return sameId(open?.cliente, state.DATI?.id) ? open : undefined
    },

    /** The windows of a browser ask one after the other: each finds what the one before it has got. */
    inTurn: <R>(work: () => Promise<R>): Promise<R> =>
      navigator.locks ? (navigator.locks.request(key, work) as Promise<R>) : work(),
  }
}
