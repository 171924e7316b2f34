import { defineComponent, onBeforeUnmount, onMounted, type PropType, ref, type VNodeChild, watch } from 'vue'
import { l } from '../kernel/texts'
import { scrollInTime } from '../nav/scroll'

/**
 * Panels side by side, one in view: swiped, moved by the arrow keys or, with a mouse, by the arrows at its sides.
 * `index` names the panel in view; changing it slides there, and `onMoved` tells of every panel that has come into view.
 */
export const Carousel = defineComponent({
  props: {
    /** Draws one panel. */
    panel: { type: Function as PropType<(index: number) => VNodeChild>, required: true },
    count: { type: Number, required: true },
    index: { type: Number, default: 0 },
    onMoved: { type: Function as PropType<(index: number) => void>, default: undefined },
    slideMs: { type: Number, default: 300 },
    dots: { type: Boolean, default: false },
    /** Panels further from the one in view stay empty until the user comes near: their pictures then load. */
    lazy: { type: Boolean, default: false },
  },
  setup(props) {
    const track = ref<HTMLElement>()
    const current = ref(props.index)
    /** Panels that have been near the view keep their content. */
    const seen = ref(new Set<number>())
    let sliding = false

    const clamp = (index: number) => Math.max(0, Math.min(props.count - 1, index))
    const leftOf = (index: number) => index * (track.value?.clientWidth ?? 0)

    function see(index: number) {
      for (const near of [index - 1, index, index + 1]) seen.value.add(near)
    }
    see(props.index)

    function arrive(index: number) {
      if (index === current.value) return
      current.value = index
      see(index)
      props.onMoved?.(index)
    }

    async function goTo(wanted: number, ms = props.slideMs) {
      const index = clamp(wanted)
      if (!track.value) return
      see(index)
      sliding = true
      track.value.classList.add('sliding')
      await scrollInTime(track.value, { left: leftOf(index) }, ms)
      track.value?.classList.remove('sliding')
      sliding = false
      settle()
    }

    /** After a swipe, or a slide that the user's hand has stopped. */
    function settle() {
      const width = track.value?.clientWidth
      if (!sliding && width) arrive(clamp(Math.round((track.value?.scrollLeft ?? 0) / width)))
    }

    let timer: ReturnType<typeof setTimeout> | undefined
    function onScroll() {
      clearTimeout(timer)
      timer = setTimeout(settle, 80)
    }

    function onKeydown(event: KeyboardEvent) {
      const step = event.key === 'ArrowRight' ? 1 : event.key === 'ArrowLeft' ? -1 : 0
      if (!step || event.target !== track.value) return
      event.preventDefault()
      void goTo(current.value + step)
    }

    watch(
      () => props.index,
      index => index !== current.value && goTo(index),
    )
    let observer: ResizeObserver | undefined
    onMounted(() => {
      // Also the first time: only a laid out carousel can stand on another panel than the first.
      observer = new ResizeObserver(() => {
        if (!sliding) track.value?.scrollTo({ left: leftOf(current.value), behavior: 'instant' })
      })
      if (track.value) observer.observe(track.value)
    })
    onBeforeUnmount(() => {
      observer?.disconnect()
      clearTimeout(timer)
    })

    const arrow = (step: 1 | -1) => (
      <button
        type="button"
        class={['carousel-arrow', step > 0 ? 'next' : 'previous']}
        aria-label={step > 0 ? l.continua : l.back}
        disabled={clamp(current.value + step) === current.value}
        onClick={() => goTo(current.value + step)}
      >
        <i class={`fa fa-angle-${step > 0 ? 'right' : 'left'}`} />
      </button>
    )

    return () => (
      <div class="carousel">
        <div ref={track} class="carousel-track" tabindex={0} onScroll={onScroll} onKeydown={onKeydown}>
          {Array.from({ length: props.count }, (_, index) => (
            <div key={index} class="carousel-panel" inert={index !== current.value}>
              {(!props.lazy || seen.value.has(index)) && props.panel(index)}
            </div>
          ))}
        </div>
        {props.count > 1 && [arrow(-1), arrow(1)]}
        {props.dots && props.count > 1 && (
          <div class="carousel-dots">
            {Array.from({ length: props.count }, (_, index) => (
              <button
                type="button"
                aria-label={`${index + 1} / ${props.count}`}
                aria-current={index === current.value}
                onClick={() => goTo(index)}
              />
            ))}
          </div>
        )}
      </div>
    )
  },
})
