import { ialert } from '../kernel/dialogs'
import { state } from '../kernel/state'
import { getComposedString, l, option } from '../kernel/texts'
import { cents } from '../kernel/util'
import { asksForTime, choices } from './choices'
import type { Cart } from './lines'

const MINUTE_MS = 60_000

/** Minutes of the day of a time such as "09:30"; of a slot, those of its beginning. */
function minutesOf(time: string): number {
  const [, hours, minutes] = /(\d+):(\d+)/.exec(time) ?? []
  return Number(hours) * 60 + Number(minutes)
}

/** When the shop takes orders. Nothing when it always does. */
export function orderingHours(): { da: string; a: string } | undefined {
  const { da, a } = Object(state.GRUPPO?.opzioni.orario_disponibile_ordini)
  return da && a && !(da === '00:00' && a === '23:59') ? { da: String(da), a: String(a) } : undefined
}

/** Both ends count, to the minute. Hours may reach into the next day. */
export function isOpenAt({ da, a }: { da: string; a: string }, now = new Date()): boolean {
  const minute = now.getHours() * 60 + now.getMinutes()
  const [from, to] = [minutesOf(da), minutesOf(a)]
  return from > to ? minute >= from || minute <= to : minute >= from && minute <= to
}

/** Whether an order may be placed now. Says why not. */
export function ecommerce_check_orario(): boolean {
  const hours = orderingHours()
  if (!hours || isOpenAt(hours)) return checkTempoMinimoAttesa()
  void ialert(getComposedString(l.outside_hours, hours.da, hours.a), { title: l.opening_hours })
  return false
}

/** Whether `minutes` are left until a time, which is tomorrow's once it is over. */
export function isFarEnough(time: string, minutes: number, now = new Date()): boolean {
  const at = new Date(now)
  at.setHours(0, minutesOf(time))
  if (at < now) at.setDate(at.getDate() + 1)
  return !(at.getTime() < now.getTime() + minutes * MINUTE_MS)
}

/** Whether the shop has the time that it needs until the one that is chosen. */
export function checkTempoMinimoAttesa(): boolean {
  const { time } = choices
  const minutes = Number.parseInt(option('tempo_obiettivo_ordine'), 10) || 0
  if (!minutes || !time || time === 'appena_possibile' || !asksForTime() || isFarEnough(time, minutes)) return true
  void ialert(getComposedString(l.too_soon, minutes))
  return false
}

/** Whether the goods are worth the least that the shop delivers for. */
export const ecommerceCheckSpesaMinima = ({ totale }: Pick<Cart, 'totale'>): boolean =>
  cents(totale) >= cents(option('spesa_minima').replace(',', '.'))

export const ecommerceShowSpesaMinimaAlert = () => ialert(getComposedString(l.minimum_spend, option('spesa_minima')))
