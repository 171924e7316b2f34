/*
 * Takes an amount and has it put onto the card from the address as a ricarica operation, which the
 * parameter check lets through without a PIN.
 */
import { AmountField, DeskPage, Form, isEnough, kept, newAmount, Pulsante } from 'app'

const LEAST = 100

/** Tops a card up. */
export default class CardRicarica extends DeskPage {
  readonly title = 'Effettua Ricarica'
  override readonly hasIntro = true
  typed = kept('typed', newAmount)

  effettuaRicarica() {
    const { importo } = this.typed
    // An amount that isEnough turns down sends nothing. The field below gets the same LEAST, so
    // the two limits must stay equal.
    if (isEnough('importo', importo, LEAST)) return this.carryOut({ importo, tipo: 'ricarica' })
  }

  form() {
    return (
      <Form>
        <p>Inserisci l'importo della ricarica</p>
        <AmountField view={this.typed} name="importo" label="Importo" asCents least={LEAST} />
        <Pulsante type="submit" azione={this.effettuaRicarica}>
          Effettua Ricarica
        </Pulsante>
      </Form>
    )
  }
}
