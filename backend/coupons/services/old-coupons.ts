/*
 * Lists the offers of page 11 in the older format, with a state worked out for whoever asks;
 * nothing is changed.
 */
import { euros } from '../../common/money'
import { legacy } from '../../service'
import { copiesOf, coupons, ownerOf, timesOf } from '../coupons'

/** The shop's offers as the first apps were told of them. */
legacy('coupon.php', 'anybody', ({ uuid }, to, who) => {
  const owner = ownerOf(who, uuid)
  const { offers, now } = coupons(to)
  return offers
    .filter(({ page }) => page === '11')
    .map(offer => {
      // Without a reduction `reduced` equals `price`, so the discount is 0; with 800 and 600 it is
      // 200 cents.
      const { id, nome, descrizione, foto, price = 0, reduced = price, left } = offer
      // An end of 0 stands for none, and such an offer does not expire.
      const { ends = 0 } = timesOf(offer, to)
      const isUsed = copiesOf(owner, to).some(copy => copy.offer === offer && copy.used)
      const isOver = !!ends && ends < now()
      return {
        id,
        nome,
        descrizione,
        foto: `${to.url}/shop/${foto}`,
        stato: isUsed ? 'usato' : isOver ? 'scaduto' : left === 0 ? 'esaurito' : 'nuovo',
        prezzo: euros(price).toFixed(2),
        sconto: euros(price - reduced).toFixed(2),
        manca: left ? `${left} pezzi` : '',
      }
    })
})
