import { sameCustomer } from '../customer/record'
import { file_leggi, file_scrivi, svuota_cartella } from '../kernel/files'
import { host } from '../kernel/host'
import { parseJson, sameId } from '../kernel/util'
import type { OwnCoupon, OwnCouponDetail } from './types'

/**
 * What a customer has seen of her own coupons stays on the device until she signs out: tills stand where there is no
 * network. The web version does not start without one, and keeps nothing.
 */
const FOLDER = 'kept/coupons'
const fileOf = (name: string) => `${FOLDER}/${encodeURIComponent(name)}`

const forget = () => svuota_cartella(FOLDER).catch(console.warn)

/**
 * What a full disk does not take leaves nothing older behind, which might show a used coupon as a new one. Nor does what
 * comes to lie there after its customer has gone.
 */
export async function keepSeen(name: string, answer: unknown): Promise<void> {
  const isStill = sameCustomer()
  await file_scrivi(fileOf(name), JSON.stringify(answer)).then(() => (isStill() ? undefined : forget()), forget)
}

export const seenBefore = async <T>(name: string): Promise<T | undefined> =>
  host() ? parseJson<T>(await file_leggi(fileOf(name)).catch(() => '')) : undefined

type List = { coupon?: Pick<OwnCoupon, 'id' | 'nome' | 'miniatura'>[] }

/** One that she has just got is not in the list that she saw last. */
export async function addToList({ id, nome, img: miniatura }: OwnCouponDetail) {
  const { coupon = [] } = (await seenBefore<List>('list')) ?? {}
  if (!coupon.some(one => sameId(one.id, id))) await keepSeen('list', { coupon: [{ id, nome, miniatura }, ...coupon] })
}

/** A use that was asked for may have been lost on its way, there or back. One that has run out counts as used. */
export type Use = 'asked' | 'used'

const USES = 'uses'

/** The coupons that were used on this device, by their ids: what was kept before that does not know it. */
export const usesHere = async () => (await seenBefore<Record<string, Use>>(USES)) ?? {}

/** To be called before the use is asked for, and with whatever the server says of it. */
export async function noteUses(ids: string[], use?: Use) {
  const isStill = sameCustomer()
  const uses = await usesHere()
  if (isStill()) await keepSeen(USES, { ...uses, ...Object.fromEntries(ids.map(id => [id, use])) })
}
export const noteUse = (id: string, use?: Use) => noteUses([id], use)
