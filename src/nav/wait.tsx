import { shallowRef, Transition, type VNodeChild } from 'vue'
import { wait } from '../kernel/util'
import { Screen } from './places'

const content = shallowRef<() => VNodeChild>()

/** Tells what the user is waiting for, over the screen, until it is called with nothing. */
export function dialog(draw?: () => VNodeChild) {
  content.value = draw
}

export const WaitBox = () => (
  <Transition name="fade">
    {() =>
      content.value && (
        <div id="dialog" role="status">
          <div class="dialog-card">
            <Screen draw={content.value} />
          </div>
        </div>
      )
    }
  </Transition>
)

const kioskLoader = shallowRef(false)
const SLIDE_MS = 500
const slid = () => wait(SLIDE_MS)

/** The kiosk covers everything while it gets ready for the next customer. */
export function showFullScreenLoader() {
  kioskLoader.value = true
  return slid()
}
export function hideFullScreenLoader() {
  kioskLoader.value = false
  return slid()
}

export const FullScreenLoader = () => (
  <Transition name="cover">
    {() =>
      kioskLoader.value && (
        <div id="fullScreenLoadingScreen" class="carta">
          <div class="preloader" />
        </div>
      )
    }
  </Transition>
)

const ask = (event: Event) => event.preventDefault()
/** From now on the browser asks before the page is left or loaded again… */
export const initOnBeforeUnload = () => window.addEventListener('beforeunload', ask)
/** …except when the app does that by itself. */
export const leaveWithoutQuestion = () => window.removeEventListener('beforeunload', ask)
