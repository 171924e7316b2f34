import { defineComponent, onBeforeUnmount, onMounted, type PropType, reactive, ref, type VNodeChild, watch } from 'vue'
import { l } from '../kernel/texts'
import { SWING, wantsNoMotion } from '../nav/scroll'

type Draw = (index: number) => VNodeChild

/** Where an arrow key leads among things that stand side by side. */
export const arrowStep = ({ key }: KeyboardEvent) => (key === 'ArrowRight' ? 1 : key === 'ArrowLeft' ? -1 : 0)

/** A component of its own: moving from one panel to the next draws none of them again. */
const Panel = defineComponent({
  props: { draw: { type: Function as PropType<Draw>, required: true }, index: { type: Number, required: true } },
  setup: props => () => props.draw(props.index),
})

/**
 * Panels side by side, one or `perView` of them in view: swiped, moved by the arrow keys or, with a mouse, by the arrows at its sides.
 * `index` names the first panel in view; changing it slides there, and `onMoved` tells of every panel that has come into view.
 */
export const Carousel = defineComponent({
  props: {
    /** Draws one panel. */
    panel: { type: Function as PropType<Draw>, required: true },
    count: { type: Number, required: true },
    perView: { type: Number, default: 1 },
    index: { type: Number, default: 0 },
    onMoved: { type: Function as PropType<(index: number) => void>, default: undefined },
    slideMs: { type: Number, default: 300 },
    /** What tells that there are more, besides the arrows that only a mouse gets. */
    marks: { type: String as PropType<'dots' | 'count'>, default: undefined },
    /** Panels further from the one in view stay empty until the user comes near: their pictures then load. */
    lazy: { type: Boolean, default: false },
  },
  setup(props) {
    const track = ref<HTMLElement>()
    /** The panel in view, or the one that is sliding into it. */
    const shown = ref(props.index)
    /** Panels that have been near the view keep their content. */
    const seen = reactive(new Set<number>())
    let told = props.index
    let slidesUntil = 0
    let timer: ReturnType<typeof setTimeout> | undefined

    const clamp = (index: number) => Math.max(0, Math.min(props.count - props.perView, index))
    const isInView = (index: number) => index >= shown.value && index < shown.value + props.perView
    /** With its fraction of a pixel, which adds up over many panels. */
    function width() {
      const panel = track.value?.firstElementChild
      // As the track counts it, which a page that is drawn larger changes nothing about.
      return panel ? Number.parseFloat(getComputedStyle(panel).width) || 0 : 0
    }

    function show(index: number) {
      shown.value = index
      for (let near = index - 1; near <= index + props.perView; near++) seen.add(near)
    }
    show(props.index)

    function goTo(wanted: number, ms = props.slideMs) {
      if (!track.value || !props.count) return
      show(clamp(wanted))
      const before = track.value.scrollLeft
      track.value.scrollTo({ left: shown.value * width(), behavior: 'instant' })
      const way = track.value.scrollLeft - before
      // The track is there at once, and only the picture slides after it: a hand that comes in between finds a track that
      // stands in its place, and the next move adds its own way to the one still under way.
      if (way && ms > 0 && !wantsNoMotion()) {
        slidesUntil = performance.now() + ms
        for (const { firstElementChild } of track.value.children)
          firstElementChild?.animate([{ transform: `translateX(${way}px)` }, { transform: 'translateX(0)' }], {
            duration: ms,
            easing: SWING,
            composite: 'add',
          })
      }
      settleSoon(0)
    }

    function settleSoon(ms: number) {
      clearTimeout(timer)
      timer = setTimeout(settle, Math.max(ms, slidesUntil - performance.now()))
    }

    /** A panel has arrived when it stands still in its place: a finger may hold the track anywhere between two. */
    function settle() {
      const isInPlace = Math.abs((track.value?.scrollLeft ?? 0) - shown.value * width()) < 2
      if (isInPlace) tell()
    }

    function tell() {
      if (shown.value === told) return
      told = shown.value
      props.onMoved?.(told)
    }

    function onScroll() {
      if (!track.value || !width()) return
      // At once: the next touch may come before the track stands still.
      show(clamp(Math.round(track.value.scrollLeft / width())))
      settleSoon(80)
    }

    function onKeydown(event: KeyboardEvent) {
      const step = arrowStep(event)
      const isTyping = (event.target as Element).matches('input, textarea, select')
      if (!step || isTyping || event.defaultPrevented) return
      event.preventDefault()
      // What had the focus may lie in the panel that goes.
      track.value?.focus({ preventScroll: true })
      goTo(shown.value + step)
    }

    watch(
      () => props.index,
      index => {
        if (index === shown.value) return
        // The owner hears where this ends, even when a finger leads back to the panel told last.
        told = -1
        goTo(index)
      },
    )
    /** Only a laid out carousel can stand on another panel than the first; later, turned phones and new panels move it. */
    const place = () => goTo(shown.value, 0)
    watch(() => [props.count, props.perView], place, { flush: 'post' })
    const observer = new ResizeObserver(place)
    onMounted(() => track.value && observer.observe(track.value))
    onBeforeUnmount(() => {
      observer.disconnect()
      clearTimeout(timer)
      // Who leaves in the middle of a move comes back to where it leads.
      tell()
    })

    const arrow = (step: 1 | -1) => (
      <button
        type="button"
        class={['carousel-arrow', step > 0 ? 'next' : 'previous']}
        aria-label={step > 0 ? l.continua : l.back}
        disabled={clamp(shown.value + step) === shown.value}
        onClick={() => goTo(shown.value + step)}
      >
        <i class={`fa fa-angle-${step > 0 ? 'right' : 'left'}`} />
      </button>
    )

    return () => (
      <div class="carousel" style={{ '--per-view': props.perView }}>
        <div ref={track} class="carousel-track" tabindex={0} onScroll={onScroll} onKeydown={onKeydown}>
          {Array.from({ length: props.count }, (_, index) => (
            <div key={index} class="carousel-panel" inert={!isInView(index)}>
              <div class="carousel-sheet">
                {!props.lazy || seen.has(index) ? <Panel draw={props.panel} index={index} /> : null}
              </div>
            </div>
          ))}
        </div>
        {props.count > 1 && [arrow(-1), arrow(1)]}
        {props.marks === 'count' && props.count > 1 && (
          <span class="carousel-count">
            {shown.value + 1} / {props.count}
          </span>
        )}
        {props.marks === 'dots' && props.count > 1 && (
          <div class="carousel-dots">
            {Array.from({ length: props.count }, (_, index) => (
              <button
                type="button"
                aria-label={`${index + 1} / ${props.count}`}
                aria-current={index === shown.value}
                onClick={() => goTo(index)}
              />
            ))}
          </div>
        )}
      </div>
    )
  },
})
