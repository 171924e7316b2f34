/*
 * Answers the app about the shop's own coupons: lists, details, getting, buying and using them.
 * The handlers make an owner out of the account and the device, find the offer or the copy, and
 * leave the rules to the coupon functions, whose words go back as the message. Both ways to buy
 * share one wrapper that asks for a login and compares the price first. An online payment takes
 * two steps: a purchase is begun and its page opened, then the copy is fetched from that purchase.
 */
import { cents } from '../../../src/kernel/util'
import { leadsOn } from '../../server/answered'
import type { Instance } from '../../server/registry'
import { api, legacy } from '../../service'
import { CATEGORIES, type Offer } from '../../shop/coupons'
import {
  buyWithCredit,
  type Copy,
  copiesOf,
  coupons,
  endPurchase,
  isCodeOf,
  isExpired,
  type Owner,
  obtain,
  ownerOf,
  priceOf,
  purchase,
  see,
  use,
} from '../coupons'
import { HOUR, lengthText, offerDetail, offered, owned, ownedDetail, paged, picture, result } from '../records'

const isInUse = (copy: Copy, to: Instance) => !copy.used && !isExpired(copy, to)

/** Those of the other shops have lists of their own. */
const ownCopies = (owner: Owner, to: Instance) =>
  copiesOf(owner, to).filter(({ offer }) => !coupons(to).global.includes(offer))

legacy('coupon_new.php', 'anybody', ({ tipo, categoria = '', pagina, paginazione, coupon, uuid }, to, who) => {
  const owner = ownerOf(who, uuid)
  const { offers } = coupons(to)
  if (tipo === 'categoria') return CATEGORIES[categoria] ? { id: categoria, pagine: CATEGORIES[categoria] } : ''
  if (tipo === 'pagina') {
    // `pagina` is the section of the app that an offer belongs to; `paginazione` is the token for
    // the next ten within it.
    const shown = offers.filter(({ page }) => page === pagina)
    return paged(
      shown.map(offer => offered(offer, owner, to)),
      paginazione,
      { id: pagina },
    )
  }
  if (tipo === 'assegnati' || tipo === 'assegnati_usati') {
    // One comparison serves both lists: 'assegnati' keeps the copies still in use,
    // 'assegnati_usati' those that are used or expired.
    const shown = ownCopies(owner, to).filter(copy => isInUse(copy, to) === (tipo === 'assegnati'))
    return paged(
      shown.map(copy => owned(copy, to)),
      paginazione,
    )
  }
  if (tipo === 'coupon') {
    const offer = offers.find(({ id }) => id === coupon)
    return offer ? offerDetail(offer, owner, to) : ''
  }
  // What has none of the types above is taken as the id of a copy. It is looked up among her own,
  // so somebody else's id gives an empty answer.
  const copy = ownCopies(owner, to).find(({ id }) => id === coupon)
  return copy ? ownedDetail(copy, to) : ''
})

/**
 * Reverses the `uuid` that the offer's detail gives out, so the prefix has to be the same in both
 * places.
 */
const byUuid = (couponUuid: string | undefined, to: Instance) =>
  coupons(to).offers.find(({ id }) => `offerta-${id}` === couponUuid)

/** The app names the shop's own offers by `couponUuid`, those of other shops by `coupon`. */
legacy('coupon_new_check_codice.php', 'anybody', ({ couponUuid, coupon, codice = '', uuid }, to, who) => {
  const offer = couponUuid ? byUuid(couponUuid, to) : coupons(to).global.find(({ id }) => id === coupon)
  return { message: offer && isCodeOf(offer, codice, ownerOf(who, uuid), to) ? 'ok' : 'ko' }
})

legacy('coupon_new_ottieni.php', 'anybody', ({ couponUuid, codice = '', uuid }, to, who) => {
  const offer = byUuid(couponUuid, to)
  // Offers that are sold stop here, because `obtain` hands out a copy without asking for money.
  return result(offer?.isSold ? 'no_coupon' : obtain(offer, codice, ownerOf(who, uuid), to))
})

const NEW_PRICE = {
  message: 'err_credito_insufficiente',
  message_alert: 'Il prezzo è appena cambiato: dagli un’occhiata prima di pagare.',
}
/**
 * Compares in cents, as the app sends text: a seen "3.50" fits a price of 350. When the app sends
 * no price, the check is skipped.
 */
const hasNewPrice = (offer: Offer | undefined, seen = '') => !!offer && !!seen && cents(seen) !== priceOf(offer)

/** Who pays for a coupon has it wherever she signs in. */
const buying = (name: string, buy: (offer: Offer | undefined, codice: string, owner: Owner, to: Instance) => object) =>
  legacy(
    name,
    'customer',
    ({ couponUuid, codice = '', prezzo, uuid }, to, who) => {
      const offer = byUuid(couponUuid, to)
      // The price is compared before `buy` runs, so no credit is spent and no payment begun at a
      // price she has not seen.
      return hasNewPrice(offer, prezzo) ? NEW_PRICE : buy(offer, codice, ownerOf(who, uuid), to)
    },
    { message: 'no_cliente' },
  )

buying('coupon_acquista_prepagato.php', (...asked) => {
  const got = buyWithCredit(...asked)
  const message_alert = 'Il credito della tua card non basta: ricaricala alla cassa, o paga online.'
  return got === 'err_credito_insufficiente' ? { message: got, message_alert } : result(got)
})

buying('coupon_new_ottieni_paypal.php', (offer, codice, owner, to) => {
  const begun = purchase(offer, codice, owner, to)
  // Three things can come back: a word of refusal, a copy she already has, or a new purchase. Of
  // the two objects, the purchase is the one with a `key`.
  if (typeof begun === 'string' || !('key' in begun)) return result(begun)
  return leadsOn({ message: 'ok', url: `${to.url}/app/webservice/paga.php?ordine=${begun.key}` }, () => {
    // The copy is there if the payment page has put it on the purchase; otherwise the purchase is
    // dropped and the answer is undefined.
    const copy = endPurchase(begun, to)
    return copy && result(copy)
  })
})

legacy('check_codice_operatore.php', 'anybody', ({ codice = '', uuid }, to, who) => ({
  message: see(codice, ownerOf(who, uuid), to) ? 'ok' : 'ko',
}))

legacy('coupon_new_usa.php', 'anybody', ({ coupon, codice = '', uuid }, to, who) => {
  const owner = ownerOf(who, uuid)
  const copy = ownCopies(owner, to).find(({ id }) => id === coupon)
  return { message: use(copy, codice, owner, to) }
})

// Unused copies stay in this list after they expire, with an empty `tempo`; those without an end
// say so in words.
api('GET', 'out/coupons/assigned', 'anybody', ({ deviceUuid }, to, who) => ({
  data: {
    list: ownCopies(ownerOf(who, deviceUuid), to)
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
