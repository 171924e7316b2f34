/*
 * Turns offers and the copies that customers own into the text fields of the app, and answers the
 * services that list, obtain, buy and use them. Each service finds the owner by token and device,
 * looks up the offer or copy, and leaves the decision to the coupon functions it imports. The
 * detail forms extend the short ones, and the services that act answer with "ok" or a word for
 * what went wrong.
 */
import { cents } from '../../src/kernel/util'
import {
  buyWithCredit,
  type Copy,
  copiesOf,
  coupons,
  isCodeOf,
  isExpired,
  type Owner,
  obtain,
  ownerOf,
  priceOf,
  purchase,
  type State,
  stateOf,
  timesOf,
  use,
} from '../coupons'
import { euros } from '../prices'
import { api, type Instance, legacy } from '../registry'
import { CATEGORIES, type Offer } from '../shop/coupons'

const PAGE = 10

/** The app asks for the first page by 1, and for each other one by what it was told. */
export function paged<T>(all: T[], token = '1', more: object = {}) {
  // With 25 entries, page 2 starts at 10 and names "3" as the next; page 3 starts at 20 and says
  // "no", since 30 is past the end. With exactly 20 entries page 2 already says "no", so no empty
  // page follows.
  const from = (Number(token) - 1) * PAGE
  const next = from + PAGE < all.length ? String(Number(token) + 1) : 'no'
  return { coupon: all.slice(from, from + PAGE), paginazione: next, ...more }
}

const day = new Intl.DateTimeFormat('it-IT', { day: '2-digit', month: '2-digit', year: 'numeric' })
const date = (time?: number) => (time ? day.format(time) : '')
const seconds = (time?: number) => (time ? String(Math.floor(time / 1000)) : '')
/**
 * Only a missing amount is blank, so a price of zero is still shown. In `date` and `seconds` a
 * zero counts as missing.
 */
const price = (amount?: number) => (amount === undefined ? '' : euros(amount).toFixed(2))
const yes = (value: unknown) => (value ? '1' : '0')

const picture = ({ foto }: Offer, { url }: Instance) => ({ src: `${url}/shop/${foto}`, w: 800, h: 600 })

const HOUR = 3_600_000

/** "2 giorni" */
const lengthText = (hours: number) =>
  hours < 1 ? 'meno di un’ora' : hours < 48 ? `${Math.floor(hours)} ore` : `${Math.floor(hours / 24)} giorni`

/**
 * Counts down to the start of a coming offer and to the end of an available one; other states, and
 * offers without that time, give ''. With 50 hours left it reads "ancora 2 giorni", with 47.5
 * "ancora 47 ore".
 */
function timeText(offer: Offer, state: State, to: Instance) {
  const { arrives, ends } = timesOf(offer, to)
  const until = state === 'in arrivo' ? arrives : ends
  if (!until || !/^(in arrivo|disponibile)$/.test(state)) return ''
  return `${state === 'in arrivo' ? 'tra' : 'ancora'} ${lengthText((until - coupons(to).now()) / HOUR)}`
}

export function offered(offer: Offer, owner: Owner, to: Instance) {
  // Renamed to `full` because `price` would hide the function that formats it below.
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
  // The start is rounded up to whole seconds, so 5001 ms becomes 6, while the end is rounded down.
  // Once the offer has arrived the field is empty.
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

/**
 * The description here is a short summary for lists. The filter drops the parts that do not apply,
 * so no stray line break is left.
 */
export function owned(copy: Copy, to: Instance) {
  const { id, offer, used, ends, credit } = copy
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

export function ownedDetail(copy: Copy, to: Instance) {
  const { offer, code, ends, used, credit } = copy
  const expired = isExpired(copy, to)
  // The short form goes first, so that the offer's full description replaces the summary.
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

/**
 * A copy is out of use when it is used or expired; both kinds land in the list "assegnati_usati".
 */
const isInUse = (copy: Copy, to: Instance) => !copy.used && !isExpired(copy, to)

/** Those of the other shops have lists of their own. */
const ownCopies = (owner: Owner, to: Instance) =>
  copiesOf(owner, to).filter(({ offer }) => !coupons(to).global.includes(offer))

// `tipo` picks the answer, and any value not handled above the last lookup is taken as a request
// for one owned copy. What is not found gives an empty string.
legacy('coupon_new.php', ({ tipo, categoria = '', pagina, paginazione, coupon, token, uuid }, to) => {
  const owner = ownerOf(token, uuid, to)
  const { offers } = coupons(to)
  if (tipo === 'categoria') return CATEGORIES[categoria] ? { id: categoria, pagine: CATEGORIES[categoria] } : ''
  if (tipo === 'pagina') {
    const shown = offers.filter(({ page }) => page === pagina)
    return paged(
      shown.map(offer => offered(offer, owner, to)),
      paginazione,
      { id: pagina },
    )
  }
  if (tipo === 'assegnati' || tipo === 'assegnati_usati') {
    // One comparison serves both lists: "assegnati" keeps the copies where `isInUse` is true,
    // "assegnati_usati" those where it is false.
    const shown = ownCopies(owner, to).filter(copy => isInUse(copy, to) === (tipo === 'assegnati'))
    return paged(
      shown.map(copy => owned(copy, to)),
      paginazione,
    )
  }
  if (tipo === 'coupon') {
    // Here `coupon` is the id of an offer, while in the lookup at the end it is the id of a copy.
    const offer = offers.find(({ id }) => id === coupon)
    return offer ? offerDetail(offer, owner, to) : ''
  }
  const copy = ownCopies(owner, to).find(({ id }) => id === coupon)
  return copy ? ownedDetail(copy, to) : ''
})

/**
 * The prefix must stay the same as in the `uuid` that `offerDetail` gives out, or no offer is
 * found.
 */
const byUuid = (couponUuid: string | undefined, to: Instance) =>
  coupons(to).offers.find(({ id }) => `offerta-${id}` === couponUuid)

/** The app names the shop's own offers by `couponUuid`, those of other shops by `coupon`. */
legacy('coupon_new_check_codice.php', ({ couponUuid, coupon, codice = '', token, uuid }, to) => {
  const offer = couponUuid ? byUuid(couponUuid, to) : coupons(to).global.find(({ id }) => id === coupon)
  return { message: offer && isCodeOf(offer, codice, ownerOf(token, uuid, to), to) ? 'ok' : 'ko' }
})

/**
 * A string is the word for a failure; a copy means success and is named by its id.
 */
export const result = (got: Copy | string) =>
  typeof got === 'string' ? { message: got } : { message: 'ok', coupon: got.id }

legacy('coupon_new_ottieni.php', ({ couponUuid, codice = '', token, uuid }, to) => {
  const offer = byUuid(couponUuid, to)
  // An offer that is for sale cannot be had for nothing here.
  return result(offer?.isSold ? 'no_coupon' : obtain(offer, codice, ownerOf(token, uuid, to), to))
})

const NEW_PRICE = {
  message: 'err_credito_insufficiente',
  message_alert: 'Il prezzo è appena cambiato: dagli un’occhiata prima di pagare.',
}
/**
 * Compares in cents. Without a price in the request there is nothing to compare, and the purchase
 * goes on.
 */
const hasNewPrice = (offer: Offer | undefined, seen = '') => !!offer && !!seen && cents(seen) !== priceOf(offer)

legacy('coupon_acquista_prepagato.php', ({ couponUuid, codice = '', prezzo, token, uuid }, to) => {
  // Asked before buying, so that no credit is spent at a price other than the one she saw.
  if (hasNewPrice(byUuid(couponUuid, to), prezzo)) return NEW_PRICE
  const got = buyWithCredit(byUuid(couponUuid, to), codice, ownerOf(token, uuid, to), to)
  const message_alert = 'Il credito della tua card non basta: ricaricala alla cassa, o paga online.'
  return got === 'err_credito_insufficiente' ? { message: got, message_alert } : result(got)
})

legacy('coupon_new_ottieni_paypal.php', ({ couponUuid, codice = '', prezzo, token, uuid }, to) => {
  if (hasNewPrice(byUuid(couponUuid, to), prezzo)) return NEW_PRICE
  const begun = purchase(byUuid(couponUuid, to), codice, ownerOf(token, uuid, to), to)
  // A string is a refusal. Otherwise the purchase has only begun: its key goes into the address of
  // the payment page, and no coupon id is answered yet.
  if (typeof begun === 'string') return { message: begun }
  return { message: 'ok', url: `${to.url}/app/webservice/paga.php?ordine=${begun.key}` }
})

legacy('check_codice_operatore.php', ({ codice, uuid = '' }, to) => {
  const { operators, seenByOperator, now } = coupons(to)
  if (!operators.some(one => one.codice === codice)) return { message: 'ko' }
  // Notes for this device when a valid operator code was last entered, by the clock of the coupon
  // store.
  seenByOperator.set(uuid, now())
  return { message: 'ok' }
})

// A copy that the owner does not have reaches `use` as undefined, and the word that `use` returns
// is the whole answer.
legacy('coupon_new_usa.php', ({ coupon, codice = '', token, uuid }, to) => {
  const copy = ownCopies(ownerOf(token, uuid, to), to).find(({ id }) => id === coupon)
  return { message: use(copy, codice, to) }
})

// Used copies are left out, but expired ones stay in the list with an empty `tempo`.
api('GET', 'out/coupons/assigned', ({ customerToken, deviceUuid }, to) => ({
  data: {
    list: ownCopies(ownerOf(customerToken, deviceUuid, to), to)
      .filter(({ used }) => !used)
      .map(copy => ({
        nome: copy.offer.nome,
        tempo: isExpired(copy, to)
          ? ''
          : copy.ends
            ? lengthText((copy.ends - coupons(to).now()) / HOUR)
            : 'senza scadenza',
        img: picture(copy.offer, to),
      })),
  },
}))
