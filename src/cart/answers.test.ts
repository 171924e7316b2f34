/*
 * Holds readCheckout to what the screens count on: the many spellings of an empty value, the type
 * that each kind of field ends up with, and lines that can be sent back unchanged.
 */
import { expect, test } from 'vitest'
import { readCheckout } from './answers'

test('nothing, null and an empty list are the same to a screen', () => {
  const dish = { description: 'Diavola', productId: 1, variations: [] }
  // The same items are read twice, directly and inside a group, and both must agree. The second
  // group, `{}`, has no items and still has to give an empty list.
  for (const variations of [undefined, null, '', []]) {
    const items = [{ details: [{ ...dish, variations }], menuItems: null }]
    const { cart, options } = readCheckout({ cart: { items, notes: null, groupedItems: [{ items }, {}] } })
    expect(cart.items[0].details).toMatchObject([dish])
    expect(cart.groupedItems?.map(group => group.items.length)).toEqual([1, 0])
    expect([cart.notes, cart.subcarts, options.formats]).toEqual(['', [], []])
  }
  // Here `items` is an object with the key 1 instead of an array and must be read as a list too.
  // The first menu item has one dish without variations, hence [[]]; the second has no dishes,
  // hence [].
  const menuItems = [{ details: [{}] }, { details: null }]
  const [line] = readCheckout({ cart: { items: { 1: { menuItems } } } }).cart.items
  expect(line.menuItems?.map(({ details }) => details.map(({ variations }) => variations))).toEqual([[[]], []])
})

test('what is reckoned with is a number, a no is a no, a text stays a text, and an id what it was', () => {
  const options = { deliveryPriceDescription: 3, maxNotesCharacters: '90', requireAddress: '0', askForCashToPay: '1' }
  // The ids '7' and 2 keep their types, whereas '0' as cartPaymentId means none.
  const cart = { id: '7', storeId: 2, type: '3', amount: '7.50', notes: 12, floor: 2, isSlave: '', cartPaymentId: '0' }
  const read = readCheckout({ cart, options, deliveryPrice: '' })
  expect([read.deliveryPrice, read.cart.cartPaymentId]).toEqual([undefined, undefined])
  expect(read).toMatchObject({
    cart: { id: '7', storeId: 2, type: 3, amount: 7.5, notes: '12', floor: '2', isSlave: false },
    options: { deliveryPriceDescription: '3', maxNotesCharacters: 90, requireAddress: false, askForCashToPay: true },
  })
})

test('a line goes back to the server with nothing more than came from there', () => {
  const line = { id: 1, uuid: 'a', productId: '201', description: 'Diavola', quantity: 1, price: 7, amount: 7 }
  const sent = { ...line, format: -1, composition: -1, productCode: '0201', isStatic: false, details: [] }
  const [read] = readCheckout({ cart: { items: [sent] } }).cart.items
  // Compared as JSON, where undefined fields drop out. The code '0201' must keep its leading zero.
  expect(JSON.parse(JSON.stringify(read))).toEqual(sent)
})
