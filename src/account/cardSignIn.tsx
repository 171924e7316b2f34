import { leggi_barcode } from '../kernel/device'
import { ialert } from '../kernel/dialogs'
import { Pulsante } from '../kernel/guard'
import { host } from '../kernel/host'
import { Markup } from '../kernel/markup'
import { state } from '../kernel/state'
import { l } from '../kernel/texts'
import { login_card_barcode } from './card'

/** What the shop says about its card, over whatever asks for it. */
export const CardIntro = ({ rule = true }: { rule?: boolean }) => {
  const text = state.GRUPPO?.mess_area_card
  return text ? (
    <div id="intestazione_catalogo">
      <Markup text={text} />
      {rule && <hr />}
    </div>
  ) : null
}

async function scan() {
  const scanned = await leggi_barcode()
  if (!scanned) await ialert(l.servizio_non_disponibile)
  else if (!scanned.cancelled) await login_card_barcode(scanned)
}

/** Signs in with the QR code of a card, where there is a scanner. */
export const ScanCard = ({ text }: { text: string }) =>
  host()?.scanner ? (
    <Pulsante class="secondario" azione={scan}>
      <i class="fa fa-qrcode" /> {text}
    </Pulsante>
  ) : null
