import { defineComponent, ref } from 'vue'
import { type CardHolder, CardSummary } from '../card/summary'
import { webserviceAsync } from '../kernel/legacy'
import { record, text } from '../kernel/records'
import { exception } from '../kernel/util'
import { isLayerShown } from '../nav/layer'
import { overlayHide, overlayShow } from '../nav/sheet'
import type { View } from '../nav/view'
import { checkPin, PinForm } from './pin'

const readHolder = record<CardHolder>({ codice_chiaro: text })

/** Whose card it is. */
export async function dati_cliente_da_cod_carta(codice_chiaro: string): Promise<CardHolder> {
  const asked = webserviceAsync('operazioni/dati_cliente.php', { codice_chiaro }, { json: true })
  // The server has answered, but not with a customer.
  const answer = await asked.catch(failure => {
    throw failure.status === 200 ? exception('Impossibile riconoscere la card') : failure
  })
  return readHolder(answer.responseJSON)
}

/** Below the veil over the header and what stands under it. */
const VEIL = 350

/** Another customer's card, as an operator sees it: the balances only after its holder has typed her PIN. */
export const CustomerCard = defineComponent({
  props: {
    of: { type: Object as () => CardHolder, required: true },
    isShort: Boolean,
    live: { type: Function as unknown as () => View['live'], required: true },
    /** Writing goes on in the page. */
    onClosed: { type: Function as unknown as () => () => void, default: undefined },
  },
  setup(props) {
    const isRevealed = ref(false)

    /** Whoever has closed the panel meanwhile shows nothing. */
    const whileOpen = async <T,>(asked: Promise<T>): Promise<T> => {
      const answer = await props.live(asked)
      return isLayerShown() ? answer : new Promise<never>(() => {})
    }

    async function pinCliente_check(pin: string) {
      const answer = await checkPin(props.of.codice_chiaro, pin, whileOpen)
      isRevealed.value = !!answer
      await inserisciPin_hide()
      props.onClosed?.()
    }
    const inserisciPin_hide = () => overlayHide()

    const panel = () => (
      <div class="pin-panel">
        <h2>Inserisci il pin del cliente per continuare.</h2>
        <PinForm button="Controlla Pin" name="pin_cliente" check={pinCliente_check} />
      </div>
    )
    const mostraSaldo_click = () => overlayShow({ html: panel, offset_top: VEIL, cancel_text: 'annulla' })

    return () => {
      const cover = (
        <button type="button" class="pulsante secondario" onClick={mostraSaldo_click}>
          Mostra saldo
        </button>
      )
      return <CardSummary of={props.of} isShort={props.isShort} cover={isRevealed.value ? undefined : cover} />
    }
  },
})
