/*
 * Takes the name and surname of a new customer and sends them, with the card from the address, as
 * an attiva_card operation through the carryOut of DeskPage.
 */
import { checkFields, DeskPage, Form, l, Pulsante, TextField } from 'app'

const SHORTEST = 3

/** Activates a card, for a customer whom it creates. */
export default class CardAttiva extends DeskPage {
  readonly title = 'Attiva Card'
  /**
   * Makes the inherited read return before it asks whose card this is: the customer is only
   * created by this operation.
   */
  override readonly shows = 'nothing'
  override readonly firstField = 'nome'
  nome = ''
  cognome = ''

  attivaCard() {
    const { nome, cognome } = this
    // Blank text fails whatever its length; otherwise "Al" with 2 characters is too short and
    // "Ada" with 3 passes.
    const isName = (text: string) => !!text.trim() && text.length >= SHORTEST
    if (!checkFields({ nome: isName(nome), cognome: isName(cognome) }, 'all')) return
    // Goes without importo and pin, which the check of the parameters does not ask for in an
    // activation.
    return this.carryOut({ nome, cognome, tipo: 'attiva_card' })
  }

  form() {
    return (
      <Form>
        <p>
          La card è pronta per l'attivazione. Per procedere con l'attivazione e con la creazione del cliente associato
          inserisci i dati del cliente.
        </p>
        <p class="desk-card">
          card n. <strong>{this.request.codice_chiaro}</strong>
        </p>
        <TextField view={this} name="nome" label={l.nome} kind="name" autocomplete="off" problem={l.name_too_short} />
        <TextField
          view={this}
          name="cognome"
          label={l.cognome}
          kind="name"
          autocomplete="off"
          problem={l.name_too_short}
        />
        <Pulsante type="submit" azione={this.attivaCard}>
          Attiva Card
        </Pulsante>
      </Form>
    )
  }
}
