/*
 * Signs customers in and out, against a backend of each test's own, in the installed app and in
 * the web version. A test changes the accounts that `customers(backend)` returns, acts through the
 * page, then reads the screen or the app's `state`. Those accounts are what the running backend
 * answers from, so a change made halfway through shows at the next request, and the order of
 * changes, restarts and checks matters.
 */
import { describe, expect } from 'vitest'
import type { Account } from '../backend/people/accounts'
import texts from '../public/lingua/it.lang.json'
import { button, inApp, KINDS, pageSource, restart, said, soon, test } from './app'
import { customers, enter, everythingKept, signIn, signOut, who } from './customers'

type App = typeof import('../src/app')

describe.concurrent.for(KINDS)('a customer of the %s', kind => {
  // Each function takes all it needs from its two arguments, in the shape that `inApp` runs: sent
  // to the page as source text, it could not reach a variable of this file.
  const WAYS: [string, (app: App, giulia: Account) => unknown][] = [
    ['e-mail address', ({ login }, { email, password }) => login({ email, password })],
    ['card number', ({ login_card }, { codice_chiaro: ncard, password }) => login_card({ ncard, password })],
    ['card and PIN in a link', ({ run }, { codice_chiaro: user, pin }) => run({ do: 'signIn', user, password: pin })],
    ['e-mail address in a link', ({ run }, { email: user, password }) => run({ do: 'signIn', user, password })],
  ]
  test.for(WAYS)('signs in by %s, and stays so', async ([, work], { open, backend, context }) => {
    const [giulia] = customers(backend)
    // Spaces at both ends, quotes, an accent and the signs that mean something in a link or a
    // form: a step that trims the password or leaves it unencoded makes one of the four ways fail.
    giulia.password = ` & 100% +=" 'è' `
    // Four digits alone could stand in any picture or date that the device keeps.
    giulia.pin = 'pin 4821'
    // Hides the imported `said` within this test. What the page logs is searched for secrets
    // together with what the device keeps.
    const said: string[] = []
    // The header names her: no link has to.
    backend.shop.opzioni.nominativo_show = 1
    const page = await open(kind)
    page.on('console', message => said.push(message.text()))
    await enter(page, kind, work, giulia)
    expect(await who(page)).toBe('Giulia')

    // Changed on the backend alone, so 777 can only appear if the restart asks for the data again.
    // The name is there at once, the balance a little later, hence `soon`. It is sent as text and
    // kept as a number.
    giulia.saldo_punti = '777'
    await restart(page)
    expect(await who(page)).toBe('Giulia')
    await soon(async () => expect(await inApp(page, ({ state }) => state.DATI?.saldo_punti)).toBe(777))

    // With the network off, the installed app still has to start and know its customer from what
    // the device keeps.
    if (kind === 'app') {
      await context.setOffline(true)
      await restart(page)
      expect(await who(page)).toBe('Giulia')
    }
    const all = (await everythingKept(page)) + said.join()
    for (const secret of [giulia.token, giulia.password, giulia.pin]) expect(all).not.toContain(secret)
  })

  test('signs out, and is not there after a restart', async ({ open, backend }) => {
    const page = await open(kind)
    /** Of what a shop writes for customers and for guests. */
    const shown = async () => {
      await page.evaluate(() => {
        const innerHTML = '<span class="onLogin">Ciao</span><span id="nav_login">Accedi</span>'
        document.getElementById('content')?.append(Object.assign(document.createElement('p'), { innerHTML }))
      })
      // `innerText` leaves out what is not displayed, so one of the two words comes back, where
      // `textContent` would give both. Every call adds a paragraph; `last()` takes the newest.
      return page.locator('p:has(> .onLogin)').last().innerText()
    }
    await signIn(page, customers(backend)[0], kind)
    expect(await shown()).toBe('Ciao')
    await signOut(page, kind)
    expect(await shown()).toBe('Accedi')
    expect(await who(page)).toBe(false)
    await restart(page)
    expect(await who(page)).toBe(false)
    // The rest is about addresses in the web version: `numerocarta` may stand neither in the
    // referrer nor one step back in the history.
    if (kind === 'app') return
    expect(await page.evaluate(() => document.referrer)).not.toContain('numerocarta')
    await page.goBack()
    expect(page.url()).not.toContain('numerocarta')
  })
})

test.concurrent('a refused sign-in says why', async ({ open, backend }) => {
  const page = await open('web')
  // Gives the message and the page it leaves the customer on. `said` also closes the dialog,
  // without which the next attempt could not begin.
  const refused = async (email: string, password: string) => {
    await signIn(page, { email, password })
    return [await said(page), await inApp(page, ({ state }) => decodeURIComponent(state.ultima_area))]
  }
  // Accounts are picked by their position, so their order in the backend's data matters here.
  const [giulia, , , luca, elena, paolo] = customers(backend)
  const resend = (way: string, { email }: Partial<Account> = {}) => `reinoltra_${way}_registrazione.html?email=${email}`
  // Address, password, key of the expected text, and the page shown afterwards. An unknown address
  // or a wrong password stays on the home page; an account still to be confirmed leads to a page
  // that carries its address.
  const cases = [
    ['nobody@example.com', 'x', 'email_non_registrata', 'home.html'],
    [giulia.email, 'Margherita', 'err_password', 'home.html'],
    [luca?.email, luca?.password, 'login_clicca_sul_link', resend('email', luca)],
    [elena?.email, elena?.password, 'login_clicca_sul_link_sms', resend('sms', elena)],
    [
      paolo?.email,
      paolo?.password,
      'email_non_confermata',
      `conferma_email.html?email=no_conferma:${paolo?.email}:1006-${paolo?.codice_indirizzo}`,
    ],
  ]
  for (const [email = '', password = '', key = '', address] of cases)
    expect(await refused(email, password)).toEqual([texts[key as keyof typeof texts], address])

  // The password is right each time and only the answer is broken, so all four must end in the
  // same general message.
  const failures = [{ gone: true }, { status: 500 }, { body: '<style>p{margin:0}</style>' }, { body: '{"error":"x"}' }]
  for (const fault of failures) {
    const undo = backend.fault('login.php', fault as { gone: true })
    expect((await refused(giulia.email, giulia.password))[0]).toBe(texts.err_login)
    undo()
  }
  expect(await who(page)).toBe(false)
})

test.concurrent('reads the QR code of a card', async ({ open, backend }) => {
  const [{ codice_chiaro, pin }] = customers(backend)
  const page = await open('app')
  const link = (card: string, pin: string) => inApp(page, ({ cardLink }, [a, b]) => cardLink(a, b), [card, pin])
  const scan = async (text: string, format = 'QR_CODE') => {
    const scanned = inApp(page, ({ login_card_barcode }, scan) => login_card_barcode(scan), { text, format })
    const dialog = page.locator('.dialog')
    // A scan that raises a dialog may not finish until the dialog is closed, so waiting for the
    // scan alone could hang. Whichever comes first decides; `said` then closes the dialog and the
    // scan can end.
    await Promise.race([scanned, dialog.waitFor()])
    const answer = (await dialog.count()) ? await said(page) : ''
    await scanned
    return answer || inApp(page, ({ state }) => decodeURIComponent(state.ultima_area))
  }
  const own = await link(codice_chiaro, pin)
  expect(own).toMatch(/^http:\/\/card\.localhost:\d+\/\?27_2700010010014_4821$/)
  // Another format or another host is passed over without a word. These two come first, while the
  // home page is still the last one shown; later scans lead elsewhere.
  expect(await scan(own, 'EAN_13')).toBe('home.html')
  expect(await scan('http://elsewhere.example/?27_1_2')).toBe('home.html')
  expect(await scan('2700010010014')).toBe('Il QRcode letto non è di una nostra card')
  expect(await scan(await link(codice_chiaro, '0000'))).toBe('QRcode card non valido')
  expect(await scan(await link('99', '1'))).toBe('Il QRcode letto non corrisponde a nessuna delle nostre card')
  const inactive = await link('2700010010076', '7350')
  expect(await scan(inactive)).toBe('attiva_card.html')
  await page.getByText('2700010010076').waitFor()
  expect(await scan(own)).toBe('card.html')
  expect(await who(page)).toBe('Giulia')

  // Only the exact link is reduced to its number. One with a part too many, a bare number and a
  // link to another host come back unchanged.
  const numbers = [own, `${own}_1`, '2700010010014', own.replace('card.', 'other.')]
  expect(await inApp(page, ({ estraiCodiceCardDaQrcode }, all) => all.map(estraiCodiceCardDaQrcode), numbers)).toEqual([
    '2700010010014',
    ...numbers.slice(1),
  ])
})

test.concurrent('a first sign-in greets once, and an expired card offers its renewal', async ({
  open,
  backend,
  addPage,
}) => {
  const [giulia] = customers(backend)
  const once = { primo_login_bool: true, primo_login_mess: '10 punti per te' }
  Object.assign(backend.shop.opzioni, { rinnovo_card_scelta: 'manuale', mostra_credito: '0' })
  Object.assign(giulia, once, {
    custom_primo_mess: '<p>Benvenuta!</p><a class="pulsante">Avanti</a>',
    giorni_scadenza: '-1',
    rinnovabile: '1',
  })
  const page = await open('app')
  // `addPage` writes through the page, so the app must be open by now. The replacement relies on
  // the exact text that `pageSource` writes; if that changes, the summary is never drawn.
  await addPage('card', pageSource('Card').replace('h(\'h2\', "Card")', 'h(app.CustomerSummary)'))
  await signIn(page, giulia)
  await page.getByText('10 punti per te').waitFor()
  await button(page, 'OK').click()
  await page.getByText('Avanti').click()
  // The greetings are emptied on the account, so the restart below must show no dialog, while the
  // offer to renew stays.
  Object.assign(giulia, { primo_login_mess: '', custom_primo_mess: '', saldo_punti: '1315' })
  const renewal = button(page, texts.marquee_rinnovo)
  await renewal.waitFor()
  await restart(page)
  expect(await page.locator('dialog').count()).toBe(0)

  // From one day past to ten days ahead: the offer has to go once the data is fetched again. Both
  // calls are awaited because `count()` below does not wait.
  giulia.giorni_scadenza = '10'
  await inApp(page, async ({ apri, updateCustomerDataIfPossible }) => {
    await apri('card.html')
    await updateCustomerDataIfPossible()
  })
  expect(await page.locator('#dati_cliente').innerText()).toMatch(
    /Ferri Giulia\s+card n\. 2700010010014\s+Tarvello Card\s+Scadenza: 31\/12\/2028\s+Saldo punti\s+1\.315$/,
  )
  expect(await renewal.count()).toBe(0)
})
