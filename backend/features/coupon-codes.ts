/*
 * Redeems two kinds of code. Those on paper come from the coupon store and are burnt by one
 * customer, through three services that share the checks of `burning` and differ in what they
 * give. The others sit in a map per instance with a count of uses, and `redeem` turns one into a
 * copy whose offer id is the code itself. By that id a second redemption is noticed and the
 * checkout finds the copy again.
 */
import { cents } from '../../src/kernel/util'
import { type Account, customerOf } from '../accounts'
import { type Copy, copiesOf, coupons, give, isExpired, type Owner, ownerOf } from '../coupons'
import { giveCredit } from '../movements'
import { availableCoupons } from '../orderCoupons'
import { euros, money } from '../prices'
import { api, type Instance, legacy, perInstance, Refusal } from '../registry'
import type { Offer, OrderCoupon, PaperCode } from '../shop/coupons'

/**
 * The paper services answer a refusal as an ordinary result with `esito` false, while `redeem`
 * throws.
 */
const refused = (message: string) => ({ message, data: { esito: false } })

const normal = (code: unknown) =>
  String(code ?? '')
    .trim()
    .toUpperCase()

/** A code on paper works once. `take` says what it is worth, and nothing for a code of another kind. */
function burning(
  service: string,
  take: (code: PaperCode, who: Account, uuid: string, to: Instance) => string | undefined,
) {
  legacy(service, ({ codice, token, uuid = '' }, to) => {
    const who = customerOf(token, to)
    if (!who) return refused('Accedi per usare il tuo codice.')
    const { paper } = coupons(to)
    const name = normal(codice)
    if (!name) return refused('Manca il codice: lo trovi sotto il disegno.')
    const code = Object.hasOwn(paper, name) ? paper[name] : undefined
    if (!code) return refused('Non conosciamo questo codice. Controlla di averlo scritto bene.')
    // Perhaps the answer has got lost.
    if (code.burnt?.by === who.id) return refused(`Hai già usato questo codice. ${code.burnt?.message}`)
    if (code.burnt) return refused('Questo codice è già stato usato.')
    // The code is burnt only after `take` has given something, so one brought to the wrong service
    // can still be used at the right one.
    const message = take(code, who, uuid, to)
    if (!message) return refused('Questo codice non si usa qui.')
    // The message is kept to be told again if the same customer sends the code once more.
    code.burnt = { by: who.id, message }
    return { message, data: { esito: true } }
  })
}

/**
 * `more` comes last, so that `redeem` can put the code in place of the id, which is otherwise the
 * name.
 */
const offerOf = (nome: string, more: Partial<Offer> = {}): Offer => ({
  id: nome,
  nome,
  descrizione: '',
  foto: 'event-calici.webp',
  ...more,
})

burning('coupon_brucia_ottieni_a_tempo.php', ({ nome, lasts }, who, device, to) => {
  if (!lasts) return undefined
  give(offerOf(nome, { lasts }), { who, device }, to)
  // `lasts` is in milliseconds: 1,800,000 reads as 30 minutes.
  return `${nome}: hai ${Math.round(lasts / 60_000)} minuti per usarlo. Lo trovi tra i tuoi coupon.`
})

/** Money of the card, or its other credit. */
const loading = (isOther: boolean) => (code: PaperCode, who: Account, _: string, to: Instance) => {
  const { credit, nome } = code
  // `!!` makes a missing `isOther` count as false, so a plain credit code fits the first service
  // and not the second.
  if (!credit || !!code.isOther !== isOther) return undefined
  giveCredit(to, who, credit, { note: nome }, isOther)
  return isOther ? `Ti abbiamo caricato ${euros(credit)} Brezo+.` : `Ti abbiamo caricato ${money(credit)} sulla card.`
}
burning('coupon_brucia_carica_credito.php', loading(false))
burning('coupon_brucia_carica_credito_alternativo.php', loading(true))

/**
 * `credito` is in euros, as the 10 of the ten-euro code shows, and goes through `cents` when the
 * copy is made.
 */
type Code = { nome: string; credito: number; left: number; order?: OrderCoupon }

/** Codes that the shop has printed or sold, and how often each can still be redeemed. */
const codes = perInstance(
  () =>
    new Map<string, Code>([
      [
        'GLICINE',
        {
          nome: 'Un dolce a scelta',
          credito: 0,
          left: 500,
          order: { gift: { dishes: [701, 702, 705, 706], price: 0 } },
        },
      ],
      ['TARVELLO10', { nome: 'Dieci euro di benvenuto', credito: 10, left: 500 }],
      ['PORTICO15', { nome: 'Il 15% sotto i portici', credito: 0, left: 500, order: { percent: 15 } }],
      ['FERRAGOSTO', { nome: 'Anguria per tutto il tavolo', credito: 0, left: 0 }],
    ]),
)

/**
 * Adding a known code again keeps its remaining uses, even 0, while a new one gets a single use.
 * The code must come trimmed and in capitals, since `redeem` looks it up in that form.
 */
export const addCode = (to: Instance, code: string, nome: string, credito: number) =>
  codes(to).set(code, { nome, credito, left: codes(to).get(code)?.left ?? 1 })

/** Gives what a code is worth. One that she has redeemed and not used yet is still hers. */
export function redeem(code: unknown, owner: Owner, to: Instance): Copy {
  const name = normal(code)
  const found = codes(to).get(name)
  if (!found) throw new Refusal('Non conosciamo questo codice. Controlla di averlo scritto bene.')
  // Used and expired copies count as well, so an owner redeems a code once however many uses are
  // left. Asked before `left`, so whoever took the last use hears that she has it already.
  if (copiesOf(owner, to).some(({ offer }) => offer.id === name)) throw new Refusal('Hai già riscattato questo codice.')
  if (!found.left) throw new Refusal('Questo codice è già stato usato.')
  found.left--
  const { nome, credito, order } = found
  return give(offerOf(nome, { id: name, credit: cents(credito), order }), owner, to)
}

/** The coupon of a code that was typed at the checkout. */
export const couponOf = (code: unknown, owner: Owner, to: Instance): Copy =>
  copiesOf(owner, to).find(copy => copy.offer.id === normal(code) && !copy.used && !isExpired(copy, to)) ??
  redeem(code, owner, to)

/** Answers the coupons that she can use now. */
api('POST', 'out/coupons/redeem', ({ code, customerToken, deviceUuid }, to) => {
  const owner = ownerOf(customerToken, deviceUuid, to)
  redeem(code, owner, to)
  // Read after `redeem`, so that the new copy can be among them.
  return { data: { availableCoupons: availableCoupons(owner, to) } }
})
