/*
 * Moves credit from the signed-in operator to the card that the address names. The page loads both
 * holders, takes an amount and hands it to carryOut together with a check of the operator's
 * balance. That check is passed on as a function, so that it can run as the change's mayBegin and
 * hold the transfer back.
 */
import {
  AmountField,
  callbackErroreInternet,
  DeskPage,
  dati_cliente,
  Form,
  ialert,
  isEnough,
  isWebPage,
  kept,
  newAmount,
  Pulsante,
  state,
  webserviceAsync,
  whileBlocked,
} from 'app'

/** Gives a customer some of the operator's own other credit. */
export default class CaricaManualeCredito extends DeskPage {
  readonly title = 'Trasf. Manuale Brezo+'
  override readonly hasIntro = true
  override readonly shows = 'own'
  typed = kept('typed', newAmount)

  /** Her own balance tells how much she has left. */
  override async read(codice_chiaro: string) {
    // Waits for both, so the form appears only once the operator's data and the customer's card
    // have been dealt with.
    await Promise.all([dati_cliente(), super.read(codice_chiaro)])
  }

  effettuaTransazione() {
    const { importo } = this.typed
    if (!isEnough('importo', importo, 1)) return ialert('Non hai inserito un importo valido')
    return this.carryOut({ importo, tipo: 'trasferisci_credito' }, () => this.controllaImportoDisponibile(importo))
  }

  async controllaImportoDisponibile(importo: string): Promise<boolean> {
    // The operator's own card, which pays, and not the codice_chiaro of the address, which
    // receives.
    const cod_carta = state.DATI?.codice_chiaro
    const service = 'operazioni/card_controlla_importo_disponibile.php'
    const asked = webserviceAsync(service, { cod_carta, importo })
    const answer = await whileBlocked(asked).catch(callbackErroreInternet)
    const text = answer?.responseText ?? ''
    // An empty text or a web page is handled as a connection error; any other text but "ok" is
    // told as too little credit.
    if (answer && (!text || isWebPage(text))) callbackErroreInternet(answer)
    else if (answer && text !== 'ok') void ialert("Non hai abbastanza credito per completare l'operazione")
    // Only the exact answer "ok" lets the transfer begin.
    return text === 'ok'
  }

  form() {
    return (
      <Form>
        <p>Inserisci l'importo da caricare sulla card del cliente</p>
        <AmountField view={this.typed} name="importo" label="Importo" asCents />
        <Pulsante type="submit" azione={this.effettuaTransazione}>
          Effettua Transazione
        </Pulsante>
      </Form>
    )
  }
}
