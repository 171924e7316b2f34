import { TotemPrintHelper } from '../devices/receipt'
import { isReceipt } from '../devices/tallon'
import { handleQuintaroPosReceipt, sendToTill } from '../devices/tillPrinter'
import { state } from '../kernel/state'
import { getComposedString, l } from '../kernel/texts'
import type { Reply } from './sending'

/** The till of the shop prints it, and says whether it has. */
const AT_THE_TILL = 2

/** Of an order whose answer got lost, the list of orders still tells the number. */
export function successMessageOf({ successMessage, displayNumber }: Reply): string {
  const number = displayNumber && getComposedString(l.totem_order_number, displayNumber)
  return successMessage || number || state.GRUPPO?.mess_ordine_completato || l.order_received
}

/** An order is one without a receipt, too. Where its customer has left, nobody is told what the printer lacks. */
export async function printReceipt(reply: Reply, hasLeft = false) {
  const { tallonSettings } = reply
  if (!tallonSettings || !isReceipt(tallonSettings)) return
  try {
    if (tallonSettings.printType !== AT_THE_TILL) TotemPrintHelper.printDocument(tallonSettings)
    else if (hasLeft) await sendToTill(tallonSettings)
    else await handleQuintaroPosReceipt(tallonSettings, successMessageOf(reply))
  } catch (error) {
    console.warn(error)
  }
}
