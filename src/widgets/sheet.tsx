import type { VNodeChild } from 'vue'
import { Markup } from '../kernel/markup'
import { l } from '../kernel/texts'
import { hideLayer, showLayer } from '../nav/layer'

type SheetOptions = {
  /** Markup of the shop, or what draws the content. An element `carrello_footer` in it stays at the bottom. */
  html?: string | (() => VNodeChild)
  /** The room between the header bar and the sheet, in pixels. */
  offset_top?: number
  /** Of the sheet and the header bar together; only without `offset_top`. */
  height?: number
  slide_speed?: number
  cancel_style?: 'opaque' | 'material' | 'blank'
  cancel_text?: string
  /** Brings back what the sheet has taken the place of. */
  back?(): unknown
}

/** Opens the bottom sheet, or changes the content of an open one. */
export function overlayShow(options: SheetOptions = {}) {
  const { html = '', offset_top = 150, height, slide_speed, cancel_style = 'opaque' } = options
  const { cancel_text = l.annulla.toLowerCase(), back } = options
  const isByHeight = height !== undefined && options.offset_top === undefined
  const free = isByHeight ? `var(--screen-h) - ${height}px` : `${offset_top}px`
  const header = document.getElementById('header')?.offsetHeight ?? 0
  const draw = () => (
    <div class={['bottom-sheet', cancel_style]}>
      <button
        type="button"
        class="band"
        // The sheet rises with the keyboard.
        style={{ height: `calc(${free} + ${header}px - var(--keyboard-h))` }}
        aria-label={cancel_text}
        onClick={() => (back ?? overlayHide)()}
      >
        {cancel_style === 'opaque' ? [<i class="fa fa-times" />, cancel_text] : undefined}
      </button>
      <div id="carrello_sfondo_bianco" class="carta">
        <div id="carrello_lista" class="momentum">
          {typeof html === 'string' ? <Markup text={html} /> : <div>{html()}</div>}
        </div>
      </div>
    </div>
  )
  const before = back && { steps: () => 1, stepBack: back }
  return showLayer({ draw, close: overlayHide, ...before }, 'slide', slide_speed)
}

export const overlayHide = ({ slide_speed }: { slide_speed?: number } = {}) => hideLayer('slide', slide_speed)
