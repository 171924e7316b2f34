import type { Instance } from './registry'

/** What the shop tells of a store where one can order. */
export const storeOf = ({ shop }: Instance, storeId: number) => shop.negozi?.find(({ id }) => Number(id) === storeId)

export const nameOf = (to: Instance, storeId: number) => storeOf(to, storeId)?.nome ?? ''
