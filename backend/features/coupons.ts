import { api, type Instance, perInstance, Refusal } from '../registry'

type Coupon = { id: number; coupon: { nome: string }; creditoCaricato: number }
type Code = { nome: string; credito: number; left: number }

/** Codes that the shop has printed or sold, and how often each can still be redeemed. */
const codes = perInstance(
  () =>
    new Map<string, Code>([
      ['GLICINE', { nome: 'Un dolce a scelta', credito: 0, left: 500 }],
      ['TARVELLO10', { nome: 'Dieci euro di benvenuto', credito: 10, left: 500 }],
      ['FERRAGOSTO', { nome: 'Anguria per tutto il tavolo', credito: 0, left: 0 }],
    ]),
)

/** What each customer, or each device without one, has redeemed. */
const redeemed = perInstance(() => new Map<unknown, { codes: Set<string>; coupons: Coupon[] }>())

export const addCode = (to: Instance, code: string, nome: string, credito: number) =>
  codes(to).set(code, { nome, credito, left: codes(to).get(code)?.left ?? 1 })

api('POST', 'out/coupons/redeem', ({ code, customerToken, deviceUuid }, to) => {
  const name = String(code ?? '')
    .trim()
    .toUpperCase()
  const found = codes(to).get(name)
  if (!found) throw new Refusal('Non conosciamo questo codice. Controlla di averlo scritto bene.')
  const who = customerToken || deviceUuid
  const mine = redeemed(to).get(who) ?? { codes: new Set(), coupons: [] }
  if (mine.codes.has(name)) throw new Refusal('Hai già riscattato questo codice.')
  if (!found.left) throw new Refusal('Questo codice è già stato usato.')
  found.left--
  mine.codes.add(name)
  mine.coupons.push({ id: mine.coupons.length + 1, coupon: { nome: found.nome }, creditoCaricato: found.credito })
  redeemed(to).set(who, mine)
  return { data: { availableCoupons: mine.coupons } }
})
