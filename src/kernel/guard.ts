import { computed, ref } from 'vue'
import { state } from './state'

/**
 * For what changes something on the server: no tap, no key and no press of back counts until it has ended. What is only
 * read must not hold anybody back: for that, screens have `load`.
 */
export function whileBlocked<T>(promise: Promise<T>): Promise<T> {
  state.blockingLoader++
  return promise.finally(() => {
    state.blockingLoader--
  })
}

/** Runs the work of a tap, and drops further taps on the same thing until it has ended, however it ends. */
export function oneAtATime() {
  const busy = ref(false)
  async function unique_click(work: () => unknown) {
    if (busy.value) return
    busy.value = true
    try {
      await work()
    } finally {
      busy.value = false
    }
  }
  return { busy: computed(() => busy.value), unique_click }
}

/**
 * Marks a field as wrong until its value changes, and leads to it: whoever hears the screen is told why, others have its
 * label in view. With 1, takes the mark away.
 */
export function inputWarn(input: HTMLElement, hide?: 1) {
  input.classList.toggle('inputWarn', !hide)
  input.ariaInvalid = hide ? null : 'true'
  const problem = input.parentElement?.querySelector('.problem')
  if (problem) {
    problem.id ||= `${input.id}_problem`
    if (hide) input.removeAttribute('aria-describedby')
    else input.setAttribute('aria-describedby', problem.id)
  }
  if (hide) return
  input.focus({ preventScroll: true })
  const label = document.getElementById(`${input.id}_label`) ?? input
  label.scrollIntoView()
  input.addEventListener('input', () => inputWarn(input, 1), { once: true })
}
