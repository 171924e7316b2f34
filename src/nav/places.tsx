import { defineComponent, onBeforeUnmount, shallowReactive, Transition, type VNodeChild } from 'vue'
import { DOMErrorHandler } from '../kernel/errorLog'
import { l } from '../kernel/texts'
import { Message } from './message'
import { transition } from './transition'

type Draw = () => VNodeChild
type Content = { key: number; draw: Draw; end?(): void }

/** What stands in the places of the main page, and of pages that have places of their own, by element id. */
const areas = shallowReactive(new Map<string, Content>())
let count = 0

/** `end` runs when the place gets other content, or goes. */
export function place(luogo: string, draw: Draw, end?: () => void) {
  empty(luogo)
  areas.set(luogo, { key: ++count, draw, end })
}

export function empty(luogo: string) {
  areas.get(luogo)?.end?.()
  areas.delete(luogo)
}

/** Draws a screen as a component of its own, so that a change redraws only it. A screen that fails says so. */
export const Screen = defineComponent({
  props: { draw: { type: Function as unknown as () => Draw, required: true } },
  setup: props => () => {
    try {
      return props.draw()
    } catch (error) {
      DOMErrorHandler(error)
      return <Message icon="fa fa-times-circle result-error" text={l.servizio_non_disponibile} />
    }
  },
})

/** A place that pages can be opened into. A new one is empty. */
export const Area = defineComponent({
  props: { id: { type: String, required: true } },
  setup({ id }) {
    let shown: Content | undefined
    empty(id)
    onBeforeUnmount(() => {
      // While a page slides away, the next one may already have filled a place of the same name.
      if (shown && areas.get(id) === shown) empty(id)
    })
    return () => {
      const content = areas.get(id)
      shown = content
      return (
        <div id={id} class="area">
          <Transition name={`page-${transition.direction}`} css={transition.direction !== 'no'}>
            {() =>
              content && (
                <div key={content.key} class="screen">
                  <Screen draw={content.draw} />
                </div>
              )
            }
          </Transition>
        </div>
      )
    }
  },
})
