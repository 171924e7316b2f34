import { nocache, Page, redirect, state } from 'app'

/** Other apps and older links know the events by this address. */
export default class EventiRedirect extends Page {
  override onShown() {
    return redirect(nocache(`eventi.html?${state.QUERY_STRING}`))
  }

  content() {
    return undefined
  }
}
