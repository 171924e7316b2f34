/*
 * Compares the total that the customer is shown with the one that a test backend books for the
 * same order. Each case starts its own backend, builds cart lines from the products it serves,
 * sets the shared `choices` and posts the order. The shop and the account in `state` are the
 * backend's own objects, so both sides calculate from the same options and discounts.
 */
import { beforeEach, expect, test } from 'vitest'
import { createBackend } from '../../backend/index'
import { state } from '../kernel/state'
import { offerOf, readProduct } from '../window/products'
import { type Choices, COURIER, choices, getCurrentCartStores, PICKUP, resetChoices, totalsOf } from './choices'
import { type Attribute, attributesOf, emptyCart, type Line, recounted, withoutLines } from './lines'
import { orderOf } from './order'

/**
 * Today at twelve, so that the kitchen's clock does not depend on when the tests run.
 */
const noon = () => new Date(new Date().setHours(12, 0, 0, 0)).getTime()

/** The delicatessen, and one of its customers, whom it may grant a discount. */
async function shop(opzioni: object = {}, card: object = {}) {
  const backend = await createBackend({ shop: 'lorvani' })
  backend.kitchen.now = noon
  Object.assign(backend.shop.opzioni, opzioni)
  const [giulia] = backend.accounts
  // The credit comes first, so that a case may override it through `card`.
  Object.assign(giulia, { saldo_credito: '5000' }, card)
  Object.assign(state, { GRUPPO: backend.shop, DATI: giulia, LOGIN: true })
  // Answers come back as text, because an accepted order is the bare word "ok" and not JSON;
  // callers parse the rest themselves.
  const ask = async (service: string, fields: object) => {
    const body = new URLSearchParams({ token: giulia.token, ...fields })
    const answer = await fetch(`${backend.url}/app/webservice/${service}`, { method: 'POST', body })
    return answer.text()
  }
  return { backend, ask }
}
type Shop = Awaited<ReturnType<typeof shop>>

/** A product as its page puts it into the cart. */
async function lineOf({ ask }: Shop, id: string, qnt: number, chosen: Attribute[] = []): Promise<Line> {
  const product = readProduct(JSON.parse(await ask('vetrina.php', { tipo: 'prodotto', prodotto: id })))
  const { nome, miniatura: img, attributi } = product
  // The offer's price is in cents, a line's in euros. `attributesOf` adds the chosen attributes
  // and what they cost for one piece.
  return { id, nome, img, attributi, qnt, prezzo: offerOf(product).price / 100, ...attributesOf(chosen) }
}

const added = (id: number, nome: string, prezzo: number): Attribute => ({
  id,
  nome,
  prezzo,
  prezzo_meno: 0,
  action: 'add',
})
const left = (id: number, nome: string, prezzo_meno: number): Attribute => ({
  ...{ id, nome, prezzo: 0, prezzo_meno, action: 'rem' },
})

const DOOR = { strada: 'Via Zamboni 33', citta: 'Bologna', cap: '40126', campanello: 'Ferri', piano: '2' }
const BY_COURIER: Partial<Choices> = { delivery: COURIER, address: DOOR, payment: 'radiopagamentocontrassegno' }

// `choices` is shared by the whole module, and a case assigns only some of its fields; the rest
// would linger from the case before.
beforeEach(resetChoices)

/**
 * Without `chosen`, a case goes by courier and is paid in cash at the door.
 */
type Case = {
  lines: [id: string, qnt: number, chosen?: Attribute[]][]
  chosen?: Partial<Choices>
  opzioni?: object
  card?: object
  coupon?: string
}
/**
 * The cases aim at rounding and at costs that depend on each other. With stracchino added and
 * formaggio left out, one piece costs 120 − 80 = 40 cents more, and two cost 80. Where the card's
 * credit pays, its 15% applies instead of the usual 10%. Cash at a pick-up adds neither a delivery
 * cost nor a payment cost.
 */
const CASES: Record<string, Case> = {
  'offers, also for cards, and cash at the door': {
    lines: [
      ['1102', 3],
      ['1101', 1],
    ],
  },
  'a variant and what is added and left out': {
    lines: [
      ['2201-1', 2],
      ['2101', 2, [added(21, 'stracchino', 1.2), left(4, 'formaggio', 0.8)]],
    ],
  },
  'a part of more than 1,000 euros for the courier': {
    lines: [['1205', 9]],
    opzioni: { consegna_corriere_costo_tipo: 'perc', consegna_corriere_costo: '12.5' },
  },
  'a part of odd cents for everything': {
    lines: [
      ['1102', 7],
      ['2101', 3, [added(23, 'burrata', 2.2)]],
    ],
    opzioni: { consegna_corriere_costo_tipo: 'perc', consegna_corriere_costo: '3.3' },
    card: { scontistica_nome: 'Amici', scontistica_perc: '7.5' },
    coupon: '2',
  },
  'the credit of a card, with a discount of its own': {
    lines: [['1102', 5]],
    chosen: { ...BY_COURIER, payment: 'radiopagamentoprepagata' },
    card: {
      scontistica_nome: 'Amici',
      scontistica_perc: '10',
      scontistica_prep_nome: 'Ricarica',
      scontistica_prep_perc: '15',
    },
    coupon: '1',
  },
  'a pick-up, which costs no more': {
    lines: [['1102', 4]],
    chosen: { delivery: PICKUP, payment: 'radiopagamentocontrassegno' },
  },
}

test.each(Object.entries(CASES))(
  'the customer sees what she pays: %s',
  async (_, { lines, chosen, opzioni, card, coupon }) => {
    const at = await shop(opzioni, card)
    const prodotti = await Promise.all(lines.map(line => lineOf(at, ...line)))
    // Has to come before the cart is built: `getCurrentCartStores` looks at the chosen delivery to
    // tell which stores can take the order.
    Object.assign(choices, chosen ?? BY_COURIER, { time: 'appena_possibile' })
    if (coupon) {
      // The cart holds only a coupon's id. Its discount is looked up in `choices.coupons`, so
      // without this list it would count as nothing.
      const answer = JSON.parse(await at.ask('carrello_coupon.php', {}))
      choices.coupons = answer.coupon
    }
    const cart = recounted({ ...emptyCart(), prodotti, coupon, negozio: String(getCurrentCartStores()[0].id) })
    const before = at.backend.purchases.list.length
    const answer = await at.ask('ordine_web.php?tipo=nuovo', {
      tipo: 'nuovo',
      json_ordine: JSON.stringify(orderOf(cart)),
    })
    expect(answer).toBe('ok')
    // Exactly one more purchase proves that the last one in the list, whose total is compared
    // next, belongs to this order.
    expect(at.backend.purchases.list.length).toBe(before + 1)
    // Both totals are whole cents, so they have to match exactly, without a tolerance for
    // rounding.
    expect(totalsOf(choices, cart).total).toBe(at.backend.purchases.list.at(-1)?.total)
    await at.backend.close()
  },
)

test('what has been ordered leaves the cart, and nothing else', () => {
  const line = (id: string, qnt: number, chosen: Attribute[] = []): Line => ({
    ...{ id, nome: id, prezzo: 1, img: '', attributi: '', qnt, ...attributesOf(chosen) },
  })
  const cheese = [added(4, 'stracchino', 1)]
  const sent = [line('1', 2), line('2', 1), line('2', 1, cheese), line('3', 0)]
  const cart = recounted({ ...emptyCart(), negozio_forzato: '2', coupon: '1', prodotti: [...sent, line('4', 1)] })
  cart.prodotti[0] = line('1', 3)
  const rest = withoutLines(cart, sent)
  expect(rest.prodotti.map(({ id, qnt }) => [id, qnt])).toEqual([
    ['1', 1],
    ['4', 1],
  ])
  expect(rest).toMatchObject({ articoli: 2, totale: 2, negozio_forzato: '2' })
  expect(rest.coupon).toBeUndefined()
  expect(withoutLines(cart, cart.prodotti)).toEqual(emptyCart())
})
