/*
 * Checks that the app's own readers get the same out of an answer in whichever dialect it is put.
 * Each entry of `ANSWERS` pairs a service with its reader; the test asks a running back end,
 * rewrites the answer with `said`, reads both forms and expects `differences` to find nothing. The
 * two back ends, one for each shop, serve all the tests, so carts and orders made along the way
 * stay in them.
 */
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest'
import { readCoupons, readMethods } from '../../src/basket/choices'
import { readMovement } from '../../src/card/movements'
import { readCheckout } from '../../src/cart/answers'
import { readProduct, readShowcase } from '../../src/catalogue/answers'
import { readCouponDetail } from '../../src/coupons/types'
import { readRecord } from '../../src/customer/record'
import { list, type Read, record } from '../../src/kernel/records'
import { readStores } from '../../src/orders/newOrder'
import { readOrders } from '../../src/orders/order'
import { readPrize } from '../../src/prizes/prices'
import { readConfiguration } from '../../src/shop/config'
import { readProductDetail } from '../../src/window/productDetail'
import { readProduct as readWare, readWindow } from '../../src/window/products'
import { TestParser, testStorage } from '../../tests/unit'
import { type Backend, createBackend, type ShopName } from '../index'
import { client } from '../testClient'
import { DIALECT_NAMES, type Dialect, said } from './dialects'

/**
 * Filled only in `beforeAll`, after the table of tests has been built. That is why `ANSWERS` holds
 * functions and not answers.
 */
const backends = {} as Record<ShopName, Backend>
beforeAll(async () => {
  vi.stubGlobal('DOMParser', TestParser)
  vi.stubGlobal('localStorage', testStorage())
  for (const shop of ['tarvello', 'lorvani'] as const) backends[shop] = await createBackend({ shop, dialect: '' })
})
afterAll(() => Promise.all(Object.values(backends).map(backend => backend.close())))

async function older(name: string, fields: Record<string, string> = {}, shop: ShopName = 'tarvello') {
  const { url, accounts } = backends[shop]
  const body = new URLSearchParams({ token: accounts[0].token, ...fields })
  return (await fetch(`${url}/app/webservice/${name}`, { method: 'POST', body })).json()
}

/** What a customer with two dishes in her cart is answered. */
async function ordering(method: string, path: string, fields?: object) {
  const { kitchen, accounts } = backends.tarvello
  // Fixed at eleven in the morning of the current day, so that what depends on the kitchen's clock
  // does not change with the hour at which the tests run.
  kitchen.now = () => new Date().setHours(11, 0, 0, 0)
  const app = client(backends.tarvello, accounts[0])
  await app.open(2)
  await app.call('POST', 'cart/items', {
    item: { productId: 102, quantity: 2, format: -1, composition: -1, details: [] },
  })
  return (await app.call<unknown>(method, path, fields)).data
}

/** Every service that has much to tell, and how the app reads it. */
const ANSWERS: [name: string, ask: () => Promise<unknown>, read: Read][] = [
  ['the configuration', () => older('dati_gruppo.php', { card: '0' }), readConfiguration],
  ['a customer', () => older('dati_cliente_full.php'), readRecord],
  ['the movements of her card', () => older('transazioni.php'), list(readMovement)],
  ['the prizes', () => older('catalogo_premi.php'), list(readPrize)],
  ['a coupon', () => older('coupon_new.php', { tipo: 'coupon', coupon: '101' }), readCouponDetail],
  ['the stores', () => ordering('GET', '../stores/takeaway'), readStores],
  ['the menu', () => ordering('GET', 'showcases/1'), readShowcase],
  ['a dish', () => ordering('GET', 'products/201'), readProduct],
  ['a checkout', () => ordering('GET', 'checkout', { getTimeslots: 1 }), readCheckout],
  ['the orders', () => ordering('GET', 'orders'), readOrders],
  ['a shop window', () => older('vetrina.php', { tipo: 'vetrina', vetrina: '1' }, 'lorvani'), readWindow],
  [
    'its products',
    () => older('vetrina.php', { tipo: 'pagina', pagina: '11' }, 'lorvani'),
    record({ prodotti: list(readWare) }),
  ],
  ['a product', () => older('vetrina.php', { tipo: 'prodotto', prodotto: '1101' }, 'lorvani'), readProductDetail],
  ['ways of delivery', () => older('get_delivery_settings.php', {}, 'lorvani'), readMethods],
  ['coupons for goods', () => older('carrello_coupon.php', {}, 'lorvani'), readCoupons],
]

/**
 * `Object` turns undefined and null into an empty record, so a side that lacks a branch gives
 * undefined instead of throwing.
 */
const at = (value: unknown, name: string) => Object(value)[name]
/**
 * Readers may leave a field out or give its empty form, and both count as the same. Zero and null
 * are not in this list: 0 against an empty text does not pass as nothing.
 */
const isNothing = (value: unknown) =>
  value === undefined || value === '' || value === false || (Array.isArray(value) && !value.length)

/** What is read otherwise than from our own server. What nobody reads, and markup, stays as it was written. */
function differences(own: unknown, other: unknown, written: [unknown, unknown], path = ''): string[] {
  if (Object.is(own, other) || (isNothing(own) && isNothing(other))) return []
  // Both readers passed on exactly what was written. If one answer has `1` and the other `"1"`,
  // and each is read unchanged, the field was not interpreted and is no difference.
  if (own === written[0] && other === written[1]) return []
  // What a reader has laid out anew stands elsewhere in the answer.
  if (written[0] === undefined && typeof own !== 'boolean' && String(own) === String(other)) return []
  if (typeof own !== 'object' || typeof other !== 'object' || !own || !other)
    return [`${path}: ${JSON.stringify(own)} is ${JSON.stringify(other)}`]
  // The names of both sides are joined, so a field that only one of them has is compared too.
  // Lists go the same way, by index, which gives paths such as `.items.0.price`.
  return [...new Set([...Object.keys(own), ...Object.keys(other)])].flatMap(name =>
    differences(at(own, name), at(other, name), [at(written[0], name), at(written[1], name)], `${path}.${name}`),
  )
}

const SPOKEN = DIALECT_NAMES.filter(name => name !== 'nameless')
describe.each(ANSWERS)('%s', (_, ask, read) => {
  test.each(SPOKEN)('is the same in "%s"', async dialect => {
    const answer = await ask()
    // An empty answer would read the same in any dialect and prove nothing.
    expect(Object.keys(Object(answer)).length).toBeGreaterThan(0)
    // The trip through JSON gives what would really arrive: fields that are undefined drop out,
    // and nothing is shared with `answer`.
    const other = JSON.parse(JSON.stringify(said(answer, dialect as Dialect)))
    expect(differences(read(answer), read(other), [answer, other])).toEqual([])
  })
})
