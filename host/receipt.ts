import { writeFile } from 'node:fs/promises'
import { connectTo } from './connect'
import { EscPos, evenQrPicture } from './escpos'
import type { PrintError, PrintStep } from './types'

type Target = 'usb' | { host: string; port: number }
type Alignment = 0 | 1 | 2

const ALIGNMENTS: Record<string, Alignment> = { lt: 0, ct: 1, rt: 2 }
const QR_PIXELS = 220
/** What goes wrong shows in this time. */
const FAILS_MS = 500
/** The printer gets this long to take a receipt in, as it prints. */
const TAKES_MS = 5_000

const printError = (code: PrintError['code'], error: unknown): PrintError =>
  Object.assign(new Error(error instanceof Error ? error.message : String(error)), { code })

/** Where each printer was left. Who sends the steps counts on it, also after the printer was switched off. */
const aligned = new Map<string, Alignment>()

/** The bytes of a receipt, and where it leaves the printer. */
export function receiptBytes(steps: PrintStep[], start: Alignment = 0) {
  let alignment = start
  const doc = new EscPos().codePage858().align(alignment)
  for (const step of steps) {
    if (step.do === 'reverse') doc.reverse(!!step.on)
    else if (step.do === 'align') doc.align((alignment = ALIGNMENTS[step.to] ?? 0))
    else if (step.do === 'size') doc.size(step.width - 1, step.height - 1)
    else if (step.do === 'text') doc.line(step.text)
    else if (step.do === 'qrImage') doc.picture(evenQrPicture(step.text, QR_PIXELS))
    else if (step.do === 'cut') doc.line().line().line().cut()
  }
  return { bytes: doc.toBytes(), alignment }
}

async function send(to: Target, usb: string, bytes: Uint8Array) {
  if (to === 'usb')
    return writeFile(usb, bytes, { flag: 'r+' }).catch(error => {
      throw printError(['ENOENT', 'EACCES', 'ENODEV', 'EBUSY'].includes(error.code) ? 'device' : 'print', error)
    })
  let fail = (_: Error) => {}
  const failure = new Promise<never>((_, reject) => {
    fail = reject
  })
  failure.catch(() => {})
  const connection = await connectTo(to, { data() {}, error: error => fail(error) }).catch(error => {
    throw printError('device', error)
  })
  try {
    await Promise.race([failure, connection.write(bytes)])
    connection.end()
    await Promise.race([failure, new Promise(resolve => setTimeout(resolve, FAILS_MS))])
  } catch (error) {
    throw printError('print', error)
  } finally {
    setTimeout(() => connection.close(), TAKES_MS).unref()
  }
}

/** One receipt after the other: most printers take one connection at a time. */
let last: Promise<unknown> = Promise.resolve()

/** The printer driver of the kiosk. `usb` is the device file of the USB printer. */
export function printReceipt(to: Target, steps: PrintStep[], usb: string): Promise<void> {
  const name = JSON.stringify(to)
  const printed = last.then(async () => {
    let receipt: ReturnType<typeof receiptBytes>
    try {
      receipt = receiptBytes(steps, aligned.get(name))
    } catch (error) {
      throw printError('print', error)
    }
    aligned.set(name, receipt.alignment)
    await send(to, usb, receipt.bytes)
  })
  last = printed.catch(() => {})
  return printed
}
