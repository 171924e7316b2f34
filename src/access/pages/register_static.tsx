/*
 * Collects the data of a new customer in a form, checks them step by step and sends them to the
 * registration service. The inputs are tied to the fields of the page by name, `register` reads
 * them from there, and the answer goes to `register_success`, which picks what comes next. While
 * `picture` holds something, the cropping view takes the place of the form; what she has typed
 * stays on the page and is there again afterwards.
 */
import {
  ConsentFields,
  capitalize,
  checkFields,
  choosePhoto,
  consentValues,
  Form,
  host,
  ialert,
  isOn,
  l,
  NameFields,
  NewPasswordFields,
  Page,
  PhotoCrop,
  Pulsante,
  register,
  register_fail,
  register_success,
  SelectField,
  state,
  TextField,
  validEmail,
} from 'app'
import { nextTick } from 'vue'

/** The registration of a shop that has no form of its own. The sign-in page opens it into one of its places. */
export default class RegisterStatic extends Page<'redirect_on_register'> {
  nome = ''
  cognome = ''
  telefono = ''
  remail = ''
  sesso = 'F'
  data_nascita = ''
  rpassword = ''
  password2 = ''
  consenso_privacy = false
  consenso_newsletter = false
  consenso_trasferimento = false
  foto = ''
  /** The picture that her photo is being cut from. */
  picture = ''

  /** One shop asks for more. */
  readonly asksMore = String(state.GRUPPO?.pid) === '479'
  /** A browser takes no photos. */
  readonly asksPhoto = isOn('foto_obbligatoria') && !!host()

  /**
   * Three outcomes are told apart: a picture goes on to the cropping, an empty string takes the
   * present photo away, and anything else leaves all as it was.
   */
  async foto_registrazione() {
    const picture = await this.live(choosePhoto({ third: this.foto ? 'elimina' : 'annulla' }))
    if (picture) this.picture = picture
    else if (picture === '') this.foto = ''
  }

  /**
   * Cancelling the crop comes here too, with an empty string, so no photo remains then.
   */
  async endCrop(foto: string) {
    this.foto = foto
    this.picture = ''
    // The form comes back only with the next render. Before that `foto_tr` is not in the document,
    // and there would be nothing to scroll to.
    await nextTick()
    document.getElementById('foto_tr')?.scrollIntoView({ block: 'center' })
  }

  async register() {
    const { nome, cognome, telefono, remail: email, rpassword: password, password2, asksMore } = this
    // This is `false` where the shop asks for no more; spread into the checks below, it adds no
    // keys.
    const more = asksMore && { data_nascita: this.data_nascita, sesso: this.sesso }
    if (!checkFields({ nome, cognome, telefono, remail: validEmail(email), rpassword: password })) return
    // A password of 4 characters stops here, one of 5 goes on.
    if (!checkFields({ rpassword: password.length >= 5 })) return void ialert(l.password_needs_to_be_at_least_5_chars)
    if (!checkFields({ ...more, password2 })) return
    if (!checkFields({ password2: password2 === password })) return void ialert(l.password_diverse)
    if (this.asksPhoto && !this.foto) return void ialert(l.take_or_pick_photo)
    if (!checkFields({ consenso_privacy: this.consenso_privacy })) return void ialert(l.accetta_privacy)

    // `sesso` starts as "F", so it is sent only where the form had that field; otherwise a value
    // that nobody chose would go out.
    const fields = {
      nome,
      cognome,
      telefono,
      email,
      password,
      data_nascita: this.data_nascita,
      sesso: asksMore ? this.sesso : '',
      ...consentValues(this),
      foto: this.foto,
    }
    // Some answers lead on to a recovery by e-mail or SMS, which needs the address and the number
    // as she typed them.
    const heed = (answer: string) => register_success(answer, { email, telefono }, this.request.redirect_on_register)
    await register({ fields, email, password, heed, fail: register_fail })
  }

  content() {
    if (this.picture)
      return <PhotoCrop picture={this.picture} onConfirm={this.endCrop} onCancel={() => this.endCrop('')} />
    return (
      <Form>
        <NameFields view={this} />
        <TextField view={this} name="telefono" label={l.cellulare} kind="phone" required />
        <TextField view={this} name="remail" label="email" kind="email" required />
        {this.asksMore && [
          <SelectField
            view={this}
            name="sesso"
            label={l.sesso}
            options={[
              ['F', l.donna],
              ['M', l.uomo],
            ]}
            required
          />,
          <TextField view={this} name="data_nascita" label={l.data_nascita} kind="date" required />,
        ]}
        <NewPasswordFields
          view={this}
          names={['rpassword', 'password2']}
          problems={[l.password_needs_to_be_at_least_5_chars, l.password_diverse]}
        />
        {this.asksPhoto && this.photoRow()}
        <ConsentFields view={this} />
        <small>* {capitalize(l.campi_obbligatori)}</small>
        <Pulsante type="submit" azione={this.register}>
          {capitalize(l.registrati)}
        </Pulsante>
      </Form>
    )
  }

  photoRow() {
    return (
      <div id="foto_tr" class="photo-field">
        {this.foto && (
          <button type="button" aria-label={l.foto_personale} onClick={this.foto_registrazione}>
            <img src={this.foto} alt="" />
          </button>
        )}
        <button type="button" class="pulsante secondario" onClick={this.foto_registrazione}>
          <i class="fa fa-camera" /> * Scatta o scegli una foto
        </button>
      </div>
    )
  }
}
