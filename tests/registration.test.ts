/*
 * Fills in and sends the registration form as a customer would, then compares what she reads on
 * screen with the accounts, letters and calls that the test backend has recorded. The small
 * helpers work the screens, while find looks an account up on the server's side. Shop options and
 * faults are set on the backend before the step that depends on them, and they stay until undone,
 * so the order of steps within a test matters. Where a request is held or spoilt, the test also
 * checks that the form or the device can still bring the registration to its end.
 */
import type { Page } from 'playwright-core'
import { describe, expect } from 'vitest'
import type { Backend } from '../backend/index'
import type { Account } from '../backend/people/accounts'
import texts from '../public/lingua/it.lang.json'
import { button, fill, home, inApp, KINDS, onward, restart, said, show, signal, soon, test } from './app'
import { customers, everythingKept, goOn, record, signOut, who } from './customers'
import { happensOnce, keepsNoNames } from './once'

/**
 * These values hold markup, an emoji, quotes, a plus, a percent sign and spaces around the
 * password. The account must hold them just as typed, so escaping or trimming anywhere on the way
 * makes the comparison fail.
 */
const ZOE = {
  nome: 'Zoë <b>🍕</b>',
  cognome: "D'Elia & figli",
  telefono: '+39 333 123',
  remail: 'zoe+pizza@example.com',
  rpassword: ' è & 100% +="  ',
}
type Typed = typeof ZOE

/**
 * Decoded, so that it compares with a plainly written address, such as one with an @ in its query.
 */
const place = (page: Page) => inApp(page, ({ state }) => decodeURIComponent(state.ultima_area))
const send = (page: Page) => button(page, 'Registrati').click()
/**
 * The cast hides that nothing may be found: the result is then undefined, and the test of clashes
 * relies on that.
 */
const find = ({ accounts }: Backend, email: string) => accounts.find(one => one.email === email) as Account

/**
 * What is typed replaces the same fields of ZOE. The repeated password is taken from the merged
 * values, so a test that changes rpassword alone still has two that agree. The form is left
 * unsent.
 */
async function fillForm(page: Page, typed: Partial<Typed> = {}) {
  const all = { ...ZOE, ...typed }
  await fill(page, { ...all, password2: all.rpassword })
  await page.check('#consenso_privacy')
}

/** Through the form, as a customer does. */
async function signIn(page: Page, { email, password }: { email: string; password: string }) {
  await show(page, 'login.html')
  await page.getByRole('tab', { name: 'Login' }).click()
  await button(page, texts.log_con_em_pwd).click()
  await fill(page, { email, password })
  // A role's name matches regardless of case and also as a part of a longer name, so the search is
  // kept to the login area.
  await page.locator('#login_area').getByRole('button', { name: 'LOGIN' }).click()
}

describe.concurrent.for(KINDS)('in the %s', kind => {
  test('a customer registers, corrects her address, opens the link in her letter, signs in and stays so', async ({
    open,
    backend,
    context,
  }) => {
    const isApp = kind === 'app'
    // The option is set for both kinds, but only the app is expected to ask for a photo; in the
    // web the form goes through without one.
    backend.shop.opzioni.foto_obbligatoria = '1'
    const page = await open(kind)
    await show(page, 'login.html?first_tab=2')
    await fillForm(page)
    // Sent without a picture, the form must refuse and keep what was typed, for nothing but the
    // photo is added before it is sent again.
    if (isApp) {
      await send(page)
      expect(await said(page)).toBe(texts.take_or_pick_photo)
      await choosePhoto(page)
      await button(page, texts.conferma).click()
    }
    await page.locator('#password2').press('Enter')
    await page.getByText(texts.messaggio_successo_registrazione).waitFor()
    await goOn(page)

    // Looked up now, while the account still has the first address: later steps change it, and a
    // search for ZOE.remail might then find nothing.
    const zoe = find(backend, ZOE.remail)
    expect(zoe).toMatchObject({
      nome: ZOE.nome,
      cognome: ZOE.cognome,
      cellulare: ZOE.telefono,
      password: ZOE.rpassword,
      sesso: '',
      consenso_privacy: 1,
      consenso_newsletter: 0,
    })
    const who = { email: 'zoe@example.com', password: ZOE.rpassword }
    await signIn(page, { ...who, email: ZOE.remail })
    expect(await said(page)).toBe(texts.email_non_confermata)
    const address = page.locator('.confirmation-notice #email')
    expect(await address.inputValue()).toBe(ZOE.remail)
    await address.fill(who.email)
    await address.press('Enter')
    await page.getByText(texts.alert1_inoltra_conferma).waitFor()

    // The letter opens in a page of its own, so the app stays where it was and learns of the
    // confirmation only through the next sign-in.
    const letter = await context.newPage()
    await letter.goto(backend.letters[0]?.link ?? '')
    await letter.getByText('Il tuo account è attivo').waitFor()
    await letter.close()
    await signIn(page, who)
    await home(page)
    // Waits until the sign-in is kept on the device, so that the restart cannot come before it.
    if (isApp) await soon(async () => expect(await everythingKept(page)).toContain(who.email))
    await restart(page)
    expect(await record(page)).toMatchObject({ nome: ZOE.nome, email: who.email })
    if (!isApp) return
    // Fetches and decodes the stored picture inside the browser. Decoding fails on anything that
    // is no image, so this checks the picture itself and not just that an address was saved.
    const size = await page.evaluate(async address => {
      const { width, height } = await createImageBitmap(await (await fetch(address)).blob())
      return [width, height]
    }, zoe.foto as string)
    expect(size).toEqual([194, 229])
  })
})

/** Stops where the picture lies in its frame. */
async function choosePhoto(page: Page) {
  await page.getByRole('button', { name: 'Scatta o scegli una foto' }).click()
  // The wait starts before the click, or the chooser could open before anyone listens for it.
  const chooser = page.waitForEvent('filechooser')
  await button(page, texts.scegli_foto_esistente).click()
  await (await chooser).setFiles({ name: 'io.png', mimeType: 'image/png', buffer: await page.screenshot() })
  await page.locator('.cropper-container').waitFor()
}

/**
 * Matches the numbered addresses made below too, so a second account from a repeated request would
 * be counted.
 */
const isZoe = ({ email }: Account) => email.startsWith('zoe')

for (const [name, conferma_registrazione, told] of [
  ['a registration', 'email', texts.messaggio_successo_registrazione],
  ['a registration without a letter', 'no', texts.quick_registration_success],
] as const)
  happensOnce(name, {
    service: 'register.php',
    prepare: ({ shop }) => Object.assign(shop.opzioni, { conferma_registrazione }),
    async ask(page, { accounts }) {
      await show(page, 'register_static.html')
      const { length } = accounts
      await fillForm(page, { remail: `zoe${length}@example.com`, telefono: `333 ${length}` })
      await send(page)
    },
    count: ({ accounts }) => accounts.filter(isZoe).length,
    told,
  })

test.concurrent('a registration is known by its password where the server keeps no names, and no device keeps it', async ({
  open,
  backend,
}) => {
  backend.shop.opzioni.conferma_registrazione = 'no'
  const page = await open('app')
  // The answer is held back until the request has arrived and the page has been reloaded. The page
  // that asked is gone by then, so the dialog can only come from what the device kept about the
  // registration.
  const { until, give } = signal()
  backend.fault('register.php', { until, times: 1 })
  await show(page, 'register_static.html')
  await fillForm(page)
  await send(page)
  await backend.waitFor('register.php')
  await page.reload()
  give()
  await page.locator('.dialog-text').waitFor()
  const { token, password } = find(backend, ZOE.remail)
  // The note of the registration must still be there, or the absence of the token and the password
  // would prove nothing.
  const kept = await everythingKept(page)
  expect(kept).toContain('access.registration')
  for (const secret of [token, password]) expect(kept).not.toContain(secret)
  expect(await said(page)).toBe(texts.quick_registration_success)

  keepsNoNames(backend)
  // The answer is broken off once, and the customer must still read that she is registered. The
  // address and number differ from the first ones, which belong to an account by now.
  backend.fault('register.php', { cut: 0, times: 1 })
  await show(page, 'register_static.html')
  await fillForm(page, { remail: 'zoe2@example.com', telefono: '2' })
  await send(page)
  await page.getByText(texts.quick_registration_success).waitFor()
})

test.concurrent('a registration that clashes leads to what helps, and the form stays as it was', async ({
  open,
  backend,
}) => {
  const page = await open('web')
  const { opzioni } = backend.shop
  const { remail, telefono } = ZOE
  const resend = (way: string, { email }: Account) => `reinoltra_${way}_registrazione.html?email=${email}`
  const [giulia, , sara, luca, elena] = customers(backend)
  // Changed before the cases run: Sara is to read the plain message, where Giulia is offered a new
  // password.
  sara.password = ''

  type Case = [typed: Partial<Typed>, text: string, place?: string, prepare?: () => unknown]
  // The order counts, because what a prepare changes stays for the cases after it. Giulia's number
  // is tried first with the shop's own options and then with confirmation by SMS, which turns the
  // message into an offer. The suspension comes last, since it stops even a form without a clash.
  const CASES: Case[] = [
    [{ remail: giulia.email }, `${giulia.email} è già dei nostri. Vuoi una nuova password?`],
    [{ remail: sara.email }, texts.email_gia_registrata],
    [{ remail: luca.email }, texts.login_clicca_sul_link, resend('email', luca)],
    [{ remail: elena.email }, texts.login_clicca_sul_link_sms, resend('sms', elena)],
    [{ telefono: elena.cellulare }, texts.no_unique_cell],
    [{ telefono: giulia.cellulare }, texts.ce_cell_senza_sms],
    [
      { telefono: giulia.cellulare },
      `Conosciamo già il numero ${giulia.cellulare}. Vuoi una nuova password?`,
      undefined,
      () => Object.assign(opzioni, { conferma_registrazione: 'sms' }),
    ],
    [
      {},
      'Registrazioni Momentaneamente Sospese.',
      undefined,
      () => Object.assign(opzioni, { card_virtuali: 'esaurite' }),
    ],
  ]
  for (const [typed, says, leadsTo, prepare] of CASES) {
    prepare?.()
    await show(page, 'register_static.html')
    await fillForm(page, typed)
    await send(page)
    // A text that ends in a question mark is a choice and is declined here; the others have only
    // to be acknowledged.
    expect(await said(page, says.endsWith('?') ? 'No' : 'OK')).toBe(says)
    if (leadsTo) await soon(async () => expect(await place(page)).toBe(leadsTo))
    else expect(await page.inputValue('#remail')).toBe(typed.remail ?? remail)
  }
  // Neither a clash nor a declined offer may have sent a letter or made an account.
  expect(backend.letters).toEqual([])
  expect(find(backend, remail)).toBeUndefined()

  // The number's owner gets the password at the address that the shop knows of her.
  Object.assign(opzioni, { card_virtuali: '', conferma_registrazione: 'email' })
  // The form is still open from the last case, so it is filled in again without being shown anew.
  await fillForm(page, { telefono: giulia.cellulare })
  await send(page)
  await said(page, 'Sì')
  await page.getByText('ti abbiamo mandato una nuova password').waitFor()
  expect(backend.letters[0]?.to).toBe(giulia.email)

  // These go from no answer at all to valid JSON that lacks a user. The customer reads the same
  // message for each, and the form is filled in once for the whole loop, so a failure must not
  // empty it.
  const failures = [
    { gone: true },
    { status: 500 },
    { body: '<h1>Wi-Fi</h1>' },
    { body: 'null' },
    { body: '{"user":null}' },
  ]
  await show(page, 'register_static.html')
  await fillForm(page, { telefono })
  for (const fault of failures) {
    const undo = backend.fault('register.php', fault as { gone: true })
    await send(page)
    expect(await said(page)).toBe(texts.messaggio_fail_registrazione_connessione)
    undo()
  }
  // The slow answer keeps the first request running while the second click lands. The calls are
  // counted from before, as the failures above have already added theirs.
  const undo = backend.fault('register.php', { delay: 500 })
  const before = backend.called('register.php').length
  await page.locator('.form .pulsante').dblclick()
  await page.getByText(texts.messaggio_successo_registrazione).waitFor()
  expect(backend.called('register.php')).toHaveLength(before + 1)
  undo()
})

test.concurrent('the form says what is missing, one thing at a time, and sends nothing', async ({ open, backend }) => {
  backend.shop.pid = '479'
  const page = await open('web')
  // The page to go on to is set before the form opens; the end of the test checks that the
  // customer lands there.
  await inApp(page, ({ state }) => {
    state.JS_REDIRECT = { do: 'page', url: 'eventi.html', title: 'Eventi' }
  })
  await show(page, 'register_static.html?redirect_on_register=1')
  await fillForm(page)
  await page.fill('#data_nascita', '1991-02-28')
  // A third entry is the dialog's text, given only where it is checked. 'pane' has four
  // characters, one too few, and the last case differs from the password only by the spaces around
  // it, so the two must be compared untrimmed.
  const CASES: [id: string, value: string, says?: string][] = [
    ['nome', ''],
    ['cognome', ''],
    ['telefono', ''],
    ['remail', 'zoe@example'],
    ['rpassword', 'pane', texts.password_needs_to_be_at_least_5_chars],
    ['data_nascita', ''],
    ['password2', ''],
    ['password2', ZOE.rpassword.trim(), texts.password_diverse],
  ]
  for (const [id, value, says] of CASES) {
    // One field is spoilt at a time and then put right. The list of marked fields must therefore
    // hold just this one, which also shows that the mark of the previous case has gone.
    const right = await page.inputValue(`#${id}`)
    await page.fill(`#${id}`, value)
    await send(page)
    if (says) expect(await said(page)).toBe(says)
    expect(await page.locator('.inputWarn').evaluateAll(all => all.map(one => one.id))).toEqual([id])
    await page.fill(`#${id}`, right)
  }
  await page.uncheck('#consenso_privacy')
  const notice = page.waitForEvent('popup')
  await button(page, texts.consenso_privacy3).click()
  await (await notice).getByText('Che cosa teniamo').waitFor()
  await (await notice).close()
  await send(page)
  expect(await said(page)).toBe(texts.accetta_privacy)
  // Checked before the first valid send: the refusals so far must have been made in the page,
  // without asking the server.
  expect(backend.called('register.php')).toEqual([])

  await page.check('#consenso_privacy')
  await page.selectOption('#sesso', 'M')
  await send(page)
  await page.getByText(texts.messaggio_successo_registrazione).waitFor()
  // The date field takes 1991-02-28, and the account holds it with the day first, as 28/02/1991.
  expect(find(backend, ZOE.remail)).toMatchObject({ sesso: 'M', data_nascita: '28/02/1991' })
  await onward(page).click()
  await soon(async () => expect(await place(page)).toBe('eventi.html'))
})

test.concurrent('who need not confirm is signed in at once, by her record or by her new password', async ({
  open,
  backend,
}) => {
  const [giulia] = customers(backend)
  backend.shop.opzioni.conferma_registrazione = 'no'
  const page = await open('app')
  const register = async () => {
    await show(page, 'register_static.html')
    await fillForm(page)
    await send(page)
    await page.getByText(texts.quick_registration_success).waitFor()
    await goOn(page)
    return who(page)
  }
  expect(await register()).toBe(ZOE.nome)
  const { codice_chiaro: cardNumber, email, password } = giulia
  // The server's answer is replaced by Giulia's record although the form says Zoë, so the name
  // read afterwards shows that the answer decides who is signed in. Without a card number, the
  // e-mail and password must be enough.
  for (const user of [
    { cardNumber, email, password },
    { cardNumber: null, email, password },
  ]) {
    const undo = backend.fault('register.php', { body: JSON.stringify({ user }) })
    expect(await register()).toBe('Giulia')
    undo()
    await signOut(page)
  }
})

test.concurrent('the link comes again by e-mail or SMS, and to an address put right', async ({ open, backend }) => {
  const page = await open('web')
  const again = async (address: string, name: string, done: string) => {
    await show(page, address)
    // The pattern covers the services for e-mail and for SMS alike. After the failure the same
    // button must work without the page being opened again.
    const undo = backend.fault(/inoltra/, { gone: true })
    await button(page, name).click()
    expect(await said(page)).toBe(texts.controlla_connessione)
    undo()
    await button(page, name).click()
    await page.getByText(done).waitFor()
    // The newest letter comes first, so this is the one just asked for.
    return backend.letters[0]
  }
  const [email, sms] = [texts.inoltra_email_di_conferma, texts.inoltra_sms_di_conferma]
  const [, , , luca, elena, paolo] = customers(backend)
  expect(
    await again(`reinoltra_email_registrazione.html?email=${luca.email}`, email, texts.alert1_inoltra_conferma),
  ).toMatchObject({ by: 'email', to: luca.email })
  expect(
    await again(`reinoltra_sms_registrazione.html?email=${elena.email}`, sms, texts.alert_inoltra_sms_conferma),
  ).toMatchObject({ by: 'sms', to: elena.cellulare })

  const cliid = `${paolo.id}-${paolo.codice_indirizzo}`
  // One parameter carries a marker, the address and the customer's key, parted by colons and
  // encoded as a whole. The page must show only the address in its field.
  const address = `conferma_email.html?email=${encodeURIComponent(`no_conferma:${paolo.email}:${cliid}`)}`
  await show(page, address)
  expect(await page.inputValue('#email')).toBe(paolo.email)
  await page.fill('#email', '')
  await button(page, email).click()
  expect(await said(page)).toBe(texts.alert2_inoltra_conferma)
  await page.fill('#email', 'p.riva+casa@example.com')
  await page.locator('#email').press('Enter')
  await page.getByText(texts.alert1_inoltra_conferma).waitFor()
  expect(backend.letters[0]).toMatchObject({ by: 'email', to: 'p.riva+casa@example.com' })
  // The old address and the key go along with the new address, so the request still says whose
  // account is meant.
  expect(Object.fromEntries(backend.called('inoltra_email_conferma.php')[0]?.fields ?? [])).toMatchObject({
    email: 'p.riva+casa@example.com',
    emailvecchia: 'paolo.riva@example.com',
    cliid,
  })
})
