import { state } from '../kernel/state'
import type { Negozio } from '../kernel/types'

export const locatorStores = () => state.GRUPPO?.negozi?.filter(store => Number(store.in_area_web) === 1) ?? []

/** Blanks are written "+". Signs with a meaning in addresses would cut the text short. */
export const clean_address = (text: string) => text.replaceAll(' ', '+').replace(/[&#?%]/g, encodeURIComponent)

/** What a store is looked up by on the online maps. */
export const storeAddress = ({ indirizzo = '', cap, provincia }: Negozio) =>
  clean_address(`${indirizzo}${cap ? `, ${cap}` : ''}${provincia ? ` (${provincia})` : ''}`)

/** "40124 - Bologna BO" */
export const storeTown = ({ cap = '', citta = '', provincia = '' }: Negozio) => `${cap} - ${citta} ${provincia}`
