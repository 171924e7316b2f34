import { defineComponent, onMounted, reactive, ref } from 'vue'
import { ialert } from '../kernel/dialogs'
import { webserviceAsync } from '../kernel/legacy'
import { type Known, record, text } from '../kernel/records'
import { l } from '../kernel/texts'
import { checkFields, Form, TextField } from '../widgets/form'
import { Pulsante } from '../widgets/pulsante'

export const readPinCheck = record({ esito: text, alert: text })

/**
 * Asks the server whether a PIN is that of a card. Says why not, and answers what it has said otherwise; nothing happens any
 * more on a screen that has been left.
 */
export async function checkPin(
  codice_chiaro: string,
  pin: string,
  live: <T>(promise: Promise<T>) => Promise<T>,
): Promise<Known<typeof readPinCheck> | undefined> {
  const asked = webserviceAsync('operazioni/card_controlla_pin.php', { codice_chiaro, pin }, { json: true })
  const answer = await live(asked).catch(callbackErroreInternet)
  if (!answer) return undefined
  const { esito, alert } = readPinCheck(answer.responseJSON)
  if (esito === 'ok') return { esito, alert }
  // Some servers say no by `false`, or by nothing.
  if (!('esito' in Object(answer.responseJSON))) return callbackErroreInternet(answer)
  // A card that is locked refuses the right one, too.
  await ialert(alert || 'Pin errato')
  return undefined
}

/** For what only asks the server something. `text` is what has come in place of an answer. */
export function callbackErroreInternet(failure?: unknown): undefined {
  void ialert(Object(failure).responseText ? 'Errore' : l.controlla_connessione)
}

/** Asks for a PIN. It stands there no longer than it takes to be checked: the phone may be somebody else's. */
export const PinForm = defineComponent({
  props: {
    button: { type: String, required: true },
    /** Of the field: there may be two on screen. */
    name: { type: String, default: 'pin' },
    check: { type: Function as unknown as () => (pin: string) => unknown, required: true },
  },
  setup(props, { slots }) {
    const { name } = props
    const view = reactive<Record<string, string>>({ [name]: '' })
    const box = ref<HTMLElement>()
    const focus = () => box.value?.querySelector('input')?.focus()
    onMounted(focus)

    async function send() {
      const pin = view[name]
      if (!checkFields({ [name]: pin })) return
      view[name] = ''
      await props.check(pin)
      focus()
    }
    return () => (
      <div ref={box} class="pin-form">
        <Form>
          <TextField view={view} name={name} label="PIN" kind="pin" />
          <Pulsante type="submit" azione={send}>
            {props.button}
          </Pulsante>
          {slots.default?.()}
        </Form>
      </div>
    )
  },
})
