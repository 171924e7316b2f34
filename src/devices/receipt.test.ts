/*
 * Checks how receipts are printed along three paths: the exact bytes of a phone's Bluetooth print,
 * the paper of an emulated network printer, and the steps handed to the kiosk's driver. A test
 * first sets the global `window.host` with `useHost`, because the members found there decide which
 * path `printDocument` takes. That method returns before the work is done, so the tests wait for a
 * mock or the paper. `printer` is opened anew for each test, while the helpers' own state lives on
 * in the module and has to be reset.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { textOf } from '../../backend/devices/paper'
import { openPrinter, type Printer } from '../../backend/devices/printer'
import { connectTo } from '../../host/connect'
import { printReceipt, receiptBytes } from '../../host/receipt'
import type { Host, PrintStep } from '../../host/types'
import { testHost } from '../../tests/unit'

/**
 * `vi.mock` is moved above the imports, so the mock it hands out must be hoisted too, or it would
 * not exist yet when the factory runs.
 */
const ialert = vi.hoisted(() => vi.fn())
vi.mock('../kernel/dialogs', () => ({ ialert }))

import { HostTotemPrintHelper, TotemPrintHelper } from './receipt'
import { readTallon, type TallonLine, type TallonSettings } from './tallon'

let printer: Printer
const useHost = (members: Partial<Host>) => vi.stubGlobal('window', { host: testHost(new Map(), members) })

beforeEach(async () => {
  printer = await openPrinter()
  ialert.mockClear()
})
afterEach(async () => {
  // The socket is a field of a module that outlives the test: it is closed and cleared here so
  // that the next test does not start with a connection to a printer that is gone.
  vi.unstubAllGlobals()
  TotemPrintHelper.socket?.close()
  TotemPrintHelper.socket = null
  await printer.close()
})

/**
 * `more` is spread last and so can replace any of the defaults, such as the printer type. Without
 * a document the receipt has no lines and consists of its start and end alone.
 */
const receipt = (document?: unknown[], more: object = {}) =>
  readTallon({
    printerType: 1,
    printerIpAddress: printer.host,
    printerPort: String(printer.port),
    document,
    ...more,
  })

const ESC = 0x1b
const GS = 0x1d
const LF = 0x0a
/**
 * What `lineSpacing(60).align(1)` puts before the first line: the distance between lines, then
 * centring.
 */
const START = [ESC, 0x33, 60, ESC, 0x61, 1]
/**
 * The end in the order of the code: normal size, three lines with a space, four empty lines, the
 * cut.
 */
const END = [GS, 0x21, 0, 32, LF, 32, LF, 32, LF, LF, LF, LF, LF, GS, 0x56, 0]
/**
 * Good for plain ASCII only; signs whose byte differs from their character code stand as numbers
 * in the expected bytes.
 */
const codes = (text: string) => Array.from(text, sign => sign.charCodeAt(0))
/** Of a text on the left. */
const line = (text: number[], size = 0, reverse = 0x30) => [
  GS,
  0x42,
  reverse,
  GS,
  0x21,
  size,
  ESC,
  0x61,
  0,
  ...text,
  LF,
]

/** What a phone sends to its Bluetooth printer. */
async function sent(settings: TallonSettings) {
  // Without a `kiosk` member the host counts as a phone, and type 3 then chooses Bluetooth. The
  // bytes are the second argument of the first `write`.
  const write = vi.fn(async (_device: string, _bytes: Uint8Array) => {})
  const connect = vi.fn(async () => {})
  useHost({ bluetooth: { connect, write } })
  TotemPrintHelper.printDocument({ ...settings, printerType: 3 })
  await vi.waitFor(() => expect(write).toHaveBeenCalled())
  expect(connect.mock.calls).toEqual([['00:11:22:33:44:55', ['00001101-0000-1000-8000-00805F9B34FB']]])
  return [...(write.mock.calls[0]?.[1] ?? [])]
}

// The size byte shows the swap of the two sides: width stands in the high four bits, height in the
// low ones, so sizeW 2 and sizeH 3 give 0x32, and sizeW 1 with sizeH 0 gives 1. A text asked for
// on the right (align 2) still goes out with alignment 0. In a QR code's data command the length
// is that of the text plus 3, here 5 for "A1". A sign outside the code page becomes 0x3f, a
// question mark.
test.each([
  ['nothing', undefined, []],
  ['a text', [{ text: 'Totale', sizeW: 0, sizeH: 0 }], line(codes('Totale'))],
  [
    'sizes and colours',
    [{ text: 'Ciao', sizeW: '1', sizeH: '0', reverse: '1', align: 2 }],
    line(codes('Ciao'), 1, 0x31),
  ],
  ['a high number', [{ text: 'A12', sizeW: 2, sizeH: 3 }], line(codes('A12'), 0x32)],
  ['signs of the code page', [{ text: 'è l’uovo: 2 €✓' }], line([0x8a, ...codes(" l'uovo: 2 "), 0xd5, 0x3f])],
  [
    'a QR code',
    [{ text: 'A1', qrCode: true }],
    [
      ...[GS, 0x28, 0x6b, 4, 0, 49, 65, 50, 0],
      ...[GS, 0x28, 0x6b, 3, 0, 49, 67, 6],
      ...[GS, 0x28, 0x6b, 3, 0, 49, 69, 48],
      ...[GS, 0x28, 0x6b, 5, 0, 49, 80, 48, 0x41, 0x31],
      ...[GS, 0x28, 0x6b, 3, 0, 49, 81, 48],
    ],
  ],
])('a phone prints %s', async (_, document, bytes) => {
  expect(await sent(receipt(document))).toEqual([...START, ...bytes, ...END])
})

// The QR code asks for the right, yet its bands are centred (1), and the text after it sets the
// left (0) for itself. The picture is 150 pixels wide and each pixel takes three columns, hence
// 450.
test('a network printer gets the QR code as a picture, and prints the rest below it', async () => {
  useHost({ connect: connectTo })
  const document = [{ text: 'https://tarvello.example/ordine/4711', qrCode: true, align: 2 }, { text: 'Grazie!' }]
  TotemPrintHelper.printDocument(receipt(document))
  const paper = await printer.waitFor()
  expect([textOf(paper), paper.isCut, printer.faults]).toEqual(['Grazie!', true, []])
  const bands = paper.printed.filter(one => one.kind === 'band')
  expect(bands.map(({ align, spacing, columns }) => [align, spacing, columns.length])).toEqual(
    Array(7).fill([1, 0, 450]),
  )
  // The corner of every QR code: dark around light around dark.
  const [top] = bands
  // Takes one column in three, so 150 samples for 450 columns, and of each its top bit, which is
  // the uppermost row of the picture.
  const dark = Array.from({ length: 150 }, (_, x) => (top?.columns[3 * x] as number) >> 7)
  // Seven lines follow the text, three with a space and four empty, so it is the eighth from the
  // end.
  expect(dark.slice(0, 30).join('')).toMatch(/^1{20,}0+/)
  // With the printer's own distance between lines from here on.
  expect(paper.printed.at(-8)).toMatchObject({ text: 'Grazie!', spacing: 30, align: 0 })
})

// Goes through the ways a print can end early: no `connect` and a refused connection are told to
// the user, a line that cannot be encoded and a missing host are not.
test('what a phone cannot print is told, or only logged', async () => {
  useHost({})
  TotemPrintHelper.printDocument(receipt())
  await vi.waitFor(() =>
    expect(ialert.mock.calls).toEqual([['Plugin Socket non presente, non posso procedere con la stampa']]),
  )
  ialert.mockClear()
  useHost({ connect: async () => Promise.reject(new Error('no such printer')) })
  TotemPrintHelper.printDocument(receipt())
  await vi.waitFor(() => expect(ialert.mock.calls).toEqual([['no such printer', { title: 'Errore nella stampa' }]]))
  ialert.mockClear()
  // Both lines fail while the bytes are being built, which happens before any connection is
  // opened; so `connect` must stay untouched.
  const connect = vi.fn()
  useHost({ connect })
  for (const wrong of [
    { text: 'x', sizeW: 8 },
    { text: 'x'.repeat(9000), qrCode: true },
  ])
    TotemPrintHelper.printDocument(receipt([wrong]))
  vi.stubGlobal('window', {})
  TotemPrintHelper.printDocument(receipt())
  // Nothing signals that no alert came, so the test gives the background work a moment before it
  // looks.
  await new Promise(resolve => setTimeout(resolve, 20))
  expect([ialert.mock.calls, connect.mock.calls]).toEqual([[], []])
})

/** What the kiosk's driver is told for a receipt. */
function kiosk(print = vi.fn(async (_to: unknown, _steps: PrintStep[]) => {})) {
  useHost({ kiosk: { print, getConfig: () => ({}), desktopShell() {}, close() {}, openDevTools() {} } })
  return print
}
const text = (of: Partial<TallonLine>) => ({ text: 'x', ...of })

// `aligned` reads the driver's call right after `printDocument`: everything up to that call runs
// without a pause. It keeps the alignments and texts and drops sizes and colours.
test('the kiosk keeps sizes, sides and the printer’s last alignment', async () => {
  const print = kiosk()
  const aligned = (document: Partial<TallonLine>[], more = {}) => {
    print.mockClear()
    TotemPrintHelper.printDocument(receipt(document, more))
    return print.mock.calls[0]?.[1].flatMap(step =>
      step.do === 'align' ? step.to : step.do === 'text' ? step.text : [],
    )
  }
  // With nothing remembered, the opening centring is sent. The second line on the right needs no
  // step of its own, the third goes back to the centre.
  HostTotemPrintHelper.lastAlignment = null
  const blank = [' ', ' ', ' ']
  expect(aligned([text({ align: 2 }), text({ align: 2 }), text({ align: 0 })])).toEqual([
    'ct',
    'rt',
    'x',
    'x',
    'ct',
    'x',
    ...blank,
  ])
  // The receipt before ended centred, so the opening centring is left out here; a line without an
  // alignment goes left.
  expect(aligned([text({})])).toEqual(['lt', 'x', ...blank])
  // Now the left is remembered, and the centring appears again. Type 4 addresses the driver by
  // "usb" instead of host and port.
  expect(aligned([text({})], { printerType: 4 })).toEqual(['ct', 'lt', 'x', ...blank])
  expect(print.mock.calls[0]?.[0]).toBe('usb')
  TotemPrintHelper.printDocument(receipt([text({ sizeW: 1, sizeH: 0, reverse: true })]))
  expect(print.mock.lastCall?.[1]).toEqual(
    expect.arrayContaining([
      { do: 'reverse', on: 1 },
      { do: 'size', width: 1, height: 1 },
    ]),
  )
})

test.each([
  ['device', 0],
  ['print', 1],
])('a failure of the "%s"', async (code, told) => {
  const print = kiosk(vi.fn(async () => Promise.reject(Object.assign(new Error('jammed'), { code }))))
  TotemPrintHelper.printDocument(receipt())
  // The alignment is already "ct" when the driver fails, so null marks the moment of the failure;
  // the alert, if there is one, is called in the same go.
  await vi.waitFor(() => expect(HostTotemPrintHelper.lastAlignment).toBeNull())
  expect([print.mock.calls.length, ialert.mock.calls.length]).toEqual([1, told])
})

// Calls the driver itself, without the helpers above it. The second receipt drops the first two
// steps, align and size, and must still come out centred.
test('the kiosk’s driver prints on paper, and tells what has failed', async () => {
  const steps: PrintStep[] = [
    { do: 'align', to: 'ct' },
    { do: 'size', width: 2, height: 3 },
    { do: 'text', text: 'Ordine 12: 8 €' },
    { do: 'qrImage', text: '4711' },
    { do: 'cut' },
  ]
  const to = { host: printer.host, port: printer.port }
  await printReceipt(to, steps, '')
  // Nothing aligns the second one: the printer was left like that.
  await printReceipt(to, steps.slice(2), '')
  const [first, second] = printer.receipts
  expect(first?.printed[0]).toMatchObject({ text: 'Ordine 12: 8 €', align: 1, width: 2, height: 3 })
  expect([second?.printed[0], printer.faults]).toMatchObject([{ align: 1 }, []])

  // A refusal may show while connecting or while writing, so either code will do; once the printer
  // is closed, it has to be "device".
  printer.state = 'refuses'
  await expect(printReceipt(to, steps, '')).rejects.toHaveProperty('code', expect.stringMatching(/device|print/))
  await printer.close()
  await expect(printReceipt(to, steps, '')).rejects.toHaveProperty('code', 'device')
  await expect(printReceipt('usb', steps, '/dev/usb/none')).rejects.toHaveProperty('code', 'device')
  await expect(printReceipt({ host: '192.0.2.1', port: 9100 }, steps, '')).rejects.toThrow('outside')
  // Opened again so that the clean-up after the test has a printer to close.
  printer = await openPrinter()
  expect(() => receiptBytes([{ do: 'size', width: 9, height: 1 }])).toThrow('size')
})
