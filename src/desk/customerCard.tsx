import { defineComponent, ref } from 'vue'
import { type CardHolder, CardSummary } from '../card/summary'
import { webserviceAsync } from '../kernel/legacy'
import { amount, record, text, words } from '../kernel/records'
import { exception, parseJson } from '../kernel/util'
import { layerContent } from '../nav/layer'
import { overlayHide, overlayShow } from '../widgets/sheet'
import { checkPin, PinForm } from './pin'

export const readHolder = record<CardHolder>({
  nome: text,
  cognome: text,
  codice_chiaro: text,
  tipo_card: words,
  card_scadenza: text,
  saldo_punti: amount,
  saldo_credito: amount,
  saldo_credito_alt: amount,
})

/** Whose card it is. */
export async function dati_cliente_da_cod_carta(codice_chiaro: string): Promise<CardHolder> {
  const { responseText } = await webserviceAsync('operazioni/dati_cliente.php', { codice_chiaro })
  const holder = readHolder(parseJson(responseText))
  // The server has answered, but not with a customer.
  if (!holder.codice_chiaro) throw exception('Impossibile riconoscere la card')
  return holder
}

/** Below the veil over the header and what stands under it. */
const VEIL = 350

/** The card whose holder has typed her PIN on this page. */
const revealed = ref('')

export const inserisciPin_hide = () => overlayHide()

/** Shows the balances of a card, when its holder has typed the right PIN. */
export async function pinCliente_check(codice_chiaro: string, pin: string) {
  const panel = layerContent()
  /** Whoever has closed the panel meanwhile shows nothing. */
  const whileOpen = <T,>(asked: Promise<T>): Promise<T> =>
    asked.finally(() => layerContent() === panel || new Promise(() => {}))
  if (await checkPin(codice_chiaro, pin, whileOpen)) revealed.value = codice_chiaro
  await inserisciPin_hide()
}

/** Asks the holder of a card for her PIN. `onClosed` goes on in the page. */
export function mostraSaldo_click(codice_chiaro: string, onClosed?: () => unknown) {
  const check = async (pin: string) => {
    await pinCliente_check(codice_chiaro, pin)
    onClosed?.()
  }
  const panel = () => (
    <div class="pin-panel">
      <h2>Inserisci il pin del cliente per continuare.</h2>
      <PinForm button="Controlla Pin" name="pin_cliente" check={check} />
    </div>
  )
  return overlayShow({ html: panel, offset_top: VEIL, cancel_text: 'annulla' })
}

/** Another customer's card, as an operator sees it: the balances only after its holder has typed her PIN. */
export const CustomerCard = defineComponent({
  props: {
    of: { type: Object as () => CardHolder, required: true },
    isShort: Boolean,
    /** Writing goes on in the page. */
    onClosed: { type: Function as unknown as () => () => void, default: undefined },
  },
  setup(props) {
    revealed.value = ''
    return () => {
      const { of, isShort, onClosed } = props
      const cover = (
        <button type="button" class="pulsante secondario" onClick={() => mostraSaldo_click(of.codice_chiaro, onClosed)}>
          Mostra saldo
        </button>
      )
      return <CardSummary of={of} isShort={isShort} cover={revealed.value === of.codice_chiaro ? undefined : cover} />
    }
  },
})
