/*
 * Checks the drawn codes by reading them back: the path of a drawing becomes rows of modules, and
 * a small decoder for each kind of code recovers the text, which must equal the one drawn. The
 * decoders do no error correction, so a wrong module within the text shows as another text. The
 * last table compares widths alone, where 0 stands for what cannot be drawn.
 */
import { expect, test } from 'vitest'
import { type Drawing, drawBarcode, drawQrCode } from './cardCodes'

/** The modules that a path covers, as rows of "1" and "0". */
function modules({ width, path }: Drawing, height: number): string[] {
  const rows = Array.from({ length: height }, () => Array<string>(width).fill('0'))
  // Each run is one module high: "M3 0h2v1h-2z" darkens columns 3 and 4 of row 0.
  for (const [, x, y, length] of path.matchAll(/M(\d+) (\d+)h(\d+)v1h-\d+z/g))
    rows[Number(y)]?.fill('1', Number(x), Number(x) + Number(length))
  return rows.map(row => row.join(''))
}

/**
 * The place in this list is the mask number that the code carries, so the order must stay.
 */
const MASKS = [
  (y: number, x: number) => (y + x) % 2,
  (y: number) => y % 2,
  (_: number, x: number) => x % 3,
  (y: number, x: number) => (y + x) % 3,
  (y: number, x: number) => (Math.floor(y / 2) + Math.floor(x / 3)) % 2,
  (y: number, x: number) => ((y * x) % 2) + ((y * x) % 3),
  (y: number, x: number) => (((y * x) % 2) + ((y * x) % 3)) % 2,
  (y: number, x: number) => (((y + x) % 2) + ((y * x) % 3)) % 2,
]

/** Reads a small QR code: one block of data, at most one alignment pattern. */
function readQrCode(drawing: Drawing): string {
  const { width } = drawing
  const rows = modules(drawing, width)
  const dark = (y: number, x: number) => rows[y]?.[x] === '1'
  // The mask number is itself stored under a fixed pattern, 101 for these three bits: dark, dark,
  // dark is 7, and 7 ^ 5 picks mask 2.
  const mask = MASKS[Number.parseInt([2, 3, 4].map(x => Number(dark(8, x))).join(''), 2) ^ 0b101]
  const isPattern = (y: number, x: number) =>
    (y < 9 && (x < 9 || x >= width - 8)) ||
    (y >= width - 8 && x < 9) ||
    y === 6 ||
    x === 6 ||
    (width > 21 && Math.abs(y - width + 7) <= 2 && Math.abs(x - width + 7) <= 2)
  let bits = ''
  // Upwards and downwards in turn, two columns at a time, past the one with the timing pattern.
  for (let right = width - 1, up = true; right > 0; right -= 2, up = !up) {
    // After columns 8 and 7 this turns 6 into 5, so that the last pairs are 5 and 4, 3 and 2, 1
    // and 0.
    if (right === 6) right--
    for (let step = 0; step < width; step++)
      for (const x of [right, right - 1]) {
        const y = up ? width - 1 - step : step
        // Where the mask gives 0 the module was inverted, so dark means 0 there and 1 elsewhere.
        if (!isPattern(y, x)) bits += Number(dark(y, x) !== (mask?.(y, x) === 0))
      }
  }
  const number = (from: number, length: number) => Number.parseInt(bits.slice(from, from + length), 2)
  // Mode 4 is text in bytes. The next 8 bits count the bytes, not the characters, and the bytes
  // begin at bit 12: "è già qui" has 9 characters but 11 bytes.
  expect(number(0, 4)).toBe(4)
  return new TextDecoder().decode(Uint8Array.from({ length: number(4, 8) }, (_, i) => number(12 + 8 * i, 8)))
}

test.each(['http://card.example/?27_2700010010014_48', 'è già qui'])('a QR code says %s', async text => {
  expect(readQrCode(await drawQrCode(text))).toBe(text)
})

/** How wide the bars and gaps of the 107 symbols are, each beginning with a bar. */
const SYMBOLS =
  '212222 222122 222221 121223 121322 131222 122213 122312 132212 221213 221312 231212 112232 122132 122231 113222 123122 123221 223211 221132 221231 213212 223112 312131 311222 321122 321221 312212 322112 322211 212123 212321 232121 111323 131123 131321 112313 132113 132311 211313 231113 231311 112133 112331 132131 113123 113321 133121 313121 211331 231131 213113 213311 213131 311123 311321 331121 312113 312311 332111 314111 221411 431111 111224 111422 121124 121421 141122 141221 112214 112412 122114 122411 142112 142211 241211 221114 413111 241112 134111 111242 121142 121241 114212 124112 124211 411212 421112 421211 212141 214121 412121 111143 111341 131141 114113 114311 411113 411311 113141 114131 311141 411131 211412 211214 211232 2331112'.split(
    ' ',
  )
const [TO_C, TO_B, TO_A, START_A, START_B, START_C, STOP] = [99, 100, 101, 103, 104, 105, 106]

function readBarcode(drawing: Drawing): string {
  const widths = Array.from(modules(drawing, 1)[0]?.matchAll(/1+|0+/g) ?? [], ([run]) => run.length).join('')
  // Six widths make a symbol, but the stop has seven: 25 widths split into 6, 6, 6 and 7.
  const symbols = (widths.match(/.{7}$|.{6}/g) ?? []).map(symbol => SYMBOLS.indexOf(symbol))
  expect(symbols.pop()).toBe(STOP)
  const check = symbols.pop()
  // The start symbol and the first one after it both weigh 1, the next 2, and so on: 104 and then
  // 23 give 127 % 103 = 24.
  expect(symbols.reduce((sum, symbol, at) => sum + symbol * (at || 1), 0) % 103).toBe(check)
  // Digits, letters and signs are the same in the sets A and B.
  let pairs = false
  let text = ''
  for (const symbol of symbols) {
    // Among pairs of digits, 99 is the text "99" and no switch, hence the look at the current set.
    if (symbol === START_A || symbol === START_B || (pairs && (symbol === TO_A || symbol === TO_B))) pairs = false
    else if (symbol === START_C || (symbol === TO_C && !pairs)) pairs = true
    else text += pairs ? String(symbol).padStart(2, '0') : String.fromCharCode(symbol + 32)
  }
  return text
}

test.each(['2700010010014', '27 AB-c 0042', '7'])('a barcode says %s', async text => {
  expect(readBarcode(await drawBarcode(text))).toBe(text)
})

// The first twelve digits of the ean13 texts sum to 93 with weights 1 and 3, so only a final 7
// fits. "ABC-12" gains a start and a stop: 8 characters of 16 modules are 128.
test.each([
  ['ean13', '8012345678901', 0],
  ['ean13', '8012345678907', 95],
  ['code39', 'ABC-12', 128],
  ['code128', '', 0],
  ['code128', 'carta è', 0],
  ['unheard-of', '123', 0],
  ['', '123', 0],
])('as %s "%s" is %i modules wide', async (symbology, text, width) => {
  const drawing = await drawBarcode(text, symbology)
  expect(drawing.width).toBe(width)
  expect(!!drawing.path).toBe(width > 0)
})
