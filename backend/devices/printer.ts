/*
 * Plays a receipt printer on the network: bytes from its connections go through one shared reader,
 * and finished receipts and faults are kept for whoever looks. Setting `state` on the returned
 * object changes its behaviour while it runs.
 */
import { createReader, type Receipt } from './paper'
import { listen, watched } from './server'

export const PAPER = {
  prints: 'Stampa',
  noPaper: 'Carta finita: prende i dati e non stampa',
  jams: 'Si inceppa a metà dello scontrino',
  refuses: 'Rifiuta i collegamenti',
} as const

/** A receipt printer of the shop's network. */
export async function openPrinter() {
  const receipts = watched<Receipt>()
  const faults: string[] = []
  const reader = createReader(
    receipt => {
      const { state } = printer
      if (state === 'noPaper') return
      // The first half survives a jam, rounded up: 3 items out of 5.
      const half = Math.ceil(receipt.printed.length / 2)
      receipts.list.push(
        state === 'jams' ? { ...receipt, printed: receipt.printed.slice(0, half), isCut: false } : receipt,
      )
      receipts.changed()
    },
    fault => faults.push(fault),
  )
  const server = await listen(socket => {
    // Looked at when a connection opens, so one already open goes on.
    if (printer.state === 'refuses') return socket.resetAndDestroy()
    const bytes: Buffer[] = []
    socket.on('data', piece => {
      bytes.push(piece)
      printer.received = Buffer.concat(bytes)
      reader.read(piece)
    })
    socket.on('close', () => reader.end())
  })
  const printer = {
    ...server,
    // A getter, because the spread above copies the value of that moment.
    get open() {
      return server.open
    },
    state: 'prints' as keyof typeof PAPER,
    /** The latest last. */
    receipts: receipts.list,
    waitFor: (is: (receipt: Receipt) => boolean = () => true) => receipts.waitFor(is),
    /** All bytes of the last connection. */
    received: Buffer.alloc(0),
    /** What it could not make sense of. */
    faults,
  }
  return printer
}
export type Printer = Awaited<ReturnType<typeof openPrinter>>
