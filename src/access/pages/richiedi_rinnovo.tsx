/*
 * Puts the customer's record into a form and sends it, as she has changed it, with the request for
 * a renewal. The inputs write into `data` and `birth`; the birth date is edited in its three parts
 * and put together again when it is sent.
 */
import {
  AddressFields,
  birthDate,
  birthDateExists,
  birthDateText,
  capitalize,
  checkFields,
  customerData,
  Form,
  isForCustomer,
  kept,
  l,
  Markup,
  NameFields,
  Page,
  PersonFields,
  Pulsante,
  requestRenewal,
  state,
  TextField,
} from 'app'

/** Asks the shop to renew an expired card, with the customer's data as they are now. */
export default class RichiediRinnovo extends Page {
  /**
   * The id in the key ties the values to one customer.
   */
  data = kept(`record of ${state.DATI?.id}`, () => ({
    ...customerData(),
    professione: state.DATI?.professione ?? '',
    regione: state.DATI?.regione ?? '',
    password: state.DATI?.password ?? '',
  }))
  birth = kept(`birth of ${state.DATI?.id}`, () => birthDate(this.data.data_nascita))

  override onShown() {
    isForCustomer()
  }

  async send() {
    const { nome, cognome, email, cellulare } = this.data
    const { giorno, mese, anno } = this.birth
    // Blanks alone count as empty, and a part of the date that is not chosen becomes 0 and fails
    // as well. The trimmed values serve the checks only: what is sent is `data` as typed.
    const checks = {
      nome: nome.trim(),
      cognome: cognome.trim(),
      email: email.trim(),
      cellulare: cellulare.trim(),
      giorno: Number(giorno),
      mese: Number(mese),
      anno: Number(anno),
    }
    if (!checkFields(checks, 'all')) return alert(l.mancano_campi_obbligatori)
    // Three filled parts may still name no real day, such as 31 February.
    if (!checkFields({ giorno: birthDateExists(this.birth) })) return
    await requestRenewal({ ...this.data, data_nascita: birthDateText(this.birth) })
  }

  content() {
    const { data } = this
    return (
      <Form>
        <Markup tag="p" text={l.desc_richiedi_rinnovo} />
        <small>* {capitalize(l.campi_obbligatori)}</small>
        <NameFields view={data} />
        <PersonFields view={data} birth={this.birth} required />
        <TextField view={data} name="professione" label={l.professione} autocomplete="organization-title" />
        <TextField view={data} name="password" label="password" kind="password" />
        <AddressFields view={data} />
        <TextField view={data} name="regione" label="regione" />
        <Pulsante type="submit" azione={this.send}>
          INVIA RICHIESTA
        </Pulsante>
      </Form>
    )
  }
}
