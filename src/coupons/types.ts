import { type LegacyFields, webserviceAsync } from '../kernel/legacy'
import { flag, number, record, text } from '../kernel/records'
import { exception, parseJson } from '../kernel/util'

export type CouponPicture = { src: string; w: number; h: number }

/** What the shop offers: "disponibile", "esaurito", "ottenuto" or "in arrivo". Names and texts may hold markup. */
export type Coupon = {
  id: string
  nome: string
  img?: CouponPicture
  stato?: string
  /** The time that is left, in words. */
  tempo?: string
  /** In euro, and the same reduced. */
  prezzo?: number
  prezzo2?: number
}

/** The same on its own page. */
export type CouponDetail = Coupon & {
  uuid?: string
  descrizione?: string
  condizioni?: string
  sconto?: string
  /** Pieces left, or "infiniti". */
  qnt?: string
  /** Seconds since 1970. */
  timestamp_arrivo?: number
  timestamp_scadenza?: number
  acquistabile?: boolean
  login_obbligatorio?: boolean
  /** Anything but "" when a code has to be typed, whichever. */
  codice?: string
  codice_amico?: boolean
  notifiche_push?: boolean
  /** When it was used, or ran out, in words. */
  bruciato?: string
  scaduto?: string
}

/** A coupon that the customer has, in a list. */
export type OwnCoupon = {
  id: string
  nome: string
  descrizione?: string
  miniatura?: CouponPicture
  /** When it was used, in words. */
  usato?: string
  credito_residuo?: number
}

/** What the page of every coupon shows. */
export type AnyCoupon = Pick<
  CouponDetail,
  | 'id'
  | 'nome'
  | 'img'
  | 'prezzo'
  | 'prezzo2'
  | 'descrizione'
  | 'condizioni'
  | 'sconto'
  | 'timestamp_scadenza'
  | 'login_obbligatorio'
  | 'bruciato'
  | 'scaduto'
>

/** The same on its own page. */
export type OwnCouponDetail = AnyCoupon & {
  /** The code for the till, the name of its symbology, and whether it is a "barcode" or a "qrcode". */
  barcode?: string
  tipo_barcode?: string
  cou_tipo_code?: string
  pin_prenotazione?: string
  pin_bruciatura?: string
  /** She may use it in the app. */
  bruciabile?: boolean
  credito_disponibile?: number
  credito_caricato?: number
}

const picture = record<CouponPicture>({ w: number, h: number })
const withPicture = (value: unknown) => (value ? picture(value) : undefined)

const offer = { id: String, img: withPicture, prezzo: number, prezzo2: number }
export const readCoupon = record<Coupon>(offer)
export const readCouponDetail = record<CouponDetail>({
  ...offer,
  qnt: text,
  timestamp_arrivo: number,
  timestamp_scadenza: number,
  acquistabile: flag,
  login_obbligatorio: flag,
  codice_amico: flag,
  notifiche_push: flag,
})
export const readOwnCoupon = record<OwnCoupon>({ id: String, miniatura: withPicture, credito_residuo: number })
export const readOwnCouponDetail = record<OwnCouponDetail>({
  ...offer,
  timestamp_scadenza: number,
  login_obbligatorio: flag,
  bruciabile: flag,
  credito_disponibile: number,
  credito_caricato: number,
})

/** A service answers nothing for a coupon that it does not know. */
export async function askForCoupon<C>(service: string, fields: LegacyFields, read: (answer: unknown) => C) {
  const { responseText } = await webserviceAsync(service, fields)
  if (!responseText) return null
  const answer = parseJson(responseText)
  // A word for a failure may be JSON as well.
  if (!Object(answer).nome) throw exception()
  return read(answer)
}
