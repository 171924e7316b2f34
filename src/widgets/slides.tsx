import { onBeforeUnmount, onMounted, ref, type VNodeChild } from 'vue'
import { getInnerW } from '../kernel/metrics'
import { state } from '../kernel/state'
import { wantsNoMotion } from '../nav/scroll'
import { Carousel } from './carousel'
import { slideSize } from './slideSize'

const PLAY_MS = 4_000
const SLIDE_MS = 200

/**
 * Pictures side by side where there is room. They go on by themselves, but not under somebody's pointer or keys, nor where
 * nobody looks. `named` is how many the server has named: their number decides how large they are.
 */
export function useSlides(count: number, named: number, panel: (index: number) => VNodeChild) {
  const box = ref<HTMLElement>()
  const index = ref(0)
  const size = () => slideSize(named, getInnerW(), state.IMAGES_RATIO)
  let timer: ReturnType<typeof setInterval>
  const isWanted = () =>
    !document.hidden &&
    !wantsNoMotion() &&
    !box.value?.closest('[inert]') &&
    !box.value?.matches(':hover, :focus-within')
  const stop = () => clearInterval(timer)
  function next() {
    if (isWanted()) index.value = index.value < count - size().perView ? index.value + 1 : 0
  }

  onMounted(() => {
    timer = setInterval(next, PLAY_MS)
    // Who has had a finger on it leads it herself from then on.
    box.value?.addEventListener('touchstart', stop, { passive: true, once: true })
  })
  onBeforeUnmount(stop)

  const draw = (marks?: 'dots') => (
    <Carousel
      panel={panel}
      count={count}
      perView={size().perView}
      index={index.value}
      onMoved={at => {
        index.value = at
      }}
      slideMs={SLIDE_MS}
      marks={marks}
      lazy
    />
  )
  return { box, index, size, draw }
}
