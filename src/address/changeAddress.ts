import { CartService, changeCart } from '../cart/service'
import type { Checkout } from '../cart/types'
import { type AddressParams, SelforderInsertAddressModal } from './insertAddress'
import { type Destination, sentAddress } from './records'

type ChangeParams = AddressParams & {
  /** Gets the new record. Whoever asked closes the view. */
  confirmCallback?(checkout: Checkout): unknown
}

/** The form as older pages know it: it gives the open cart its new address by itself. */
export class SelforderChangeAddressModal extends SelforderInsertAddressModal {
  constructor({ confirmCallback, ...params }: ChangeParams) {
    super({
      ...{ ...params, hideDestinationName: true },
      callbackSuccess: async address => {
        const fields = { ...sentAddress(address as Destination), getTimeslots: 1 }
        const checkout = await changeCart(CartService.updateCheckoutCart(fields))
        if (checkout) await confirmCallback?.(checkout)
      },
    })
  }
}
