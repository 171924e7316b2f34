import { ref, watch } from 'vue'
import { run } from '../kernel/actions'
import { capitalize } from '../kernel/format'
import { isInstalledTotemModeEnabled } from '../kernel/identity'
import { state } from '../kernel/state'
import { currency, l } from '../kernel/texts'
import { registerOnLeaveCallback } from '../nav/bar'
import { cartRecord } from './record'

const hidden = ref(false)
let hiding = 0

/** For pages on which the way to the cart would only distract. It is back with the next one. */
export function hideSelfOrderCart() {
  const own = ++hiding
  hidden.value = true
  const show = () => {
    hidden.value = own !== hiding
  }
  // From form to form it stays away: the next page has to be there first.
  registerOnLeaveCallback(() => (state.mainLoader ? watch(() => state.mainLoader, show, { once: true }) : show()))
}

export const openSelforderCheckoutPage = () => run({ do: 'checkout' })

/** Where promotions come off at the checkout, nobody is told a sum before. */
const amount = () => (cartRecord.checkout?.options.usePromosInCheckout ? '' : currency(cartRecord.cart?.amount ?? 0))

/** Tells who does not see it what is in the cart now, whatever screen has changed it. */
export function CartStatus() {
  const { cart } = cartRecord
  return (
    <p class="spoken" role="status">
      {cart?.items.length
        ? `${capitalize(l.carrello)}: ${[cart.totalQuantity, amount()].filter(Boolean).join(', ')}`
        : ''}
    </p>
  )
}

/** Leads to the checkout from every page while there is something in the cart. */
export function CartFooter() {
  const { cart } = cartRecord
  if (!cart?.items.length || hidden.value || isInstalledTotemModeEnabled()) return null
  return (
    <div id="page-fixed-cart-footer">
      <button type="button" id="checkoutButtonContainer" class="pulsante" onClick={openSelforderCheckoutPage}>
        <span id="page-fixed-cart-footer-quantity" class="count">
          {cart.totalQuantity}
        </span>
        <span id="gotToCartText">{l.selforder_go_to_cart}</span>
        <span id="page-fixed-cart-footer-amount">{amount()}</span>
      </button>
    </div>
  )
}
