/*
 * Makes a page class for one service that takes codes, scanned or typed. Both ways meet in
 * checkCouponCode, which hands the code to burnCode together with the service; that change tells
 * the outcome and refreshes the customer's data. The settings stay in the closure, so each call
 * gives a class of its own.
 */
import { leggi_barcode } from '../kernel/device'
import { htmlAlert } from '../kernel/dialogs'
import { capitalize } from '../kernel/format'
import { host } from '../kernel/host'
import { Markup } from '../kernel/markup'
import { state } from '../kernel/state'
import { l } from '../kernel/texts'
import { Page } from '../nav/page'
import { redirect } from '../nav/pages'
import { field } from '../nav/view'
import { onlyInApp } from '../shop/areas'
import { Pulsante } from '../widgets/pulsante'
import './burning.css'
import { burnCode } from './changes'

type Settings = {
  service: string
  /** The shop's own words for what the code brings. */
  text: `mess_${string}`
  /** Some codes can only be scanned. */
  canType?: boolean
}

/** A page that takes a code of the shop, which works once, and tells what the customer has got for it. */
export const burningPage = ({ service, text, canType }: Settings) =>
  class extends Page {
    /**
     * Bound to the input by field() and read by manualRead. A scanned code goes straight to
     * checkCouponCode and leaves this as it is.
     */
    code = ''

    override onShown() {
      if (!state.LOGIN) return redirect('login.html')
    }

    /**
     * Without a host there is only a message. A scan that is cancelled or brings nothing ends
     * without a word, and no request goes out.
     */
    async readBarcode() {
      if (!host()) return void htmlAlert(onlyInApp())
      const scanned = await this.live(leggi_barcode())
      if (scanned && !scanned.cancelled) await this.checkCouponCode(scanned.text)
    }

    manualRead() {
      return this.checkCouponCode(this.code)
    }

    /**
     * burnCode takes service and code together as the mark of a request, so the same code for
     * another service counts as a different one.
     */
    checkCouponCode(codice: string) {
      return burnCode({ service, codice })
    }

    /**
     * Without a host, a page with canType shows the form alone. One without canType keeps its scan
     * button even there, as it would otherwise offer nothing to tap; readBarcode then answers with
     * the message.
     */
    content() {
      return (
        <div class="coupon-burning ask">
          <i class="fa fa-ticket" aria-hidden="true" />
          <Markup text={state.GRUPPO?.[text]} />
          {(host() || !canType) && (
            <Pulsante azione={this.readBarcode}>
              <i class={canType ? 'fa fa-barcode' : 'fa fa-qrcode'} /> {canType ? l.leggi_codice : 'Leggi QRcode'}
            </Pulsante>
          )}
          {canType && (
            <form class="ask" onSubmit={event => event.preventDefault()}>
              {host() && <p>{l.oppure}</p>}
              <label for="codice">{l.inserisci_qui_codice}</label>
              <input
                id="codice"
                class="code"
                autocomplete="off"
                autocapitalize="off"
                spellcheck={false}
                {...field(this, 'code')}
              />
              <Pulsante type="submit" class="secondario" azione={this.manualRead}>
                {capitalize(l.continua)}
              </Pulsante>
            </form>
          )}
        </div>
      )
    }
  }
