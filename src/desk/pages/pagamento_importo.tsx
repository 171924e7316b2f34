/*
 * Takes the amount of a payment and opens the choice of methods with it. The amount and the card's
 * code go in the query, the holder apart from it in requestObject.
 */
import { AmountField, apri_remoto, array2qstring, DeskPage, Form, isEnough, kept, newAmount, Pulsante } from 'app'

/**
 * In cents, as the field is asCents: 100 stands for 1.00. The field and scegliMetodo share it, so
 * they cannot disagree.
 */
const LEAST = 100

/** How much a customer pays. */
export default class PagamentoImporto extends DeskPage {
  readonly title = "Inserisci l'importo"
  override readonly hasIntro = true
  override readonly shows = 'name'
  typed = kept('typed', newAmount)

  scegliMetodo() {
    const { importo } = this.typed
    if (!isEnough('importo', importo, LEAST)) return
    const codice_chiaro = encodeURIComponent(this.request.codice_chiaro ?? '')
    return apri_remoto(`pagamento_scegli_metodo.html?${array2qstring({ codice_chiaro, importo })}`, undefined, {
      requestObject: { holder: this.holder },
    })
  }

  form() {
    return (
      <Form>
        <p>Inserisci l'importo</p>
        <AmountField view={this.typed} name="importo" label="Importo" asCents least={LEAST} />
        <Pulsante type="submit" azione={this.scegliMetodo}>
          Scegli metodo di pagamento
        </Pulsante>
      </Form>
    )
  }
}
