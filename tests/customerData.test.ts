/*
 * Checks how a customer's record is shown, changed and kept: her data form, password, photo, the
 * renewal of a card and the contacts that a shop insists on. The record exists twice, as an
 * account in the backend and as the copy that `record` reads from the app, and the tests compare
 * the two after an action. Restarts, with and without a network, tell what was stored from what
 * was merely in memory. Faults decide whether an answer is refused, lost, late or held until a
 * signal is given, and they are set before the click that meets them. Actions that must take
 * effect once, whatever happens to their answer, go to `happensOnce`.
 */
import type { FileChooser, Page } from 'playwright-core'
import { describe, expect } from 'vitest'
import type { Backend } from '../backend/index'
import type { Account } from '../backend/people/accounts'
import texts from '../public/lingua/it.lang.json'
import { back, button, fill, home, inApp, KINDS, restart, said, settled, show, signal, soon, test } from './app'
import { customers, everythingKept, goOn, record, signIn } from './customers'
import { happensOnce, keepsNoNames } from './once'

const PIXEL =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg=='

/** The customer's own page, as she opens it. */
async function openOwnPage(page: Page) {
  await page.locator('#img_login_wrapper').click()
  await page.locator('.customer-photo').waitFor()
  // Some tests call this while the answer of login.php is held back, so nothing in here may wait
  // for it.
  await settled(page)
}

/**
 * The values hold signs that mean something in HTML, in a form body or in an address, and the
 * surname ends in a blank. They are compared as a whole later, so none may be escaped twice,
 * trimmed or cut.
 */
const CHANGED = {
  nome: 'Giulia <b>3</b> & "Bis" 🍕',
  cognome: `D'Angiò+Ferri 100% `,
  email: 'giulia+pizza@example.com',
  cellulare: '+39 333 000',
  indirizzo: 'Via A=B & C, 8/a;#?',
}

describe.concurrent.for(KINDS)('in the %s', kind => {
  test('a customer changes her data, and finds them after a restart', async ({ open, backend, context }) => {
    const [giulia] = customers(backend)
    const page = await open(kind)
    await signIn(page, giulia, kind)
    await openOwnPage(page)
    await fill(page, CHANGED)
    // Day and month are left alone and must survive: the date becomes 14/05/1931.
    await page.locator('#anno').selectOption('1931')
    // The delay keeps the first save under way while the second click of the double click lands.
    // One recorded request shows that the click was ignored.
    backend.fault('salva_dati.php', { delay: 300, times: 1 })
    await button(page, 'Salva le modifiche').dblclick()
    expect(await said(page)).toContain('20 punti')
    await page.getByText(texts.dati_salvati_correttamente).waitFor()
    expect(backend.called('salva_dati.php')).toHaveLength(1)
    // Sex, postcode and password were not touched, so a save must not blank them. The gift takes
    // the points from 240 to 260.
    const expected = { ...CHANGED, data_nascita: '14/05/1931', sesso: 'F', cap: '40138', password: 'margherita' }
    expect(giulia).toMatchObject({ ...expected, saldo_punti: '260' })

    await restart(page)
    expect(await record(page)).toMatchObject(expected)
    // The web kind is not asked to start without a network.
    if (kind === 'web') return
    await context.setOffline(true)
    await restart(page)
    expect(await record(page)).toMatchObject(expected)
  })

  test('a new password keeps her record up to date', async ({ open, backend }) => {
    const [giulia] = customers(backend)
    const changed = ` & 100% +="è" `
    const page = await open(kind)
    await signIn(page, giulia, kind)
    await openOwnPage(page)
    await button(page, 'Cambia la password').click()
    await settled(page)
    // Fields that are not given are emptied, so nothing typed in an earlier attempt is left over.
    const attempt = async (...typed: string[]) => {
      const [password_attuale = '', password_nuova_1 = '', password_nuova_2 = ''] = typed
      await fill(page, { password_attuale, password_nuova_1, password_nuova_2 })
      await button(page, 'Cambia la password').click()
    }
    // Ordered by how far an attempt gets: a missing field, two new passwords that differ, a wrong
    // current one, a new one that is too short. Capitals count, both in nuova against Nuova and in
    // Margherita against margherita.
    const refusals: [typed: string[], alert: string][] = [
      [['', 'a', 'b'], texts.alert_password_attuale_obbligatorio],
      [['x', '', ''], texts.alert_nuova_password_obbligatorio],
      [['x', 'a', ''], texts.alert_ripeti_password_obbligatorio],
      [['x', 'nuova', 'Nuova'], texts.alert_nuova_ripeti_non_coincidono],
      [['Margherita', changed, changed], texts.alert_password_attuale_non_valida],
      [['margherita', 'a', 'a'], texts.alert_lunghezza_non_raggiunta],
    ]
    for (const [typed, alert] of refusals) {
      await attempt(...typed)
      expect(await said(page)).toBe(alert)
    }
    // Six refusals but two requests, so four of them were settled in the page.
    expect(backend.called('aggiorna_password.php')).toHaveLength(2)

    await attempt('margherita', changed, changed)
    await page.getByText(texts.dati_salvati_correttamente).waitFor()
    expect(giulia.password).toBe(changed)
    // The refresh has to work with the new password. The balance is a string in the account and a
    // number in the app's record.
    giulia.saldo_punti = '777'
    await inApp(page, ({ dati_cliente_online }) => dati_cliente_online())
    expect((await record(page))?.saldo_punti).toBe(777)
    // Another value than before, since 777 is in the stored record already and would prove nothing
    // about a refresh after the restart.
    giulia.saldo_punti = '778'
    await restart(page)
    await soon(async () => expect((await record(page))?.saldo_punti).toBe(778))
  })
})

const named = ({ accounts }: Backend, name: string) => accounts.find(({ nome }) => nome === name) as Account

describe.concurrent('whatever becomes of the answer', () => {
  /** One more sign in the address each time. */
  const change = async (page: Page) => {
    await show(page, 'anagrafica.html')
    const address = page.locator('#indirizzo')
    await address.fill(`${await address.inputValue()}!`)
    await button(page, 'Salva le modifiche').click()
  }
  // Counts the exclamation marks: '8!!' gives 2, and a missing text gives 0. An ask adds one mark
  // to what it finds, so the number is that of the changes which took effect one upon the other.
  const signs = (text = '') => text.split('!').length - 1

  happensOnce('a change of her data', {
    service: 'salva_dati.php',
    by: 'Marco',
    ask: change,
    count: backend => signs(named(backend, 'Marco').indirizzo),
    told: texts.dati_salvati_correttamente,
  })

  happensOnce('the gift for complete data', {
    service: 'salva_dati.php',
    by: 'Giulia',
    ask: change,
    // She starts with 240 points and the gift is 20, so 260 counts as 1, and 280 would mean that
    // she got it twice.
    count: backend => (Number(named(backend, 'Giulia').saldo_punti) - 240) / 20,
    told: /aggiornati.*20 punti/s,
    isUnique: true,
  })

  happensOnce('a new photo', {
    service: 'salva_dati.php',
    by: 'Giulia',
    // Calls the saving step directly and so leaves out the file chooser and the cutting, which
    // have a test of their own.
    ask: page => inApp(page, ({ savePhoto }, foto) => savePhoto({ foto }), PIXEL),
    count: backend => Number(named(backend, 'Giulia').foto?.includes('uploads')),
    told: texts.dati_salvati_correttamente,
    isUnique: true,
  })

  happensOnce('a missing number', {
    service: 'salva_dati.php',
    by: 'Giulia',
    // Her number is taken away first; otherwise the page would have nothing to ask for.
    prepare: backend => Object.assign(named(backend, 'Giulia'), { cellulare: '' }),
    async ask(page) {
      await show(page, 'dati_obbligatori.html')
      await fill(page, { cellulare: '333 7' })
      await button(page, 'Salva').click()
    },
    count: backend => Number(named(backend, 'Giulia').cellulare === '333 7'),
    told: texts.dati_salvati_correttamente,
    isUnique: true,
  })

  happensOnce('a new password', {
    service: 'aggiorna_password.php',
    by: 'Giulia',
    async ask(page, backend) {
      // Read from the backend at each ask, because an earlier ask may have changed it: after
      // margherita! the next one goes on to margherita!!.
      const { password } = named(backend, 'Giulia')
      await show(page, 'aggiorna_password.html')
      await fill(page, {
        password_attuale: password,
        password_nuova_1: `${password}!`,
        password_nuova_2: `${password}!`,
      })
      await button(page, 'Cambia la password').click()
    },
    count: backend => signs(named(backend, 'Giulia').password),
    told: texts.dati_salvati_correttamente,
  })

  // Nobody is signed in for these, so `by` is left out. The two ways use services of their own,
  // and success is a letter in the backend's list.
  for (const [way, fields, told] of [
    ['email', { email: 'giulia.ferri@example.com' }, texts.abbiamo_inviato_una_mail],
    ['sms', { cellulare: '3330001001' }, texts.recupero_password_abbiamo_inviato_un_sms],
  ] as const)
    happensOnce(`a password sent by ${way}`, {
      service: way === 'sms' ? 'recupera_password_sms.php' : 'recupera_password_1.1.php',
      async ask(page) {
        await show(page, `password_dimenticata.html?recupera_tipo=${way}`)
        await fill(page, fields)
        await button(page, 'Invia').click()
      },
      count: ({ letters }) => letters.length,
      told,
    })

  test('is known where the server keeps no names, too', async ({ open, backend }) => {
    const giulia = named(backend, 'Giulia')
    keepsNoNames(backend)
    const page = await open('app')
    await signIn(page, giulia)
    // The change is made but its answer is lost, and this server cannot be asked about a request
    // by its name. The app still has to find out that the data were saved.
    backend.fault('salva_dati.php', { cut: 0, times: 1 })
    await change(page)
    await page.getByText(texts.dati_salvati_correttamente).waitFor()
    backend.fault('aggiorna_password.php', { cut: 0, times: 1 })
    const passwords = { password_attuale: giulia.password, password_nuova_1: 'un’altra' }
    // The promise is dropped in the page on purpose, so the call returns at once. The test waits
    // for the new password in the record instead.
    await inApp(page, ({ changePassword }, passwords) => void changePassword(passwords), passwords)
    await soon(async () => expect((await record(page))?.password).toBe('un’altra'))
  })

  test('what she saves last counts, however late the first arrives', async ({ open, backend }) => {
    const marco = named(backend, 'Marco')
    const page = await open('app')
    await signIn(page, marco)
    // Neither the answer nor any word of it.
    const mended = [
      backend.fault('salva_dati.php', { gone: true }),
      backend.fault('esito_richiesta.php', { gone: true }),
    ]
    await change(page)
    expect(await said(page)).toContain('nessuna risposta')
    // Both faults must be gone before the second save, which is meant to succeed in the ordinary
    // way.
    for (const mend of mended) mend()
    await fill(page, { indirizzo: 'Via Nuova 1' })
    await button(page, 'Salva le modifiche').click()
    await page.getByText(texts.dati_salvati_correttamente).waitFor()
    const [first] = backend.called('salva_dati.php')
    // Sends the recorded fields of the first save once more, past the app, as if that request had
    // been stuck on its way. The backend has to see that it is older than the save it already has.
    await fetch(`${backend.url}/app/webservice/salva_dati.php`, {
      method: 'POST',
      body: new URLSearchParams(first?.fields as [string, string][]),
    })
    expect(marco.indirizzo).toBe('Via Nuova 1')
  })
})

test('a password that was changed elsewhere stops no refresh', async ({ open, backend }) => {
  const [giulia] = customers(backend)
  const page = await open('app')
  await signIn(page, giulia)
  // The app still holds the old password when it refreshes. It must get the new points all the
  // same, and take over the password that now applies.
  Object.assign(giulia, { password: 'mandata per e-mail', saldo_punti: '777' })
  await inApp(page, ({ dati_cliente_online }) => dati_cliente_online())
  expect(await record(page)).toMatchObject({ password: giulia.password, saldo_punti: 777 })
})

test('what is typed into a form outlasts a look at another page', async ({ open, backend }) => {
  const page = await open('app')
  const value = (id: string) => page.locator(`#${id}`).inputValue()
  await show(page, 'login.html?first_tab=2')
  await fill(page, { nome: 'Nina', remail: 'nina@example.com', rpassword: 'segreta' })
  await page.locator('#consenso_newsletter').check()
  await show(page, 'password_dimenticata.html?recupera_tipo=email')
  await back(page)
  await page.locator('#remail').waitFor()
  // The password field comes back empty, unlike the others: what is typed there is not kept.
  expect([await value('nome'), await value('remail'), await value('rpassword')]).toEqual([
    'Nina',
    'nina@example.com',
    '',
  ])
  expect(await page.locator('#consenso_newsletter').isChecked()).toBe(true)

  await signIn(page, customers(backend)[0])
  await openOwnPage(page)
  await fill(page, { indirizzo: 'Via Nuova 1' })
  // A choice in a list has to be kept as well as a typed text.
  await page.locator('#mese').selectOption('03')
  await button(page, 'Cambia la password').click()
  await page.locator('#password_attuale').waitFor()
  await back(page)
  await page.locator('#indirizzo').waitFor()
  expect([await value('indirizzo'), await value('mese')]).toEqual(['Via Nuova 1', '03'])
})

describe.concurrent('the data page', () => {
  test('says what went wrong, and keeps what was typed', async ({ open, backend }) => {
    const [giulia, marco] = customers(backend)
    const page = await open('app')
    await signIn(page, giulia)
    await openOwnPage(page)
    const save = button(page, 'Salva le modifiche')
    // An empty object changes nothing and just saves again, which is how the failures below are
    // tried with the same data.
    const refused = async (changes: Record<string, string>) => {
      await fill(page, changes)
      await save.click()
      return said(page)
    }
    const { email = '', cellulare = '' } = marco
    expect(await refused({ indirizzo: 'Via Nuova 1', email })).toBe(texts.no_unique_email)
    // Her own address is put back, so that the phone number alone is what collides with Marco's.
    expect(await refused({ email: giulia.email, cellulare })).toBe(texts.no_unique_cell)
    const unavailable = texts.servizio_non_disponibile
    const noConnection = 'Non è stato possibile salvare i dati.\nControllare la connessione ad internet e riprovare.'
    // Just a body of errore counts as a refusal by the service. The page of a network's own login,
    // a message about a token and an ok with status 500 are treated as no connection, so neither a
    // good status nor a good body is enough by itself.
    const failures = [
      [{ body: 'errore' }, unavailable],
      [{ body: '<title>Accesso alla rete ok</title>' }, noConnection],
      [{ body: 'token scaduto' }, noConnection],
      [{ status: 500, body: 'ok' }, noConnection],
      [{ gone: true }, noConnection],
    ] as const
    for (const [fault, message] of failures) {
      const undo = backend.fault('salva_dati.php', fault)
      expect(await refused({})).toBe(message)
      undo()
    }
    // The three mistakes below must be caught in the page, so this number may not grow.
    const asked = backend.called('salva_dati.php').length
    for (const [id, text, right] of [
      ['nome', ' ', 'Giulia'],
      ['email', 'giulia@example,com', giulia.email],
      ['email', '', giulia.email],
    ]) {
      await fill(page, { [id]: text })
      await save.click()
      await page.locator(`#${id}.inputWarn`).waitFor()
      // Put back each time, so that the next round has a single mistake and the mark belongs to
      // it.
      await fill(page, { [id]: right })
    }
    expect(backend.called('salva_dati.php')).toHaveLength(asked)
    // Typed at the very first attempt, and still there after every refusal since. The record below
    // keeps the old address, because nothing was saved.
    expect(await page.locator('#indirizzo').inputValue()).toBe('Via Nuova 1')
    expect(await record(page)).toMatchObject({ nome: 'Giulia', indirizzo: 'Via delle Acacie 8' })
    // One changed line of her data is worth a question.
    await back(page)
    expect(await said(page, 'No')).toBe(texts.discard_written)
  })

  test('takes an address as the shop has it, and no day that does not exist', async ({ open, backend }) => {
    const [giulia] = customers(backend)
    const page = await open('app')
    await signIn(page, giulia)
    // A blank after the address comes from the shop's data and not from her, so it must not stop
    // her from saving something else. The refresh brings it into the app before the page opens.
    giulia.email += ' '
    await inApp(page, ({ dati_cliente_online }) => dati_cliente_online())
    await openOwnPage(page)
    await fill(page, { indirizzo: 'Via Nuova 1' })
    // The 31st of February is marked at the day, and with 28 the same form goes through. The year
    // was not touched, which gives 28/02/1990.
    await page.locator('#giorno').selectOption('31')
    await page.locator('#mese').selectOption('02')
    const save = button(page, 'Salva le modifiche')
    await save.click()
    await page.locator('#giorno.inputWarn').waitFor()
    await page.locator('#giorno').selectOption('28')
    await save.click()
    await said(page)
    expect(giulia).toMatchObject({ indirizzo: 'Via Nuova 1', data_nascita: '28/02/1990' })
  })

  test('tells her that a save has failed when she has gone on already', async ({ open, backend }) => {
    const [giulia, marco] = customers(backend)
    const page = await open('app')
    await signIn(page, giulia)
    await openOwnPage(page)
    await fill(page, { email: marco.email })
    backend.fault('salva_dati.php', { delay: 1_500, times: 1 })
    await button(page, 'Salva le modifiche').click()
    // She may leave only when the request has reached the backend; the answer is then still more
    // than a second away, and its message has to find her on the home page.
    await backend.waitFor('salva_dati.php')
    await inApp(page, ({ navigate }) => navigate('home'))
    expect(await said(page)).toBe(texts.no_unique_email)
  })

  test('keeps what she has saved when an older answer lands', async ({ open, backend }) => {
    const [giulia] = customers(backend)
    const page = await open('app')
    await signIn(page, giulia)
    // The page asks for her record when it opens; the answer comes before that of the save, then after it.
    for (const [i, isSavedFirst] of [false, true].entries()) {
      const [refresh, save] = [signal(), signal()]
      // Written down before she types, so it has the old name in it. In the second round that is
      // Giulia 0, while Giulia 1 is being saved.
      const body = JSON.stringify({ ...giulia, ultima_modifica_foto: 'late' })
      const undo = backend.fault('login.php', { until: refresh.until, body })
      backend.fault('salva_dati.php', { until: save.until, times: 1 })
      // Has to be set up before the page opens, since opening it is what sends this request.
      const answered = page.waitForResponse(/login\.php/)
      await openOwnPage(page)
      const nome = `Giulia ${i}`
      await fill(page, { nome })
      await button(page, 'Salva le modifiche').click()
      // Requests add up over the two rounds, so the second one waits for the second save.
      await backend.waitFor('salva_dati.php', i + 1)
      const saved = async () => {
        save.give()
        await page.getByText(texts.dati_salvati_correttamente).waitFor()
      }
      // With false the old record lands while the save is still open, with true it lands on top of
      // the saved one. The new name has to win both times.
      if (isSavedFirst) await saved()
      refresh.give()
      await answered
      if (!isSavedFirst) await saved()
      await settled(page)
      expect((await record(page))?.nome).toBe(nome)
      undo()
      // A save can bring a message about the gift. It is closed if it is there, or it would stand
      // in the way of the next round.
      if (await page.locator('.dialog').count()) await said(page)
      await goOn(page)
    }
  })

  test('lets her out while her record is on its way', async ({ open, backend }) => {
    const page = await open('app')
    await signIn(page, customers(backend)[0])
    const { until, give } = signal()
    backend.fault('login.php', { until, times: 1 })
    const answered = page.waitForResponse(/login\.php/)
    await openOwnPage(page)
    await button(page, 'Logout').click()
    await home(page)
    // The answer with her record is let go after she has signed out. It must not bring her back,
    // neither into the running app nor into what is stored.
    give()
    await answered
    await settled(page)
    expect(await record(page)).toBeNull()
    await soon(async () => expect(await everythingKept(page)).not.toContain('Ferri'))
    await restart(page)
    expect(await record(page)).toBeNull()
  })

  test('only shows the data where the shop changes them', async ({ open, backend }) => {
    const [, marco] = customers(backend)
    Object.assign(backend.shop.opzioni, { dati_modificabili: '0', logout_abilitato: '0' })
    // A date of zeros and a code such as temp7 are placeholders, and neither may appear in the
    // list.
    Object.assign(marco, { data_nascita: '00/00/0000', codice_chiaro: 'temp7' })
    const page = await open('app')
    await signIn(page, marco)
    await openOwnPage(page)
    const data = await page.locator('.customer-data dd').allTextContents()
    expect(data).toEqual([marco.email, marco.cellulare, '', 'Uomo', '', 'Bologna', 'BO', ''])
    const buttons = await page.locator('#content button').allTextContents()
    // The form's save button and the logout are both gone, as the two options ask. The password
    // can still be changed.
    expect(buttons).toEqual(['Cambia la password'])
  })

  test('waits for a sign-in, and gives way to the form that a shop defines', async ({ open, backend }) => {
    const page = await open('app')
    const ask = () => inApp(page, ({ run }) => run({ do: 'customerData', consent: true }))
    await ask()
    await page.locator('#briciola_label', { hasText: 'login' }).waitFor()
    // Going back gives up the first request. The second ask is followed by a sign-in, which has to
    // lead on to her page.
    await back(page)
    await home(page)
    await ask()
    await signIn(page, customers(backend)[0])
    await page.locator('.customer-photo').waitFor()

    // Changed in the running app, so the next ask already goes to the other form. The consent that
    // was asked for as true arrives there as the string '1'.
    await inApp(page, ({ state }) => Object.assign(Object(state.GRUPPO?.opzioni), { useDynamicCustomerForm: 1 }))
    await ask()
    await page.locator('#dati_anagrafica').waitFor()
    expect(await inApp(page, ({ state }) => state.REQUEST.consentMode)).toBe('1')
    await back(page)
    await home(page)
  })
})

test.concurrent('a photo is cut, saved, and deleted again', async ({ open, backend, context }) => {
  const [giulia] = customers(backend)
  const before = giulia.foto
  const page = await open('app')
  await signIn(page, giulia)
  await openOwnPage(page)
  const header = () => page.locator('#img_login').getAttribute('src')
  const photoButton = button(page, texts.imposta_foto)

  await photoButton.click()
  await button(page, 'Annulla').click()
  // The wait for the file chooser starts before the click, because the event would otherwise be
  // gone by the time anyone listens.
  const choose = async (file: Parameters<FileChooser['setFiles']>[0]) => {
    await photoButton.click()
    const chooser = page.waitForEvent('filechooser')
    await button(page, 'Scegli una foto').click()
    await (await chooser).setFiles(file)
  }
  // The type says JPEG but the bytes are no picture, so it fails when it is read and not by its
  // name.
  await choose({ name: 'foto.jpg', mimeType: 'image/jpeg', buffer: Buffer.from('no picture') })
  expect(await said(page)).toBe(texts.servizio_non_disponibile)
  const confirm = button(page, 'Conferma')
  await fill(page, { cognome: 'Ferri Rossi' })
  await choose('docs/tarvello.jpg')
  await confirm.waitFor()
  await back(page)
  // The surname was typed but not saved. It has to survive the way to the cutting page and back.
  expect(await page.locator('#cognome').inputValue()).toBe('Ferri Rossi')
  await choose('docs/tarvello.jpg')
  // Two failures in a row: the first request never gets through, so the cut stays open for another
  // try. The second is carried out and loses just its answer, which must end like a success.
  const undo = backend.fault('salva_dati.php', { gone: true })
  await confirm.click()
  expect(await said(page)).toContain('Non è stato possibile salvare la foto.')
  undo()
  backend.fault('salva_dati.php', { cut: 0, times: 1 })
  await confirm.click()
  await photoButton.waitFor()
  expect(giulia.foto).toMatch(/\/uploads\/.*\.png$/)
  expect(giulia.foto).not.toBe(before)
  expect((await record(page))?.foto).toBe(giulia.foto)
  // Measured from the uploaded file itself, so it shows that the cut was applied to what was sent
  // and not merely to the view.
  const size = await page.evaluate(async url => {
    const { width, height } = await createImageBitmap(await (await fetch(url)).blob())
    return [width, height]
  }, giulia.foto ?? '')
  expect(size).toEqual([194, 229])

  const remove = async () => {
    await photoButton.click()
    await button(page, 'Elimina la foto').click()
  }
  await fill(page, { indirizzo: 'Via Nuova 1' })
  // A refused deletion must leave everything as it was, including the address typed before it and
  // the picture in the header.
  const refuse = backend.fault('salva_dati.php', { body: 'errore' })
  await remove()
  await page.getByText('Non è stato possibile eliminare la foto.').waitFor()
  refuse()
  await photoButton.waitFor()
  expect(await page.locator('#indirizzo').inputValue()).toBe('Via Nuova 1')
  expect(await header()).toContain('foto_cliente.jpg')

  await remove()
  await soon(() => expect(giulia.foto).toBe(''))
  await soon(async () => expect(await header()).toBe('images/user-shape.svg'))
  // A file that is missing makes the reading fail, which is turned into 'none'. The local copy
  // must be gone before the restart without a network, or the old photo could come back from it.
  const file = () => inApp(page, ({ file_leggi }) => file_leggi('foto_cliente.jpg').catch(() => 'none'))
  await soon(async () => expect(await file()).toBe('none'))
  await context.setOffline(true)
  await restart(page)
  expect([(await record(page))?.foto, await header()]).toEqual(['', 'images/user-shape.svg'])
})

happensOnce('the renewal of a card', {
  service: 'richiesta_rinnovo.php',
  by: 'Anna',
  async ask(page) {
    await show(page, 'richiedi_rinnovo.html')
    for (const [id, value] of Object.entries({ giorno: '03', mese: '09', anno: '1985' }))
      await page.locator(`#${id}`).selectOption(value)
    await button(page, 'INVIA RICHIESTA').click()
  },
  // Gives 0 while Anna's card can be renewed and 1 once it cannot. It can rise no further, so it
  // tells that the renewal took place.
  count: ({ accounts }) => accounts.filter(({ nome, rinnovabile }) => nome === 'Anna' && rinnovabile === '0').length,
  told: texts.perfetto4,
  isUnique: true,
})

test.concurrent('an expired card is renewed with complete data', async ({ open, backend }) => {
  // Anna is the seventh customer; the gaps skip the five in between, so the order of that list
  // matters here.
  const [giulia, , , , , , anna] = customers(backend)
  const page = await open('app')
  await signIn(page, anna)
  await button(page, texts.marquee_rinnovo).click()
  const send = button(page, 'INVIA RICHIESTA')
  const alerts: string[] = []
  // This page uses the browser's own alerts and not the app's dialog, so `said` is no help. They
  // have to be accepted, as an open one holds up the page.
  page.on('dialog', dialog => {
    alerts.push(dialog.message())
    void dialog.accept()
  })
  await send.click()
  await soon(async () => expect(alerts).toEqual([texts.mancano_campi_obbligatori]))
  expect(await page.locator('.inputWarn').evaluateAll(all => all.map(({ id }) => id))).toEqual([
    'giorno',
    'mese',
    'anno',
  ])

  for (const [id, value] of Object.entries({ giorno: '03', mese: '09', anno: '1985' }))
    await page.locator(`#${id}`).selectOption(value)
  // Complete now, but the number is Giulia's. That is found out after the page's own checks have
  // passed.
  await fill(page, { cellulare: giulia.cellulare })
  await send.click()
  expect(await said(page)).toBe(texts.no_unique_cell)
  await fill(page, { cellulare: '333 1', password: 'bufala & più' })
  await send.click()
  await page.getByText(texts.perfetto4).waitFor()
  // The notice on the page has to go without a new sign-in.
  await button(page, texts.marquee_rinnovo).waitFor({ state: 'detached' })
  expect(anna).toMatchObject({
    data_nascita: '03/09/1985',
    cellulare: '333 1',
    password: 'bufala & più',
    rinnovabile: '0',
  })
  await inApp(page, ({ dati_cliente_online }) => dati_cliente_online())
  expect(await record(page)).toMatchObject({ rinnovabile: false, cellulare: '333 1' })
})

describe.concurrent('missing contacts', () => {
  test('are asked for before a sign-in ends', async ({ open, backend, context }) => {
    const [giulia, marco] = customers(backend)
    // The two other consents are set to different values, so that a save which overwrites them
    // with one value would be noticed at the end.
    Object.assign(marco, { email: '', consenso_privacy: 0, consenso_newsletter: 1, consenso_trasferimento: 0 })
    const page = await open('app')
    const url = 'complete_unlogged_customer_data.html'
    // Hands Marco's data over as a sign-in that has not ended yet; he is not signed in while this
    // page is open.
    await inApp(page, ({ openPage }, [url, loginInfo]) => openPage({ url, requestObject: { loginInfo } }), [
      url,
      marco,
    ] as const)
    const save = button(page, 'SALVA')
    await save.click()
    await page.locator('#email.inputWarn').waitFor()
    // He has a phone number, so the page asks for nothing but the address.
    expect(await page.locator('#cellulare').count()).toBe(0)
    await fill(page, { email: giulia.email })
    await save.click()
    expect(await said(page)).toBe(texts.accetta_privacy)
    await page.locator('#consenso_privacy').check()
    await save.click()
    // The checks come in this order: an empty address, then the consent, and last whether the
    // address belongs to somebody else.
    expect(await said(page)).toBe(texts.email_gia_registrata)
    const undo = backend.fault('salva_dati.php', { gone: true })
    await save.click()
    expect(await said(page)).toBe(texts.err_login)
    undo()
    await fill(page, { email: 'marco+1@example.com' })
    await save.click()
    await home(page)
    expect(marco).toMatchObject({
      email: 'marco+1@example.com',
      consenso_privacy: 1,
      consenso_newsletter: 1,
      consenso_trasferimento: 0,
    })
    // Waits until the new address is stored, since the restart below has no network to get it
    // from.
    await soon(async () => expect(await everythingKept(page)).toContain('marco+1'))
    await context.setOffline(true)
    await restart(page)
    expect((await record(page))?.email).toBe('marco+1@example.com')
  })

  const OWN_FORM = { useDynamicCustomerForm: 1 }
  // Each row has a title, the shop's options, the field to fill and the label of the button. A
  // form of the shop's own that has no fields falls back to the plain address field.
  test.for([
    ['shows her data and no fields', { dati_modificabili: '0' }, '#email', 'Salva'],
    ['closes what she has told once', OWN_FORM, '#DynamicCustomerFormField-7', 'Salva le modifiche'],
    ['does not ask for them in its form', { ...OWN_FORM, customerForm: { fields: [] } }, '#email', 'Salva'],
  ] as const)('can be told to a shop that %s', async ([, options, field, save], { open, backend }) => {
    const [giulia] = customers(backend)
    Object.assign(backend.shop.opzioni, options)
    const page = await open('app')
    await signIn(page, giulia)
    // Emptied in the backend and in the app alike. With an address left on one side, the page
    // might have nothing to ask or the other could be filled from it.
    giulia.email = ''
    await inApp(page, ({ updateLocalLoginData }) => updateLocalLoginData({ email: '' }))
    await show(page, 'anagrafica.html?dati_contatto_obbligatori=1')
    await page.locator(field).fill('giulia+1@example.com')
    await button(page, save).click()
    await soon(async () => expect((await record(page))?.email).toBe('giulia+1@example.com'))
    expect(giulia.email).toBe('giulia+1@example.com')
  })

  test('are added by who is signed in', async ({ open, backend }) => {
    const [giulia, marco] = customers(backend)
    giulia.cellulare = ''
    const page = await open('app')
    await signIn(page, giulia)
    await show(page, 'dati_obbligatori.html')
    const save = button(page, 'Salva')
    await fill(page, { cellulare: marco.cellulare })
    await save.click()
    expect(await said(page)).toBe(texts.no_unique_cell)
    await fill(page, { cellulare: '+39 333' })
    // The number is saved but the answer is lost. The page must still let her go on, with the same
    // number on both sides.
    backend.fault('salva_dati.php', { cut: 0, times: 1 })
    await save.click()
    await home(page)
    expect([giulia.cellulare, (await record(page))?.cellulare]).toEqual(['+39 333', '+39 333'])
  })
})
