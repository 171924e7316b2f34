/*
 * Applies a typed or scanned coupon code to the cart, then acts on what came back: the customer it
 * belongs to, a gift still to be chosen, and the opener's callback. The field's Enter and the
 * confirm button lead to the same method, and one loading flag keeps a second code out until the
 * first is settled. Coupons already on the order are listed above the field and can be taken off
 * there.
 */
import type { VNodeChild } from 'vue'
import { cartRecord } from '../cart/record'
import { CartService } from '../cart/service'
import { ialert } from '../kernel/dialogs'
import { capitalize } from '../kernel/format'
import { getComposedString, l } from '../kernel/texts'
import { focusField } from '../widgets/form'
import { TotemCheckoutModal } from './checkout'
import { KeyboardField } from './keyboard'
import { readTotemCustomer, setTotemCustomer, totemCustomer } from './runtime'
import { ScanBanner } from './scan'

/**
 * Milliseconds the field stays locked after an attempt; keys a scanner is still sending are
 * dropped meanwhile.
 */
const REST_MS = 200

/** Puts a coupon on the order by its code. One that is somebody's tells who she is, too. */
export class TotemSelectCouponModal extends TotemCheckoutModal<{ callbackSuccess(name?: string): unknown }> {
  override isTextureOnly = true
  couponCode = ''
  loading = false

  /** Nothing of the order is asked here. */
  protected override due() {
    return undefined
  }

  override async onShown() {
    await super.onShown()
    void focusField('couponCode')
  }

  async redeem() {
    if (this.loading) return
    // Blanks alone count as no code. This exit comes before the lock, so the field stays usable.
    const code = this.couponCode.trim()
    if (!code) return ialert(l.no_code_entered)
    this.loading = true
    const fields = { unlogged: totemCustomer() ? 0 : 1, getTimeslots: 1 }
    // The follow-up runs only on a truthy result; the field is emptied and unlocked after a
    // refusal too.
    if (await this.change(CartService.reedemAndPushCoupon(code, fields))) await this.take()
    this.couponCode = ''
    this.after(REST_MS, () => {
      this.loading = false
      void focusField('couponCode')
    })
  }

  private async take() {
    // Read once the change is through. Without a checkout there is no customer to set, and the
    // callback gets undefined for a name.
    const { customer, coupons = [] } = cartRecord.checkout ?? {}
    if (customer) setTotemCustomer(readTotemCustomer(customer))
    // Who has not chosen yet can do so here, or before she pays.
    if (this.draft.gift?.show && !(await this.handleCouponChoice())) return
    await this.params.callbackSuccess(coupons[0]?.name)
  }

  private async remove() {
    await this.removeCouponFromCart()
    // With another coupon still on the order the view stays open to show it.
    if (!this.draft.checkout?.coupons?.length) await this.goBack()
  }

  override content() {
    return (
      this.draft.checkout && (
        <div class="totem-form">
          <h2>{l.totem_coupon_title}</h2>
          <p>{l.totem_coupon_subtitle}</p>
          {this.draft.checkout.coupons?.map(({ id, name }) => (
            <p key={id} class="scheda totem-used">
              <span>{getComposedString(l.totem_coupon_used, name)}</span>
              <button type="button" class="text-button" onClick={this.remove}>
                {capitalize(l.rimuovi)}
              </button>
            </p>
          ))}
          <KeyboardField
            view={this}
            name="couponCode"
            label={l.totem_coupon_title}
            confirm={this.redeem}
            readonly={this.loading}
          />
          {this.formSteps(this.redeem)}
          <ScanBanner question={l.do_you_have_app_offer} />
        </div>
      )
    )
  }

  override footer(): VNodeChild {
    return undefined
  }
}
