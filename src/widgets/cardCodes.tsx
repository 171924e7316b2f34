import { defineComponent, shallowRef, watch } from 'vue'
import { state } from '../kernel/state'

/** A row of dark and light modules, of "1" and "0", as bars for the path of a drawing. */
const bars = (modules: string, y = 0) =>
  Array.from(modules.matchAll(/1+/g), ({ index, 0: bar }) => `M${index} ${y}h${bar.length}v1h-${bar.length}z`).join('')

export type Drawing = { width: number; path: string }

export async function drawQrCode(text: string): Promise<Drawing> {
  const { default: qrcode } = await import('qrcode-generator')
  const code = qrcode(0, 'M')
  // The library takes one byte of each character.
  code.addData(String.fromCharCode(...new TextEncoder().encode(text)))
  code.make()
  const width = code.getModuleCount()
  const all = Array.from({ length: width }, (_, at) => at)
  const rows = all.map(y => bars(all.map(x => Number(code.isDark(y, x))).join(''), y))
  return { width, path: rows.join('') }
}

/** As CODE128, which knows no letters with accents: such a text has no bars. */
export async function drawBarcode(text: string): Promise<Drawing> {
  const { default: JsBarcode } = await import('jsbarcode')
  const code: { encodings?: { data: string }[] } = {}
  JsBarcode(code, text, { format: 'CODE128', valid: () => {} })
  const modules = code.encodings?.map(({ data }) => data).join('') ?? ''
  return { width: modules.length, path: bars(modules) }
}

/** The drawing of the text that is on screen now: the libraries come when the first code is drawn. */
function useDrawing(text: () => string, draw: (text: string) => Promise<Drawing>) {
  const drawing = shallowRef<Drawing>({ width: 0, path: '' })
  watch(
    text,
    async asked => {
      const drawn = await draw(asked)
      if (asked === text()) drawing.value = drawn
    },
    { immediate: true },
  )
  return drawing
}

/** Scanners need light space around a code, of so many modules. */
const QR_MARGIN = 4
const BARCODE_MARGIN = 10

/** A square of `size` pixels, its light margin included: `bare` leaves that out where it stands on white already. */
export const QrCode = defineComponent({
  props: { text: { type: String, required: true }, size: { type: Number, required: true }, bare: Boolean },
  setup(props) {
    const drawing = useDrawing(() => props.text, drawQrCode)
    return () => {
      const { width, path } = drawing.value
      const margin = props.bare ? 0 : QR_MARGIN
      const side = width + 2 * margin
      return (
        <svg
          class="qr-code"
          role="img"
          aria-label="QR code"
          width={props.size}
          height={props.size}
          viewBox={`${-margin} ${-margin} ${side} ${side}`}
        >
          <path d={path} />
        </svg>
      )
    }
  },
})

const MODULE_PX = 2

/** The number of the customer's card, for tills. `height` is that of the area that shows it. */
export const CardBarcode = defineComponent({
  props: { height: { type: Number, required: true } },
  setup(props) {
    const number = () => state.DATI?.codice_chiaro ?? ''
    const drawing = useDrawing(number, drawBarcode)
    return () => {
      const { width, path } = drawing.value
      const total = width + 2 * BARCODE_MARGIN
      return (
        <figure class="barcode">
          <svg
            aria-hidden="true"
            width={total * MODULE_PX}
            height={Math.max(0, Math.min(props.height - 70, 130))}
            viewBox={`${-BARCODE_MARGIN} 0 ${total} 1`}
            preserveAspectRatio="none"
          >
            <path d={path} />
          </svg>
          <figcaption>{number()}</figcaption>
        </figure>
      )
    }
  },
})
