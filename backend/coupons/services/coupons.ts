import { cents } from '../../../src/kernel/util'
import type { Instance } from '../../server/registry'
import { api, legacy } from '../../service'
import { CATEGORIES, type Offer } from '../../shop/coupons'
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
  use,
} from '../coupons'
import { HOUR, lengthText, offerDetail, offered, owned, ownedDetail, paged, picture, result } from '../records'

const isInUse = (copy: Copy, to: Instance) => !copy.used && !isExpired(copy, to)

/** Those of the other shops have lists of their own. */
const ownCopies = (owner: Owner, to: Instance) =>
  copiesOf(owner, to).filter(({ offer }) => !coupons(to).global.includes(offer))

legacy('coupon_new.php', 'anybody', ({ tipo, categoria = '', pagina, paginazione, coupon, token, uuid }, to) => {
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
  const copy = ownCopies(owner, to).find(({ id }) => id === coupon)
  return copy ? ownedDetail(copy, to) : ''
})

const byUuid = (couponUuid: string | undefined, to: Instance) =>
  coupons(to).offers.find(({ id }) => `offerta-${id}` === couponUuid)

/** The app names the shop's own offers by `couponUuid`, those of other shops by `coupon`. */
legacy('coupon_new_check_codice.php', 'anybody', ({ couponUuid, coupon, codice = '', token, uuid }, to) => {
  const offer = couponUuid ? byUuid(couponUuid, to) : coupons(to).global.find(({ id }) => id === coupon)
  return { message: offer && isCodeOf(offer, codice, ownerOf(token, uuid, to), to) ? 'ok' : 'ko' }
})

legacy('coupon_new_ottieni.php', 'anybody', ({ couponUuid, codice = '', token, uuid }, to) => {
  const offer = byUuid(couponUuid, to)
  return result(offer?.isSold ? 'no_coupon' : obtain(offer, codice, ownerOf(token, uuid, to), to))
})

const NEW_PRICE = {
  message: 'err_credito_insufficiente',
  message_alert: 'Il prezzo è appena cambiato: dagli un’occhiata prima di pagare.',
}
const hasNewPrice = (offer: Offer | undefined, seen = '') => !!offer && !!seen && cents(seen) !== priceOf(offer)

legacy('coupon_acquista_prepagato.php', 'anybody', ({ couponUuid, codice = '', prezzo, token, uuid }, to) => {
  if (hasNewPrice(byUuid(couponUuid, to), prezzo)) return NEW_PRICE
  const got = buyWithCredit(byUuid(couponUuid, to), codice, ownerOf(token, uuid, to), to)
  const message_alert = 'Il credito della tua card non basta: ricaricala alla cassa, o paga online.'
  return got === 'err_credito_insufficiente' ? { message: got, message_alert } : result(got)
})

legacy('coupon_new_ottieni_paypal.php', 'anybody', ({ couponUuid, codice = '', prezzo, token, uuid }, to) => {
  if (hasNewPrice(byUuid(couponUuid, to), prezzo)) return NEW_PRICE
  const begun = purchase(byUuid(couponUuid, to), codice, ownerOf(token, uuid, to), to)
  if (typeof begun === 'string') return { message: begun }
  return { message: 'ok', url: `${to.url}/app/webservice/paga.php?ordine=${begun.key}` }
})

legacy('check_codice_operatore.php', 'anybody', ({ codice, uuid = '' }, to) => {
  const { operators, seenByOperator, now } = coupons(to)
  if (!operators.some(one => one.codice === codice)) return { message: 'ko' }
  seenByOperator.set(uuid, now())
  return { message: 'ok' }
})

legacy('coupon_new_usa.php', 'anybody', ({ coupon, codice = '', token, uuid }, to) => {
  const copy = ownCopies(ownerOf(token, uuid, to), to).find(({ id }) => id === coupon)
  return { message: use(copy, codice, to) }
})

api('GET', 'out/coupons/assigned', 'anybody', ({ customerToken, deviceUuid }, to) => ({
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
