import { nocache, Page, redirect, state } from 'app'

/** Links of the shop know a shop window by this address, too. */
export default class VetrinaRedirect extends Page {
  override onShown() {
    return redirect(nocache(`vetrina.html?${state.QUERY_STRING}`), undefined, this.requestObject)
  }

  content() {
    return undefined
  }
}
