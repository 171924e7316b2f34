import { openPrinter } from './printer'
import { placeOf } from './server'
import { openTerminal } from './terminal'
import { openTill, type Till } from './till'

/** The demo shop's; a build has it in `public/js/env.js`. */
export const TILL_TOKEN = '$2y$10$tarvello.demo.tarvello.demo.tarvello.demo.tarvello.de'

/** What stands in one shop. */
export async function openDevices() {
  const [terminal, printer] = await Promise.all([openTerminal(), openPrinter()])
  const tills: Promise<Till>[] = []
  return {
    terminal,
    printer,
    /** Where orders are paid and receipts printed: real devices take the place of ours when they are named. */
    terminalAt: placeOf('TERMINAL', terminal),
    printerAt: placeOf('PRINTER', printer),
    openTill(options?: { uuid?: string }) {
      const opened = openTill({ token: TILL_TOKEN, ...options })
      tills.push(opened)
      return opened
    },
    async close() {
      const open = await Promise.all(tills)
      await Promise.all([terminal, printer, ...open].map(one => one.close()))
    },
  }
}
export type Devices = Awaited<ReturnType<typeof openDevices>>
