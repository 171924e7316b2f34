import { onBeforeUnmount, onMounted, ref } from 'vue'
import { wantsNoMotion } from '../nav/scroll'

const PLAY_MS = 4_000

/** Goes on by itself, but not under somebody's pointer or keys, nor where nobody looks. */
export function usePlay(next: () => void) {
  const box = ref<HTMLElement>()
  let timer: ReturnType<typeof setInterval>
  const isWanted = () =>
    !document.hidden &&
    !wantsNoMotion() &&
    !box.value?.closest('[inert]') &&
    !box.value?.matches(':hover, :focus-within')
  const stop = () => clearInterval(timer)

  onMounted(() => {
    timer = setInterval(() => isWanted() && next(), PLAY_MS)
    // Who has had a finger on it leads it herself from then on.
    box.value?.addEventListener('touchstart', stop, { passive: true, once: true })
  })
  onBeforeUnmount(stop)
  return box
}
