/*
 * Draws the checkout screen out of small functions that share one signature: the server's
 * checkout, and the screen with its draft. A section with nothing to show returns an empty value
 * such as false or undefined, which Vue draws as nothing, so `drawCheckout` calls them in turn
 * without asking first. Nothing is stored here: choices and texts live in the screen and its
 * draft, and clicks are handed to the screen. The sections are called as plain functions, not
 * mounted as components, so what they read is tracked by the component that renders them.
 * `drawTotal` stands apart and works from the draft alone.
 */
import type { VNodeChild } from 'vue'
import { fullAddress } from '../cart/address'
import { CartLineView, cartLines } from '../cart/lineView'
import type { CartItem, Checkout, DeliveryMethod, Payment } from '../cart/types'
import { CartType } from '../kernel/enums'
import { capitalize } from '../kernel/format'
import { Markup } from '../kernel/markup'
import { state } from '../kernel/state'
import { currency, getComposedString, l, option } from '../kernel/texts'
import { sameId } from '../kernel/util'
import { Chips } from '../widgets/chips'
import { TextField } from '../widgets/form'
import { Pulsante } from '../widgets/pulsante'
import { Radio, Radios } from '../widgets/radios'
import type { CheckoutAddOns } from './addOns'
import { METHOD } from './deliveryMethods'
import { type Draft, totalOf } from './draft'

/** Draws what the server says of one thing, as far as there is something to say. */
type Section = (checkout: Checkout, screen: CheckoutAddOns) => VNodeChild

const signIn: Section = (_, { draft }) => draft.needsSignIn && <p class="notice">{l.sign_in_to_order}</p>

/**
 * Serves both home delivery and pickup points, told apart by the zone of the cart. A pickup point
 * shows its name and message and leaves out the doorbell row. The notice about missing details
 * takes the place of the word for editing, but the whole card stays a button that opens the
 * address either way.
 */
const address: Section = ({ cart }, { draft, editAddress }) => {
  const { zone, floor, doorbell, apartment } = cart
  const isPickupPoint = zone?.isPickupPoint
  // Empty parts are dropped before joining, so floor "2" and apartment "5" without a doorbell give
  // "2, 5", and no parts at all give an empty text that hides the row.
  const doorbellRow = [floor, doorbell, apartment].filter(Boolean).join(', ')
  return (
    <section>
      <h2>{isPickupPoint ? l.pickup_point : l.selforder_delivery_address}</h2>
      <button type="button" class="scheda address" onClick={editAddress}>
        {isPickupPoint && <b>{zone?.name}</b>}
        {isPickupPoint && <Markup tag="span" text={zone?.pickupPointCheckoutMessage} />}
        <span>{fullAddress(cart)}</span>
        {!isPickupPoint && doorbellRow && <span>{doorbellRow}</span>}
        {!isPickupPoint && draft.isMissingDoorbellRow ? (
          <span class="notice">{l.selforder_delivery_info_missing}</span>
        ) : (
          <u>{capitalize(l.modifica)}</u>
        )}
      </button>
    </section>
  )
}

/** How an order that nobody brings is had, by the type of its cart. */
const kinds = (): Record<number, string> => ({
  [CartType.counter]: l.selforder_store_preorder,
  [CartType.table]: l.selforder_at_table,
  [CartType.takeAway]: l.selforder_take_away,
  [CartType.wishlist]: l.selforder_wishlist,
})

/** Who fetches her dinner wants to know where. */
const store: Section = ({ cart }) => {
  // The group's list of shops may be missing or lack this one. Then `known` is undefined, the
  // address parts stay undefined, and the name can come only from the cart, which is asked first
  // in any case.
  const known = state.GRUPPO?.negozi?.find(({ id }) => sameId(id, cart.storeId))
  const { indirizzo: road, cap: postalCode, citta: city, provincia: province } = known ?? {}
  return (
    <section>
      <h2>{kinds()[cart.type]}</h2>
      <div class="scheda address">
        <b>{cart.store?.nome ?? known?.nome}</b>
        <p>{fullAddress({ road, postalCode, city, province })}</p>
      </div>
    </section>
  )
}

/**
 * Exactly one of the two is drawn. The choice hangs on `requireAddress` alone and not on the type
 * of the cart.
 */
const destination: Section = (checkout, screen) => (checkout.options.requireAddress ? address : store)(checkout, screen)

type Choices<T> = { screen: CheckoutAddOns; title: string; entries?: T[]; chosen?: T; choose(entry: T): unknown }

/** One of several, each on a card of its own. */
function choices<T extends Payment | DeliveryMethod>({ screen, title, entries = [], chosen, choose }: Choices<T>) {
  // With `entries` left out, the title still stands, over an empty list.
  return (
    <Radios title={title}>
      <h2>{title}</h2>
      {entries.map(entry => {
        // Payments go through here too. For an entry that carries no `valid`, the default of true
        // keeps its card enabled; only an explicit false disables it.
        const { valid = true, rejectionReason } = entry as Partial<DeliveryMethod>
        // The comparison is by identity, not by id: `chosen` has to be the very object from
        // `entries`, as a copy with the same id would not count as equal.
        const isShown = screen.looksChosen(entry, entries, entry === chosen)
        return (
          <Radio
            key={entry.id}
            isChosen={isShown}
            disabled={!valid}
            note={rejectionReason}
            choose={() => choose(entry)}
          >
            {entry.description}
          </Radio>
        )
      })}
    </Radios>
  )
}

/**
 * The length is compared with 0 because Vue would draw a bare 0 as a digit. `setDeliveryMethod` is
 * handed over without its screen and later called on its own, so it must not depend on the caller
 * for `this`; the same goes for the other screen methods passed bare in these sections.
 */
const deliveryMethods: Section = (_, screen) =>
  screen.draft.deliveryMethods.length > 0 &&
  choices({
    screen,
    title: METHOD,
    entries: screen.draft.deliveryMethods,
    chosen: screen.draft.deliveryMethod,
    choose: screen.setDeliveryMethod,
  })

const noTimeslots = () => (
  <p class="notice">
    <i class="fa fa-exclamation-triangle" /> {l.selforder_noTimeslotsAvailable}
  </p>
)

/**
 * For shops where the first timeslot is picked for the customer: it names that slot instead of
 * offering a choice. Without a selected slot the notice appears, even if the list has entries.
 */
const asap = ({ selectedTimeslot }: Draft) =>
  selectedTimeslot ? <p>{getComposedString(l.asap_checkout_timeslot, selectedTimeslot)}</p> : noTimeslots()

/**
 * Needs both the option and at least one day; a missing list counts as empty. The line about the
 * first timeslot is left out while there are no timeslots, so the notice that there are none does
 * not appear in this section on that account.
 */
const days: Section = ({ availableDays = [], cart, options }, screen) =>
  options.showDaysPicker &&
  availableDays.length > 0 && (
    <section>
      <h2>{capitalize(l.day)}</h2>
      <Chips>
        {availableDays.map(entry => (
          <button
            type="button"
            key={entry.day}
            aria-pressed={screen.looksChosen(entry, availableDays, entry.day === cart.day)}
            onClick={() => screen.changeDay(entry)}
          >
            {entry.label}
          </button>
        ))}
      </Chips>
      {options.pickFirstTimeslot && screen.draft.timeslots.length > 0 && asap(screen.draft)}
    </section>
  )

/**
 * A message from the server replaces the notice that no timeslots are left, but does not hide the
 * slots: with a message and three slots, both are drawn. Sold-out slots stay in the list, disabled
 * and labelled, instead of vanishing.
 */
const times: Section = ({ options }, screen) => {
  const { timeslots, selectedTimeslot } = screen.draft
  const { timeslotsMessage, pickFirstTimeslot, requireTimeslots } = options
  return (
    requireTimeslots && (
      <section>
        <h2>{capitalize(l.orario)}</h2>
        {timeslotsMessage ? <p>{timeslotsMessage}</p> : !timeslots.length && noTimeslots()}
        {timeslots.length > 0 &&
          (pickFirstTimeslot ? (
            asap(screen.draft)
          ) : (
            <Chips class="timeslots">
              {timeslots.map(slot => (
                <button
                  type="button"
                  key={slot.timeslot}
                  disabled={slot.soldOut}
                  aria-pressed={screen.looksChosen(slot, timeslots, slot.timeslot === selectedTimeslot)}
                  onClick={() => screen.changeTimeslot(slot)}
                >
                  {slot.label}
                  {slot.soldOut && <small>{l.sold_out}</small>}
                </button>
              ))}
            </Chips>
          ))}
      </section>
    )
  )
}

/**
 * Draws one row for `dishes`, which hands this function to `cartLines` as a callback. Editing and
 * removing are separate buttons side by side, since a button may not contain another.
 */
function line(item: CartItem, screen: CheckoutAddOns) {
  // The quantity is hidden only for a single item with amount 0. One item at 5 shows it, and so do
  // two items at 0.
  const { quantity, amount } = item
  const { showMenuItemsQuantity } = screen.draft.options
  // The `quantity` in here is that of the menu item passed in, and hides the one of the cart line
  // above. With the option on, 2 gives "2x ", while 0 or a missing quantity gives an empty text.
  const prefix = ({ quantity = 0 }) => (showMenuItemsQuantity && quantity > 0 ? `${quantity}x ` : '')
  // An item that may not be edited is still listed, but its button is disabled and it cannot be
  // removed. A static item loses the arrow and the remove button only; its edit button follows
  // `isOwn` alone.
  const isOwn = screen.mayEdit(item)
  return (
    <div key={item.uuid} class="line-row">
      <button type="button" class="line-edit" disabled={!isOwn} onClick={() => screen.editItem(item)}>
        <CartLineView item={item} showQuantity={quantity !== 1 || amount !== 0} menuItemPrefix={prefix} />
        {isOwn && !item.isStatic && <i class="fa fa-angle-right" />}
      </button>
      {isOwn && !item.isStatic && (
        <button
          type="button"
          class="text-button"
          aria-label={`${capitalize(l.rimuovi)} ${item.description}`}
          onClick={() => screen.saveRemoveItem(item)}
        >
          {capitalize(l.rimuovi)}
        </button>
      )}
    </div>
  )
}

/**
 * The delivery row tells three cases apart: a price of 0 reads as free, any other number is
 * formatted as currency, and a price not yet known leaves the place blank. Testing for 0 first
 * matters, as 0 is falsy and would otherwise fall through to the last case and be drawn as a
 * digit.
 */
const dishes: Section = ({ cart, deliveryPrice, options }, screen) => (
  <section>
    <header>
      <h2>{l.selforder_your_order}</h2>
      <button type="button" class="text-button" onClick={screen.addMoreProducts}>
        {l.selforder_add_products}
      </button>
    </header>
    <div class="cart-lines scheda">
      {cartLines(cart, item => line(item, screen))}
      {options.requireAddress && (
        <p class="delivery-price">
          <span>{options.deliveryPriceDescription || capitalize(l.selforder_delivery)}</span>
          <b>{deliveryPrice === 0 ? l.free.toUpperCase() : deliveryPrice && currency(deliveryPrice)}</b>
        </p>
      )}
    </div>
  </section>
)

const freeDelivery: Section = ({ options }, screen) =>
  options.enableFreeDeliveryUpsell &&
  options.freeDeliveryUpsellMessage && (
    <button type="button" class="extra scheda" onClick={screen.addMoreProducts}>
      <i class="fa fa-motorcycle" /> <Markup tag="span" text={options.freeDeliveryUpsellMessage} />
    </button>
  )

/**
 * The rows can be clicked only while the draft has a gift; otherwise they just inform. The handler
 * is not told which coupon was clicked, so each row does the same. An amount of 0 is left out, and
 * `!!` keeps it from being drawn as a digit.
 */
const coupons: Section = ({ hasPickedCoupons, coupons: picked = [] }, screen) =>
  hasPickedCoupons &&
  picked.map(({ id, name, amount }) => (
    <button
      type="button"
      key={id}
      class={['extra', { scheda: screen.draft.gift }]}
      disabled={!screen.draft.gift}
      onClick={screen.couponClicked}
    >
      <i class="fa fa-tag" />
      <span>{name}</span>
      {screen.draft.gift && <u>{capitalize(l.modifica)}</u>}
      {!!amount && <b>{currency(amount)}</b>}
    </button>
  ))

/**
 * The banner alone decides: a dialog without one gets no row here.
 */
const tableService: Section = ({ tableServiceDialog }, screen) =>
  tableServiceDialog?.banner && (
    <button type="button" class="extra scheda" onClick={screen.handleTableServiceDialog}>
      <i class="fa fa-cutlery" /> <Markup tag="span" text={tableServiceDialog.banner} />
    </button>
  )

const cashback: Section = ({ options }) =>
  options.cashbackMessage && (
    <p class="extra">
      <i class="fa fa-gift" />
      <span>
        <b>{l.cashback}</b>
        <Markup text={options.cashbackMessage} />
      </span>
    </p>
  )

/**
 * Where no address is required, `store` has already named the shop, so the name is added only for
 * orders that need one.
 */
const storeName: Section = ({ cart, options }) =>
  option('showStoreNameInOrders') &&
  options.requireAddress && (
    <p class="extra">
      <i class="fa fa-home" /> {cart.store?.nome}
    </p>
  )

const information: Section = ({ options }) =>
  options.checkoutMessage && (
    <p class="extra">
      <i class="fa fa-info-circle" /> <Markup text={options.checkoutMessage} />
    </p>
  )

const notes: Section = ({ cart }, screen) => (
  <button type="button" class="extra scheda" onClick={screen.editNotes}>
    <i class="fa fa-pencil" />
    {cart.notes ? (
      <span>
        <span class="notes">{cart.notes}</span>
        <u>{capitalize(l.modifica)}</u>
      </span>
    ) : (
      l.selforder_add_note
    )}
  </button>
)

/**
 * A missing maximum counts as 0 and hides the row, even with prepaid payment enabled. With 12
 * available, the row shows that sum as currency.
 */
const credit: Section = ({ options }, screen) => {
  const { enablePrepaidPayment, maxPrepaidAmountAvailable = 0 } = options
  return (
    enablePrepaidPayment &&
    maxPrepaidAmountAvailable > 0 && (
      <button type="button" class="extra scheda" onClick={screen.editPrepaidAmount}>
        <i class="fa fa-credit-card" />
        <span>
          {l.use_prepaid_credit}
          <small>{getComposedString(l.prepaid_credit_available, currency(maxPrepaidAmountAvailable))}</small>
        </span>
      </button>
    )
  )
}

/**
 * Has a switch of its own, independent of `credit`, so either can appear without the other.
 */
const creditMessage: Section = ({ options }) =>
  options.showPrepaidPaymentMessage && (
    <p class="extra">
      <i class="fa fa-credit-card" /> <Markup text={options.prepaidMessage} />
    </p>
  )

/**
 * The form lets the Enter key submit the code. Without `preventDefault` the browser would then
 * submit the form itself and load the page anew, losing the checkout. The text is kept on the
 * screen, not in the draft.
 */
const discountCode: Section = ({ options }, screen) =>
  options.showDiscountCodeTextBox && (
    <form class="discount-code" onSubmit={event => event.preventDefault()}>
      <TextField
        view={screen}
        name="couponCodeText"
        data-kept
        label={l.do_you_have_a_discount_code}
        placeholder={l.enter_the_code_placeholder}
        autocomplete="off"
        autocapitalize="characters"
        enterkeyhint="done"
      />
      <Pulsante type="submit" class="secondario" azione={screen.applyCouponCode}>
        {l.apply}
      </Pulsante>
    </form>
  )

/**
 * Stands whether or not a coupon is picked; only the wording changes.
 */
const couponPicker: Section = ({ showCouponsPicker, hasPickedCoupons }, screen) =>
  showCouponsPicker && (
    <button type="button" class="extra coupon-picker" onClick={screen.selectCoupon}>
      <i class="fa fa-tags" /> {hasPickedCoupons ? capitalize(l.edit_selected_coupon) : l.select_coupon_to_use}
    </button>
  )

/** A row each. */
const EXTRAS: Section[] = [
  ...[freeDelivery, coupons, tableService, cashback, storeName, information, notes],
  ...[credit, creditMessage, discountCode, couponPicker],
]

/** What the shop, and the customer, have to say about the order. */
const extras: Section = (checkout, screen) => (
  <section class="extras">{EXTRAS.map(draw => draw(checkout, screen))}</section>
)

/**
 * Either option is enough to show the field. No form surrounds it, so Enter would do nothing by
 * itself; taking the focus away ends the typing and lets an on-screen keyboard close.
 */
const placeholder: Section = ({ options }, { draft }) =>
  (options.askForPlaceHolder || options.mandatoryPlaceHolder) && (
    <TextField
      view={draft}
      name="placeholder"
      data-kept
      label={l.placeholder}
      kind="name"
      autocomplete="given-name"
      enterkeyhint="done"
      placeholder={l.placeholder_placeholder}
      onKeydown={event => event.key === 'Enter' && (event.target as HTMLElement).blur()}
    />
  )

/**
 * The draft decides whether payment is asked for, not the length of the list.
 */
const payments: Section = ({ payments: entries }, screen) =>
  screen.draft.asksForPayment &&
  choices({
    screen,
    title: capitalize(l.pagamento),
    entries,
    chosen: screen.draft.payment,
    choose: screen.setPayment,
  })

/** From top to bottom. */
const SECTIONS: Section[] = [signIn, destination, deliveryMethods, days, times, dishes, extras, placeholder, payments]

/** Stands at the end, above the button, as long as the offer can be had. */
const offerBar: Section = (_, screen) =>
  screen.canReopenOto && (
    <button type="button" class="offer-bar" onClick={screen.selectOtoProducts}>
      <i class="fa fa-gift" /> <Markup tag="span" text={screen.getOtoReopenText()} />
    </button>
  )

/**
 * The order of the array is the order on the page, and the offer bar has to stay last.
 */
export const drawCheckout: Section = (checkout, screen) => (
  <div class="checkout">{[...SECTIONS, offerBar].map(draw => draw(checkout, screen))}</div>
)

/** The button that orders. What is missing, or when the food comes, stands beside it all the time. */
export function drawTotal({ checkout, options, obstacle, due, canCheckoutOrder }: Draft, order: () => unknown) {
  // Before there is a checkout nothing is drawn. An obstacle takes precedence over the due time,
  // so only one of them is shown. While ordering is not possible the button is merely dimmed and
  // `order` is still passed to it, so `order` has to cope with being called then.
  return (
    checkout && (
      <>
        {(obstacle || due) && (
          <p class={['order-state', { lacking: obstacle }]} role="status">
            <i class={obstacle ? 'fa fa-exclamation-circle' : 'fa fa-clock-o'} /> {obstacle || due}
          </p>
        )}
        <Pulsante class={['confirm', { dimmed: !canCheckoutOrder }]} azione={order}>
          <span class="count">{checkout.cart.totalQuantity}</span>
          <span>{capitalize(options.confirmOrderButtonText || l.order_now)}</span>
          <span>{currency(totalOf(checkout))}</span>
        </Pulsante>
      </>
    )
  )
}
