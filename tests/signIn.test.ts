/*
 * Drives the sign-in pages in a real browser and checks them from both ends: what is on screen,
 * and what has reached the backend. The tests take a customer from the backend's own list, alter
 * her or the shop's options there, and then work the page as she would, by keys, clicks and typed
 * fields. Failures are put in with `backend.fault`, whose return value takes them out again. The
 * first group runs once for every entry of `KINDS`, the last one on the app alone. A sign-in
 * counts as done when `waitForCustomer` finds her first name.
 */
import { describe, expect } from 'vitest'
import type { Fault } from '../backend/index'
import texts from '../public/lingua/it.lang.json'
import {
  back,
  button,
  fill,
  home,
  inApp,
  KINDS,
  label,
  pageSource,
  restart,
  said,
  settled,
  show,
  soon,
  test,
  urls,
} from './app'
import { customers, everythingKept, signOut, waitForCustomer, who } from './customers'

describe.concurrent.for(KINDS)('in the %s', kind => {
  // Both the content and the number of requests matter here. The list of calls is compared as a
  // whole, so a password changed on its way fails the test, and so does a second request.
  test('a customer signs in from the home page, however her password is spelt', async ({ open, backend }) => {
    const [giulia] = customers(backend)
    // Blanks at both ends would be lost by trimming, and the percent sign, ampersand and plus
    // change their meaning in a form body that is not encoded properly.
    giulia.password = ` 100% & più = "+" `
    const page = await open(kind)
    await button(page, 'Accedi').click()
    await button(page, texts.log_con_em_pwd).click()
    // What follows is typed at the keyboard and goes to whatever has the focus, so typing before
    // the field has it would lose letters.
    await page.locator('#email:focus').waitFor()
    await page.keyboard.type(giulia.email)
    // Enter in the first field has to move the focus on to the password, as the next keys are
    // typed without a click.
    await page.keyboard.press('Enter')
    await page.keyboard.type(giulia.password)
    // The delay keeps the first request unanswered while Enter is pressed a second time. Without
    // it the second key could come when the form has already gone, and would prove nothing.
    backend.fault('login.php', { delay: 300 })
    await page.keyboard.press('Enter')
    await page.keyboard.press('Enter')
    await waitForCustomer(page, 'Giulia')
    await home(page)
    const fields = backend.called('login.php').map(call => Object.fromEntries(call.fields))
    // Calls to the same service without an e-mail address are left out. `toMatchObject` also
    // compares the length of an array, so exactly one call may remain.
    expect(fields.filter(({ email }) => email)).toMatchObject([{ email: giulia.email, password: giulia.password }])
  })

  test('a refused sign-in says why, and leaves what was typed', async ({ open, backend }) => {
    const [{ email, password }] = customers(backend)
    const page = await open(kind)
    await button(page, 'Accedi').click()
    await button(page, texts.log_con_em_pwd).click()
    const send = () => button(page, 'LOGIN').click()
    // Sent with nothing filled in, the form has to name the field that is missing.
    await send()
    await page.getByText('Compila il campo "Email".').waitFor()
    await fill(page, { email, password: 'Margherita' })
    await send()
    expect(await said(page)).toBe(texts.err_password)
    await fill(page, { password })
    // Two ways of getting no usable answer, the second a page of HTML where data is expected. Both
    // must end in the general message and not in the one about a wrong password.
    const faults: Fault[] = [{ gone: true }, { body: '<h1>Manutenzione</h1>' }]
    for (const fault of faults) {
      const mended = backend.fault('login.php', fault)
      await send()
      expect(await said(page)).toBe(texts.err_login)
      // Has to be undone in each round, or the fault would still be there for the sign-in at the
      // end.
      mended()
    }
    // The address is compared directly. The password is proved by the next step, which sends the
    // form again without filling in anything and gets her in.
    expect(await page.locator('#email').inputValue()).toBe(email)
    await send()
    await waitForCustomer(page, 'Giulia')
  })

  test('a card and a password, or a card and a name, let her in', async ({ open, backend }) => {
    const [{ codice_chiaro: ncard, password }] = customers(backend)
    const page = await open(kind)
    backend.shop.opzioni.cardLoginWithName = '1'
    await show(page, 'login_card_nominativo.html')
    // Two letters between blanks are too little for a name: the field is marked on the page and
    // nothing is sent, which the count of calls below confirms.
    await fill(page, { ncard, nominativo: ' F e ' })
    await button(page, 'LOGIN').click()
    await page.locator('#nominativo.inputWarn').waitFor()
    await fill(page, { nominativo: 'Giulia Rossi' })
    await button(page, 'LOGIN').click()
    expect(await said(page)).toBe('Il numero della card e il nome non corrispondono.')
    const mended = backend.fault('login_card_nominativo.php', { body: 'Manutenzione' })
    await button(page, 'LOGIN').click()
    expect(await said(page)).toBe(texts.err_login)
    mended()
    // One call for the wrong surname and one for the fault make two. The name that was too short
    // would have made it three.
    expect(backend.called('login_card_nominativo.php')).toHaveLength(2)
    // The right name in small letters is accepted, so capitals do not count in the comparison.
    await fill(page, { nominativo: 'giulia ferri' })
    await button(page, 'LOGIN').click()
    // The option is switched back once the third request has reached the backend, and not as soon
    // as the button is pressed.
    await backend.waitFor('login_card_nominativo.php', 3)
    // The sign-in by card is another one where a name will do.
    backend.shop.opzioni.cardLoginWithName = '0'
    await waitForCustomer(page, 'Giulia')

    await signOut(page, kind)
    await button(page, 'Accedi').click()
    await button(page, texts.log_con_card).click()
    await fill(page, { ncard, password })
    await button(page, 'LOGIN').click()
    await waitForCustomer(page, 'Giulia')

    // A card from the counter is nobody's yet.
    await signOut(page, kind)
    await show(page, 'login_card.html')
    const unused = customers(backend).find(({ stato }) => stato === 'card')
    // The password that belongs to such a card is its pin. The outcome is the page for activating
    // the card, not a signed-in customer.
    await fill(page, { ncard: unused?.codice_chiaro, password: unused?.pin })
    await button(page, 'LOGIN').click()
    await soon(async () => expect(await label(page)).toBe(texts.attiva_card))
  })

  test('Google names a customer, who is signed in when she comes back', async ({ open, backend, context }) => {
    customers(backend)[0].consenso_privacy = 1
    const page = await open(kind)
    await button(page, 'Accedi').click()
    // Waiting for the new page starts together with the click. If it started afterwards, a page
    // that opens quickly would be missed and the wait would run out.
    const [google] = await Promise.all([context.waitForEvent('page'), button(page, texts.login_with_google).click()])
    await google.getByLabel('E-mail').fill('giulia.ferri@example.com')
    await google.getByLabel('Password').fill('margherita')
    await google.getByRole('button', { name: 'Avanti' }).click()
    await google.getByRole('button', { name: 'Sì, sono io' }).click()
    await google.getByText('Accesso effettuato').waitFor()
    await google.close()
    // The app learns from the device's resume event that she is back. In a browser a message asks
    // her to reload, and the reload signs her in.
    if (kind === 'app') await page.evaluate(() => window.device?.fire('resume'))
    else {
      expect(await said(page)).toBe('Dopo aver completato il login, aggiorna la pagina')
      await page.reload()
    }
    await waitForCustomer(page, 'Giulia')
    if (kind === 'web') return
    // Her record must have been written before the network is cut, since the restart below has
    // nothing else to know her by.
    await soon(async () => expect(await everythingKept(page)).toContain('dati.json {'))
    await context.setOffline(true)
    await restart(page)
    expect(await who(page)).toBe('Giulia')
  })

  test('a forgotten password is replaced by a new one', async ({ open, backend }) => {
    const [giulia, marco] = customers(backend)
    const page = await open(kind)
    // Opens the page afresh for each request, so no field or message of the attempt before is
    // left. It waits until the page has settled before it types.
    const ask = async (tipo: string, fields: Record<string, string | undefined>) => {
      await show(page, `password_dimenticata.html?recupera_tipo=${tipo}`)
      await settled(page)
      await fill(page, fields)
      await button(page, texts.invia).click()
    }
    await ask('email', { email: 'giulia' })
    await page.getByText('serve un indirizzo e-mail valido').waitFor()
    await ask('email', { email: 'nobody@example.com' })
    expect(await said(page)).toBe(texts.i_dati_non_corrispondono_a_nessuno_dei_nostri_clienti)
    await ask('sms', { cellulare: '000' })
    expect(await said(page)).toBe('Non troviamo nessun cliente con questo numero di cellulare.')
    const mended = backend.fault('recupera_password_1.1.php', { gone: true })
    await ask('card', { card: giulia.codice_chiaro })
    expect(await said(page)).toBe(texts.servizio_non_disponibile)
    mended()
    // Four requests have failed by now: a malformed address, an unknown one, an unknown number and
    // a fault of the service. None may have sent a letter or touched a password, not even that of
    // another customer.
    expect([backend.letters, giulia.password, marco.password]).toEqual([[], 'margherita', 'ragù & tagliatelle'])

    const ways = [
      ['sms', { cellulare: giulia.cellulare }, texts.recupero_password_abbiamo_inviato_un_sms],
      ['', { card: giulia.codice_chiaro }, texts.abbiamo_inviato_una_mail],
      ['email', { email: giulia.email }, texts.abbiamo_inviato_una_mail],
    ] as const
    for (const [tipo, fields, done] of ways) {
      // Counted before asking, so that each way is shown to send exactly one letter more, whatever
      // the earlier ones have left in the list.
      const { length } = backend.letters
      await ask(tipo, fields)
      await page.getByText(done).waitFor()
      expect(backend.letters).toHaveLength(length + 1)
    }
    // Anybody could have asked for it.
    expect(giulia.password).toBe('margherita')
    await show(page, 'login.html')
    await button(page, texts.log_con_em_pwd).click()
    // The new password is the last word of the letter. The list was empty before the loop, so the
    // first letter is the one of the first way, and it still works after two more have been asked
    // for.
    await fill(page, { email: giulia.email, password: backend.letters[0]?.text.split(' ').at(-1) })
    await button(page, 'LOGIN').click()
    await waitForCustomer(page, 'Giulia')
  })
})

const EMAIL = texts.log_con_em_pwd
const CARD = texts.log_con_card
const GOOGLE = texts.login_with_google

test.concurrent('every choice of a shop leads to something that can be used', async ({ open, backend }) => {
  const { opzioni } = backend.shop
  const page = await open('web')
  /** What the shop has switched on, and what is on screen: fields by their ids, buttons by their names. */
  const cases: [Record<string, string | undefined>, string, string[]][] = [
    [{ enableGoogleSignIn: '1' }, '', [EMAIL, CARD, GOOGLE]],
    [{ enableGoogleSignIn: '1', registrazione: '1' }, '', ['Login', 'Registrati', EMAIL, CARD, GOOGLE]],
    [{}, '', [EMAIL, CARD]],
    [{ registrazione: '1' }, '', ['Login', 'Registrati', 'nome']],
    [{ registrazione: '1' }, '?first_tab=1', ['Login', 'Registrati', EMAIL, CARD]],
    [{ registrazione: '1', login_card: '0' }, '?first_tab=1', ['Login', 'Registrati', 'email', 'password']],
    [{}, '?first_tab=2', [EMAIL, CARD]],
    [{ login_card: '0' }, '', ['email', 'password']],
    [{ login_email: '0' }, '', ['ncard', 'password']],
    [{ login_email: '0', cardLoginWithName: '1' }, '', ['ncard', 'nominativo']],
    [{ login_email: '0', login_card: '0', enableGoogleSignIn: '1' }, '', [GOOGLE]],
  ]
  // Gives a visible element its id, or its text if it has none. An id that ends in a hyphen and a
  // digit is dropped as well, so such an element also goes by its text. Checkboxes are not
  // collected.
  const seen = () =>
    page
      .locator('#content :is([role=tab], .sign-in > .pulsante, input:not([type=checkbox]))')
      .evaluateAll(all =>
        all
          .filter(one => one.checkVisibility())
          .map(one => one.id.replace(/.*-\d$/, '') || (one.textContent ?? '').trim()),
      )
  for (const [options, query, expected] of cases) {
    // Every case starts from the shop's own options with Google and registration off, and its own
    // choices come last so that they win. Nothing carries over from the case before.
    const shop = { ...opzioni, id_app_facebook: '', enableGoogleSignIn: '', registrazione: '0', ...options }
    await inApp(page, ({ state }, opzioni) => Object.assign(state.GRUPPO as object, { opzioni }), shop)
    // What she has left open stays open on the same page.
    await show(page, 'home.html')
    await show(page, `login.html${query}`)
    // The list is cut to the expected length, so further fields below do not matter, but order
    // does. The options stand on both sides to make a failure name its case.
    await soon(async () => expect([options, (await seen()).slice(0, expected.length)]).toEqual([options, expected]))
  }
})

describe.concurrent('on a device', () => {
  test('the QR code of a card signs in, and back leads to where she came from', async ({ open, backend, addPage }) => {
    const [{ codice_chiaro, pin }] = customers(backend)
    const page = await open('app')
    await addPage('card', pageSource('Card'))
    // Replaces the device's scanner with one that returns a fixed text. Null plays a scan that
    // read nothing, after which the button must still work.
    const scan = (text: string | null) =>
      page.evaluate(text => {
        if (window.device) window.device.scan = () => text
      }, text)
    await button(page, 'Accedi').click()
    await button(page, CARD).click()
    await scan(null)
    await button(page, texts.leggi_qrcode).click()
    // The text in the code is built by the app's own `cardLink`, so what it writes and what the
    // scanner side reads are checked against each other.
    await scan(await inApp(page, ({ cardLink }, [card, pin]) => cardLink(card, pin), [codice_chiaro, pin]))
    await button(page, texts.leggi_qrcode).click()
    await waitForCustomer(page, 'Giulia')
    // The sign-in page is no longer between the two entries. That is why a single step back leads
    // home and not to a form she has finished with.
    await soon(async () => expect(await urls(page)).toBe('home.html card.html'))
    await back(page)
    await home(page)
    await soon(async () => expect(await urls(page)).toBe('home.html'))
  })

  test('the card form for tiles is left by back, and gone for who has signed in', async ({
    open,
    backend,
    addPage,
  }) => {
    const [{ codice_chiaro: ncard, password }] = customers(backend)
    const page = await open('app')
    await addPage('card', pageSource('Card'))
    for (const url of ['login_card.html', 'login_solo_card.html']) {
      await show(page, url)
      await page.locator('#ncard').waitFor()
      await back(page)
      await home(page)
      await settled(page)
    }
    await show(page, 'login_solo_card.html')
    await fill(page, { ncard, password })
    await button(page, 'LOGIN').click()
    await soon(async () => expect(await urls(page)).toBe('home.html card.html'))
    await back(page)
    await home(page)
    await settled(page)
    // Opened again by a customer who is already signed in, the form gives way to her card, which
    // keeps the title that the form was opened with.
    await show(page, 'login_solo_card.html', 'Login')
    await soon(async () => expect(await urls(page)).toBe('home.html card.html'))
    expect(await label(page)).toBe('Login')
  })
})
