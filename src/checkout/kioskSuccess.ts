import { state } from '../kernel/state'
import { hideBriciola, registerOnLeaveCallback } from '../nav/bar'
import { redirect, success_text } from '../nav/pages'
import { openDeepLinkOnWebPlatform } from '../shop/links'
import { printReceipt, successMessageOf } from './receipt'
import type { Reply } from './sending'

const LEAVING_MS = 12_000

/** The end of an order at a kiosk that is a page of a browser: after a while it makes room for the next customer. */
export async function handleTotemSuccess(reply: Reply) {
  await printReceipt(reply)
  let isOver = false
  function onContinue() {
    if (isOver) return
    isOver = true
    if (state.MAIN_REQUEST.apri) openDeepLinkOnWebPlatform(true)
    else void redirect('desktop_home.html')
  }
  hideBriciola()
  success_text(successMessageOf(reply), { icon: reply.successMessageIconClasses, onContinue })
  const timer = setTimeout(onContinue, LEAVING_MS)
  // Who has gone on by another way is not taken away from there.
  registerOnLeaveCallback(() => clearTimeout(timer))
}
