import { TotemPrintHelper } from '../devices/receipt'
import { handleQuintaroPosReceipt } from '../devices/tillPrinter'
import { state } from '../kernel/state'
import { redirect, success_text } from '../nav/pages'
import { openDeepLinkOnWebPlatform } from '../shop/links'
import type { Reply } from './sending'

const LEAVING_MS = 12_000
/** The till of the shop prints it, and says whether it has. */
const AT_THE_TILL = 2

export const successMessageOf = ({ successMessage }: Reply) =>
  successMessage || state.GRUPPO?.mess_ordine_completato || ''

/** An order is one without a receipt, too. */
export async function printReceipt({ tallonSettings }: Reply) {
  const { printType, printerType } = tallonSettings ?? {}
  if (!tallonSettings || !(printType || printerType)) return
  try {
    if (Number(printType) === AT_THE_TILL) await handleQuintaroPosReceipt(tallonSettings)
    else TotemPrintHelper.printDocument(tallonSettings)
  } catch (error) {
    console.warn(error)
  }
}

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
  success_text(successMessageOf(reply), { icon: reply.successMessageIconClasses, onContinue })
  setTimeout(onContinue, LEAVING_MS)
}
