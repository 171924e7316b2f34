/*
 * Turns offers and the copies people hold into the flat objects that the app reads, with amounts,
 * dates and flags as text. An offer has a short form for lists, and its detail spreads that form
 * and adds to it; a copy is handled the same way. State and times come from the coupon store and
 * its clock, so a test that moves that clock moves these answers too. Nothing here changes a
 * coupon.
 */
import { euros } from '../common/money'
import type { Instance } from '../server/registry'
import type { Offer } from '../shop/coupons'
import { type Copy, coupons, isExpired, type Owner, type State, stateOf, timesOf } from './coupons'

const PAGE = 10

/** The app asks for the first page by 1, and for each other one by what it was told. */
export function paged<T>(all: T[], token = '1', more: object = {}) {
  const from = (Number(token) - 1) * PAGE
  // With 23 items, token '2' gives from = 10, and as 20 < 23 the next token is '3'. That one gives
  // from = 20, and as 30 is past the end the answer is 'no'.
  const next = from + PAGE < all.length ? String(Number(token) + 1) : 'no'
  return { coupon: all.slice(from, from + PAGE), paginazione: next, ...more }
}

const day = new Intl.DateTimeFormat('it-IT', { day: '2-digit', month: '2-digit', year: 'numeric' })

const date = (time?: number) => (time ? day.format(time) : '')

/**
 * Rounds down to whole seconds. That is why an arrival gets 999 ms added first: 5001 becomes 6000
 * and gives 6, while an exact 5000 becomes 5999 and stays 5.
 */
const seconds = (time?: number) => (time ? String(Math.floor(time / 1000)) : '')

/**
 * Tests for undefined and not for a falsy value, so an amount of 0 is still written out as a
 * price.
 */
const price = (amount?: number) => (amount === undefined ? '' : euros(amount).toFixed(2))

const yes = (value: unknown) => (value ? '1' : '0')

export const picture = ({ foto }: Offer, { url }: Instance) => ({ src: `${url}/shop/${foto}`, w: 800, h: 600 })

export const HOUR = 3_600_000

/** "2 giorni" */
export const lengthText = (hours: number) =>
  hours < 1 ? 'meno di un’ora' : hours < 48 ? `${Math.floor(hours)} ore` : `${Math.floor(hours / 24)} giorni`

function timeText(offer: Offer, state: State, to: Instance) {
  const { arrives, ends } = timesOf(offer, to)
  const until = state === 'in arrivo' ? arrives : ends
  // An offer that is sold out or already hers shows no time, and neither does one without an end.
  if (!until || !/^(in arrivo|disponibile)$/.test(state)) return ''
  // With 50 hours to go this reads "ancora 2 giorni"; with 47.9 it reads "ancora 47 ore", because
  // days begin at 48.
  return `${state === 'in arrivo' ? 'tra' : 'ancora'} ${lengthText((until - coupons(to).now()) / HOUR)}`
}

export function offered(offer: Offer, owner: Owner, to: Instance) {
  const { id, nome, price: full, reduced } = offer
  const stato = stateOf(offer, owner, to)
  return {
    id,
    nome,
    img: picture(offer, to),
    tempo: timeText(offer, stato, to),
    prezzo: price(full),
    prezzo2: price(reduced),
    stato,
  }
}

export function offerDetail(offer: Offer, owner: Owner, to: Instance) {
  const { id, descrizione, condizioni = '', sconto = '', left, code, isSold, needsLogin, needsPush } = offer
  const { arrives, ends } = timesOf(offer, to)
  const isComing = !!arrives && arrives > coupons(to).now()
  return {
    ...offered(offer, owner, to),
    uuid: `offerta-${id}`,
    descrizione,
    condizioni,
    sconto,
    venduto: '',
    qnt: left === undefined ? 'infiniti' : String(left),
    // Nobody is let in a moment too soon.
    timestamp_arrivo: isComing ? seconds(arrives + 999) : '',
    timestamp_scadenza: seconds(ends),
    acquistabile: !!isSold,
    login_obbligatorio: yes(needsLogin),
    codice: code && code !== 'friend' ? 'si' : '',
    codice_amico: yes(code === 'friend'),
    notifiche_push: yes(needsPush),
    bruciato: '',
    scaduto: '',
  }
}

export function owned(copy: Copy, to: Instance) {
  const { id, offer, used, ends, credit } = copy
  // Without an end, or once used, the line about validity is left out.
  const isOpen = !used && !!ends
  return {
    id,
    nome: offer.nome,
    descrizione: [offer.sconto && `Sconto ${offer.sconto}`, isOpen && `Vale fino al ${date(ends)}`]
      .filter(Boolean)
      .join('<br>'),
    miniatura: picture(offer, to),
    usato: date(used),
    credito_residuo: price(credit),
    prezzo: price(offer.price),
    prezzo2: price(offer.reduced),
  }
}

/**
 * The spread comes first, so that the full description replaces the short one built for the list.
 */
export function ownedDetail(copy: Copy, to: Instance) {
  const { offer, code, ends, used, credit } = copy
  // A used copy does not count as expired, so `scaduto` and `bruciato` are not both filled.
  const expired = isExpired(copy, to)
  return {
    ...owned(copy, to),
    descrizione: offer.descrizione,
    condizioni: offer.condizioni ?? '',
    sconto: offer.sconto ?? '',
    img: picture(offer, to),
    barcode: code,
    tipo_barcode: 'code128',
    cou_tipo_code: offer.symbology ?? 'barcode',
    pin_prenotazione: '',
    pin_bruciatura: code.slice(-4),
    timestamp_scadenza: seconds(ends),
    scaduto: expired ? date(ends) : '',
    bruciato: date(used),
    bruciabile: yes(!used && !expired),
    credito_disponibile: price(credit),
    credito_caricato: price(offer.credit ?? 0),
    login_obbligatorio: '1',
  }
}

export const result = (got: Copy | string) =>
  typeof got === 'string' ? { message: got } : { message: 'ok', coupon: got.id }
