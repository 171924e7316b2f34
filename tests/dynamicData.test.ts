/*
 * Drives the shop's own customer form in a browser page against a backend whose options, records
 * and faults each test sets. Most tests go through enter, which switches the form on, opens the
 * page and signs in, and then through openData, which waits for the form. What customers returns
 * are the backend's live records, so a test changes them to prepare a case and reads them to see
 * what was really stored. The first two tests run for each kind of app, the rest mainly for one,
 * and two cases are handed to happensOnce.
 */
import type { Page } from 'playwright-core'
import { describe, expect } from 'vitest'
import type { Backend, Fault } from '../backend/index'
import texts from '../public/lingua/it.lang.json'
import { back, button, home, inApp, KINDS, type Kind, restart, said, settled, show, soon, test, urls } from './app'
import { customers, everythingKept, goOn, record, signIn, waitForCustomer, who } from './customers'
import { happensOnce, keepsNoNames } from './once'

const SAVE = '#btn_salva'
const PHONE = '#formWrapper input[type=tel]'

type Open = (kind: Kind) => Promise<Page>

/** Signs in, where the shop has a form of its own. */
async function enter(open: Open, kind: Kind, backend: Backend) {
  // Set before the page opens, so that the first load of the shop's options already has it.
  backend.shop.opzioni.useDynamicCustomerForm = 1
  const page = await open(kind)
  await signIn(page, customers(backend)[0], kind)
  return page
}

/** Opens the customer's data, where the shop's form takes the place of the app's own. */
async function openData(page: Page, query = '') {
  await show(page, `anagrafica.html${query}`)
  // A plain locator fails when several elements match; last() lets the wait pass even if more than
  // one save button is in the document.
  await page.locator(SAVE).last().waitFor()
  await settled(page)
}

describe.concurrent.for(KINDS)('in the %s', kind => {
  test('a customer changes her data, and nothing that goes wrong takes them away', async ({ open, backend }) => {
    const [giulia, marco] = customers(backend)
    const page = await enter(open, kind, backend)
    await openData(page)
    expect(await urls(page)).toBe('home.html anagrafica.html')
    expect(await page.locator('.card-box').innerText()).toContain(giulia.codice_chiaro)
    const phone = page.locator(PHONE)
    expect(await phone.inputValue()).toBe(giulia.cellulare)

    await phone.fill('per favore')
    await page.locator(SAVE).click()
    await said(page)
    // The words hold no phone number, so the page has to refuse them itself: the empty list proves
    // that no request was sent.
    expect(backend.called('dynamic_customer_data_edit.php')).toEqual([])
    await phone.fill(marco.cellulare ?? '')
    await page.locator(SAVE).click()
    expect(await said(page)).toBe('Un altro cliente ha già questo numero di cellulare.')

    await phone.fill('+39 333 1002003')
    // HTML where JSON is due counts as a failed connection, like no answer at all. A well-formed
    // refusal with an empty message gets the text for a service that is not available.
    const failures: [Fault, string][] = [
      [{ gone: true }, texts.controlla_connessione],
      [{ body: '<h1>Manutenzione</h1>' }, texts.controlla_connessione],
      [{ body: '{"esito":"0","message":""}' }, texts.servizio_non_disponibile],
    ]
    for (const [fault, text] of failures) {
      const undo = backend.fault('dynamic_customer_data_edit.php', fault)
      await page.locator(SAVE).click()
      expect(await said(page)).toBe(text)
      // Lifted before the next round, so that each failure is met alone, and the save after the
      // loop meets none of them.
      undo()
    }
    // After three failures the field still holds what she typed, and the record still has her
    // first number. That one is written out, since giulia is the live record and would show a
    // change.
    expect([await phone.inputValue(), giulia.cellulare]).toEqual(['+39 333 1002003', '3330001001'])

    backend.fault('dynamic_customer_data_edit.php', { delay: 500 })
    await page.locator(SAVE).click()
    await page.getByText(texts.dati_salvati_correttamente).waitFor()
    // The message must outlast this second: the wait after it fails if the text has gone away by
    // itself.
    await page.waitForTimeout(1_000)
    await page.getByText(texts.dati_salvati_correttamente).waitFor()
    expect(giulia.cellulare).toBe('+39 333 1002003')
    await goOn(page, kind)
    // The server's record was checked above; this one is the page's, which must have taken over
    // the new number too.
    expect((await record(page))?.cellulare).toBe('+39 333 1002003')
  })

  test('a customer deletes her account, and nothing of her stays', async ({ open, backend }) => {
    const [giulia] = customers(backend)
    // The shop's own pages and pictures tell of nobody with this name and number.
    Object.assign(giulia, { nome: 'Ginevra', email: 'ginevra@example.com', codice_chiaro: '2700010010999' })
    // Taken out before the deletion, which may change the live record: the sign-in at the end
    // needs the old values.
    const { email, password } = giulia
    const page = await enter(open, kind, backend)
    await openData(page)
    // A locator is looked up anew at each use, so this one still works after openData has built
    // the page again.
    const remove = button(page, 'Elimina account')
    await remove.click()
    await button(page, 'No, annulla').click()
    await remove.click()
    await page.keyboard.press('Escape')
    // Neither the button that says no nor the Escape key may send anything.
    expect(backend.called('out/customer/delete')).toEqual([])

    const named = keepsNoNames(backend)
    // A message that the server gives in JSON is shown as it stands. An error page has none to
    // show, so the app's own text takes its place.
    for (const [fault, text] of [
      [{ body: '{"status":500,"message":"Errore interno"}' }, 'Errore interno'],
      [{ status: 500, body: '<h1>Errore</h1>' }, texts.servizio_non_disponibile],
    ] as const) {
      const undo = backend.fault('out/customer/delete', fault)
      await remove.click()
      await button(page, 'Si, elimina').click()
      await page.getByText(text).waitFor()
      // A deletion that failed must leave her signed in.
      expect(await who(page)).toBe('Ginevra')
      undo()
      named()
      await openData(page)
    }

    await remove.click()
    await button(page, 'Si, elimina').click()
    await page.getByText('Il tuo account è stato eliminato').waitFor()
    await goOn(page, kind)
    expect(await who(page)).toBe(false)
    await settled(page)
    // Clearing may go on after the message, hence the retries. The pattern takes up to 40
    // characters on either side of a find, so that a failure shows where her data stayed.
    await soon(async () =>
      expect((await everythingKept(page)).match(/.{0,40}(Ginevra|2700010010999|ginevra@).{0,40}/g)).toBeNull(),
    )
    // A new start would bring her back if anything kept on the device still signed her in.
    await restart(page)
    expect(await who(page)).toBe(false)
    await signIn(page, { email, password })
    expect(await said(page)).toBe(texts.email_non_registrata)
  })
})

/**
 * Does for happensOnce what enter does for the other tests: without it the shop's form would not
 * be switched on.
 */
const hasForm = ({ shop }: Backend) => Object.assign(shop.opzioni, { useDynamicCustomerForm: 1 })

happensOnce('a change of her data', {
  service: 'dynamic_customer_data_edit.php',
  by: 'Giulia',
  prepare: hasForm,
  async ask(page) {
    await openData(page)
    const phone = page.locator(PHONE)
    await phone.fill(`${await phone.inputValue()}5`)
    await page.locator(SAVE).click()
  },
  // The length tells how many changes were made, as each ask adds one digit to what the field
  // holds: 3330001001 counts 10 before and 11 after one change.
  count: ({ accounts }) => (accounts.find(({ nome }) => nome === 'Giulia')?.cellulare ?? '').length,
  told: texts.dati_salvati_correttamente,
})

happensOnce('the end of an account', {
  service: 'out/customer/delete',
  by: 'Giulia',
  prepare: hasForm,
  async ask(page) {
    await openData(page)
    await button(page, 'Elimina account').click()
    await button(page, 'Si, elimina').click()
  },
  // Counts by state, since a deleted account is looked for in the list and not expected to be
  // missing from it.
  count: ({ accounts }) => accounts.filter(({ stato }) => stato === 'eliminato').length,
  told: 'Il tuo account è stato eliminato',
  isUnique: true,
})

test.concurrent('who deletes her account and goes back is nobody there', async ({ open, backend }) => {
  const page = await enter(open, 'app', backend)
  await openData(page)
  // The fault strikes one call only, and the page must still find out that the account is deleted
  // and say so.
  backend.fault('out/customer/delete', { cut: 0, times: 1 })
  await button(page, 'Elimina account').click()
  await button(page, 'Si, elimina').click()
  await page.getByText('Il tuo account è stato eliminato').waitFor()
  await back(page)
  await waitForCustomer(page, false)
})

test.concurrent('an account that stays is no news for the next customer', async ({ open, backend }) => {
  const [giulia, marco] = customers(backend)
  const page = await enter(open, 'app', backend)
  await openData(page)
  // Both the deletion and the question about its outcome fail, so the app cannot know how it
  // ended. The first fault stays to the end; isBack lifts the second.
  backend.fault('out/customer/delete', { gone: true })
  const isBack = backend.fault('esito_richiesta.php', { gone: true })
  await button(page, 'Elimina account').click()
  await button(page, 'Si, elimina').click()
  // The request must have been made before the restart, or there would be no open outcome to ask
  // about.
  await backend.waitFor('out/customer/delete')
  await restart(page)
  await signIn(page, marco)
  isBack()
  // Counted before the event, so that the wait below is for a new question and not for an earlier
  // one.
  const asked = backend.called('esito_richiesta.php').length
  // Stands for the app coming back into view, which makes it ask for the outcome again, now with
  // Marco signed in.
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await backend.waitFor('esito_richiesta.php', asked + 1)
  await settled(page)
  // The page has settled first, as a count taken too early would be zero even if a dialog were on
  // its way.
  expect(await page.locator('.dialog').count()).toBe(0)
  await signIn(page, giulia)
  // The news was held back for Giulia, and she gets it at her next sign-in.
  expect(await said(page)).toContain('La richiesta non è arrivata')
})

test.concurrent('who deletes her account and closes the app is gone, even without a connection', async ({
  open,
  backend,
  context,
}) => {
  // Nor does a server help that keeps no names.
  keepsNoNames(backend)
  backend.fault('out/customer/delete', { cut: 0, times: 1 })
  const page = await enter(open, 'app', backend)
  await openData(page)
  await button(page, 'Elimina account').click()
  await button(page, 'Si, elimina').click()
  await page.getByText('Il tuo account è stato eliminato').waitFor()
  await waitForCustomer(page, false)
  await settled(page)
  // Without a connection the restarted app has only what it kept itself to go by, and that must
  // not name her.
  await context.setOffline(true)
  await restart(page)
  expect(await who(page)).toBe(false)
})

test.concurrent('a save that ends late leaves in who has signed in meanwhile', async ({ open, backend }) => {
  const [giulia, marco] = customers(backend)
  const page = await enter(open, 'app', backend)
  await openData(page)
  await page.locator(PHONE).fill('3331002003')
  // The delay leaves 1.5 seconds in which somebody else can sign in while the save is under way.
  backend.fault('dynamic_customer_data_edit.php', { delay: 1_500 })
  await page.locator(SAVE).click()
  await backend.waitFor('dynamic_customer_data_edit.php')
  // Signs Marco in directly inside the app. Here record is the argument passed in, not the
  // imported helper.
  await inApp(page, ({ login_fun }, record) => login_fun(JSON.stringify(record)), marco)
  await soon(() => expect(giulia.cellulare).toBe('3331002003'))
  await inApp(page, async ({ state }) => {
    // The server may have stored the number before the page has its answer, so the loader is
    // polled until it is gone. Only then could the late end of the save have put Giulia back.
    while (state.blockingLoader) await new Promise(resolve => setTimeout(resolve, 50))
  })
  await settled(page)
  expect(await who(page)).toBe('Marco')
})

test.concurrent('expired consents are renewed on a page with nothing else', async ({ open, backend }) => {
  const [giulia] = customers(backend)
  const page = await enter(open, 'app', backend)
  await openData(page)
  // The logout button shows that the page is complete, so the zero below does not come from
  // looking too early.
  await page.locator('#pulsanteLogout').waitFor()
  expect(await page.getByText('trattamento dei miei dati').count()).toBe(0)
  await openData(page, '?consentMode=1')
  await page.getByText('trattamento dei miei dati').waitFor()
  for (const other of ['.card-box', '#pulsanteLogout', '#btn_elimina'])
    expect(await page.locator(other).count()).toBe(0)
  expect(await button(page, 'Cambia la password').count()).toBe(0)
  await page.getByText('Scrivetemi quando').click()
  await page.locator(SAVE).click()
  await page.getByText(texts.dati_salvati_correttamente).waitFor()
  // One text was clicked, yet two consents must end at 1; the one for transfer, left alone, must
  // be 0.
  expect(giulia).toMatchObject({ consenso_privacy: 1, consenso_newsletter: 1, consenso_trasferimento: 0 })
})

test.concurrent('expired consents hold her back only while she can renew them', async ({ open, backend, context }) => {
  const [giulia] = customers(backend)
  Object.assign(giulia, { consentHasExpired: true, handleExpiredConsent: true })
  const page = await enter(open, 'app', backend)
  const understood = button(page, texts.ok_got_it)
  const openHome = () => inApp(page, ({ navigate }) => navigate('home'))
  const form = page.getByText('trattamento dei miei dati')
  await understood.click()
  await form.waitFor()
  // Going home leads back to the form as long as it can be filled in.
  await openHome()
  await form.waitFor()

  // Now the fields cannot be fetched, so she could not renew anything: going back must bring her
  // home.
  const undo = backend.fault('getCustomerFormFieldsValues.php', { gone: true })
  await openHome()
  await page.locator('.result-icon').waitFor()
  await back(page)
  await home(page)
  undo()

  await context.setOffline(true)
  await restart(page)
  expect(await understood.count()).toBe(0)
  await context.setOffline(false)

  // Switches the form off in the page's own options. Her consents are still expired after the
  // reload, but with no form to renew them she gets home without a message.
  await inApp(page, ({ state }) => {
    if (state.GRUPPO) state.GRUPPO.opzioni.useDynamicCustomerForm = 0
  })
  await inApp(page, ({ dati_cliente_online }) => dati_cliente_online())
  expect((await record(page))?.consentHasExpired).toBe(true)
  await openHome()
  await home(page)
  expect(await understood.count()).toBe(0)
})

test.concurrent('a checkout that lacks her contacts finds them marked', async ({ open, backend }) => {
  const [giulia] = customers(backend)
  const page = await enter(open, 'app', backend)
  const marked = () => page.locator('.dynamic-customer-form-item-error').allInnerTexts()
  await openData(page, '?dati_contatto_obbligatori=1')
  expect(await marked()).toEqual([])
  // Her contacts are emptied on the server and, below, in the app's own copy, so that the form
  // finds them in neither.
  Object.assign(giulia, { email: '', cellulare: '' })
  await inApp(page, ({ updateLocalLoginData }) => updateLocalLoginData({ email: '', cellulare: '' }))
  await openData(page, '?dati_contatto_obbligatori=1')
  await soon(async () =>
    expect(await marked()).toEqual([expect.stringMatching(/Cellulare/), expect.stringMatching(/E-mail/)]),
  )
})

test.concurrent('data that do not come leave a message, and no empty form', async ({ open, backend }) => {
  const page = await enter(open, 'app', backend)
  // With void the callback returns nothing, so it does not wait for a page whose data may fail to
  // come.
  const openPage = (url: string) => inApp(page, ({ apri }, url) => void apri(url), url)
  const pages = [
    'dynamic_customer_data_edit.html',
    `complete_unlogged_dynamic_customer_data.html?customerToken=${customers(backend)[0].token}`,
  ]
  for (const url of pages) {
    const undo = backend.fault('getCustomerFormFieldsValues.php', { body: 'Manutenzione' })
    await openPage(url)
    await page.getByText(texts.servizio_non_disponibile).waitFor()
    undo()
    const mended = backend.fault('getCustomerFormFieldsValues.php', { gone: true })
    await openPage(url)
    const retry = page.locator('.result-icon')
    await retry.waitFor()
    // Lifted before the tap, so that the same page must recover by asking again.
    mended()
    await retry.click()
    await page.locator(PHONE).waitFor()
    await settled(page)
  }
  // Without a token there is nobody to ask about: the message must come with no further request,
  // so the count stays the same.
  const asked = backend.called('getCustomerFormFieldsValues.php').length
  await openPage('complete_unlogged_dynamic_customer_data.html')
  await page.getByText(texts.servizio_non_disponibile).waitFor()
  expect(backend.called('getCustomerFormFieldsValues.php')).toHaveLength(asked)
})
