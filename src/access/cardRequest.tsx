import { PENDING_REGISTRATION } from '../customer/record'
import { ialert } from '../kernel/dialogs'
import { file_scrivi } from '../kernel/files'
import { validEmail } from '../kernel/format'
import type { LegacyFields } from '../kernel/legacy'
import { state } from '../kernel/state'
import { isOn, l } from '../kernel/texts'
import { Page } from '../nav/page'
import { success_text } from '../nav/pages'
import { askForPrivacy, consentValues } from '../profile/consents'
import { NameFields, NewPasswordFields } from '../profile/dataFields'
import { checkFields, SelectField, TextField } from '../widgets/form'
import { registrationAnswer } from './registration'

export const NOT_REGISTERED =
  'Non è stato possibile effettuare la registrazione.\nControllare la connessione ad internet e riprovare.'

/** This shop has wishes of its own. */
export const isMarket = () => String(state.GRUPPO?.pid) === '386'

const SHORT = 'La password deve essere lunga almeno 5 caratteri'
const DIFFERENT = 'Le password inserite non coincidono.'

/** The form of who registers and gets a card with it: a new one, or the one that she holds already. */
export abstract class CardRegistration<K extends string = never> extends Page<K | 'amico'> {
  nome = ''
  cognome = ''
  telefono = ''
  email = ''
  /** The field "password" may be on the same screen, for who signs in. */
  nuova_password = ''
  ripeti_password = ''
  amico = this.request.amico ?? ''
  automobile = '0'
  consenso_privacy = false
  consenso_newsletter = false
  consenso_trasferimento = false

  /** This shop gives its cards only to who has a code. */
  readonly needsCode = isOn('paginarichiedicodatt')

  personFields() {
    return [
      <NameFields view={this} />,
      <TextField view={this} name="telefono" label={l.cellulare} kind="phone" required />,
      <TextField view={this} name="email" label="email" kind="email" required />,
      <NewPasswordFields view={this} names={['nuova_password', 'ripeti_password']} problems={[SHORT, DIFFERENT]} />,
    ]
  }

  codeField() {
    const label = this.needsCode ? l.codice_attivazione : l.n_card_referente
    return <TextField view={this} name="amico" label={label} autocapitalize="off" required />
  }

  carField(label: string) {
    const options = [
      ['0', 'NO'],
      ['1', 'SI'],
    ] as const
    return <SelectField view={this} name="automobile" label={label} options={options} />
  }

  /** Marks every field that is wrong, and says what the marks alone do not tell. */
  check(shortestPassword = 1): boolean {
    const { nuova_password, ripeti_password } = this
    const isLong = nuova_password.length >= shortestPassword
    const isSame = nuova_password === ripeti_password
    const passes = checkFields(
      {
        amico: !this.needsCode || this.amico.trim(),
        nome: this.nome.trim(),
        cognome: this.cognome.trim(),
        telefono: this.telefono.trim(),
        email: validEmail(this.email),
        nuova_password: nuova_password && isLong,
        ripeti_password: ripeti_password && isSame,
        consenso_privacy: this.consenso_privacy,
      },
      'all',
    )
    if (!isLong && shortestPassword > 1) void ialert(SHORT)
    if (!isSame) void ialert(DIFFERENT)
    if (!this.consenso_privacy) void askForPrivacy()
    return passes
  }

  /** What she tells, as the services want it. */
  registration(more: LegacyFields): LegacyFields {
    const { nome, cognome, telefono, email, nuova_password: password } = this
    return {
      nome,
      cognome,
      telefono,
      email,
      password,
      ...consentValues(this),
      amico: this.amico,
      amicoobbligo: this.needsCode ? 'si' : 'no',
      automobile: this.automobile,
      ...more,
    }
  }

  /** Acts on the answers that do not depend on the service. */
  async finish(answer: string | null, onContinue?: () => unknown) {
    const { email, telefono } = this
    if (answer === 'ok') return this.waitForConfirmation()
    if (answer && (await registrationAnswer(answer, { email, telefono }, onContinue))) return
    await ialert(NOT_REGISTERED)
  }

  async waitForConfirmation() {
    state.CRONOLOGIA.pop()
    await file_scrivi(PENDING_REGISTRATION, JSON.stringify({ registrazione: this.email })).catch(console.warn)
    success_text('Per completare la registrazione cliccare sul link inviato alla sua email')
  }
}
