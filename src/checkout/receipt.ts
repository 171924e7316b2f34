import { TotemPrintHelper } from '../devices/receipt'
import { handleQuintaroPosReceipt } from '../devices/tillPrinter'
import { state } from '../kernel/state'
import { getComposedString, l } from '../kernel/texts'
import type { Reply } from './sending'

/** The till of the shop prints it, and says whether it has. */
const AT_THE_TILL = 2

/** Of an order whose answer got lost, the server's list still tells the number. */
export function successMessageOf({ successMessage, order }: Reply): string {
  const { displayNumber } = Object(Object(order).moreInfo)
  const number = displayNumber && getComposedString(l.totem_order_number, displayNumber)
  return successMessage || number || state.GRUPPO?.mess_ordine_completato || ''
}

/** An order is one without a receipt, too. */
export async function printReceipt(reply: Reply) {
  const { tallonSettings } = reply
  const { printType, printerType } = tallonSettings ?? {}
  if (!tallonSettings || !(printType || printerType)) return
  try {
    if (Number(printType) === AT_THE_TILL) await handleQuintaroPosReceipt(tallonSettings, successMessageOf(reply))
    else TotemPrintHelper.printDocument(tallonSettings)
  } catch (error) {
    console.warn(error)
  }
}
