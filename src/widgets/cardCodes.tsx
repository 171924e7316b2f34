import { defineComponent, shallowRef, watchEffect } from 'vue'
import { state } from '../kernel/state'
import { keepScreenOn } from './screenOn'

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

const NOTHING: Drawing = { width: 0, path: '' }

/** Names that servers have and the library has not. */
const SYMBOLOGIES: Partial<Record<string, string>> = { int25: 'itf' }

/** By the name of a symbology, in lower case. A text that it cannot say has no bars: CODE128 knows no accents, for one. */
export async function drawBarcode(text: string, symbology = 'code128'): Promise<Drawing> {
  const { default: JsBarcode } = await import('jsbarcode')
  const code: { encodings?: { data: string }[] } = {}
  try {
    // Without a name the library would choose one.
    JsBarcode(code, text, {
      format: SYMBOLOGIES[symbology] ?? (symbology || 'none'),
      displayValue: false,
      valid: () => {},
    })
  } catch {
    return NOTHING
  }
  const modules = code.encodings?.map(({ data }) => data).join('') ?? ''
  return { width: modules.length, path: bars(modules) }
}

/** The drawing of what is on screen now: the libraries come when the first code is drawn. */
function useDrawing(draw: () => Promise<Drawing>) {
  const drawing = shallowRef(NOTHING)
  watchEffect(async onCleanup => {
    let isWanted = true
    onCleanup(() => {
      isWanted = false
    })
    const drawn = await draw()
    if (isWanted) drawing.value = drawn
  })
  return drawing
}

/** Scanners need light space around a code, of so many modules. */
const QR_MARGIN = 4
const BARCODE_MARGIN = 10

/** A square of `size` pixels, its light margin included: `bare` leaves that out where it stands on white already. */
export const QrCode = defineComponent({
  props: { text: { type: String, required: true }, size: { type: Number, required: true }, bare: Boolean },
  setup(props) {
    const drawing = useDrawing(() => drawQrCode(props.text))
    return () => {
      const { width, path } = drawing.value
      const margin = props.bare ? 0 : QR_MARGIN
      const side = width + 2 * margin
      return (
        <svg
          ref={keepScreenOn}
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
const BARCODE_PX = 130

function drawBars({ width, path }: Drawing, height = BARCODE_PX) {
  const total = width + 2 * BARCODE_MARGIN
  return (
    <svg
      ref={keepScreenOn}
      class="bars"
      aria-hidden="true"
      width={total * MODULE_PX}
      height={height}
      viewBox={`${-BARCODE_MARGIN} 0 ${total} 1`}
      preserveAspectRatio="none"
    >
      <path d={path} />
    </svg>
  )
}

/** A code of the server, in the symbology that the server names: its text stands beside it. */
export const Barcode = defineComponent({
  props: { text: { type: String, required: true }, symbology: { type: String, required: true } },
  setup(props) {
    const drawing = useDrawing(() => drawBarcode(props.text, props.symbology))
    return () => (drawing.value.width ? drawBars(drawing.value) : null)
  },
})

/** The number of the customer's card, for tills. `height` is that of the area that shows it. */
export const CardBarcode = defineComponent({
  props: { height: { type: Number, required: true } },
  setup(props) {
    const number = () => state.DATI?.codice_chiaro ?? ''
    const drawing = useDrawing(() => drawBarcode(number()))
    return () => (
      <figure class="barcode">
        {drawBars(drawing.value, Math.max(0, Math.min(props.height - 70, BARCODE_PX)))}
        <figcaption>{number()}</figcaption>
      </figure>
    )
  },
})
