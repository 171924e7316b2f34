import { sameCustomer } from '../customer/record'
import { file_leggi, file_scrivi, svuota_cartella } from '../kernel/files'
import { data_ita, getDateString } from '../kernel/format'
import { host } from '../kernel/host'
import { list, record } from '../kernel/records'
import { l } from '../kernel/texts'
import { parseJson } from '../kernel/util'
import { keptEntries } from '../once/entries'
import { type OwnCoupon, type OwnCouponDetail, readOwnCoupon, readOwnCouponDetail } from './types'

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

/** What a service has answered, or what was read of it. */
export const seenBefore = async (name: string): Promise<unknown> =>
  host() ? parseJson(await file_leggi(fileOf(name)).catch(() => '')) : undefined

export async function seenCoupon(name: string): Promise<OwnCouponDetail | undefined> {
  const seen = await seenBefore(name)
  return seen ? readOwnCouponDetail(seen) : undefined
}

const LIST = 'list'

/** What cannot be used any more: an older answer may still offer it. */
const gone = new Set<string>()
const isLeft = ({ id }: OwnCoupon) => !gone.has(id)

export const readOwnList = record({ coupon: list(readOwnCoupon) })

export const keepList = (coupon: OwnCoupon[]) => keepSeen(LIST, { coupon: coupon.filter(isLeft) })

async function seenList() {
  const seen = await seenBefore(LIST)
  return seen ? readOwnList(seen).coupon : undefined
}

/** One that she has just got is not in the list that she saw last. */
export async function addToList({ id, nome, img: miniatura }: OwnCouponDetail) {
  gone.delete(id)
  const all = (await seenList()) ?? []
  if (!all.some(one => one.id === id)) await keepList([readOwnCoupon({ id, nome, miniatura }), ...all])
}

export async function dropFromList(...ids: string[]) {
  for (const id of ids) gone.add(id)
  const list = await seenList()
  if (list) await keepList(list)
}

/** Without a network it must not look like a new one. */
export async function keepAsUsed(id: string) {
  const name = `coupon_new.php ${id}`
  const coupon = await seenCoupon(name)
  if (coupon && !coupon.bruciato) await keepSeen(name, { ...coupon, bruciato: data_ita(getDateString()) })
  await dropFromList(id)
}

/** The kind of change that uses a coupon. */
export const USE = 'coupons.use'

/** The coupons whose use she has asked for, and nobody has heard of yet. */
export const perhapsUsed = async () =>
  (await keptEntries()).filter(({ kind }) => kind === USE).map(({ mark }) => String(mark))

/** What is known of coupons while the server is out of reach. */
export async function asKnown(coupons: OwnCoupon[]) {
  const doubtful = await perhapsUsed()
  return coupons
    .filter(isLeft)
    .map(coupon => (doubtful.includes(coupon.id) ? { ...coupon, descrizione: l.coupon_perhaps_used } : coupon))
}

/** The first ones that she can use, as they were seen last. */
export async function listForTill() {
  const list = await seenList()
  return list && { coupon: await asKnown(list) }
}
