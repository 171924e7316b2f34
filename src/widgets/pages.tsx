import type { VNodeChild } from 'vue'
import { l } from '../kernel/texts'
import { Nothing } from '../nav/results'

type Props<T> = {
  items: T[]
  /** How many stand on a page. */
  size?: number
  /** The one on screen, from 1 on. */
  page: number
  onTurn(step: 1 | -1): unknown
  /** Draws the items of a page. */
  list(items: T[]): VNodeChild
  /** Markup, for when there are none. */
  empty?: string
}

/** A list page by page, between two rows that tell how long it is and turn its pages. */
export function Pages<T>({ items, size = 10, page, onTurn, list, empty }: Props<T>) {
  if (!items.length) return <Nothing text={empty} />
  const pages = Math.ceil(items.length / size)
  const arrow = (step: 1 | -1) => {
    const isEnd = page + step < 1 || page + step > pages
    return (
      <button
        type="button"
        aria-label={step > 0 ? l.continua : l.back}
        aria-disabled={isEnd}
        onClick={() => !isEnd && onTurn(step)}
      >
        <i class={`fa fa-angle-${step > 0 ? 'right' : 'left'}`} />
      </button>
    )
  }
  const pager = () => (
    <nav class="pager">
      {arrow(-1)}
      <div>
        <span>Tot.: {items.length}</span>
        <span>
          pag.: {page} / {pages}
        </span>
      </div>
      {arrow(1)}
    </nav>
  )
  return (
    <>
      {pager()}
      {list(items.slice((page - 1) * size, page * size))}
      {pager()}
    </>
  )
}
