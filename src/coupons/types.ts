import { type LegacyFields, webserviceAsync } from '../kernel/legacy'
import { amount, flag, type Known, number, record, text, words } from '../kernel/records'
import { exception, parseJson } from '../kernel/util'

const readPicture = record({ src: text, w: amount, h: amount })
export type CouponPicture = Known<typeof readPicture>

/** What the shop offers: "disponibile", "esaurito", "ottenuto" or "in arrivo". Names and texts may hold markup. */
export type Coupon = {
  id: string
  nome: string
  img: CouponPicture
  stato: string
  /** The time that is left, in words. */
  tempo: string
  /** In euro, and the same reduced. */
  prezzo: number
  prezzo2?: number
}

const price = { prezzo: amount, prezzo2: number }
export const readCoupon = record<Coupon>({
  ...price,
  id: text,
  nome: text,
  img: readPicture,
  stato: text,
  tempo: words,
})

/** A coupon that the customer has, in a list. */
export type OwnCoupon = {
  id: string
  nome: string
  descrizione: string
  miniatura: CouponPicture
  /** When it was used, in words. */
  usato: string
  credito_residuo: number
}

export const readOwnCoupon = record<OwnCoupon>({
  id: text,
  nome: text,
  descrizione: text,
  miniatura: readPicture,
  usato: text,
  credito_residuo: amount,
})

/** What the page of every coupon shows. */
export type AnyCoupon = Pick<Coupon, 'id' | 'nome' | 'img' | 'prezzo' | 'prezzo2'> & {
  descrizione: string
  condizioni: string
  sconto: string
  /** Seconds since 1970. */
  timestamp_scadenza?: number
  login_obbligatorio: boolean
  /** When it was used, or ran out, in words. */
  bruciato: string
  scaduto: string
}

const front = {
  ...price,
  id: text,
  nome: text,
  img: readPicture,
  descrizione: text,
  condizioni: text,
  sconto: text,
  timestamp_scadenza: number,
  login_obbligatorio: flag,
  bruciato: text,
  scaduto: text,
}

/** What the shop offers, on its own page. */
export type CouponDetail = AnyCoupon & {
  uuid: string
  stato: string
  /** Pieces left, or "infiniti". */
  qnt: string
  timestamp_arrivo?: number
  acquistabile: boolean
  /** Anything but "" when a code has to be typed, whichever. */
  codice: string
  codice_amico: boolean
  notifiche_push: boolean
}

export const readCouponDetail = record<CouponDetail>({
  ...front,
  uuid: text,
  stato: text,
  qnt: value => text(value) || 'infiniti',
  timestamp_arrivo: number,
  acquistabile: flag,
  codice: text,
  codice_amico: flag,
  notifiche_push: flag,
})

/** A coupon that the customer has, on its own page. */
export type OwnCouponDetail = AnyCoupon & {
  /** The code for the till, the name of its symbology, and whether it is a "barcode" or a "qrcode". */
  barcode: string
  tipo_barcode: string
  cou_tipo_code: string
  pin_prenotazione: string
  pin_bruciatura: string
  /** She may use it in the app. */
  bruciabile: boolean
  credito_disponibile?: number
  credito_caricato: number
}

export const readOwnCouponDetail = record<OwnCouponDetail>({
  ...front,
  barcode: text,
  tipo_barcode: text,
  cou_tipo_code: text,
  pin_prenotazione: text,
  pin_bruciatura: text,
  bruciabile: flag,
  credito_disponibile: number,
  credito_caricato: amount,
})

/** A service answers nothing, or null, for a coupon that it does not know. */
export async function askForCoupon<C>(service: string, fields: LegacyFields, read: (answer: unknown) => C) {
  const { responseText } = await webserviceAsync(service, fields)
  const answer = parseJson(responseText || 'null')
  if (answer === null) return null
  // A word for a failure may be JSON as well.
  if (!Object(answer).nome) throw exception()
  return read(answer)
}
