import { DetailView } from '../cart/lineView'
import { CartService } from '../cart/service'
import type { CartItem } from '../cart/types'
import { cents } from '../kernel/util'
import { Composer, type ComposerParams } from './composer'

/** A line of several dishes, from the cart: they stay what they are, and only how many of it she wants can be changed. */
export class SelforderComposedMenuDetailModal extends Composer<ComposerParams & { cartItem: CartItem }> {
  override canConfirm = true
  override cartItem = { ...this.params.cartItem }

  protected chosen() {
    return []
  }

  /** What the server has said of it, for as many. */
  override calculateFinalPrice() {
    const { amount, quantity } = this.params.cartItem
    this.cartItem.amount = Math.round((cents(amount) / quantity) * this.cartItem.quantity) / 100
  }

  protected push() {
    return CartService.pushComposedMenuItem(this.cartItem, this.params.customCheckoutParams)
  }

  content() {
    const { menuItems, details, description } = this.params.cartItem
    return (
      <div class="composed-dish">
        <h2>{description}</h2>
        {(menuItems ?? [{ details }]).flatMap(part =>
          part.details.map(detail => (
            <p class="composed-place scheda">
              <DetailView detail={detail} />
            </p>
          )),
        )}
        {this.stepper()}
      </div>
    )
  }
}
