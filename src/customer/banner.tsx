import { shallowRef } from 'vue'
import { type Azione, run } from '../kernel/actions'
import { Markup } from '../kernel/markup'
import { state } from '../kernel/state'
import { l, option } from '../kernel/texts'

/** The line under the header. Whoever writes it last wins. */
const message = shallowRef<{ text: string; azione?: Azione }>()

export function hideMessage() {
  message.value = undefined
}

/** What the server has to say to the signed-in customer. */
export function showErrorMessage() {
  const { showError, errorMessage } = state.DATI ?? {}
  if (showError && errorMessage) message.value = { text: errorMessage }
}

const isRenewable = () => !!state.DATI && state.DATI.giorni_scadenza < 0 && state.DATI.rinnovabile

/** Offers the renewal of an expired card; while there is none to renew, the line goes. */
export function showRenewal() {
  if (!isRenewable()) return hideMessage()
  const pages: Record<string, string> = { manuale: 'richiedi_rinnovo.html', cms: option('rinnovo_card_cms') }
  const url = pages[option('rinnovo_card_scelta')]
  if (url) message.value = { text: l.marquee_rinnovo, azione: { do: 'page', url, title: l.richiesta_rinnovo_card } }
}

export function MessageBanner() {
  const { text, azione } = message.value ?? {}
  // A card may be renewed while its offer is on screen.
  if (!text || (azione && !isRenewable())) return null
  const line = <Markup tag="span" text={text} />
  return azione ? (
    <button type="button" id="completamento_anagrafica" onClick={() => run(azione)}>
      {line}
    </button>
  ) : (
    <div id="completamento_anagrafica" role="status">
      {line}
    </div>
  )
}
