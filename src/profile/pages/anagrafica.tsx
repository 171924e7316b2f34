/*
 * Shows the signed-in customer her photo, card and data, as a form where the shop allows changes
 * and as a plain list where it does not. onShown() first sends away those who belong on another
 * page. Edits collect in `data` and `birth`, two kept objects that save() merges into one record.
 * `picture` switches the whole page to the cropping view for as long as it is not empty.
 */
import {
  AccountActions,
  AddressFields,
  apri,
  birthDate,
  birthDateExists,
  birthDateText,
  CardBox,
  capitalize,
  cardLink,
  checkFields,
  choosePhoto,
  customerData,
  dati_cliente_online,
  error_text,
  Form,
  hasCustomerForm,
  headerPhoto,
  hideSelfOrderCart,
  host,
  isForCustomer,
  isOn,
  kept,
  l,
  NameFields,
  Page,
  PersonFields,
  PhotoCrop,
  Pulsante,
  QrCode,
  redirect,
  saveCustomerData,
  savePhoto,
  scrollToTop,
  set_img_thumb,
  state,
  validEmail,
} from 'app'

/** This shop's customers show their card here. */
const SHOP_WITH_CODE = '177'

/** The customer's own place: her photo, her card, her data, and the way out. */
export default class Anagrafica extends Page<'dati_contatto_obbligatori'> {
  /** Back from another page finds what she has changed. */
  data = kept(`record of ${state.DATI?.id}`, customerData)
  /**
   * Must stay below `data`, since its starting value is read from there. Later choices change only
   * this object; data.data_nascita keeps the old text until save() replaces it.
   */
  birth = kept(`birth of ${state.DATI?.id}`, () => birthDate(this.data.data_nascita))
  /** A new photo, until it has been cut and saved. */
  picture = ''

  override async onShown() {
    hideSelfOrderCart()
    if (!isForCustomer()) return
    // A shop with its own form uses another page for this; the query string and the request object
    // go along.
    if (hasCustomerForm())
      return redirect(`dynamic_customer_data_edit.html?${state.QUERY_STRING}`, undefined, this.requestObject)
    // Read afresh from the customer's record, because `data` may hold edits that are not saved
    // yet.
    const { email, cellulare } = customerData()
    // One missing contact is enough: an email with an empty cellulare still makes this true.
    const mustTell = this.request.dati_contatto_obbligatori === '1' && !(email && cellulare)
    // Without an editable form she could not fill in anything here, so she goes to the page that
    // asks for the contacts alone.
    if (mustTell && !isOn('dati_modificabili')) return redirect('dati_obbligatori.html')
    void dati_cliente_online()
    if (mustTell) checkFields({ email, cellulare }, 'all')
  }

  async save() {
    // An unchanged address passes without validation, so an old one that validEmail would refuse
    // does not block her other changes.
    const { data, birth } = this
    // She signs in with her address: it can be corrected, but neither spoilt nor taken away.
    const email = data.email === customerData().email || validEmail(data.email)
    // Named after the day's select, so that a wrong date is marked there. Open choices pass.
    const giorno = birthDateExists(birth)
    if (!checkFields({ nome: data.nome.trim(), cognome: data.cognome.trim(), email, giorno })) return
    // The joined text has to come after the spread, or the old date in `data` would win. The
    // choices 14, 05 and 1990 are sent as "14/05/1990".
    await saveCustomerData({ ...data, data_nascita: birthDateText(birth) })
  }

  async changePhoto() {
    const picture = await this.live(choosePhoto({ third: 'elimina_foto', dismissal: 'nothing' }))
    // The empty text means removal and any other falsy result means no choice, so this test has to
    // come before the next one.
    if (picture === '') return this.removePhoto()
    if (!picture) return
    this.picture = picture
    await scrollToTop()
  }

  cancelPhoto() {
    this.picture = ''
  }

  async confirmPhoto(photo: string) {
    // When saving fails the picture stays set, so the cropping view remains open with her photo.
    if (!(await this.live(savePhoto({ foto: photo })))) return
    this.picture = ''
    await scrollToTop(1_000)
  }

  /** It goes at once, and comes back when the server keeps it. */
  async removePhoto() {
    // An empty value makes photo() fall back to the drawn figure, before the server has answered.
    headerPhoto.value = ''
    if (!(await savePhoto({ foto: '', fail: this.failToRemove }))) await set_img_thumb()
  }

  failToRemove() {
    // Remembers where she was when the removal failed. After two seconds that area is opened anew,
    // but only if she is still in it; otherwise the timer would pull her back from another page.
    const { ultima_area, ultimo_titolo } = state
    error_text('Non è stato possibile eliminare la foto.<br />Riprovare più tardi')
    setTimeout(() => {
      if (state.ultima_area === ultima_area) void apri(ultima_area, ultimo_titolo)
    }, 2_000)
  }

  photo(canChange: boolean) {
    const picture = <img src={headerPhoto.value || 'images/user-shape.svg'} alt="" />
    // A plain picture where changes are not allowed or host() gives nothing; the button needs
    // both.
    if (!canChange || !host()) return <span class="customer-photo">{picture}</span>
    return (
      <button type="button" class="customer-photo" aria-label={l.imposta_foto} onClick={this.changePhoto}>
        {picture}
        <i class="fa fa-camera" />
      </button>
    )
  }

  form() {
    const { data } = this
    return (
      <Form>
        <div class="customer-head">
          {this.photo(true)}
          <NameFields view={data} />
        </div>
        <CardBox />
        <PersonFields view={data} birth={this.birth} />
        <AddressFields view={data} />
        <Pulsante type="submit" azione={this.save}>
          {capitalize(l.salva_modifiche)}
        </Pulsante>
      </Form>
    )
  }

  /** For a shop whose customers cannot change what it knows of them. */
  list() {
    const { nome, cognome, email, cellulare, data_nascita, sesso, indirizzo, citta, provincia, cap } = this.data
    // A date without any digit from 1 to 9, such as "00/00/0000", is shown as empty, and so is a
    // sesso other than F or M.
    const rows = [
      ['email', email],
      [l.cellulare, cellulare],
      [l.data_nascita, /[1-9]/.test(data_nascita) ? data_nascita : ''],
      [l.sesso, sesso === 'F' ? l.donna : sesso === 'M' ? l.uomo : ''],
      [l.indirizzo, indirizzo],
      [l.citta, citta],
      [l.provincia, provincia],
      [l.cap, cap],
    ]
    return (
      <div class="form">
        <div class="customer-head">
          {this.photo(false)}
          <h2>
            {nome} {cognome}
          </h2>
        </div>
        <CardBox />
        <dl class="customer-data scheda">
          {rows.map(([label, value]) => (
            <div>
              <dt>{capitalize(label)}</dt>
              <dd>{value}</dd>
            </div>
          ))}
        </dl>
      </div>
    )
  }

  content() {
    // Renders nothing in the cases where onShown() leads elsewhere, so the standard form does not
    // flash up first.
    if (!state.LOGIN || hasCustomerForm()) return
    // Replaces the form only on screen: `data` and `birth` belong to the page, so unsaved edits
    // are still there after cropping or cancelling.
    if (this.picture)
      return <PhotoCrop picture={this.picture} onConfirm={this.confirmPhoto} onCancel={this.cancelPhoto} />
    return [
      isOn('dati_modificabili') ? this.form() : this.list(),
      <div class="customer-account">
        <AccountActions>
          {String(state.GRUPPO?.pid) === SHOP_WITH_CODE && (
            <QrCode text={cardLink(state.DATI?.codice_chiaro, state.DATI?.pin)} size={100} />
          )}
        </AccountActions>
      </div>,
    ]
  }
}
