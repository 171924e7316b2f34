import { changeCart } from '../cart/service'
import type { Checkout, MenuDish } from '../cart/types'
import { currency, getComposedString, l } from '../kernel/texts'
import { cents } from '../kernel/util'
import { ModalView } from '../nav/modal'
import { Pulsante } from '../widgets/pulsante'
import { Stepper } from '../widgets/stepper'

export type ComposerParams = {
  /** The text of the button, with "%1%" where it says how many. */
  confirmText?: string
  /** How many of it there are already. */
  quantity?: number
  /** What else goes with the request. */
  customCheckoutParams?: Record<string, unknown>
  /** Gets the new record. Whoever asked closes the view. */
  confirmCallback?(checkout: Checkout): unknown
}

type Sum = Partial<Pick<MenuDish, 'price' | 'amount'>>

/**
 * One line of the cart that is put together from several dishes. A kiosk has screens of its own for that, and lets this one
 * reckon and send without ever showing it.
 */
export abstract class Composer<P extends ComposerParams = ComposerParams> extends ModalView<P> {
  override needsCart = true
  canConfirm = false
  showQuantity = true
  cartItem = { quantity: Number(this.params.quantity) || 1, price: 0, amount: 0 }

  /** What has been chosen, with what a piece of each costs and what all of them cost. */
  protected abstract chosen(): Sum[]
  protected abstract push(): Promise<Checkout | undefined>

  calculateFinalPrice() {
    const sum = (name: keyof Sum) => this.chosen().reduce((all, dish) => all + cents(dish[name]), 0)
    this.cartItem.price = sum('price') / 100
    this.cartItem.amount = (sum('amount') * this.cartItem.quantity) / 100
  }

  incrementQuantity() {
    this.cartItem.quantity++
    this.calculateFinalPrice()
  }
  decrementQuantity() {
    if (this.cartItem.quantity <= 1) return
    this.cartItem.quantity--
    this.calculateFinalPrice()
  }

  /** Resolves when it is in the cart, or when the customer knows why it is not. */
  async confirmTastes() {
    if (!this.canConfirm) return
    const checkout = await this.live(changeCart(this.push()))
    if (checkout) await this.params.confirmCallback?.(checkout)
  }

  protected stepper() {
    const { quantity } = this.cartItem
    return (
      this.showQuantity && (
        <section class="composed-quantity">
          <h3>{l.quantity}</h3>
          <Stepper
            label={l.quantity}
            value={quantity}
            decrement={this.decrementQuantity}
            increment={this.incrementQuantity}
            isLeast={quantity <= 1}
          />
        </section>
      )
    )
  }

  /** Opens the choice of what is still missing. */
  protected chooseMissing(): unknown {
    return undefined
  }

  override footer() {
    if (this.failure) return undefined
    const { quantity, amount } = this.cartItem
    const text = getComposedString(this.params.confirmText || l.add_to_cart, quantity)
    return (
      <Pulsante
        class={['confirm', { dimmed: !this.canConfirm }]}
        azione={this.canConfirm ? this.confirmTastes : this.chooseMissing}
      >
        <span>{text}</span>
        {amount > 0 && <span>{currency(amount)}</span>}
      </Pulsante>
    )
  }
}
