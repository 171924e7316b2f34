/*
 * Finds a card from a scanned QR code or a typed number and opens the next page with it. Both ways
 * end in look, which asks a service, has the answer judged for activation or for a transaction,
 * and goes on only with a card that passes. The address decides between the two purposes by its
 * tipo, and pagSuccessiva names where to go next.
 */
import {
  apri_remoto,
  CardIntro,
  cardAppartieneACommerciante,
  controllaCardDaAttivare,
  controllaCardPerTransazione,
  Form,
  focusField,
  hasLetterCards,
  host,
  ialert,
  isCardLink,
  isForCustomer,
  l,
  leggi_barcode,
  openNext,
  Page,
  Pulsante,
  state,
  TextField,
  webserviceAsync,
} from 'app'

/** Finds a card by its QR code or its number, for what the operator wants to do with it. */
export default class CercaPerCard extends Page<'pagSuccessiva' | 'tipo' | 'creditLimit'> {
  card = ''
  /**
   * Read once, when the page is created; a later change of the request does not alter it.
   */
  readonly isActivation = this.request.tipo === 'attiva'

  override onShown() {
    // Where there is a scanner the field is not focused, since scanning is offered first.
    if (isForCustomer() && !host()?.scanner) void focusField('card', true)
  }

  /** The servers know the word for none. */
  getCreditLimitOptionValue() {
    // Anything but "1", a missing value included, is sent as the text "null".
    return this.request.creditLimit === '1' ? '1' : 'null'
  }

  async scan() {
    const scanned = await this.live(leggi_barcode())
    if (!scanned) return ialert(l.servizio_non_disponibile)
    return this.controlla_num_card_qr(scanned.text)
  }

  controlla_num_card_qr(lettura: string) {
    // A code that is not a card link is turned down here, without asking the server.
    if (!isCardLink(lettura)) return ialert('Il QRcode letto non è di una nostra card')
    return this.look('qrcode_card.php', { lettura })
  }

  controlla_num_card_da_codice() {
    return this.look('cerca_card_da_codice.php', { codChiaro: this.card })
  }

  async look(service: string, fields: Record<string, string>) {
    const creditLimit = this.getCreditLimitOptionValue()
    // A failed request becomes undefined, so it ends in the same message about the connection as
    // an empty answer.
    const answer = await this.live(webserviceAsync(service, { ...fields, creditLimit }).catch(() => undefined))
    if (!answer?.responseText) return ialert(l.controlla_connessione)
    // Both checks give either an object with a message, which is shown and ends the search, or one
    // with the codice_chiaro to go on with.
    const found = (this.isActivation ? controllaCardDaAttivare : controllaCardPerTransazione)(answer.responseText)
    if ('message' in found) return ialert(found.message)
    const { codice_chiaro } = found
    // Asked only for transactions; a card to be activated skips this test.
    if (!this.isActivation && cardAppartieneACommerciante(codice_chiaro)) return
    return openNext(this.request.pagSuccessiva, codice_chiaro, 'Attiva Card')
  }

  content() {
    // Cards with letters change the form: the field takes text instead of digits, and the scan
    // button is left out even where a scanner exists. With the scan button on screen, the submit
    // button takes the secondary style.
    const hasLetters = hasLetterCards()
    return (
      <div class="desk">
        <CardIntro />
        {!hasLetters && host()?.scanner && (
          <div class="sign-in">
            <Pulsante azione={this.scan}>
              <i class="fa fa-qrcode" /> {l.leggi_qrcode}
            </Pulsante>
            <p class="or-else">{l.oppure}</p>
          </div>
        )}
        <Form>
          <TextField
            view={this}
            name="card"
            label="N. card"
            kind={hasLetters ? 'text' : 'number'}
            autocomplete="off"
            class="desk-number"
          />
          <Pulsante
            type="submit"
            class={{ secondario: !hasLetters && host()?.scanner }}
            azione={this.controlla_num_card_da_codice}
          >
            {this.isActivation ? 'ATTIVA' : 'CERCA'}
          </Pulsante>
          {!this.isActivation && this.request.pagSuccessiva && (
            <button
              type="button"
              class="pulsante secondario"
              onClick={() => apri_remoto(`cerca_card_per_nome_cognome.html?${state.QUERY_STRING}`, 'Cerca Cliente')}
            >
              Cerca Cliente
            </button>
          )}
        </Form>
      </div>
    )
  }
}
