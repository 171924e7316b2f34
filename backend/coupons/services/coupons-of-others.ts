import { legacy } from '../../service'
import { copiesOf, coupons, isSeen, obtain, ownerOf } from '../coupons'
import { offerDetail, offered, owned, ownedDetail, paged, result } from '../records'

/** Offers of other shops: who uses one gets a code to show there. */
legacy('coupon_globali.php', 'anybody', ({ tipo, paginazione, coupon, uuid }, to, who) => {
  const owner = ownerOf(who, uuid)
  const { global } = coupons(to)
  const copies = copiesOf(owner, to).filter(({ offer }) => global.includes(offer))
  if (tipo === 'disponibili')
    return paged(
      global.map(offer => offered(offer, owner, to)),
      paginazione,
    )
  if (tipo === 'usati')
    return paged(
      copies.map(copy => owned(copy, to)),
      paginazione,
    )
  if (tipo === 'coupon') {
    const offer = global.find(({ id }) => id === coupon)
    return offer ? offerDetail(offer, owner, to) : ''
  }
  const copy = copies.find(({ id }) => id === coupon)
  return copy ? ownedDetail(copy, to) : ''
})

legacy('coupon_globali_usa.php', 'anybody', ({ coupon, codice = '', uuid }, to, who) => {
  const owner = ownerOf(who, uuid)
  const { global } = coupons(to)
  const offer = global.find(({ id }) => id === coupon)
  if (String(to.shop.opzioni.coupon_codice_operatore) !== '1') return result(obtain(offer, codice, owner, to))
  // The app has asked for an operator's code in place of the coupon's own, and does not send it again.
  return isSeen(owner, to) ? result(obtain(offer, offer?.code ?? '', owner, to)) : { message: 'non_usabile' }
})
