/*
 * Reads the bytes sent to an ESC/POS printer and shows the resulting receipt as plain text or as
 * an SVG picture. `createReader` collects bytes, takes one command at a time off the front, and
 * either changes a setting or adds a printed item. A cut or the end of the connection hands the
 * items over as a `Receipt`, which is all that `textOf` and `draw` need. Items carry the settings
 * they are drawn with, so later commands do not alter them.
 */
import qrcode from 'qrcode-generator'
import { CODE_PAGE } from '../../host/escpos'
import { escaped } from '../common/markup'

/** What stands on a receipt, from top to bottom. */
export type Printed =
  | { kind: 'text'; text: string; align: number; width: number; height: number; reverse: boolean; spacing: number }
  /** A band of a picture: 24 dots high, three bytes for each column. */
  | { kind: 'band'; align: number; columns: Buffer; spacing: number }
  | { kind: 'qr'; align: number; text: string; module: number; level: 'L' | 'M' | 'Q' | 'H' }

export type Receipt = { printed: Printed[]; isCut: boolean; time: number }

const ESC = 0x1b
const GS = 0x1d
const LF = 0x0a
/** Dots between lines of normal text, unless told otherwise. */
const SPACING = 30
/**
 * The order matters: the command sends '0' to '3' as a character, so 0x31 picks 'M'.
 */
const LEVELS = ['L', 'M', 'Q', 'H'] as const

const decode = (byte: number) => (byte < 128 ? String.fromCharCode(byte) : (CODE_PAGE[byte - 128] ?? ''))

/** The printer's own reading of what it is sent. It remembers its settings from one receipt to the next, as real ones do. */
export function createReader(finished: (receipt: Receipt) => void, fault: (text: string) => void) {
  // Bytes not yet understood. A command may be split between two reads, so its beginning waits
  // here.
  let left = Buffer.alloc(0)
  let printed: Printed[] = []
  let line = ''
  const is = { align: 0, width: 1, height: 1, reverse: false, spacing: SPACING }
  const qr = { module: 3, level: 'L' as (typeof LEVELS)[number], text: '' }

  // Text without a line feed is still printed first. With nothing printed there is no receipt, so
  // closing the connection right after a cut does not produce a second one.
  const end = (isCut: boolean) => {
    if (line) feed()
    if (printed.length) finished({ printed, isCut, time: Date.now() })
    printed = []
  }
  const feed = () => {
    // A picture has ended its own line already.
    printed.push({ kind: 'text', text: line, ...is })
    line = ''
  }

  const graphics = (data: Buffer) => {
    // The text to encode starts at the fourth byte. Size, level and text are only stored; code 81
    // prints them, so it has to come last. Code 65 is accepted without effect.
    const [kind, code, value = 0] = data
    if (kind !== 0x31) return fault(`no graphics of the kind ${kind}`)
    if (code === 67) qr.module = value
    else if (code === 69) qr.level = LEVELS[value - 0x30] ?? 'L'
    else if (code === 80) qr.text = Array.from(data.subarray(3), decode).join('')
    else if (code === 81) printed.push({ kind: 'qr', align: is.align, ...qr })
    else if (code !== 65) fault(`no QR code command ${code}`)
  }

  /** How many bytes the command at the start takes; none while some of it is still to come. */
  function command(bytes: Buffer): number | undefined {
    // Bytes that have not arrived count as 0 here; the length checks below keep such a zero from
    // being taken for a real value.
    const [first, code, a = 0, b = 0, c = 0] = bytes
    if (first === LF) {
      feed()
      return 1
    }
    if (first !== ESC && first !== GS) {
      if ((first as number) < 0x20) fault(`an unknown sign: ${first}`)
      else line += decode(first as number)
      return 1
    }
    // `ESC 2` and `ESC @` are complete with two bytes. Waiting for a third would hold them back
    // until more data came.
    if (bytes.length < 3 && !(first === ESC && (code === 0x32 || code === 0x40))) return undefined
    const name = `${first === ESC ? 'ESC' : 'GS'} ${String.fromCharCode(code as number)}`
    switch (name) {
      case 'ESC 2':
        is.spacing = SPACING
        return 2
      case 'ESC @':
        Object.assign(is, { align: 0, width: 1, height: 1, reverse: false, spacing: SPACING })
        return 2
      case 'ESC 3':
        is.spacing = a
        return 3
      case 'ESC a':
        if (line) fault('an alignment in the middle of a line')
        // Takes the number itself or its digit as a character: 1 and 0x31 both give 1, the centre.
        is.align = a % 48
        return 3
      case 'ESC t':
        if (a !== 19) fault(`code page ${a}`)
        return 3
      case 'GS B':
        is.reverse = a % 2 === 1
        return 3
      case 'GS !':
        // The upper four bits hold the width and the lower four the height, each less one: 0x11 is
        // double in both.
        Object.assign(is, { width: (a >> 4) + 1, height: (a & 15) + 1 })
        return 3
      case 'GS V':
        end(true)
        return 3
      case 'ESC *': {
        if (a !== 33) fault(`a picture of the kind ${a}`)
        // The column count comes low byte first: 64 and 1 make 320 columns, so 960 bytes of
        // picture.
        const length = 3 * (b + 256 * c)
        if (bytes.length < 5 + length + 1) return undefined
        printed.push({ kind: 'band', align: is.align, columns: bytes.subarray(5, 5 + length), spacing: is.spacing })
        // The line feed after the picture is consumed here, otherwise it would print an empty
        // line.
        if (bytes[5 + length] !== LF) fault('a picture without an end')
        return 5 + length + 1
      }
      case 'GS (': {
        const length = b + 256 * c
        if (bytes.length < 5 + length) return undefined
        if (a === 0x6b) graphics(bytes.subarray(5, 5 + length))
        else fault(`no function GS ( ${a}`)
        return 5 + length
      }
      default:
        fault(`an unknown command: ${name}`)
        // Only the two bytes of the name are skipped, as the length of an unknown command cannot
        // be told; what follows is read as text or commands.
        return 2
    }
  }

  return {
    read(bytes: Buffer) {
      left = Buffer.concat([left, bytes])
      while (left.length) {
        const length = command(left)
        // The command is incomplete: its bytes stay in `left` for the next read.
        if (!length) return
        left = left.subarray(length)
      }
    },
    /** The connection has ended: what was printed hangs out of the printer, uncut. */
    end() {
      // Half a command is dropped, or it would spoil the start of the next connection. The
      // settings stay.
      left = Buffer.alloc(0)
      end(false)
    },
  }
}

/** The text of a receipt, as a customer reads it. */
export const textOf = ({ printed }: Receipt) =>
  printed
    .flatMap(one => (one.kind === 'text' ? [one.text.trimEnd()] : one.kind === 'qr' ? [`[${one.text}]`] : []))
    .join('\n')
    .trimEnd()

/** Paper of 80 mm has room for so many dots, and 48 characters. */
const WIDTH = 576
const SIGN = { width: 12, height: 24 }
const MARGIN = 24

/**
 * Left edge in dots, without the margin: something 200 wide starts at 188 when centred and at 376
 * when on the right.
 */
const placed = (align: number, width: number) => (align === 1 ? (WIDTH - width) / 2 : align === 2 ? WIDTH - width : 0)

/** The receipt as an SVG picture, one pixel for each dot. */
export function draw({ printed, isCut }: Receipt) {
  // Moves down as the items are mapped, so they have to be handled in printing order.
  let y = MARGIN
  const parts = printed.flatMap(one => {
    const top = y
    if (one.kind === 'band') {
      y += Math.max(24, one.spacing)
      const x = placed(one.align, one.columns.length / 3)
      const bars: string[] = []
      for (let column = 0; column < one.columns.length / 3; column++) {
        // The highest bit is the top dot. Padding to 24 digits makes a digit's index its row, and
        // each run of ones becomes a single bar.
        const bits = one.columns
          .readUIntBE(3 * column, 3)
          .toString(2)
          .padStart(24, '0')
        for (const { 0: dark, index } of bits.matchAll(/1+/g))
          bars.push(`M${x + column} ${top + index}h1v${dark.length}h-1z`)
      }
      return `<path d="${bars.join('')}"/>`
    }
    if (one.kind === 'qr') {
      // Type 0 lets the library pick the smallest code that holds the text.
      const code = qrcode(0, one.level)
      code.addData(one.text)
      code.make()
      const count = code.getModuleCount()
      const x = placed(one.align, count * one.module)
      y += count * one.module
      const all = Array.from({ length: count }, (_, at) => at)
      const modules = all.flatMap(row =>
        all.filter(column => code.isDark(row, column)).map(column => `M${column} ${row}h1v1h-1z`),
      )
      return `<path transform="translate(${x} ${top})scale(${one.module})" d="${modules.join('')}"/>`
    }
    const { width, height, reverse, align, spacing } = one
    // Characters for each line: 48 at normal width, 24 at double.
    const room = Math.max(1, Math.floor(WIDTH / (SIGN.width * width)))
    // A line that is too long goes on in the next one.
    const lines = one.text.match(new RegExp(`.{1,${room}}`, 'gu')) ?? ['']
    return lines.map(text => {
      const length = Array.from(text).length * SIGN.width * width
      const x = placed(align, length)
      const at = y
      // Tall text never overlaps the next line: double height takes 48 dots even when the spacing
      // is 30.
      y += Math.max(spacing, SIGN.height * height)
      if (!text.trim() && !reverse) return ''
      const box = reverse ? `<path d="M${x} ${at}h${length}v${SIGN.height * height}h-${length}z"/>` : ''
      const place = `translate(${x} ${at})scale(${width} ${height})`
      // `textLength` is measured before scaling, hence the division. It holds each character to 12
      // dots whatever font the viewer has.
      return `${box}<text xml:space="preserve" style="white-space:pre" transform="${place}" y="19" textLength="${length / width}" lengthAdjust="spacingAndGlyphs"${reverse ? ' fill="#fff"' : ''}>${escaped(text)}</text>`
    })
  })
  const height = y + MARGIN
  // Torn off where it was not cut.
  const teeth = Array.from(
    { length: 24 },
    (_, i) => `L${WIDTH + 2 * MARGIN - i * 26 - 13} ${height - 10}L${WIDTH + 2 * MARGIN - (i + 1) * 26} ${height}`,
  )
  // The 24 teeth of 26 dots run from right to left and cover exactly the 624 of paper and margins.
  const edge = isCut ? `V${height}H0` : `V${height}${teeth.join('')}`
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${WIDTH + 2 * MARGIN} ${height}" role="img" aria-label="${escaped(textOf({ printed, isCut, time: 0 }))}"><path fill="#fff" d="M0 0H${WIDTH + 2 * MARGIN}${edge}z"/><g transform="translate(${MARGIN})" font-family="monospace" font-size="20" style="white-space:pre">${parts.join('')}</g></svg>`
}
