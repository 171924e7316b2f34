import { randomBytes } from 'node:crypto'
import { openPrinter } from './printer'
import { type Place, placeOf } from './server'
import { openTerminal } from './terminal'
import { openTill, type Till } from './till'

/** What stands in one shop. */
export async function openDevices() {
  const [terminal, printer] = await Promise.all([openTerminal(), openPrinter()])
  const place = ({ host, port }: Place): Place => ({ host, port })
  const tills: Promise<Till>[] = []
  return {
    terminal,
    printer,
    /** Where orders are paid and receipts printed: real devices take the place of ours when they are named. */
    terminalAt: placeOf('TERMINAL') ?? place(terminal),
    printerAt: placeOf('PRINTER') ?? place(printer),
    /** In the form that tills give out: "$2y$10$" and 53 more signs. */
    tillToken: `$2y$10$${randomBytes(40).toString('base64').replaceAll('+', '.').slice(0, 53)}`,
    openTill(options?: { uuid?: string }) {
      const opened = openTill({ token: this.tillToken, ...options })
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
