import type { Adding, Ware } from './cart'
import type { Line } from './lines'

/** For a product that is to be added, or for a line of the cart. */
export type Picking = { ware: Ware; adding: Adding } | { line?: Line; isInline?: boolean }

export async function attributi_show(_: Picking) {}
