import { apri, Form, l, login, option, Page, Pulsante, TextField } from 'app'

/** The sign-in with an e-mail address. */
export default class LoginCliente extends Page {
  email = ''
  password = ''

  send() {
    return login({ email: this.email, password: this.password })
  }

  recover() {
    const recupera_tipo = encodeURIComponent(option('attiva_card_tipo'))
    const requestObject = { email: this.email }
    return apri(`password_dimenticata.html?recupera_tipo=${recupera_tipo}`, 'Password', { requestObject })
  }

  content() {
    return (
      <Form>
        <TextField view={this} name="email" label="Email" kind="email" autocomplete="username" />
        <TextField view={this} name="password" label="Password" kind="password" />
        <Pulsante type="submit" azione={this.send}>
          LOGIN
        </Pulsante>
        <button type="button" class="link" onClick={this.recover}>
          {l.pass_dimenticata}
        </button>
      </Form>
    )
  }
}
