import qrcode from 'qrcode-generator'

/** The characters above 127 of code page 858, which has the euro sign. */
export const CODE_PAGE =
  'ÇüéâäàåçêëèïîìÄÅÉæÆôöòûùÿÖÜø£Ø×ƒáíóúñÑªº¿®¬½¼¡«»░▒▓│┤ÁÂÀ©╣║╗╝¢¥┐└┴┬├─┼ãÃ╚╔╩╦╠═╬¤ðÐÊËÈ€ÍÎÏ┘┌█▄¦Ì▀ÓßÔÒõÕµþÞÚÛÙýÝ¯´\u00ad±‗¾¶§÷¸°¨·¹³²■\u00a0'

/** Signs of printed texts that the code page has not, by what a typewriter has. */
const TYPED: Partial<Record<string, string>> = {
  '‘': "'",
  '’': "'",
  '“': '"',
  '”': '"',
  '–': '-',
  '—': '-',
  '…': '...',
}

const encode = (text: string): number[] =>
  Array.from(text).flatMap(sign => {
    const code = sign.codePointAt(0) as number
    if (code < 128) return code
    const typed = TYPED[sign]
    if (typed) return encode(typed)
    const place = CODE_PAGE.indexOf(sign)
    return place < 0 ? 0x3f : 128 + place
  })

const ESC = 0x1b
const GS = 0x1d
const LF = 0x0a

/** Which module is dark, row by row. Throws for a text that is too long. */
function qrModules(text: string, level: 'L' | 'M' | 'Q' | 'H') {
  const code = qrcode(0, level)
  // The library takes one byte of each character.
  code.addData(String.fromCharCode(...new TextEncoder().encode(text)))
  code.make()
  return { count: code.getModuleCount(), isDark: (x: number, y: number) => code.isDark(y, x) }
}

type Picture = { width: number; height: number; isDark(x: number, y: number): boolean }

/** Stretches the code to so many pixels, without a margin. */
export function qrPicture(text: string, size: number): Picture {
  const { count, isDark } = qrModules(text, 'H')
  const at = (pixel: number) => Math.floor((pixel * count) / size)
  return { width: size, height: size, isDark: (x, y) => isDark(at(x), at(y)) }
}

/** Every module has the same size, and the code is about so many pixels wide. */
export function evenQrPicture(text: string, size: number): Picture {
  const { count, isDark } = qrModules(text, 'M')
  const scale = Math.max(2, Math.floor(size / count))
  const at = (pixel: number) => Math.floor(pixel / scale)
  return { width: count * scale, height: count * scale, isDark: (x, y) => isDark(at(x), at(y)) }
}

const BAND = 24

/** What a receipt printer is sent. Each call adds to the bytes. */
export class EscPos {
  readonly bytes: number[] = []

  private add(...bytes: number[]) {
    for (const byte of bytes) this.bytes.push(byte)
    return this
  }

  lineSpacing = (dots: number) => this.add(ESC, 0x33, dots)
  defaultLineSpacing = () => this.add(ESC, 0x32)
  /** 0 left, 1 centre, 2 right. */
  align = (to: 0 | 1 | 2) => this.add(ESC, 0x61, to)
  reverse = (on: boolean) => this.add(GS, 0x42, on ? 0x31 : 0x30)
  text = (text: string) => this.add(...encode(text))
  line = (text = '') => this.text(text).add(LF)
  cut = () => this.add(GS, 0x56, 0)
  /** For printers that are set to another one. */
  codePage858 = () => this.add(ESC, 0x74, 19)

  /** How many times larger than normal, less one: 0 to 7. */
  size(width: number, height: number) {
    for (const size of [width, height])
      if (!Number.isInteger(size) || size < 0 || size > 7) throw new RangeError(`no character size: ${size}`)
    return this.add(GS, 0x21, 16 * width + height)
  }

  /** In bands of 24 rows, double density. */
  picture({ width, height, isDark }: Picture) {
    this.lineSpacing(0)
    for (let top = 0; top < height; top += BAND) {
      this.add(ESC, 0x2a, 33, width % 256, width >> 8)
      for (let x = 0; x < width; x++)
        for (let first = top; first < top + BAND; first += 8) {
          let byte = 0
          for (let y = first; y < first + 8; y++) byte = 2 * byte + Number(y < height && isDark(x, y))
          this.add(byte)
        }
      this.add(LF)
    }
    return this.defaultLineSpacing()
  }

  /** Drawn by the printer itself. */
  qrCode(text: string) {
    const data = encode(text)
    const tell = (code: number, ...values: number[]) => {
      const length = values.length + 2
      this.add(GS, 0x28, 0x6b, length % 256, length >> 8, 0x31, code, ...values)
    }
    tell(65, 0x32, 0)
    tell(67, 6)
    tell(69, 0x30)
    tell(80, 0x30, ...data)
    tell(81, 0x30)
    return this
  }

  toBytes = () => Uint8Array.from(this.bytes)
}
