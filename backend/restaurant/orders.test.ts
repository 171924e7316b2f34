/*
 * Drives a running back end through the life of an order: taken, paid at the bank, refused, shown
 * and repeated. Each test gets a back end of its own with a clock that stands still, fills a cart
 * through hungry, and compares the replies with what the kitchen and the accounts hold in memory.
 * Tests also change those objects directly between two calls, to play what happens meanwhile at
 * the counter or in the stock.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { CartType } from '../../src/kernel/enums'
import { type Backend, createBackend } from '../index'
import { CASH, ONLINE } from '../shop/orderable'
import { client } from '../testClient'

/**
 * The sums below rest on a ragù at 12 €: two of them make 24 points, and one less 5 € of credit
 * leaves 7 € to pay.
 */
const [RAGU, PANNA_COTTA, TIRAMISU] = [401, 702, 701]

let backend: Backend
beforeEach(async () => {
  backend = await createBackend()
  // Eleven o'clock today, so that the 12:30 which order asks for still lies ahead, whatever the
  // hour of the run.
  const noon = new Date().setHours(11, 0, 0, 0)
  backend.kitchen.now = () => noon
  // Accepting an order counts down only the dishes listed here, so an empty stock sets no limit
  // until a test fills it.
  backend.kitchen.stock = {}
})
afterEach(() => backend.close())

type Reply = { order: { id: number }; paymentUrl?: string }

/** Somebody with some dishes in her cart. */
async function hungry(who?: Backend['accounts'][number], dishes: Record<number, number> = { [RAGU]: 1 }) {
  const app = client(backend, who)
  await app.open(CartType.takeAway)
  // Integer keys come out in ascending order and as strings, so Tiramisù (701) is sent before
  // Panna cotta (702) however a test writes them.
  const items = Object.entries(dishes).map(([productId, quantity]) => ({ productId, quantity, format: -1 }))
  await app.call('POST', 'cart/bulk-items', { items })
  // Every call checks out the current cart, so a second one plays a repeated request. Cash is
  // accepted at once; ONLINE answers a paymentUrl while something is left to pay.
  const order = (cartPaymentId = CASH) =>
    app.call<Reply>('POST', 'checkout', { deliveryTime: '12:30', cartPaymentId, notes: 'Senza posate' })
  return { ...app, order }
}

/**
 * Fields go as a form by POST; without them it is a GET, and the path may bring its own query. The
 * answer is plain text, so JSON is parsed by the caller.
 */
const legacy = async (path: string, fields?: Record<string, string | undefined>) => {
  const body = fields && new URLSearchParams(fields as Record<string, string>)
  return (await fetch(`${backend.url}/app/webservice/${path}`, { method: body ? 'POST' : 'GET', body })).text()
}

test('an order is taken once, with its dishes, the credit and the points', async () => {
  const [giulia] = backend.accounts
  Object.assign(giulia, { saldo_credito: '5', saldo_punti: '100' })
  backend.kitchen.stock = { [RAGU]: 3 }
  const { call, order } = await hungry(giulia, { [RAGU]: 2 })
  await call('PUT', 'cart/prepaid-discount', { amount: 4.5 })
  // Spent at the counter meanwhile, and given back.
  giulia.saldo_credito = '4.49'
  expect(await order()).toMatchObject({ status: 41, message: expect.stringContaining('credito') })
  giulia.saldo_credito = '5'
  const first = await order()
  // Its answer was lost.
  expect(await order()).toEqual(first)
  // The accepted cart keeps its reply and gives it again, so the repeated request neither adds an
  // order nor takes from the stock: 3 less 2 leaves 1.
  expect(backend.kitchen.orders).toHaveLength(1)
  expect(backend.kitchen.stock).toEqual({ [RAGU]: 1 })
  expect(giulia).toMatchObject({ saldo_credito: '0.50', saldo_punti: '100' })
  // She pays the rest when she fetches it, and the shop says so. Her card tells where both have gone.
  await legacy('negozio.php', { chiave: backend.key, ordine: `Ordine #${first.data.order.id}` })
  const [points, credit] = JSON.parse(await legacy('transazioni.php', { token: giulia.token }))
  const note = `Ordine #${first.data.order.id}`
  expect([points, credit]).toMatchObject([
    { note, punti: 24 },
    { note, punti: 0, importo: 4.5 },
  ])
  expect(giulia.saldo_punti).toBe('124')
})

test('a time is gone when the kitchen has enough to do', async () => {
  const { kitchen, accounts } = backend
  // Each round needs a cart of its own: one already ordered would just repeat its reply and take
  // up no more of 12:30.
  for (let orders = 0; orders < 4; orders++) expect((await (await hungry(accounts[0])).order()).data).toBeTruthy()
  const late = await hungry(accounts[1])
  expect(await late.order()).toMatchObject({ status: 41, message: expect.stringContaining('orario') })
  const { soldOutTimeslots } = (await late.call('GET', 'checkout', { getTimeslots: 1 })).data
  expect(soldOutTimeslots).toMatchObject([{ timeslot: '12:30' }])
  expect(kitchen.orders).toHaveLength(4)
})

test('an order is seen, and repeated, by nobody but who has made it', async () => {
  const [giulia, marco] = backend.accounts
  backend.kitchen.checkout = { allowUnloggedOrders: 1 }
  const [hers, his, guest, stranger] = [
    await hungry(giulia),
    await hungry(marco),
    await hungry(),
    client(backend),
  ] as const
  for (const { call, order, common } of [hers, guest]) {
    const { id } = (await order()).data.order
    // Clones are asked for by the cart's id, but the client knows its uuid, so the id is looked up
    // in the kitchen.
    const cartId = backend.kitchen.carts.get(common.currentCartUuid)?.id
    const seen = async (by: Pick<typeof his, 'call'>) => {
      const one = await by.call<object | null>('GET', `orders/${id}`)
      const again = await by.call<object | null>('POST', `carts/${cartId}/clones`)
      return [!!one.data, !!again.data]
    }
    expect(await seen({ call })).toEqual([true, true])
    // One has another account, the other has none and a different device, so both ways of owning
    // an order are tried.
    for (const other of [his, stranger]) expect(await seen(other)).toEqual([false, false])
  }
})

test('the bank takes what it has asked for, or nothing', async () => {
  const [giulia] = backend.accounts
  giulia.saldo_credito = '5'
  const { call, order } = await hungry(giulia)
  await call('PUT', 'cart/prepaid-discount', { amount: 5 })
  // Keeps the last part of the path with its query, which is what legacy takes. Without a
  // paymentUrl, new URL throws and the test fails.
  const toBank = async () => {
    const address = new URL((await order(ONLINE)).data.paymentUrl ?? '')
    return {
      page: address.pathname.split('/').at(-1) + address.search,
      ordine: address.searchParams.get('ordine') ?? '',
    }
  }
  const { page, ordine } = await toBank()
  expect(await legacy(page)).toContain('Paga 7,00\u00a0€')
  // The credit is spent at the counter, and the app has read the cart since.
  giulia.saldo_credito = '1'
  // Reading the cart lowers its credit to the 1 € left. It now comes to 11 € while the order at
  // the bank still says 7 €, so payOrder withdraws it.
  await call('GET', 'checkout')
  expect(await legacy('paga.php', { ordine })).toContain('Non ti abbiamo addebitato nulla')
  // An unpaid order does not close its cart, so the same cart can be ordered again, at the new
  // total.
  const second = await toBank()
  expect(await legacy(second.page)).toContain('Paga 11,00\u00a0€')
  expect(await legacy('paga.php', { ordine: second.ordine })).toContain('Pagamento riuscito')
  expect(giulia.saldo_credito).toBe('0.00')
})

test('the same order again has what is still there, and says what is not', async () => {
  const [giulia] = backend.accounts
  const { call, common, order } = await hungry(giulia, { [RAGU]: 2, [PANNA_COTTA]: 3, [TIRAMISU]: 1 })
  await call('PUT', 'cart/prepaid-discount', { amount: 5 })
  await order()
  const first = backend.kitchen.orders[0].cart
  const again = () => call('POST', `carts/${first.id}/clones`)

  // Set after the order, which therefore took nothing from it. Of 2, 3 and 1 dishes, the clone can
  // have 2 ragù and 1 panna cotta.
  backend.kitchen.stock = { [PANNA_COTTA]: 1, [TIRAMISU]: 0 }
  const { cart } = (await again()).data
  expect(cart).toMatchObject({ totalQuantity: 3, notes: '', storeId: 1, type: CartType.takeAway })
  expect([cart.id, cart.uuid]).not.toEqual([first.id, first.uuid])
  expect(first.items).toHaveLength(3)
  // The checkout answers for the current cart, so the client has to be moved to the clone first.
  common.currentCartUuid = cart.uuid
  expect((await call('GET', 'checkout')).message).toMatch(/1 Tiramisù, 2 Panna cotta/)
  // What was missing is told once, and the next reading is silent.
  expect((await call('GET', 'checkout')).message).toBeUndefined()

  backend.kitchen.menu = []
  expect(await again()).toMatchObject({ status: 422, message: expect.stringContaining('niente') })
})
