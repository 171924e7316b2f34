/*
 * Lets a signed-in customer replace her password, or ask for a new one by email. The inputs write
 * into the three password fields of the page; save() sends them on only after check() has passed.
 * check() goes step by step, current password first, then the two new entries, then their
 * equality, and stops at the first step that fails.
 */
import {
  capitalize,
  changePassword,
  checkFields,
  Form,
  ialert,
  iconfirm,
  isForCustomer,
  l,
  option,
  Page,
  Pulsante,
  sendPasswordByEmail,
  state,
  TextField,
} from 'app'

/** Changes the password, or has a new one sent to who has forgotten it. */
export default class AggiornaPassword extends Page {
  password_attuale = ''
  password_nuova_1 = ''
  password_nuova_2 = ''

  override onShown() {
    isForCustomer()
  }

  /** The alert tells of the first field that is marked. */
  check(): boolean {
    // The shorthand keys below matter: they carry the same names as the text fields, which is how
    // a failed check finds its input.
    const { password_attuale, password_nuova_1, password_nuova_2 } = this
    if (!checkFields({ password_attuale })) {
      void ialert(l.alert_password_attuale_obbligatorio)
      return false
    }
    if (!checkFields({ password_nuova_1, password_nuova_2 }, 'all')) {
      // With something in the first entry it must be the repetition that is missing; otherwise the
      // new password itself is asked for.
      void ialert(password_nuova_1 ? l.alert_ripeti_password_obbligatorio : l.alert_nuova_password_obbligatorio)
      return false
    }
    // One result goes to both fields, so they are marked or cleared together. Emptiness was dealt
    // with above, so two empty entries do not get here as equal.
    const isSame = password_nuova_1 === password_nuova_2
    if (!checkFields({ password_nuova_1: isSame, password_nuova_2: isSame }, 'all'))
      void ialert(l.alert_nuova_ripeti_non_coincidono)
    return isSame
  }

  async save() {
    if (!this.check()) return
    const { password_attuale, password_nuova_1 } = this
    await changePassword({ password_attuale, password_nuova_1 })
  }

  async sendNew() {
    const { answer, dismissed } = await this.live(
      iconfirm(l.alert_inviare_i_dati_via_mail, { title: l.conferma, buttons: ['No', l.si] }),
    )
    // Closing the dialog must not send anything, so the answer counts only when it was not
    // dismissed.
    if (answer === 3 && !dismissed) await sendPasswordByEmail({ email: state.DATI?.email ?? '' })
  }

  content() {
    const length = option('prestashop_token') ? ' (minimo 5 caratteri)' : ''
    const problem = l.passwords_are_different
    // Shared by both new entries; `as const` keeps the literal types that the props expect instead
    // of widening them to string.
    const isNew = { kind: 'password', autocomplete: 'new-password', problem } as const
    return (
      <Form>
        {/* Tells a password manager whose password it is. */}
        <input type="text" autocomplete="username" value={state.DATI?.email} readonly hidden />
        <TextField view={this} name="password_attuale" label={l.password_attuale} kind="password" />
        <button type="button" class="link" onClick={this.sendNew}>
          {l.pass_dimenticata}
        </button>
        <TextField view={this} name="password_nuova_1" label={l.nuova_password + length} {...isNew} />
        <TextField view={this} name="password_nuova_2" label={l.ripeti_password + length} {...isNew} />
        <Pulsante type="submit" azione={this.save}>
          {capitalize(l.modifica_password)}
        </Pulsante>
      </Form>
    )
  }
}
