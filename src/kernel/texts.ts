import type it from '../../public/lingua/it.lang.json'
import { plainText } from './markup'
import { state } from './state'
import { formatCurrency } from './util'

export type TextKey = keyof typeof it

/** The language table by key: `l.conferma`. Empty until the table is loaded, or when the shop's table lacks the key. */
export const l = new Proxy({} as Record<TextKey, string>, {
  get: (_, key) => state.LINGUA[key as string] ?? '',
})

/** Fills the placeholders "%1%", "%2%" … of a text, one after the other. */
export function getComposedString(text?: string, ...values: unknown[]): string {
  return values.reduce<string>((result, value, i) => result.replaceAll(`%${i + 1}%`, () => String(value)), text ?? '')
}

export const LocalizationHelper = { getComposedString }

/** An option of the shop as text, "" when it is not set. The text "0" counts as set, the number 0 does not. */
export function option(name: string): string {
  const value = state.GRUPPO?.opzioni[name]
  return value ? String(value === true ? 1 : value) : ''
}

/** Whether an option says yes. With `unlessOff` it is on until it says no. */
export function isOn(name: string, unlessOff = false, of = state.GRUPPO): boolean {
  const value = String(of?.opzioni[name] ?? '')
  return unlessOff ? !/^(0|no|false)$/.test(value) : /^(1|si|true)$/.test(value)
}

/** The shop's currency as markup and as text. */
export const getCurrencyHtml = () => (state.GRUPPO ? option('valuta_html') : '&euro;')
export const getCurrencyLabel = () => (state.GRUPPO ? plainText(option('valuta')) : '€')

/** An amount as money of the shop: "12,50 €". */
export const currency = (amount: number | string) => `${formatCurrency(amount)} ${getCurrencyLabel()}`
