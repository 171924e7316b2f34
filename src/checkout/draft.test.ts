/*
 * Checks how a Draft combines the server's answers with the choices kept on the phone, and when
 * isAgreed accepts a cart that comes back. `answer` makes a server answer and `draftOf` feeds it
 * to a new draft. The choices live in the shared `cartRecord`, so tests change them there and read
 * the draft's getters again, which compute their result on each read.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { testStorage } from '../../tests/unit'
import { cartRecord } from '../cart/record'
import type { Cart, Checkout, CheckoutOptions, LocalCartInfo } from '../cart/types'
import { CartType } from '../kernel/enums'
import { state } from '../kernel/state'
import { isAgreed } from './agreement'
import { Draft } from './draft'

// `cartRecord` and `state` are shared by the whole module, so choices from one test would
// otherwise leak into the next.
beforeEach(() => {
  vi.stubGlobal('localStorage', testStorage())
  cartRecord.localCartInfo = {}
  // Any text key yields its own name followed by %1%, so expectations can name keys. A composed
  // text has the mark filled in, as in 'timeslot_gone 12:30'.
  state.LINGUA = new Proxy({}, { get: (_, key) => `${String(key)} %1%` })
})

/**
 * `cart` and `options` are laid over the defaults field by field. Any other key replaces its
 * default whole, so `payments: undefined` takes the payments away.
 */
type Changes = Partial<Omit<Checkout, 'cart' | 'options'>> & { cart?: Partial<Cart>; options?: CheckoutOptions }

const slots = (...times: string[]) => times.map(timeslot => ({ timeslot, label: timeslot }))

/** What the server answers of a dinner that is fetched today and paid on the phone or at the counter. */
const answer = ({ cart, options = {}, ...more }: Changes = {}): Checkout => ({
  cart: { type: CartType.takeAway, day: 'today', amount: 12, items: [], ...cart } as unknown as Cart,
  options: { requireTimeslots: true, ...options },
  payments: [
    { id: 1, description: 'Contanti', askForCashInfo: true },
    { id: 2, description: 'Carta' },
  ],
  parsedTimeslots: slots('12:00', '12:30'),
  ...more,
})

/**
 * The choices must be in place before `take`, which compares them with the answer and may clear a
 * time that is gone.
 */
function draftOf(changes?: Changes, chosen: LocalCartInfo = {}) {
  const draft = new Draft()
  cartRecord.localCartInfo = chosen
  draft.take(answer(changes))
  return draft
}

/**
 * With an amount of 12, the order's own payment 1 goes before this 9; with an amount of 0, the 9
 * is taken first.
 */
const free = { needsToSkipPaymentSelection: true, defaultCartPayment: { id: 9 } }

// The defaults offer payments 1 and 2. A ticked 3 is therefore not found, and null is sent as long
// as the customer has to choose. With an empty list there is nothing to compare with, so a ticked
// 2 is kept even against the order's own 1.
test.each<[string, Changes, chosen: number | undefined, sent: number | undefined | null]>([
  ['what is ticked', {}, 2, 2],
  ['nothing where nothing is ticked', {}, undefined, null],
  ['nothing in place of what is offered no more', {}, 3, null],
  [
    'what the server has ticked, where it reckons with it',
    { cart: { cartPaymentId: 1 }, options: { usePromosInCheckout: true } },
    2,
    1,
  ],
  [
    "the shop's own at a table",
    { cart: { type: CartType.table }, options: { defaultCartPayment: { id: 9 } } },
    undefined,
    9,
  ],
  [
    'what is ticked, at a table too',
    { cart: { type: CartType.table }, options: { defaultCartPayment: { id: 9 } } },
    2,
    2,
  ],
  ["the shop's own for what costs nothing", { cart: { amount: 0 }, options: free }, undefined, 9],
  ["the shop's own where nobody is asked", { options: free }, undefined, 9],
  ["the order's own where nobody is asked", { cart: { cartPaymentId: 1 }, options: free }, undefined, 1],
  [
    'the only one where nobody is asked, and none is named',
    { payments: [{ id: 4, description: 'Carta' }], options: { needsToSkipPaymentSelection: true } },
    undefined,
    4,
  ],
  ["the order's own where none is offered", { cart: { cartPaymentId: 1 }, payments: undefined }, undefined, 1],
  ['what was ticked while there were some', { cart: { cartPaymentId: 1 }, payments: [] }, 2, 2],
  ['nothing where the shop hides several, and names none', { options: { needsToSkipPaymentSelection: true } }, 3, null],
])('the payment that is sent is %s', (_, changes, cartPaymentId, sent) => {
  expect(draftOf(changes, { cartPaymentId }).cartPaymentId).toBe(sent)
})

test('a chosen time stays while it is free on its day, and is named when it has gone', () => {
  // Full times arrive apart and unsorted; they must end up among the free ones by the minute,
  // marked as sold out.
  const draft = draftOf({ soldOutTimeslots: slots('12:15', '11:45') }, { timeslot: '12:30', day: 'today' })
  expect(draft.timeslots.map(({ timeslot, soldOut }) => [timeslot, !!soldOut])).toEqual([
    ['11:45', true],
    ['12:00', false],
    ['12:15', true],
    ['12:30', false],
  ])
  // The time is settled here, so the obstacle moves on to the payment, which nobody has ticked.
  expect([draft.selectedTimeslot, draft.obstacle]).toEqual(['12:30', 'selforder_pick_payment_method %1%'])
  // Days and times are not in every answer.
  draft.take(answer({ parsedTimeslots: undefined }))
  expect([draft.selectedTimeslot, draft.timeslots.length]).toEqual(['12:30', 4])

  // 12:30 is not among the free times any more: the choice is cleared, and the draft remembers the
  // time to name it in the obstacle.
  draft.take(answer({ parsedTimeslots: slots('13:00') }))
  expect([draft.selectedTimeslot, draft.obstacle]).toEqual([null, 'timeslot_gone 12:30'])
  cartRecord.localCartInfo = { timeslot: '13:00', day: 'today' }
  // Without a days picker the day is left out, and the time stands alone.
  expect(draft.due).toBe('13:00')
  // After midnight the same time is another one.
  draft.take(answer({ cart: { day: 'tomorrow' }, parsedTimeslots: slots('13:00') }))
  // 13:00 is free here but was chosen for 'today', so it is cleared without counting as gone. The
  // obstacle is the plain request for a time.
  expect([draft.selectedTimeslot, draft.obstacle]).toEqual([null, 'selforder_pick_timeslot %1%'])

  // An empty list, unlike an absent one, replaces the times, and an order that requires one is
  // then blocked before anything else is looked at.
  draft.take(answer({ parsedTimeslots: [] }))
  expect([draft.canCheckoutOrder, draft.obstacle]).toEqual([false, 'selforder_noTimeslotsAvailable %1%'])
})

test.each([[undefined], [[]]])('nobody is asked to choose from %j', none => {
  for (const needsToSkipPaymentSelection of [false, true]) {
    // A missing list and an empty one must act alike, whether or not payments are hidden. The time
    // is chosen beforehand, since its absence would be a lack of its own.
    const options = { needsToSkipPaymentSelection, useAdditionalDeliveryMethods: true, additionalDeliveryMethods: none }
    expect(draftOf({ options, payments: none }, { timeslot: '12:00' }).lack).toBeUndefined()
  }
})

test('an order lacks one thing after the other', () => {
  const bike = [{ id: 7, description: 'In bicicletta', valid: true }]
  const options = { mandatoryPlaceHolder: true, useAdditionalDeliveryMethods: true, additionalDeliveryMethods: bike }
  const changes = { cart: { type: CartType.delivery, zone: {} }, options }
  // A placeholder of blanks is trimmed and counts as missing.
  const draft = draftOf(changes, { placeholder: '  ' })
  state.GRUPPO = { opzioni: { deliveryFormSettings: { mandatoryDoorbellInCheckout: '1' } } } as never
  const lacks = [draft.lack]
  // Adds to the earlier choices instead of replacing them, so each call removes one lack and
  // uncovers the next.
  const choose = (more: LocalCartInfo) => {
    cartRecord.localCartInfo = { ...cartRecord.localCartInfo, ...more }
    lacks.push(draft.lack)
  }
  choose({ placeholder: 'Ada' })
  choose({ timeslot: '12:00' })
  choose({ cartPaymentId: 1 })
  // The method id '7' matches the offered 7 although it is a text. The empty doorbell is then the
  // last lack, and the filled one leaves none.
  for (const doorbell of ['', 'Rossi']) {
    const cart = { ...changes.cart, deliveryMethodId: '7', doorbell }
    draft.take(answer({ cart, options }))
    lacks.push(draft.lack)
  }
  expect(lacks.map(lack => lack && [lack.text.replace(' %1%', ''), lack.at])).toEqual([
    ['error_insert_placeholder', 'end'],
    ['selforder_pick_timeslot', 'top'],
    ['selforder_pick_payment_method', 'end'],
    ['Selezionare metodo di consegna per il tuo ordine', 'top'],
    ['important_delivery_info_missing', 'top'],
    undefined,
  ])
})

test('what she has written is not overwritten, and what the app has written for her is not shown', () => {
  const draft = draftOf(
    { cart: { placeholder: 'Giulia' } },
    { cashNotes: [{ sent: 'PAGO CON 50 Piano 2', own: 'Piano 2' }] },
  )
  expect(draft.placeholder).toBe('Giulia')
  // The server repeats the name it sent before. Since that is no news against the previous answer,
  // the typed one stays.
  draft.placeholder = 'Ada'
  // The notes match the `sent` text despite the trailing blank, because both are trimmed, and are
  // replaced by the `own` part.
  draft.take(answer({ cart: { placeholder: 'Giulia', notes: 'PAGO CON 50 Piano 2 ' } }))
  expect([draft.placeholder, draft.cart?.notes]).toEqual(['Ada', 'Piano 2'])
})

const dish = (uuid: string, more = {}) => ({
  uuid,
  productId: 4,
  quantity: 1,
  format: 1,
  amount: 6,
  details: [],
  ...more,
})
/**
 * Both sides of the comparison start from this cart; each row changes the one that comes back.
 */
const dinner = { items: [dish('a'), dish('b')], notes: 'Piano 2', road: 'Via delle Acacie', houseNumber: '8' }

test.each<[string, isAgreed: boolean, cart: object, options?: CheckoutOptions]>([
  ['in another order', true, { items: [dish('b'), dish('a')] }],
  [
    'with numbers as texts, and without what is not told',
    true,
    { amount: '12', day: undefined, notes: ' ', deliveryMethodId: 0 },
  ],
  ['with one dish more', false, { items: [dish('a'), dish('b'), dish('c')] }],
  ['with another dish', false, { items: [dish('a'), dish('b', { productId: 5 })] }],
  ['with another price', false, { amount: 13 }],
  ['with another price, where the checkout alone knows it', true, { amount: 13 }, { usePromosInCheckout: true }],
  ['for another day', false, { day: 'tomorrow' }],
  ['for another door', false, { houseNumber: '9' }],
  ['with other notes', false, { notes: 'Piano 3' }],
])('a cart that comes back %s is what she has agreed to: %s', (_, expected, cart, options) => {
  // The row's options go to the agreed side alone. That is where usePromosInCheckout makes a
  // returned amount of 13 acceptable against the agreed 12.
  const agreed = answer({ cart: dinner as never, options })
  expect(isAgreed(answer({ cart: { ...dinner, ...cart } as never }), agreed)).toBe(expected)
})
