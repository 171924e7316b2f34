import { state } from '../kernel/state'
import type { Negozio } from '../kernel/types'
import { isYes } from '../kernel/util'

export const locatorStores = () => state.GRUPPO?.negozi?.filter(store => isYes(store.in_area_web)) ?? []

export const clean_address = (text: string) => text.replaceAll(' ', '+')

/** What a store is looked up by on the online maps. */
export const storeAddress = ({ indirizzo, cap, provincia }: Negozio) =>
  clean_address(`${indirizzo ?? ''}${cap ? `, ${cap}` : ''}${provincia ? ` (${provincia})` : ''}`)

const joined = (sign: string, ...parts: unknown[]) => parts.filter(part => part).join(sign)

/** "40124 - Bologna BO" */
export const storeTown = ({ cap, citta, provincia }: Negozio) => joined(' - ', cap, joined(' ', citta, provincia))

/** Where the maps app is to lead. Signs with a meaning of their own would cut the address short. */
export const storeDestination = ({ indirizzo, cap, citta, provincia }: Negozio) =>
  clean_address(joined('+', indirizzo, cap, citta, provincia)).replace(/[&#?%]/g, encodeURIComponent)
