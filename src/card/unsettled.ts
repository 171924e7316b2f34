import { keepText, keptText } from '../kernel/files'
import { state } from '../kernel/state'
import { writeKey } from '../kernel/storage'
import type { Dati } from '../kernel/types'
import { parseJson, sameId } from '../kernel/util'

/**
 * Keeps what a customer has asked for, and what must not happen twice, until somebody knows what became of it: no kill can
 * take it away. `key` is its name on the device.
 */
export const unsettled = <T extends { cliente?: Dati['id'] }>(key: string) => ({
  keep(asked?: T) {
    const text = asked ? JSON.stringify(asked) : ''
    // What a full disk does not take the browser may still have room for.
    return keepText(key, text).catch(() => void writeKey(key, text))
  },

  /** Who closes a browser's window does not sign out: what she leaves there is not for the next customer. */
  async find(): Promise<T | undefined> {
    const open = parseJson<T>(await keptText(key))
    return sameId(open?.cliente, state.DATI?.id) ? open : undefined
  },
})
