/*
 * Runs the checkout screen against a local server and compares the recorded steps of a kiosk
 * subclass with those expected. A test steers the server through `otherwise`, which may answer a
 * request itself, and `orderAnswers`, a queue used up by orders. Both outlive a single test, so
 * the hooks and the order of pushes matter.
 */
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { testServer, testStorage } from '../../tests/unit'
import { cartRecord } from '../cart/record'
import { env } from '../kernel/env'
import { handleCanaryOverride } from '../kernel/jsonApi'
import { state } from '../kernel/state'
import { SelforderCheckoutModal } from './checkout'
import type { Reply } from './sending'

const answer = {
  cart: { uuid: 'c', items: [], amount: 12, type: 1 },
  options: { allowUnloggedOrders: 1 },
  payments: [{ id: 12, description: 'Carta' }],
}
const made: Reply = { paymentUrl: 'terminal://1', order: { id: 7 } }
/** To the next orders; then they are made. */
const orderAnswers: unknown[] = []
/** What another server answers. */
let otherwise: (service: string, isOrder: boolean) => string | [status: number, text: string] | undefined = () =>
  undefined

let server: Awaited<ReturnType<typeof testServer>>
beforeAll(async () => {
  // An order arrives as a tunnelled POST, known by its override header. The service is what lies
  // between `selforder/` and the query: `/selforder/orders?x=1` gives `orders`.
  server = await testServer(({ url, headers }) => {
    const isOrder = headers['x-http-method-override'] === 'POST' && url.endsWith('selforder/checkout')
    const service = url.replace(/.*selforder\/|\?.*/g, '')
    return otherwise(service, isOrder) ?? JSON.stringify({ data: isOrder ? (orderAnswers.shift() ?? made) : answer })
  })
})
afterAll(() => server.close())
afterEach(() => {
  vi.useRealTimers()
  otherwise = () => undefined
})
beforeEach(() => {
  vi.stubGlobal('localStorage', testStorage())
  vi.stubGlobal('window', {})
  Object.assign(env, { ZELTO_SERVER_BASE_URL: server.root, WEBSERVICE_ROOT: server.root })
  handleCanaryOverride()
  state.cart = { uuid: 'c', storeId: 1 }
  cartRecord.localCartInfo = {}
  state.MAIN_REQUEST = { totem: '1' } as never
})

/** Asks nothing before, takes the money itself, and makes room for the next customer. */
class Kiosk extends SelforderCheckoutModal {
  override askForCheckoutConfirm = false
  steps: string[] = []
  isApproved = true

  override async ask() {
    this.steps.push('ask')
    return true
  }
  override async pay({ paymentUrl }: Reply) {
    this.steps.push(`pay ${paymentUrl}`)
    // `checkoutCart` wraps this bare string with `Object()`, so `fail` finds neither message nor
    // status and opens no dialog.
    if (!this.isApproved) throw 'Carta rifiutata'
  }
  override async thank({ order }: Reply) {
    this.steps.push(`thank ${order?.id}`)
  }
}

const another = { id: 7, cart: { uuid: 'another' } }

test.each<[string, status: number, list: unknown, step: string]>([
  ['names no carts', 200, [{ id: 7 }], 'thank undefined'],
  ['is missing', 404, [], 'thank undefined'],
  ['names other carts', 200, [another, { id: 8 }], 'Scaduto'],
  ['is empty', 200, [], 'Scaduto'],
])(
  'after an answer without a word, and with its cart closed, the list of orders decides: it %s',
  async (name, status, list, step) => {
    // Only the clock is faked: timers stay real, so requests to the server still run.
    vi.useFakeTimers({ toFake: ['Date'] })
    let isClosed = false
    otherwise = (service, isOrder) => {
      isClosed ||= isOrder
      if (service === 'cart' && isClosed) return [410, '{"status":49,"message":"Scaduto"}']
      if (service !== 'orders') return isOrder ? '{}' : undefined
      // By now every order is in it.
      vi.setSystemTime(Date.now() + 30_000)
      return [status, JSON.stringify({ data: { list } })]
    }
    // Each row needs its own cart, because the module remembers the uuid that was finished last
    // and would skip a second end for it.
    state.cart.uuid = name
    const kiosk = new Kiosk({})
    kiosk.fail = async ({ message = '' }) => void kiosk.steps.push(message)
    await kiosk.onShown()
    await kiosk.setPayment({ id: 12, description: 'Carta' })
    await kiosk.checkoutCart()
    // No `pay` is recorded, since the answer `{}` has no payment address, and no `ask`, since the
    // list has settled it.
    expect(kiosk.steps).toEqual([step])
  },
)

test('a kiosk replaces the questions, the payment and the end, and nothing else', async () => {
  const kiosk = new Kiosk({})
  await kiosk.onShown()
  await kiosk.setPayment({ id: 12, description: 'Carta' })
  kiosk.isApproved = false
  await kiosk.checkoutCart()
  // The refused payment must also take back `isOrdering`, or the cart would still count as being
  // ordered.
  expect([kiosk.steps, cartRecord.localCartInfo.isOrdering]).toEqual([['pay terminal://1'], false])
  kiosk.isApproved = true
  kiosk.steps = []
  // One that says nothing may have come from nowhere.
  orderAnswers.push({})
  // The first send uses up `{}` and the cart is still open, so `ask` comes; the second send finds
  // the queue empty and gets `made`.
  await kiosk.checkoutCart()
  expect(kiosk.steps).toEqual(['ask', 'pay terminal://1', 'thank 7'])
})
