/*
 * Turns a stored cart into the answer the app draws its checkout from. Sums come from `totalsOf`
 * in cents and become euros, or text, only while the answer is put together. `checkoutOf` is the
 * way in: it joins the cart from `shownCart`, the rules of the form from `optionsOf`, the
 * payments, and what promotions, coupons, tables and kiosks add. Who asks matters as much as the
 * cart, since her own part, her credit and her language shape the result. Later spreads win over
 * earlier ones throughout, so the order of the fields is part of the logic.
 */
import { CART_TYPE, CartType } from '../../src/kernel/enums'
import { cents, parseJson } from '../../src/kernel/util'
import { euros, money } from '../common/money'
import type { CartItem, Checkout, CheckoutOptions, TableServiceDialog } from '../common/records'
import type { Instance } from '../server/registry'
import { nameOf } from '../server/stores'
import { inLanguage } from '../server/translations'
import { CASH, FORMATS } from '../shop/orderable'
import type { Asked } from './asked'
import { isOthersCredit, paymentsFor } from './carts'
import { couponOwner, kioskOptions, kioskTable, pictured, soonestAt } from './kiosk'
import { daysOf, kitchen, quickGuestOf, type StoredCart, slotsOf } from './kitchen'
import { couponFields } from './orderCoupons'
import { CREDIT, totalsOf } from './prices'
import { promoFields, trackOf } from './promos'
import { COVERS, guestOf, payingGuest, tableNameOf } from './tables'

/** A line for what is no dish. `cents` are those of one. */
export function lineFor(description: string, cents: number, quantity = 1): CartItem {
  // `price` stays that of one piece while `amount` is that of the line: 250 cents twice give 2.5
  // and 5. Multiplying before the conversion keeps the arithmetic in whole cents.
  const price = euros(cents)
  // The description doubles as the uuid, so two such lines with the same text would share one.
  // Whoever needs to tell them apart overrides it, as the credit line does.
  return {
    ...{ id: 1, uuid: description, productId: 0, description, quantity, price, format: -1, composition: -1 },
    details: [{ description, productId: 0, portion: 0, price, variations: [] }],
    amount: euros(cents * quantity),
  }
}

/** The checkout shows a coupon by itself; once it is an order, it stands among the dishes. */
function deductions(cart: StoredCart): CartItem[] {
  // Both sums are positive here and turn negative only as they become lines: an `off` of 383
  // becomes a line of -3.83.
  const { off, credit } = totalsOf(cart)
  const lines: CartItem[] = []
  // Before the order is sent the discount stays out of the lines, because the app gets it beside
  // them and adding both up would count it twice.
  if (cart.ordered && off) lines.push(lineFor(cart.coupon?.offer.nome ?? '', -off))
  // Unlike the coupon, credit is a line before and after ordering. Its `subcartUuid` puts it among
  // the dishes of the paying guest; without one it falls into the group for everybody.
  if (credit)
    lines.push({
      ...lineFor('Credito della card', -credit),
      ...{ uuid: CREDIT, isPrepaidDiscount: 1, subcartUuid: payingGuest(cart)?.uuid },
    })
  return lines
}

/** Who shares a table sees who has ordered what. */
function grouped({ guests = [] }: StoredCart, items: CartItem[]) {
  const [first, ...others] = guests
  // With nobody or one guest there is nothing to divide: a single group without a name takes the
  // whole list, even an empty one.
  if (!others.length) return [{ name: '', items }]
  // Lines without a guest, or with one who is no longer in the cart, are gathered here, so that
  // grouping loses none of them.
  const common = items.filter(({ subcartUuid }) => !guests.some(({ uuid }) => uuid === subcartUuid))
  // Guests keep their order and the shared group comes last. Whoever has ordered nothing is left
  // out: of two guests of whom one has dishes, with no shared line, one group remains.
  return [
    ...[first, ...others].map(({ uuid, customerName: name }) => ({
      ...{ name, icon: 'fa fa-user' },
      items: items.filter(({ subcartUuid }) => subcartUuid === uuid),
    })),
    { name: 'Per tutti', icon: 'fa fa-cutlery', items: common },
  ].filter(group => group.items.length)
}

/** A cart, or what has become of it, as the app shows it to who asks. */
export function shownCart(cart: StoredCart, asked: Asked, to: Instance) {
  // The names taken out here are kept from the app, or return below in another form. Whatever else
  // a `StoredCart` holds goes out through `kept`, so a new internal field has to be named here to
  // stay on the server.
  const {
    prepaid,
    payer,
    ordered,
    touched,
    notice,
    deliveryTime,
    zone,
    guests,
    coupon,
    couponBy,
    couponBefore,
    covers,
    promo,
    kiosk,
    ...kept
  } = cart
  // `toPay` is the final sum, while `amountWithoutShipping` is worked out without delivery: dishes
  // of 2000, 300 off and 500 of credit give 12 €.
  const { dishes, off, credit, toPay } = totalsOf(cart)
  // May be undefined, and then the list of subcarts simply starts with the first guest. Below,
  // `own` is skipped among the guests by identity, so it has to be the very object from `guests`;
  // a copy would be listed twice.
  const own = guestOf(cart, asked)
  // Deductions follow the dishes, and the same list feeds `items` and `groupedItems`.
  // `totalQuantity` counts `cart.items` instead, so a discount is no piece; nor are covers: two
  // pizzas and covers for four make 2.
  const items = [...cart.items, ...deductions(cart)].map(item => (kiosk ? pictured(item, to) : item))
  // The session is stored either as JSON text or as an object. `Object()` below turns a missing
  // one into an empty object, so that `track` has somewhere to go.
  const session = typeof cart.sessionData === 'string' ? parseJson(cart.sessionData) : cart.sessionData
  // `kept` comes first, so that the computed fields replace stored ones of the same name.
  return {
    ...kept,
    sessionData: { ...Object(session), track: trackOf(cart) },
    store: { nome: [tableNameOf(cart, to), nameOf(to, cart.storeId)].filter(Boolean).join(' – ') },
    ...(zone && {
      deliveryZone: zone.id,
      zone: {
        name: zone.name,
        isPickupPoint: zone.point ? 1 : 0,
        pickupPointCheckoutMessage: zone.point?.checkoutMessage,
      },
    }),
    // Her own part comes first. What the others' phones are called is none of her business.
    ...(guests && {
      subcarts: [own, ...guests].flatMap((guest, i) =>
        guest && (!i || guest !== own) ? [{ id: guest.id, uuid: guest.uuid }] : [],
      ),
      isPartyModeEnabled: 1,
      showStoreGroupHeader: guests.length > 1 ? 1 : 0,
    }),
    items,
    groupedItems: grouped(cart, items),
    amount: euros(toPay),
    amountWithoutShipping: euros(dishes - off - credit),
    totalQuantity: cart.items.reduce((sum, { uuid, quantity }) => sum + (uuid === COVERS.uuid ? 0 : quantity), 0),
  }
}

/** The page of a store. At a table one can also begin with a whole menu. */
export const actionOf = (catalogId: number, type: number) => ({
  azione: type === CartType.table ? 'selforder_catalog_menu_choice.html' : 'selforder_catalog.html',
  catalogId,
})

const AT_TABLE = 'Mandiamo in cucina quello che avete scelto? Si paga alla fine, alla cassa.'

function optionsOf(cart: StoredCart, asked: Asked, to: Instance): CheckoutOptions {
  const { who: customer } = asked
  // A pickup point changes only the wording: a cart of this type asks for an address and for the
  // cash to be changed even if its zone has a `point`.
  const isDelivery = cart.type === CartType.delivery
  // At a table neither day nor time is asked, and the choice of payment is skipped. `CASH` is
  // therefore preset, or the order would go out without one.
  const isTable = cart.type === CartType.table
  // Somebody at a table whose code nobody has scanned is called, too.
  const isCalled = cart.type === CartType.counter || (isTable && !cart.table)
  const { dishes, off, credit, minimum, missingForFreeDelivery, points } = totalsOf(cart)
  // Credit is offered up to the dishes less the coupon, not for delivery: with 30 € on the card,
  // dishes of 24 € and 10 € off, at most 14 €. Zero also turns `enablePrepaidPayment` off.
  const most = isOthersCredit(cart, asked) ? 0 : Math.min(cents(customer?.saldo_credito), dishes - off)
  // Measured before the coupon, so a discount cannot push an order below the minimum. Dishes of
  // 1200 against 1500 are 3 € short; exactly 1500 is enough.
  const isTooLittle = dishes < minimum
  // Four layers, the later ones winning: the general rules, those of a table, what the kitchen has
  // set in `checkout`, and those of a kiosk. A kiosk thus hides the box for discount codes
  // whatever stands before.
  return {
    formats: FORMATS,
    storeSelforderAction: actionOf(cart.storeId, cart.type),
    requireAddress: isDelivery,
    showDaysPicker: isTable ? 0 : 1,
    requireTimeslots: isTable ? 0 : 1,
    deliveryPriceDescription: cart.zone?.point ? 'Fino al punto di ritiro' : 'Consegna',
    checkoutMessage: isTooLittle ? `L’ordine minimo è di ${money(minimum)}: mancano ${money(minimum - dishes)}.` : '',
    showDiscountCodeTextBox: 1,
    tableServiceCartItemId: COVERS.id,
    enableFreeDeliveryUpsell: missingForFreeDelivery > 0,
    freeDeliveryUpsellMessage: `Ti mancano ${money(missingForFreeDelivery)} per ${cart.zone?.point ? 'il trasporto gratuito' : 'la consegna gratuita'}`,
    cashbackMessage:
      customer && points ? inLanguage(`Punti che raccogli con questo ordine: <b>${points}</b>`, asked.appLanguage) : '',
    showMenuItemsQuantity: cart.items.some(item => item.menuItems?.some(part => Number(part.quantity) > 1)) ? 1 : 0,
    maxNotesCharacters: 200,
    enablePrepaidPayment: most > 0,
    maxPrepaidAmountAvailable: euros(most),
    currentPrepaidAmount: euros(credit),
    prepaidCreditUseThreshold: 0,
    prepaidCreditUseStep: 0,
    askForPlaceHolder: isCalled,
    mandatoryPlaceHolder: isCalled,
    showConfirmButton: 1,
    confirmOrderButtonText: 'ordina',
    confirmOrderText: isTable ? AT_TABLE : 'Mandiamo il tuo ordine in cucina?',
    askForCashToPay: isDelivery,
    needsToQuickRegister: !customer && !quickGuestOf(kitchen(to), cart),
    ...(isTable && {
      ...{ allowUnloggedOrders: 1, needsToSkipPaymentSelection: 1, defaultCartPayment: { id: CASH } },
    }),
    ...kitchen(to).checkout,
    ...(cart.kiosk && kioskOptions(cart, asked)),
  }
}

/**
 * `covers` undefined means nobody has answered yet, 0 that they declined; only the first opens the
 * dialog, and only once something is in the cart. The suggested number falls back from covers to
 * guests to one: three guests without an answer are offered 3.
 */
const tableServiceDialog = ({ covers, items, guests = [] }: StoredCart): TableServiceDialog => ({
  show: covers === undefined && items.length > 0,
  message: 'Apparecchiamo noi?',
  yesButton: 'Sì, grazie',
  noButton: 'No, è già tutto qui',
  askForCoversNumber: 1,
  coversNumber: covers || guests.length || 1,
  coversModalTitle: 'Coperti',
  coversModalBody: '<p>Quanti siete? Pane, posate e tovagliolo sono 2 euro a testa.</p>',
  banner: covers ? `Apparecchiamo per <b>${covers}</b>` : 'Il tavolo resta com’è',
})

function timesOf({ storeId, day, zone }: StoredCart, to: Instance) {
  const at = kitchen(to)
  // Read once and then split by `soldOut`, so a slot stands in exactly one of the two lists.
  const slots = slotsOf(at, storeId, day, zone)
  // The days are looked up without the chosen `day`, so that another one can still be picked.
  return {
    availableDays: daysOf(at, storeId, zone),
    parsedTimeslots: slots.filter(({ soldOut }) => !soldOut),
    soldOutTimeslots: slots.filter(({ soldOut }) => soldOut),
  }
}

/**
 * The whole answer to every change of a cart. Days and times come only to those who ask for them, and a promotion counts as
 * seen on the checkout alone.
 */
export const checkoutOf = (cart: StoredCart, asked: Asked, to: Instance, isCheckout = false): Checkout => ({
  ...promoFields(cart, isCheckout, to),
  cart: shownCart(cart, asked, to),
  options: optionsOf(cart, asked, to),
  payments: paymentsFor(cart, asked),
  deliveryPrice: euros(totalsOf(cart).delivery),
  ...couponFields(cart, asked, to),
  ...couponOwner(cart, asked, to),
  ...(cart.table && { tableServiceDialog: tableServiceDialog(cart) }),
  ...(cart.kiosk === CART_TYPE.normal && { tableServiceDialog: kioskTable(cart, asked) }),
  ...(cart.kiosk && { firstAvailableSlot: soonestAt(to) }),
  ...(Number(asked.getTimeslots) === 1 && timesOf(cart, to)),
})
