/*
 * Shows the delivery methods it is given as a popup of buttons, and answers with the one that is
 * pressed.
 */
import type { DeliveryMethod } from '../cart/types'
import { PopupModalView } from '../nav/modal'
import { PopupHeading } from '../widgets/options'

export const METHOD = 'Metodo di consegna'

export class PickDeliveryMethodPopupModal extends PopupModalView<
  { deliveryMethods: DeliveryMethod[] },
  DeliveryMethod
> {
  /**
   * A method that is not valid stays visible with its rejectionReason, but its button is disabled.
   */
  content() {
    return (
      <>
        <PopupHeading title={METHOD} />
        <div class="popup-rows delivery-methods">
          {this.params.deliveryMethods.map(method => (
            <button type="button" disabled={!method.valid} onClick={() => this.leave(method)}>
              <span>
                {method.description}
                <small class="reason">{method.rejectionReason}</small>
              </span>
            </button>
          ))}
        </div>
      </>
    )
  }
}
