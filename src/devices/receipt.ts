/*
 * Prints a receipt on the printer the device can reach. `TotemPrintHelper.printDocument` is the
 * entry: with a kiosk host it hands over to `HostTotemPrintHelper`, which collects steps for the
 * kiosk's driver; otherwise it builds the whole receipt as ESC/POS bytes and writes them over
 * Bluetooth or a network socket. Both helpers are single objects with state: the open socket on
 * one side, the step list and the printer's last alignment on the other. Their methods reach that
 * state by the object's name, not by `this`.
 */
import { EscPos, qrPicture } from '../../host/escpos'
import type { Connection, PrintError, PrintStep } from '../../host/types'
import { ialert } from '../kernel/dialogs'
import { DOMErrorHandler } from '../kernel/errorLog'
import { device, host } from '../kernel/host'
import type { TallonLine, TallonSettings } from './tallon'

/**
 * The numbers of a receipt's lines, which differ from those `EscPos.align` takes: there 0 is left
 * and 1 the centre.
 */
const align = { CENTER: 0, LEFT: 1, RIGHT: 2 } as const

/**
 * Bluetooth receipts go to this device; the address in the settings is for the network.
 */
const BLUETOOTH_PRINTER = '00:11:22:33:44:55'
const SERIAL_PORT = '00001101-0000-1000-8000-00805F9B34FB'
const QR_PIXELS = 150
/** The printer gets this long to take a receipt in. */
const TAKES_MS = 5_000

const failed = (message: unknown) => ialert(message, { title: 'Errore nella stampa' })

/** Prints in the background: who calls it neither waits nor hears what became of it. */
export const TotemPrintHelper = {
  align,
  /** Of the last receipt, until the next one. */
  socket: null as Connection | null,

  // The kiosk comes before the printer type. Whatever `print` does not catch itself ends in the
  // error handler here.
  printDocument(settings: TallonSettings) {
    if (!host()) return void console.warn('There is no printer here.')
    if (host()?.kiosk) return HostTotemPrintHelper.printDocument(settings)
    TotemPrintHelper.print(settings).catch(DOMErrorHandler)
  },

  // All bytes are built before anything is connected, so a line that cannot be encoded leaves no
  // half-printed paper.
  async print({ document, printerType, printerIpAddress, printerPort }: TallonSettings) {
    const isBluetooth = printerType === 3
    const doc = new EscPos().lineSpacing(60).align(1)
    for (const line of document) {
      if (!line.qrCode) TotemPrintHelper.printLine(line, doc)
      else if (isBluetooth) TotemPrintHelper.printNativeQr(line, doc)
      else TotemPrintHelper.printQr(line, doc)
    }
    // Size 0, 0 is the normal one. Without it the last line's size would stretch the feed before
    // the cut.
    const bytes = doc.size(0, 0).line(' ').line(' ').line(' ').line().line().line().line().cut().toBytes()

    const { bluetooth, connect } = device()
    if (isBluetooth) {
      await bluetooth?.connect(BLUETOOTH_PRINTER, [SERIAL_PORT])
      return bluetooth?.write(BLUETOOTH_PRINTER, bytes)
    }
    // From here on it is the network. A missing plugin and a failed connection are told to the
    // user; a failing `write` goes up to `printDocument` and its error handler.
    if (!connect) return ialert('Plugin Socket non presente, non posso procedere con la stampa')
    try {
      await TotemPrintHelper.initConnection(printerIpAddress, printerPort)
    } catch (error) {
      return failed((error as Error).message)
    }
    // Kept in a constant because the timer must end this very socket, even if another receipt has
    // put its own in the field by then.
    const { socket } = TotemPrintHelper
    await socket?.write(bytes)
    setTimeout(() => socket?.end(), TAKES_MS)
  },

  async initConnection(ipAddress: string, port: number) {
    // The former connection is closed before a new one is asked for. The field is null meanwhile
    // and stays so if connecting fails.
    TotemPrintHelper.socket?.close()
    TotemPrintHelper.socket = null
    const on = { data: (bytes: Uint8Array) => console.info('printer:', bytes), error: DOMErrorHandler }
    TotemPrintHelper.socket = (await device().connect?.({ host: ipAddress, port }, on)) ?? null
  },

  /** These printers take the height for the width, and print every text on the left: receipts are written for that. */
  printLine({ text, reverse, sizeW, sizeH }: TallonLine, doc: EscPos) {
    doc.reverse(reverse).size(sizeH, sizeW).align(0).line(text)
  },

  printQr({ text, align: to }: TallonLine, doc: EscPos) {
    // The code is centred whatever its line asks for; the wish, translated to the printer's
    // numbers (0 to 1, 1 to 0, 2 to 2), is set after it and lasts until the next line sets its
    // own.
    doc
      .align(1)
      .picture(qrPicture(text, QR_PIXELS))
      .align(to === align.CENTER ? 1 : to === align.RIGHT ? 2 : 0)
  },

  printNativeQr({ text }: TallonLine, doc: EscPos) {
    // The printer draws this code itself, with the alignment in force: centred at the start of a
    // receipt, left after a text.
    doc.qrCode(text)
  },
}

type Alignment = Extract<PrintStep, { do: 'align' }>['to']

/** The same with the printer driver of the kiosk, which reads sizes and alignments in its own way. */
export const HostTotemPrintHelper = {
  align,
  /** The printer keeps it from one receipt to the next. */
  lastAlignment: null as Alignment | null,
  device: null as Parameters<NonNullable<NonNullable<ReturnType<typeof host>>['kiosk']>['print']>[0] | null,
  printer: null as PrintStep[] | null,

  printDocument(settings: TallonSettings) {
    HostTotemPrintHelper.print(settings).catch(DOMErrorHandler)
  },

  // Runs without a pause up to the driver's call, so two receipts cannot mix their steps.
  async print(settings: TallonSettings) {
    const { initConnection, setDocAlignment, printLine, printQr } = HostTotemPrintHelper
    // Has to come first: it creates the list. An alignment set without one would be remembered but
    // never sent.
    initConnection(settings)
    setDocAlignment({ align: align.CENTER })
    for (const line of settings.document) (line.qrCode ? printQr : printLine)(line)
    const { device: to, printer: steps } = HostTotemPrintHelper
    // Cleared before the wait, so that a receipt started meanwhile has its own list.
    HostTotemPrintHelper.device = HostTotemPrintHelper.printer = null
    if (!to || !steps) return
    const blank: PrintStep = { do: 'text', text: ' ' }
    try {
      await device().kiosk?.print(to, [...steps, blank, blank, blank, { do: 'cut' }])
    } catch (error) {
      // Nobody knows how far it has come.
      HostTotemPrintHelper.lastAlignment = null
      DOMErrorHandler(error)
      // Every failure is logged, but the customer is told only of one with the code "print".
      if ((error as PrintError).code === 'print') await failed((error as Error).message)
    }
  },

  initConnection({ printerType, printerIpAddress, printerPort }: TallonSettings) {
    HostTotemPrintHelper.device = printerType === 4 ? 'usb' : { host: printerIpAddress, port: printerPort }
    HostTotemPrintHelper.printer = []
  },

  // Adds a step only when the side changes, for example none for a second line on the right.
  // Anything but 0 and 2, a missing value included, means left.
  setDocAlignment({ align: wanted }: Pick<TallonLine, 'align'>) {
    const to = wanted === align.CENTER ? 'ct' : wanted === align.RIGHT ? 'rt' : 'lt'
    if (to !== HostTotemPrintHelper.lastAlignment) HostTotemPrintHelper.printer?.push({ do: 'align', to })
    HostTotemPrintHelper.lastAlignment = to
  },

  printLine(line: TallonLine) {
    const { printer, setDocAlignment } = HostTotemPrintHelper
    printer?.push({ do: 'reverse', on: line.reverse ? 1 : 0 })
    setDocAlignment(line)
    // Sizes are factors here, not swapped: 0 or nothing becomes 1, the normal size, and 2 stays 2.
    printer?.push({ do: 'size', width: line.sizeW || 1, height: line.sizeH || 1 }, { do: 'text', text: line.text })
  },

  printQr(line: TallonLine) {
    // Here the code stands where its line wants it, unlike in the picture for the other printers.
    HostTotemPrintHelper.setDocAlignment(line)
    HostTotemPrintHelper.printer?.push({ do: 'qrImage', text: line.text })
  },
}
