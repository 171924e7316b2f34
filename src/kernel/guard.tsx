import { computed, defineComponent, h, ref } from 'vue'
import { state } from './state'
import { l } from './texts'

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

/** A button that shows a loader, and takes no second tap, while the work it started is running. */
export const Pulsante = defineComponent({
  props: {
    azione: { type: Function as unknown as () => () => unknown, required: true },
    type: { type: String as () => 'button' | 'submit', default: 'button' },
  },
  setup(props, { slots }) {
    const { busy, unique_click } = oneAtATime()
    return () =>
      h(
        'button',
        {
          type: props.type,
          class: 'pulsante',
          'aria-busy': busy.value,
          'aria-label': busy.value ? l.caricamento_in_corso : undefined,
          onClick: () => unique_click(props.azione),
        },
        busy.value ? h('span', { class: 'preloader' }) : slots.default?.(),
      )
  },
})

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
