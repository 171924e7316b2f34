import { defineComponent, h } from 'vue'
import { oneAtATime } from '../kernel/guard'
import { l } from '../kernel/texts'

/** A button that shows a loader, and takes no second tap, while the work it started is running. */
export const Pulsante = defineComponent({
  props: {
    azione: { type: Function as unknown as () => () => unknown, required: true },
    type: { type: String as () => 'button' | 'submit', default: 'button' },
    disabled: Boolean,
  },
  setup(props, { slots }) {
    const { busy, unique_click } = oneAtATime()
    return () =>
      h(
        'button',
        {
          type: props.type,
          class: 'pulsante',
          // Who works it by keys must not lose her place: while it is busy it takes no tap anyway.
          disabled: props.disabled && !busy.value,
          'aria-busy': busy.value,
          'aria-label': busy.value ? l.caricamento_in_corso : undefined,
          onClick: () => unique_click(props.azione),
        },
        busy.value ? h('span', { class: 'preloader' }) : slots.default?.(),
      )
  },
})
