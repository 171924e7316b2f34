/*
 * Shows the time left to a moment and emits "end" when it has come. timeTo makes the text, and the
 * component reads it anew each second.
 */
import { defineComponent, onBeforeUnmount, onMounted, ref } from 'vue'

const DAY = 86_400

/** "2 giorni 05:03:09" to a moment in seconds since 1970; nothing once it has come. */
export function timeTo(moment: number, days: string, now = Date.now()): string | undefined {
  const left = moment - Math.floor(now / 1000)
  if (left <= 0) return undefined
  // With 93,784 seconds left the parts are 26 % 24, 1563 % 60 and 93784 % 60, which gives "1
  // giorni 02:03:04".
  const clock = [left / 3600, left / 60, left].map((part, unit) =>
    String(Math.floor(part) % (unit ? 60 : 24)).padStart(2, '0'),
  )
  return [...(left < DAY ? [] : [Math.floor(left / DAY), days]), clock.join(':')].join(' ')
}

export const Countdown = defineComponent({
  props: {
    to: { type: Number, required: true },
    /** The word for days, and the one that stands there at the end. */
    days: { type: String, required: true },
    over: { type: String, required: true },
  },
  emits: ['end'],
  setup(props, { emit }) {
    const read = () => timeTo(props.to, props.days)
    const text = ref(read())
    let timer: ReturnType<typeof setInterval>
    // The timer stops for good at the end, so a later moment needs a new instance, for example
    // through another key.
    const tick = () => {
      text.value = read()
      if (text.value) return
      clearInterval(timer)
      emit('end')
    }
    onMounted(() => {
      timer = setInterval(tick, 1_000)
      // Runs after the timer is set, so that a moment already past can clear it and emit "end" at
      // once.
      tick()
    })
    onBeforeUnmount(() => clearInterval(timer))
    return () => (
      <span class="countdown" role="timer">
        {text.value ?? props.over}
      </span>
    )
  },
})
