import type it from '../../public/lingua/it.lang.json'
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

/** An option of the shop as text: "" when it is not set, "1" when it is switched on. */
export function option(name: string) {
  const value = state.GRUPPO?.opzioni[name]
  return typeof value === 'boolean' ? (value ? '1' : '') : String(value ?? '')
}

/** The shop's currency as markup and as text. */
export const getCurrencyHtml = () => (state.GRUPPO ? option('valuta_html') : '&euro;')
export const getCurrencyLabel = () => (state.GRUPPO ? option('valuta') : '€')

/** An amount as money of the shop: "12,50 €". */
export const currency = (amount: number | string) => `${formatCurrency(amount)} ${getCurrencyLabel()}`
