/*
 * Shows the server's summary of a payment and carries the payment out once the customer's PIN has
 * been accepted. read refuses a tipo that is not in PAYMENTS before it asks for anything, then
 * fills riepilogo, which form shows above the PIN field.
 */
import {
  checkPin,
  currency,
  DeskPage,
  ialert,
  Markup,
  type OperationAnswer,
  PAYMENTS,
  PinForm,
  readOperation,
  refuseText,
  webserviceAsync,
  withoutAsker,
} from 'app'

/** What a payment will do, and the customer's PIN for it. */
export default class PagamentoInserisciPin extends DeskPage {
  readonly title = 'Inserisci il PIN'
  override readonly firstField = 'pin'
  riepilogo = ''

  override async read(codice_chiaro: string) {
    // Her PIN is for what she pays.
    if (!PAYMENTS.includes(this.request.tipo ?? '')) return refuseText('Errore nel passaggio dei parametri')
    // The card and the summary are asked for at the same time; if either request rejects,
    // riepilogo stays empty.
    const [, { tipo, testo, alert }] = await this.live(Promise.all([super.read(codice_chiaro), this.askForSummary()]))
    // An OK without a text is refused too, as she would not see what she authorizes.
    if (tipo === 'OK' && testo) this.riepilogo = testo
    else refuseText(testo || undefined)
    void ialert(alert)
  }

  async askForSummary(): Promise<OperationAnswer> {
    const service = 'operazioni/transazione_riepilogo_pagamento.php'
    const asked = webserviceAsync(service, withoutAsker(this.request), { json: true })
    return asked.then(
      ({ responseJSON }) => readOperation(responseJSON),
      failure => {
        // Without a responseText the failure goes on to read as a rejection. With one, it becomes
        // an answer that read can refuse.
        if (!failure.responseText) throw failure
        return readOperation({ testo: 'Errore' })
      },
    )
  }

  async controllaPin(pin: string) {
    const { codice_chiaro = '', importo, tipo } = this.request
    // checkPin answers undefined for a wrong PIN, and then nothing is carried out. The PIN is sent
    // again with the operation.
    if (await checkPin(codice_chiaro, pin, this.live)) return this.carryOut({ importo, tipo, pin })
  }

  form() {
    return (
      <>
        <section class="scheda desk-payment">
          <h2>Riepilogo Transazione</h2>
          <p class="desk-amount">{currency(this.request.importo ?? 0)}</p>
          <Markup text={this.riepilogo} />
        </section>
        <div>
          <p>Inserisci il tuo pin per autorizzare la transazione.</p>
          <PinForm button="Continua" check={this.controllaPin} />
        </div>
      </>
    )
  }
}
