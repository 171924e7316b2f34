import {
  Area,
  apri,
  array2qstring,
  CardIntro,
  fbInit,
  hasCustomerForm,
  hideSelfOrderCart,
  host,
  isOn,
  kept,
  l,
  Markup,
  Nothing,
  option,
  Page,
  Pulsante,
  prepareFacebook,
  SimpleTabs,
  startAppleSignIn,
  startGoogleLogin,
} from 'app'

type Form = 'email' | 'card'
type Account = 'facebook' | 'apple' | 'google'
type Way = { name: Form | Account; icon: string; text: string; open(): unknown }

/** Where a shop gives out its cards on request, who asks for one registers. */
const REQUEST = 'richiedi_card_allinone.html'

const HAS_ACCOUNT: Record<Account, () => boolean> = {
  facebook: () => isOn('login_facebook', true) && !!(host() ? host()?.facebook : option('id_app_facebook')),
  apple() {
    const { platform, version = '' } = host()?.device ?? {}
    const canSignIn = platform === 'iOS' && Number.parseFloat(version) >= 13 && !!host()?.apple
    return !!option('enableAppleSignIn') && canSignIn
  },
  google: () => !!option('enableGoogleSignIn'),
}

const query = (fields: Record<string, string | undefined>) =>
  array2qstring(Object.fromEntries(Object.entries(fields).map(([key, value = '']) => [key, encodeURIComponent(value)])))

/** Where every sign-in starts: the ways that the shop has, and beside them the registration. */
export default class Login extends Page<
  'first_tab' | 'nomsg' | 'amico' | 'redirect_on_register' | 'coupon_pendente_da_ottenere' | 'coupon_pendente_codice'
> {
  hasRegistration = isOn('registrazione')
  onlyForm = this.findOnlyForm()
  /** Back leads to the tab and the form that she has left. */
  place = kept('login', () => ({ tab: this.firstTab(), form: this.onlyForm }))
  isRegistrationOpen = false

  override async onShown() {
    hideSelfOrderCart()
    if (HAS_ACCOUNT.facebook()) prepareFacebook()
    if (this.place.tab === 2) await this.loadRegisterTab()
    if (this.place.form) await this.openForm(this.place.form)
  }

  /** Accounts of elsewhere need no form. */
  private otherAccounts() {
    const ways: (Way & { name: Account })[] = [
      { name: 'facebook', icon: 'fa fa-facebook', text: l.log_con_fb, open: fbInit },
      { name: 'apple', icon: 'fa fa-apple', text: l.sign_in_with_apple, open: startAppleSignIn },
      { name: 'google', icon: 'fa fa-google', text: l.login_with_google, open: startGoogleLogin },
    ]
    return ways.filter(({ name }) => HAS_ACCOUNT[name]())
  }

  private ways(): Way[] {
    const ways: Way[] = []
    if (isOn('login_email', true))
      ways.push({ name: 'email', icon: 'fa fa-envelope', text: l.log_con_em_pwd, open: () => this.pickForm('email') })
    if (isOn('login_card', true))
      ways.push({ name: 'card', icon: 'fa fa-credit-card', text: l.log_con_card, open: this.openCard })
    return [...ways, ...this.otherAccounts()]
  }

  /** A single form needs no button to open it. */
  private findOnlyForm(): Form | undefined {
    if (this.otherAccounts().length) return undefined
    if (isOn('login_email') && !isOn('login_card')) return 'email'
    if (isOn('login_email', true) || !isOn('login_card', true)) return undefined
    // It registers too: beside the registration, its fields would be there twice.
    const isTwice = this.hasRegistration && this.cardForm().page === REQUEST
    return isTwice ? undefined : 'card'
  }

  private firstTab() {
    const asked =
      Number.parseInt(this.request.first_tab ?? '', 10) || (HAS_ACCOUNT.apple() || HAS_ACCOUNT.google() ? 1 : 2)
    return this.hasRegistration && asked === 2 ? 2 : 1
  }

  /** The form for cards, or the page that the shop has in its place. */
  private cardForm() {
    const { nomsg, amico, redirect_on_register, coupon_pendente_da_ottenere, coupon_pendente_codice } = this.request
    const next = {
      redirect_on_register: redirect_on_register === '1' ? '1' : '',
      coupon_pendente_da_ottenere,
      coupon_pendente_codice,
    }
    if (isOn('cardLoginWithName')) return { page: 'login_card_nominativo.html', fields: { nomsg, ...next } }
    if (isOn('paginarichiedi')) return { page: REQUEST, fields: { nomsg, amico, ...next } }
    return { page: 'login_card.html', fields: { nomsg } }
  }

  private openCard() {
    const { page, fields } = this.cardForm()
    if (page === 'login_card.html') return this.pickForm('card')
    return apri(`${page}?${query(fields)}`, undefined, { transition_direction: 'no' })
  }

  private async pickForm(form: Form) {
    await this.openForm(form)
    document.querySelector<HTMLInputElement>('#login_area input')?.focus()
  }

  private openForm(form: Form) {
    this.place.form = form
    const { page, fields } = form === 'email' ? { page: 'login_cliente.html', fields: {} } : this.cardForm()
    // The text of the shop stands above already.
    const address = `${page}?${query(this.hasIntro() ? { ...fields, nomsg: '1' } : fields)}`
    return apri(address, undefined, { luogo: 'login_area', transition_direction: 'no' })
  }

  private hasIntro() {
    return this.request.nomsg !== '1' && (this.hasRegistration || !this.onlyForm)
  }

  async pickTab(tab: number) {
    this.place.tab = tab
    if (tab === 2) await this.loadRegisterTab()
  }

  private async loadRegisterTab() {
    if (this.isRegistrationOpen) return
    this.isRegistrationOpen = true
    const page = hasCustomerForm() ? 'register_dynamic.html' : 'register_static.html'
    await apri(`${page}?${query(this.request)}`, undefined, { luogo: 'register_area', transition_direction: 'no' })
  }

  signIn() {
    const { form } = this.place
    const ways = this.ways()
    if (!ways.length) return <Nothing />
    const others = ways.filter(({ name }) => name !== form)
    return (
      <div class="sign-in">
        <Area id="login_area" />
        {form && others.length > 0 && <p class="or-else">{l.oppure}</p>}
        {others.map(({ name, icon, text, open }, index) => (
          <Pulsante key={name} class={{ secondario: form || index }} azione={open}>
            <i class={icon} /> <Markup tag="span" text={text} />
          </Pulsante>
        ))}
      </div>
    )
  }

  content() {
    return (
      <div class="sign-in-page">
        {this.hasIntro() && <CardIntro />}
        {this.hasRegistration ? (
          <SimpleTabs
            tabs={[
              { title: 'Login', content: this.signIn },
              { title: l.registrati, content: () => <Area id="register_area" /> },
            ]}
            start={this.place.tab}
            onPick={this.pickTab}
          />
        ) : (
          this.signIn()
        )}
      </div>
    )
  }
}
