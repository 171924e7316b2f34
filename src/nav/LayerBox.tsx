import { defineComponent, nextTick, onMounted, Transition, watch } from 'vue'
import { layerContent, movement } from './layer'
import { useFocus } from './modal'
import { Screen } from './places'

const LayerBox = defineComponent(() => {
  const box = useFocus()
  /** A sheet is called by its heading. */
  function name() {
    if (box.value) box.value.ariaLabel = box.value.querySelector('h2')?.textContent ?? null
  }
  onMounted(name)
  watch(layerContent, async () => {
    await nextTick()
    name()
    // What had the focus may have gone with the content before.
    if (!box.value?.contains(document.activeElement)) box.value?.focus({ preventScroll: true })
  })
  return () => {
    const content = layerContent()
    return (
      <div id="carrello" ref={box} role="dialog" aria-modal="true" tabindex={-1}>
        {content && <Screen key={content.id} draw={content.draw} />}
      </div>
    )
  }
})

const setTime = (element: Element) => (element as HTMLElement).style.setProperty('--ms', `${movement.ms}ms`)

/** Stands once in the main page. */
export const Layer = () => (
  <Transition name={movement.name} onBeforeEnter={setTime} onBeforeLeave={setTime}>
    {() => layerContent() && <LayerBox />}
  </Transition>
)
