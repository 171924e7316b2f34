/*
 * Turns codes printed on paper into coupons or credit. Three older services share one routine that
 * finds the code, refuses what cannot be used and records who used it; each passes in a function
 * that hands over the value. The record lives with the code in the coupon store. A newer route,
 * open to guests too, redeems a code and answers with the coupons that can be used now.
 */
import { giveCredit } from '../../card/movements'
import { euros, money } from '../../common/money'
import type { Account } from '../../people/accounts'
import { lockOf, refusePin } from '../../people/pins'
import { availableCoupons } from '../../restaurant/orderCoupons'
import type { Instance } from '../../server/registry'
import { api, legacy } from '../../service'
import type { PaperCode } from '../../shop/coupons'
import { normal, offerOf, redeem } from '../codes'
import { coupons, give, ownerOf } from '../coupons'

const refused = (message: string) => ({ message, data: { esito: false } })

/** A code on paper works once. `take` says what it is worth, and nothing for a code of another kind. */
function burning(service: string, take: (code: PaperCode, who: Account, to: Instance) => string | undefined) {
  const burn = ({ codice }: { codice?: string }, to: Instance, who: Account) => {
    const { paper } = coupons(to)
    const name = normal(codice)
    if (!name) return refused('Manca il codice: lo trovi sotto il disegno.')
    // Looks at the record's own keys, so that a name which objects inherit does not pass for a
    // code.
    const code = Object.hasOwn(paper, name) ? paper[name] : undefined
    // `refusePin` stands first so that it hears of wrong and right codes alike; it can refuse a
    // right one too.
    if (refusePin(who, !!code, 'codice', to) || !code)
      return refused(lockOf(who, 'codice', to) ?? 'Non conosciamo questo codice. Controlla di averlo scritto bene.')
    // Perhaps the answer has got lost.
    if (code.burnt?.by === who.id) return refused(`Hai già usato questo codice. ${code.burnt?.message}`)
    if (code.burnt) return refused('Questo codice è già stato usato.')
    // Comes before the code is marked, so a code of another kind stays unused and still works at
    // its own service.
    const message = take(code, who, to)
    if (!message) return refused('Questo codice non si usa qui.')
    // The message is kept so that the same person, asking again, reads what she got.
    code.burnt = { by: who.id, message }
    return { message, data: { esito: true } }
  }
  legacy(service, 'customer', burn, refused('Accedi per usare il tuo codice.'))
}

burning('coupon_brucia_ottieni_a_tempo.php', ({ nome, lasts }, who, to) => {
  if (!lasts) return undefined
  give(offerOf(nome, { lasts }), { who, device: '' }, to)
  // A `lasts` of 5,400,000 ms is announced as 90 minutes.
  return `${nome}: hai ${Math.round(lasts / 60_000)} minuti per usarlo. Lo trovi tra i tuoi coupon.`
})

/** Money of the card, or its other credit. */
const loading = (isOther: boolean) => (code: PaperCode, who: Account, to: Instance) => {
  const { credit, nome } = code
  // `!!` makes a missing `isOther` false, so such a code counts as money of the card.
  if (!credit || !!code.isOther !== isOther) return undefined
  giveCredit(to, who, credit, { note: nome }, isOther)
  return isOther ? `Ti abbiamo caricato ${euros(credit)} Brezo+.` : `Ti abbiamo caricato ${money(credit)} sulla card.`
}
burning('coupon_brucia_carica_credito.php', loading(false))
burning('coupon_brucia_carica_credito_alternativo.php', loading(true))

/** Answers the coupons that she can use now. */
api('POST', 'out/coupons/redeem', 'anybody', ({ code, deviceUuid }, to, who) => {
  const owner = ownerOf(who, deviceUuid)
  redeem(code, owner, to)
  return { data: { availableCoupons: availableCoupons(owner, to) } }
})
