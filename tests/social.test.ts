/*
 * Drives sign-in through Facebook and Apple, and sharing on Facebook, from the button to what the
 * backend has recorded. A test prepares the shop and its customers on the backend object, opens a
 * page, lets a person arrive from the other service, and then compares the page with the calls,
 * accounts and letters found there. In the app the person is planted on window.device beforehand,
 * while in a browser she fills in Facebook's own login form. Options of the shop go in before the
 * page opens; a page already open needs its state changed as well. Faults stay in force until
 * their undo function is called.
 */
import type { Page } from 'playwright-core'
import { describe, expect } from 'vitest'
import type { Fault } from '../backend/index'
import texts from '../public/lingua/it.lang.json'
import { button, inApp, KINDS, type Kind, onward, restart, said, soon, test, urls } from './app'
import { customers, enter, goOn, proofOf, signOut, waitForCustomer, who } from './customers'

/** What she types where Facebook asks her. */
const PASSWORDS = {
  Giulia: ['giulia.ferri@example.com', 'margherita'],
  Chiara: ['chiara.rinaldi@example.com', 'gelato al fico'],
  Davide: ['3331002004', 'liquirizia'],
}

/**
 * PASSWORDS needs an entry for whoever signs in on the web. The last password field is taken
 * because Playwright refuses to fill a locator that matches several, and the sign-in form
 * underneath may have one too.
 */
async function enterFacebook(page: Page, name: keyof typeof PASSWORDS) {
  const [who, password] = PASSWORDS[name]
  await page.getByLabel('E-mail o cellulare').fill(who)
  await page.getByLabel('Password', { exact: true }).last().fill(password)
  await button(page, 'Entra in Facebook').click()
}

/**
 * What Facebook tells about each person. Davide has no email, so a shop has to ask him for one,
 * while the other two are asked for a phone number at most. The keys have to match those of
 * PASSWORDS, since comeFromFacebook passes the same name on to enterFacebook.
 */
const PEOPLE = {
  Giulia: { id: '10159', email: 'giulia.ferri@example.com', first_name: 'Giulia', last_name: 'Ferri' },
  Chiara: { id: '10158', email: 'chiara.rinaldi@example.com', first_name: 'Chiara', last_name: 'Rinaldi' },
  /** Who has registered there with his number. */
  Davide: { id: '10160', first_name: 'Davide', last_name: 'Sala' },
}

/** Presses the button for Facebook, which then learns who is there. */
async function comeFromFacebook(page: Page, kind: Kind, name: keyof typeof PEOPLE) {
  // The person has to be planted before the button is pressed, because no login form appears in
  // the app that could say who she is.
  if (kind === 'app')
    await page.evaluate(person => {
      // The function agrees is built inside the page, since evaluate passes its arguments as data
      // and cannot carry functions. Setting connected to false forgets an earlier session, so that
      // one page can play several sign-ins in a row.
      Object.assign(window.device?.facebook ?? {}, { person, agrees: () => true, connected: false })
    }, PEOPLE[name])
  // After a failed attempt the sign-in panel is still open, and pressing "Accedi" again would be
  // wrong. The count is taken at once, without waiting, so the page must have come to rest before
  // this helper is called.
  if (!(await page.locator('.sign-in').count())) await button(page, 'Accedi').click()
  await button(page, texts.log_con_fb).click()
  if (kind === 'web') await enterFacebook(page, name)
}

describe.concurrent.for(KINDS)('in the %s', kind => {
  test('Facebook names somebody new, who adds what a shop with its own form needs', async ({
    open,
    backend,
    context,
  }) => {
    // This option decides which form appears: with it the fields are in #formWrapper, without it
    // they are #email, #cellulare and #consenso_privacy, as in the tests further down.
    backend.shop.opzioni.useDynamicCustomerForm = 1
    const page = await open(kind)
    await comeFromFacebook(page, kind, 'Chiara')
    const phone = page.locator('#formWrapper input[type=tel]')
    await phone.waitFor()
    // Reading a value does not retry until it fits, which is why the phone field is awaited first.
    // Her first name is already filled in from Facebook, and no password is asked of her.
    expect(await page.locator('#formWrapper input').first().inputValue()).toBe('Chiara')
    expect(await page.locator('input[type=password]').count()).toBe(0)
    // Saving without a number is stopped in the page itself: the message appears and the server
    // has received no call.
    await page.locator('#saveButton').click()
    expect(await said(page)).toContain('Lasciaci un numero')
    expect(backend.called('dynamic_customer_data_edit_V3.php')).toEqual([])
    await phone.fill('+39 333 1002003')
    await page.getByText('trattamento dei miei dati').click()
    await page.locator('#saveButton').click()
    await page.getByText(texts.dati_salvati_correttamente).waitFor()
    // Home has opened underneath, and must not come over what she reads.
    await page.waitForTimeout(1_000)
    expect(await page.getByText(texts.dati_salvati_correttamente).isVisible()).toBe(true)
    // Home is the one page on the stack, so the message lies over it and she is already signed in
    // before she dismisses it.
    expect([await who(page), await urls(page)]).toEqual(['Chiara', 'home.html'])
    await goOn(page, kind)
    // Her card has to be there in a cellar, too.
    await context.setOffline(kind === 'app')
    // The app alone is cut off here. A browser has to load its page again from the server, whereas
    // the app must bring her back from what it has stored.
    await restart(page)
    await waitForCustomer(page, 'Chiara')

    // The defaults turn a call that never came into an empty list of fields, so the comparison
    // fails with a readable difference instead of a TypeError.
    const [{ fields = [] } = {}] = backend.called('dynamic_customer_data_edit_V3.php')
    expect(Object.fromEntries(fields)).toMatchObject({
      confirmCustomer: '1',
      additionalCustomerAttributes: expect.stringContaining('{"prova":'),
    })
    // The names are compared, not the values, so even an empty token would fail here.
    expect(fields.map(([key]) => key)).not.toContain('token')
    // The newest account carries the number exactly as typed, with prefix and spaces, and the
    // Facebook id by which it is tied to her.
    expect(backend.accounts.at(-1)).toMatchObject({
      email: PEOPLE.Chiara.email,
      cellulare: '+39 333 1002003',
      facebook: '10158',
    })
  })

  test('a customer whose data lack something completes them, and one who lacks nothing is in at once', async ({
    open,
    backend,
  }) => {
    backend.shop.opzioni.useDynamicCustomerForm = 1
    // These are the backend's own records, not copies: emptying the number here changes what the
    // server knows, and the saved number can be read from the same object later.
    const [giulia, marco] = customers(backend)
    giulia.cellulare = ''
    const page = await open(kind)
    await comeFromFacebook(page, kind, 'Giulia')
    const phone = page.locator('#formWrapper input[type=tel]')
    await phone.waitFor()
    expect(await urls(page)).toMatch(/data\.html$/)
    await phone.fill(marco.cellulare ?? '')
    await page.locator('#saveButton').click()
    // The number is another customer's: perhaps she has two accounts.
    await page.getByText(`Conosciamo già il numero ${marco.cellulare}`).waitFor()
    // Saying no must send no letter with a new password and must leave the number in its field, so
    // that she can correct it.
    await button(page, texts.no).click()
    expect(backend.letters).toEqual([])
    expect(await phone.inputValue()).toBe(marco.cellulare)
    await phone.fill('3331002003')
    await page.locator('#saveButton').click()
    await page.getByText(texts.dati_salvati_correttamente).waitFor()
    await goOn(page, kind)
    expect(await who(page)).toBe('Giulia')
    expect(giulia.cellulare).toBe('3331002003')

    await signOut(page, kind)
    // Signing out of the shop ends the connection with Facebook too. In a browser there is no
    // device object on which to see that.
    if (kind === 'app') expect(await page.evaluate(() => window.device?.facebook.connected)).toBe(false)
    await comeFromFacebook(page, kind, 'Giulia')
    await waitForCustomer(page, 'Giulia')
    // Two presses of the save button made two calls, one for Marco's number and one for her own.
    // The second sign-in finds nothing lacking and adds none.
    expect(backend.called('dynamic_customer_data_edit_V3.php')).toHaveLength(2)
  })

  test('Facebook names customers of a shop without a form of its own', async ({ open, backend }) => {
    const [giulia, marco] = customers(backend)
    const page = await open(kind)
    await comeFromFacebook(page, kind, 'Davide')
    // Pressed repeatedly below, as the form reveals one obstacle after the other: first the
    // number, then the terms, and at last the server's answer.
    const send = () => page.locator('.form .pulsante').click()
    await page.locator('#email').fill(giulia.email)
    await send()
    await page.locator('#cellulare.inputWarn').waitFor()
    await page.locator('#cellulare').fill(marco.cellulare ?? '')
    await send()
    expect(await said(page)).toContain('Accettare i termini')
    await page.locator('#consenso_privacy').check()
    // Neither the lacking number nor the lacking consent got as far as the server.
    expect(backend.called('login_fb_1.1.php')).toEqual([])
    // Anybody could type her address: she gets a letter.
    await send()
    await page.getByText('ti abbiamo mandato una nuova password').waitFor()
    // The address is Giulia's and the number is Marco's. The address decides: the letter goes to
    // her by email, not to him by SMS.
    expect(backend.letters[0]).toMatchObject({ by: 'email', to: giulia.email })

    await onward(page).click()
    await restart(page)
    await comeFromFacebook(page, kind, 'Davide')
    await page.locator('#email').fill('davide.sala@example.com')
    await page.locator('#cellulare').fill('3331002004')
    await page.locator('#consenso_privacy').check()
    // This sign-in also needs login.php, so a refusal there has to reach him as a message. Once
    // the fault is lifted, the same form can be sent again without typing anything anew.
    const refused = backend.fault('login.php', { body: 'no_password' })
    await send()
    expect(await said(page)).toBe(texts.err_password)
    refused()
    await send()
    await page.getByText('Accesso effettuato come Davide Sala').waitFor()
    expect(await who(page)).toBe('Davide')
    // His name is checked before and after the message is dismissed, because leaving it must not
    // undo the sign-in.
    await goOn(page, kind)
    expect(await who(page)).toBe('Davide')

    await signOut(page, kind)
    // Giulia is known and complete, so no form comes between Facebook and the greeting. Her record
    // ends with the consent to privacy given and the one to the newsletter not.
    await comeFromFacebook(page, kind, 'Giulia')
    await page.getByText("Hai effettuato l'accesso come Giulia Ferri").waitFor()
    await goOn(page, kind)
    expect(await who(page)).toBe('Giulia')
    expect(giulia).toMatchObject({ consenso_privacy: 1, consenso_newsletter: 0 })
  })
})

describe.concurrent('a sign-in that fails', () => {
  test('gives the button back and says why', async ({ open, backend }) => {
    const page = await open('app')
    const facebook = button(page, texts.log_con_fb)
    // Each row names a service, what goes wrong with it and what she reads. No answer and an
    // answer that is not JSON both count as trouble with the connection. The server's own text is
    // shown where it sends one with no_unique_cell, and a message the app does not know gives the
    // general apology.
    const failures: [service: string, fault: Fault, text: string][] = [
      ['fb_controlla_dati_obbligatori.php', { gone: true }, texts.controlla_connessione],
      ['fb_controlla_dati_obbligatori.php', { body: '<h1>Manutenzione</h1>' }, texts.controlla_connessione],
      ['login_fb_1.1.php', { body: '{"message":"no_cliente"}' }, "C'è stato un errore nel login. Riprova più tardi"],
      ['login_fb_1.1.php', { body: '{"message":"no_unique_cell","text":"Già preso."}' }, 'Già preso.'],
      ['login_fb_1.1.php', { body: '{"message":"other"}' }, texts.servizio_non_disponibile],
    ]
    for (const [service, fault, text] of failures) {
      // The fault is lifted at the end of each round, since a failure of the first service would
      // otherwise hide what the next row is about.
      const undo = backend.fault(service, fault)
      await comeFromFacebook(page, 'app', 'Giulia')
      expect(await said(page)).toBe(text)
      // Exactly one button: it is back after the failure, and the repeated rounds have not added a
      // second one.
      expect(await facebook.count()).toBe(1)
      undo()
    }
    backend.shop.opzioni.useDynamicCustomerForm = 1
    // The page read its configuration when it opened, so the option has to be changed in its state
    // as well as on the backend.
    await inApp(page, ({ state }) => Object.assign(state.GRUPPO?.opzioni ?? {}, { useDynamicCustomerForm: 1 }))
    // From answer to expected text. An answer without success and without a message falls back to
    // the general apology.
    const answers = { '{"success":false,"message":"Non oggi."}': 'Non oggi.', '{}': texts.servizio_non_disponibile }
    for (const [body, text] of Object.entries(answers)) {
      const undo = backend.fault('postFacebookCustomerV2.php', { body })
      await comeFromFacebook(page, 'app', 'Giulia')
      expect(await said(page)).toBe(text)
      undo()
    }

    // Sets how Facebook behaves at the next press. A value that is left out is reset as well:
    // fails becomes false, and agrees then answers undefined, which does not matter while fails is
    // true.
    const play = (how: { fails?: boolean; agrees?: boolean }) =>
      page.evaluate(({ fails = false, agrees }) => {
        Object.assign(window.device?.facebook ?? {}, { fails, agrees: () => agrees, connected: false })
      }, how)
    // The rounds above have already called this service, so the count is taken here and compared
    // at the end instead of expecting zero.
    const asked = backend.called('postFacebookCustomerV2.php').length
    await play({ fails: true })
    await facebook.click()
    expect(await said(page)).toBe(texts.controlla_connessione)
    await play({ agrees: false })
    await facebook.click()
    // Somebody who refuses knows it already and gets no message. The button must have stopped
    // being busy before the absence of a dialog proves anything.
    await soon(async () => expect(await page.locator('[aria-busy=true]').count()).toBe(0))
    expect(await page.locator('dialog').count()).toBe(0)
    expect([backend.called('postFacebookCustomerV2.php').length, await who(page)]).toEqual([asked, false])
  })

  test('leaves a browser where it was, whether Facebook or the customer says no', async ({ open, backend }) => {
    // The fault must be there before the page opens, or a script loaded early would go unnoticed.
    // The empty list of calls then shows that Facebook's script is not fetched before somebody
    // presses the button.
    const undo = backend.fault('facebook.js', { gone: true })
    const page = await open('web')
    expect(backend.called('facebook.js')).toEqual([])
    await button(page, 'Accedi').click()
    await button(page, texts.log_con_fb).click()
    expect(await said(page)).toBe(texts.controlla_connessione)
    undo()
    // A script that failed to load is asked for again at the next press, without reloading the
    // page.
    await button(page, texts.log_con_fb).click()
    await button(page, 'Annulla').click()
    await button(page, texts.log_con_fb).waitFor()
    expect(await who(page)).toBe(false)
  })
})

test.concurrent('a number that the shop knows gets a new password', async ({ open, backend }) => {
  const [, marco] = customers(backend)
  const page = await open('app')
  await comeFromFacebook(page, 'app', 'Chiara')
  // Facebook has given Chiara's address, so the form leaves that field out. The number is Marco's,
  // and the letter therefore goes to his phone, unlike the case of a known address above.
  expect(await page.locator('#email').count()).toBe(0)
  await page.locator('#cellulare').fill(marco.cellulare ?? '')
  await page.locator('#consenso_privacy').check()
  await page.locator('.form .pulsante').click()
  await page.getByText('abbiamo mandato una nuova password al tuo cellulare').waitFor()
  await soon(async () => expect(await backend.letters[0]).toMatchObject({ by: 'sms', to: marco.cellulare }))
})

test.concurrent('one shop asks for the birthday and the sex as well', async ({ open, backend }) => {
  const [giulia] = customers(backend)
  // A birthday of zeros counts as none: the form asks for it as it does for the empty sex.
  Object.assign(giulia, { sesso: '', data_nascita: '00/00/0000' })
  const page = await open('app')
  // The pid of the shop selects this behaviour, and changing it in the open page is enough.
  await inApp(page, ({ state }) => Object.assign(state.GRUPPO ?? {}, { pid: '479' }))
  await comeFromFacebook(page, 'app', 'Giulia')
  // A date input takes the ISO form, and the record keeps the day first: 1990-05-14 becomes
  // 14/05/1990, just as the choice "female" becomes F.
  await page.locator('#data_nascita').fill('1990-05-14')
  await page.locator('.form .pulsante').click()
  await page.locator('#gender.inputWarn').waitFor()
  await page.locator('#gender').selectOption('female')
  await page.locator('.form .pulsante').click()
  await page.getByText('Accesso effettuato come Giulia Ferri').waitFor()
  expect(giulia).toMatchObject({ sesso: 'F', data_nascita: '14/05/1990' })
})

test.concurrent('an iPhone signs in with Apple', async ({ open, backend }) => {
  Object.assign(backend.shop.opzioni, { useDynamicCustomerForm: 1, enableAppleSignIn: '1' })
  const page = await open('app')
  await button(page, 'Accedi').click()
  // Facebook's button is awaited first, so that counting no Apple button means it is absent and
  // not merely late. The option alone does not show it: the device has to be an iPhone.
  await button(page, texts.log_con_fb).waitFor()
  const apple = button(page, texts.sign_in_with_apple)
  expect(await apple.count()).toBe(0)
  await page.evaluate(() => {
    const { device } = window
    if (device) device.record = { ...device.record, platform: 'iOS', version: '17.2' }
  })
  await restart(page)
  // An iPhone is told once what its position is for.
  await page.locator('#htmlAlert .pulsante').click()
  await button(page, 'Accedi').click()
  // Every call puts fails and agrees back to a plain success unless told otherwise. The person
  // stays as last given, because Object.assign leaves alone what is not named.
  const play = (how: object) =>
    page.evaluate(how => {
      const { agrees = true, ...more } = how as { agrees?: boolean }
      Object.assign(window.device?.apple ?? {}, { fails: false, agrees: () => agrees, ...more })
    }, how)
  await play({ agrees: false })
  await apple.click()
  expect(await said(page)).toBe('Accesso annullato.')
  await play({ fails: true })
  await apple.click()
  expect(await said(page)).toBe(texts.controlla_connessione)
  // Neither the refusal nor the failure on the device may have reached the server.
  expect(backend.called('postAppleCustomerV2.php')).toEqual([])

  // Plus, percent, ampersand and curly quotes would be damaged by careless encoding of a form. The
  // comparison at the end of the test shows that they arrive unchanged.
  const person = { user: '001.a+b%', email: 'giulia.ferri@example.com', fullName: { givenName: 'Giulia “G” & co' } }
  await play({ person })
  const undo = backend.fault('postAppleCustomerV2.php', { status: 500 })
  await apple.click()
  expect(await said(page)).toBe(texts.controlla_connessione)
  undo()

  // Without a form of its own the shop cannot ask what its server wants to know.
  const { customerForm } = backend.shop.opzioni
  await inApp(page, ({ state }) => Object.assign(Object(state.GRUPPO?.opzioni), { customerForm: undefined }))
  // The shop does not know this address and the page has no form to ask with, so she is told so
  // and led to the registration.
  await play({ person: { ...person, user: '002', email: 'zoe@example.com' } })
  await apple.click()
  expect(await said(page)).toBe(texts.email_non_registrata)
  await page.locator('#register_area').waitFor()
  await page.getByRole('tab', { name: 'Login' }).click()
  const [giulia] = customers(backend)
  // Giulia is known but lacks a number, and one field is enough to complete her. What she types is
  // stored as it stands.
  giulia.cellulare = ''
  await play({ person })
  await apple.click()
  await page.locator('#cellulare').fill('333 1')
  await button(page, 'SALVA').click()
  await waitForCustomer(page, 'Giulia')
  expect(giulia.cellulare).toBe('333 1')
  await signOut(page)
  // The form that was taken away comes back, so the last sign-in runs with the shop's full
  // configuration.
  await inApp(page, ({ state }, form) => Object.assign(Object(state.GRUPPO?.opzioni), form), { customerForm })

  await button(page, 'Accedi').click()
  await apple.click()
  await waitForCustomer(page, 'Giulia')
  // The last call is the one that counts, as the failed and the incomplete attempts were recorded
  // too. The person travels as JSON in the field dati, and identityToken is added on the way.
  const sent = Object.fromEntries(backend.called('postAppleCustomerV2.php').at(-1)?.fields ?? [])
  expect(JSON.parse(String(sent.dati))).toEqual({ ...person, identityToken: expect.any(String) })
})

test.concurrent('an address is shared on Facebook, or the caller learns that it was not', async ({ open }) => {
  const page = await open('web')
  // Both outcomes become words, so a refusal is no unhandled rejection while the test is still
  // clicking. The promise is deliberately not awaited at the call: it settles after the dialog has
  // been answered.
  const share = () =>
    inApp(page, ({ share }) =>
      share('https://tarvello.example/vini').then(
        () => 'shared',
        () => 'not shared',
      ),
    )
  const refused = share()
  await button(page, 'Annulla').click()
  expect(await refused).toBe('not shared')
  const shared = share()
  await enterFacebook(page, 'Chiara')
  await button(page, 'Condividi').click()
  expect(await shared).toBe('shared')
  // Chiara has signed in during the round before, and this time she turns back after that, not at
  // the login.
  const changedMind = share()
  await button(page, 'Annulla').click()
  expect(await changedMind).toBe('not shared')
})

test.concurrent('a browser knows nobody at Apple, unless its build says who', async ({ open, backend }) => {
  const [giulia] = customers(backend)
  const page = await open('web')
  await inApp(page, ({ startAppleSignIn }) => startAppleSignIn())
  expect(backend.called('postAppleCustomerV2.php')).toEqual([])
  // The address goes into the proof alone. The person sent along has no email, so the server has
  // to take it from the token.
  const identityToken = await proofOf(backend, 'apple', { id: '001', email: giulia.email })
  const person = { user: '001', identityToken }
  await enter(
    page,
    'web',
    ({ env, startAppleSignIn }, person) => {
      // The answer has to be in env before the sign-in starts.
      env.APPLE_TEST_ANSWER = person ?? null
      return startAppleSignIn()
    },
    person,
  )
  await waitForCustomer(page, 'Giulia')
})

test.concurrent('what she signed in for comes after the message', async ({ open, backend }) => {
  const page = await open('app')
  await inApp(
    page,
    ({ login_fun_text, readRecord, state }, answer) => {
      const record = readRecord(answer)
      // The wish is noted before the sign-in completes. It may not open while the message is being
      // read, which is why home is still alone on the stack until she goes on.
      state.JS_REDIRECT = { do: 'page', url: 'dove_siamo.html', title: 'Dove siamo' }
      return record && login_fun_text(record, 'Benvenuta!')
    },
    customers(backend)[0],
  )
  await page.getByText('Benvenuta!').waitFor()
  expect(await urls(page)).toBe('home.html')
  await onward(page).click()
  await soon(async () => expect(await urls(page)).toBe('home.html dove_siamo.html'))
})
