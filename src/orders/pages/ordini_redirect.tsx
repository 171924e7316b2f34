import { nocache, Page, redirect, state } from 'app'

/** Links from before lead to the page of today. */
export default class OldOrders extends Page {
  override onShown() {
    return redirect(nocache(`ordini.html?${state.QUERY_STRING}`))
  }
  content() {
    return undefined
  }
}
