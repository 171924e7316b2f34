import { Page, redirect } from 'app'

/** Links from before lead to the page of today. */
export default class OldDeliveryAddress extends Page {
  override onShown() {
    return redirect('selforder_select_delivery_address.html')
  }
  content() {
    return undefined
  }
}
