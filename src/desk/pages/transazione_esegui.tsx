/*
 * Shows the operation that the request describes and carries it out when the operator confirms.
 * The check in onShown, the summary in form and the call to carryOut all take their values from
 * parameters, so what is read is what is sent.
 */
import {
  cents,
  currency,
  DeskPage,
  effettuaTransazione_controllaErrori,
  error_text,
  l,
  OPERATIONS,
  type Parameters,
  Pulsante,
  withoutAsker,
} from 'app'

/** Has the operation done that its address describes. Anybody may have written that: the operator reads it first. */
export default class TransazioneEsegui extends DeskPage<keyof Parameters> {
  /**
   * A lookup in a Map finds own entries only: a tipo such as "constructor" gives an empty title,
   * which onShown refuses.
   */
  readonly title = new Map(Object.entries(OPERATIONS)).get(this.request.tipo ?? '') ?? ''
  override readonly shows = this.request.tipo === 'attiva_card' ? 'nothing' : 'name'

  parameters(): Parameters {
    const { importo } = this.request
    const { pin } = this.requestObject as Parameters
    // The pin of requestObject stands after the spread and so replaces one from the request. An
    // amount of 1250 cents becomes "12.50"; an empty one stays empty.
    return { ...withoutAsker(this.request), pin, importo: importo && (cents(importo) / 100).toFixed(2) }
  }

  override async onShown() {
    const { tipo, importo } = this.parameters()
    // Activating a card needs no amount; everything else needs more than zero.
    const isAmount = tipo === 'attiva_card' || cents(importo) > 0
    if (!this.title || !isAmount || effettuaTransazione_controllaErrori(this.parameters()))
      return error_text('Errore nel passaggio dei parametri')
    return super.onShown()
  }

  form() {
    const { codice_chiaro, tipo, nome, cognome, importo } = this.parameters()
    return (
      <>
        <section class="scheda desk-payment">
          <h2>{this.title}</h2>
          {tipo === 'attiva_card' ? (
            <p class="desk-card">
              <strong>
                {nome} {cognome}
              </strong>
            </p>
          ) : (
            <p class="desk-amount">{currency(importo ?? 0)}</p>
          )}
          card n. {codice_chiaro}
        </section>
        <Pulsante azione={() => this.carryOut(this.parameters())}>{l.conferma}</Pulsante>
      </>
    )
  }
}
