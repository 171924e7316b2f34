import { updateCustomerDataIfPossible } from '../customer/refresh'
import { leggi_barcode } from '../kernel/device'
import { htmlAlert, ialert } from '../kernel/dialogs'
import { capitalize } from '../kernel/format'
import { whileBlocked } from '../kernel/guard'
import { host } from '../kernel/host'
import { webserviceAsync } from '../kernel/legacy'
import { Markup } from '../kernel/markup'
import { state } from '../kernel/state'
import { l } from '../kernel/texts'
import { isYes } from '../kernel/util'
import { Page } from '../nav/page'
import { redirect, success_text } from '../nav/pages'
import { field } from '../nav/view'
import { onlyInApp } from '../shop/areas'
import './burning.css'
import { Pulsante } from '../widgets/pulsante'

type Answer = { data?: { esito?: boolean }; message?: string }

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
    code = ''

    override onShown() {
      if (!state.LOGIN) return redirect('login.html')
    }

    async readBarcode() {
      if (!host()) return void htmlAlert(onlyInApp())
      const scanned = await this.live(leggi_barcode())
      if (scanned && !scanned.cancelled) await this.checkCouponCode(scanned.text)
    }

    manualRead() {
      return this.checkCouponCode(this.code)
    }

    async checkCouponCode(codice: string) {
      const sent = webserviceAsync<Answer>(service, { codice }, { json: true })
      const answer = await whileBlocked(sent).catch(() => undefined)
      // Without an answer it may have worked all the same: her balances tell.
      void updateCustomerDataIfPossible().catch(console.warn)
      if (!answer) return void ialert(l.controlla_connessione)
      const { data, message = '' } = answer.responseJSON
      if (isYes(data?.esito)) success_text(message)
      else if (message) void ialert(message)
    }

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
