/*
 * Follows a push from the backend to what the customer sees, with the app in front, behind another
 * one, closed or just starting. Most tests open the app, wait until the backend knows the device,
 * send a push and then read the notice, the dialog, the phone's own list or the stack of open
 * pages. The backend's record of the phone shows the other direction: permission, customer,
 * position and which messages were read. Waiting for that record comes first because a push needs
 * a device that is already known. The last tests cover registration, the position and the web
 * version.
 */
import type { BrowserContext, Page } from 'playwright-core'
import { describe, expect } from 'vitest'
import type { Backend } from '../backend/index'
import type { Push } from '../backend/people/phones'
import {
  back,
  button,
  home,
  inApp,
  onward,
  pageSource,
  restart,
  said,
  settled,
  show,
  signal,
  soon,
  test,
  urls,
} from './app'
import { customers, signIn, signOut, waitForCustomer } from './customers'
import { fillCart, noon } from './ordering'

/**
 * The page copies its id parameter into the document title, so a test can tell that the address
 * arrived with its query and not just that the page opened.
 */
const OFFER = pageSource('Offer', 'onShown() { document.title = this.request.id }')
const offer = (page: Page) => page.getByRole('heading', { name: 'Offer', level: 2 }).waitFor()
const notice = (page: Page) => page.locator('#notification_content')

/**
 * The fields in more come last and so override the defaults, the type and the address included. An
 * empty azione makes a push that leads nowhere.
 */
const invitation = (more: Push['additionalData'] = {}, message = 'An offer'): Push => ({
  title: 'From us',
  message,
  additionalData: { tipo: 'generico', azione: 'offer.html?id=4', azione_descrizione: 'The offer', ...more },
})
/**
 * An empty tipo is what makes the app show a dialog to be read, where an invitation gives a notice
 * to be tapped.
 */
const news = (more: Push['additionalData'] = {}): Push => invitation({ tipo: '', ...more }, 'Some <b>news</b>')

/** Resolves once the shop can reach this device, and knows whose it is. */
const reached = ({ phones }: Backend, customer?: string | number) =>
  soon(() => expect(phones[0]).toMatchObject({ isAllowed: true, customer }))

/** The app goes behind another one, or comes back. */
const turn = (page: Page, visibility: 'hidden' | 'visible') =>
  page.evaluate(state => {
    // The property is defined again on each turn, which would throw without configurable. No event
    // is fired, so the app notices the change only when it looks.
    Object.defineProperty(document, 'visibilityState', { value: state, configurable: true })
  }, visibility)

const list = (page: Page) => page.evaluate(() => window.device?.push.list.map(({ message }) => message))

/** Closes the app, sends, and taps what the phone then shows in its list. Gives the page of the app that this starts. */
async function tapWhileClosed(page: Page, backend: Backend, push: Push, context: BrowserContext) {
  // Leaving the page ends the app. The push may go out only once the backend has seen the
  // connection drop, or it would still be delivered to the running app instead of the phone's
  // list.
  await page.goto('about:blank')
  await soon(() => expect(backend.phones[0]?.line).toBeUndefined())
  backend.push(push)
  const desk = await context.newPage()
  await desk.goto(`${backend.url}/app/webservice/push.php?chiave=${backend.key}`)
  await button(desk, 'Tocca').click()
  // The tap turns this same page into the started app, so the caller goes on with it and no longer
  // with the page passed in.
  return desk
}

describe.concurrent('a push', () => {
  test('in front is a notice, whose page opens over the home', async ({ open, addPage, backend }) => {
    const page = await open('app')
    await addPage('offer', OFFER)
    await reached(backend)
    await show(page, 'eventi.html')
    for (const name of ['One', 'Two', 'Three']) backend.push(invitation({}, `<i>${name}</i> &amp; more`))
    // Of three pushes in a row the last is the one on show. Its tags are gone and &amp;amp; has
    // become a plain ampersand.
    await notice(page).getByText('Three & more').click()
    await offer(page)
    // The events page is no longer in the stack: a tapped notice puts its page directly over the
    // home.
    expect([await page.title(), await urls(page)]).toEqual(['4', 'home.html offer.html?id=4'])
    await soon(async () => expect(await notice(page).isVisible()).toBe(false))
    await back(page)
    await home(page)
    expect(await page.locator('#home_container').isVisible()).toBe(true)

    // What its flags say.
    backend.push(invitation({ showMessage: 1, dati: { hideForeground: 1 } }, 'Hidden'))
    // Flags count both beside the address and inside dati. The push before this one asked to stay
    // hidden in front, so the first dialog to be read must be this one.
    backend.push(invitation({ dati: { showMessage: 1 }, azione: '' }, 'Read me'))
    expect(await said(page)).toBe('Read me')
    backend.push(invitation({ azione: 'oggi.html', dati: { apriRemoto: '1' } }))
    // A tap that comes with it was meant for what it covers.
    await notice(page).click()
    // The first click comes together with the notice and must do nothing. After this pause the
    // second click is taken as meant for it.
    await page.waitForTimeout(300)
    await notice(page).click()
    await page.getByText('Ingredienti e allergeni').waitFor()
    // It goes by itself. The older service has another form for it.
    await page.evaluate(() => Object.assign(window.device?.push ?? {}, { kind: 'older' }))
    // Installed before the push, so that the timer that removes the notice runs on this clock and
    // ten seconds pass at once.
    await page.clock.install()
    backend.push(invitation())
    await notice(page).waitFor()
    await page.clock.runFor(10_000)
    await notice(page).waitFor({ state: 'hidden' })
  })

  test('for everybody is read at once, counts as read, and stays in the list', async ({ open, addPage, backend }) => {
    const page = await open('app')
    await addPage('offer', OFFER)
    await reached(backend)
    // Local storage holds strings, hence '5' and not 5. The two numbers are the current and the
    // read messages, and both go up together when the news is read.
    const counts = () => page.evaluate(() => [localStorage.notifiche_correnti, localStorage.notifiche_lette])
    await soon(async () => expect(await counts()).toEqual(['5', '5']))
    await show(page, 'eventi.html')
    backend.push(news())
    expect(await said(page)).toBe('Some news')
    await offer(page)
    // Unlike the page of a notice, this one opens over the page she was on, so the events page
    // stays beneath it.
    expect([await urls(page), await counts()]).toEqual(['home.html eventi.html offer.html?id=4', ['6', '6']])
    await soon(() => expect([...(backend.phones[0]?.read ?? [])]).toEqual(['1']))
    await show(page, 'notifiche.html')
    await button(page, 'From us').waitFor()

    // A trial goes to the devices for trials, and is not counted.
    backend.push(news({ test: 1 }))
    // The trial sent just before must not appear, as this is not yet a device for trials. The link
    // makes it one, and the next trial is shown.
    await page.evaluate(() => void window.device?.openLink('tarvello://?azione=configura_test_device&pid=27'))
    await said(page)
    backend.push(news({ test: 1, azione: '' }))
    expect([await said(page), await counts()]).toEqual(['Some news', ['6', '6']])
    // The single call belongs to the first news; neither trial reports that it was read.
    expect(backend.called('notifica_visualizzata.php').length).toBe(1)
  })

  test('read without a network is told once there is one, after a restart too', async ({ open, backend, context }) => {
    const page = await open('app')
    await reached(backend)
    backend.push(news({ azione: '' }))
    backend.push(news({ azione: '' }))
    // Both pushes are sent before the service is made to fail, and the dialog shows that they are
    // arriving. Reading them happens only after that.
    await page.locator('.dialog').waitFor()
    const lost = backend.fault('notifica_visualizzata.php', { gone: true })
    for (const _ of [1, 2]) await said(page)
    await context.setOffline(true)
    // The clock is installed before the restart, so the new start sets its timers on it. The
    // eleven seconds below then bring the next attempt to report.
    await page.clock.install()
    await restart(page)
    await context.setOffline(false)
    lost()
    await page.clock.runFor(11_000)
    await soon(() => expect([...(backend.phones[0]?.read ?? [])].sort()).toEqual(['1', '2']))
    // Each unreported reading leaves an entry with this prefix. They must be gone once the backend
    // has them, or they would be told again.
    const entries = () => page.evaluate(() => Object.keys(localStorage).filter(key => key.startsWith('notifica_')))
    await soon(async () => expect(await entries()).toEqual([]))
  })

  test('waits in the phone’s list, and opens its page when it is tapped', async ({
    open,
    addPage,
    backend,
    context,
  }) => {
    // The app takes what the shop says now, not at the start after this one.
    backend.shop.opzioni.aggiornamento_app_veloce = '1'
    const page = await open('app')
    await addPage('offer', OFFER)
    await reached(backend)
    // While the app is hidden, a push goes to the phone's list and no notice is drawn.
    await turn(page, 'hidden')
    backend.push(invitation())
    await soon(async () => expect(await list(page)).toEqual(['An offer']))
    await turn(page, 'visible')
    await page.evaluate(() => window.device?.push.tap())
    await offer(page)
    // The tap also takes the message off the list, which is why it comes back empty.
    expect([await urls(page), await list(page)]).toEqual(['home.html offer.html?id=4', []])

    const started = await tapWhileClosed(page, backend, invitation(), context)
    await offer(started)
    expect([await urls(started), await list(started)]).toEqual(['home.html offer.html?id=4', []])
    // Nor is it lost when the start has to begin anew.
    backend.shop.app_version = '2.0.0'
    // The higher app version makes this start fetch the app anew, as the call to zip.php confirms.
    // The tapped push has to survive that second beginning.
    const again = await tapWhileClosed(started, backend, invitation({}, 'Once more'), context)
    await offer(again)
    expect(backend.called('zip.php').length).toBeGreaterThan(0)
    // One that comes with the start is not lost.
    await restart(again)
    // Sent without waiting for the device to be known again, so that it falls into the start
    // itself.
    backend.push(invitation({}, 'At once'))
    await notice(again).getByText('At once').waitFor()
  })

  test('that starts the app shows a place outside over the home', async ({ open, backend, context }) => {
    const page = await open('app')
    await reached(backend)
    // The wait for the new page is set up before the navigation, since an event that fires earlier
    // would be missed.
    const outside = context.waitForEvent('page')
    // The space before the address is deliberate input: the app has to trim it and still see a
    // place outside.
    const push = invitation({ azione: ` ${backend.url}/app/webservice/posta.php` })
    await page.goto(`${page.url()}?push=${encodeURIComponent(JSON.stringify(push))}`)
    await (await outside).waitForURL(/posta/)
    expect(await page.locator('#home_container').isVisible()).toBe(true)
  })

  test('opens its page after the sign-in, and after the PIN', async ({ open, addPage, backend, context }) => {
    const [giulia] = customers(backend)
    giulia.pin_avvio_richiesto = true
    backend.shop.opzioni.login_obbligatorio = '1'
    // With sign-in required and no orders without one, the app starts on the form. The ready step
    // therefore waits for the form, as the home would not come up.
    Object.assign(backend.shop.opzioni, { appAreas: { allow_unlogged_orders: { enable_in_app: false } } })
    const form = (page: Page) => page.locator('.sign-in').waitFor()
    const page = await open('app', { ready: form })
    await addPage('offer', OFFER)
    // A bare page takes the place of the real one, so the test itself does what entering the PIN
    // does: set the flag and go home.
    await addPage('commerciante_controlla_pin', pageSource('PIN'))
    await reached(backend)
    const started = await tapWhileClosed(page, backend, invitation(), context)
    await form(started)
    await signIn(started, giulia)
    const pin = started.getByRole('heading', { name: 'PIN', level: 2 })
    await pin.waitFor()
    // Neither does a link open anything over it.
    await inApp(started, ({ run }) => void run({ do: 'page', url: 'offer.html' }))
    await settled(started)
    expect(await pin.isVisible()).toBe(true)
    // The PIN page says so, and goes home.
    const enter = () =>
      inApp(started, ({ state, navigate }) => {
        state.PIN_INSERITO = true
        return navigate('home')
      })
    // The first way home leads to the page of the push. The second must stay at home, which shows
    // that the push is used only once.
    await enter()
    await offer(started)
    await enter()
    await settled(started)
    expect(await started.locator('#home_container').isVisible()).toBe(true)
  })

  test('waits until she has read that her consents are saved', async ({ open, addPage, backend }) => {
    const [giulia] = customers(backend)
    Object.assign(backend.shop.opzioni, { useDynamicCustomerForm: '1' })
    const page = await open('app')
    await addPage('offer', OFFER)
    // Changed after the app has opened but before the sign-in, so the customer arrives with
    // consents that have to be renewed.
    Object.assign(giulia, { consentHasExpired: true, handleExpiredConsent: true })
    await signIn(page, giulia)
    await page.goto(`${page.url()}?push=${encodeURIComponent(JSON.stringify(invitation()))}`)
    await page.locator('#htmlAlertButton').click()
    await page.getByText('Accetto tutti i consensi').click()
    await button(page, 'Salva le modifiche').click()
    // The offer may open only after this last step. If it came sooner, it would cover the message
    // that the consents are saved.
    await onward(page).click()
    await offer(page)
  })

  test('reaches only whom it is for', async ({ open, backend }) => {
    const [giulia, marco] = customers(backend)
    const page = await open('app')
    await reached(backend)
    await signIn(page, giulia)
    // Waits for the backend to link the device to this customer, since the push below is addressed
    // by her id.
    await reached(backend, giulia.id)
    await turn(page, 'hidden')
    backend.push({ ...invitation({}, 'For Giulia'), to: String(giulia.id) })
    await soon(async () => expect(await list(page)).toEqual(['For Giulia']))
    await turn(page, 'visible')
    await signOut(page)
    await reached(backend, undefined)
    // Signing out also clears messages already lying in the phone's list, so the next person does
    // not find them.
    expect(await list(page)).toEqual([])
    await signIn(page, marco)
    await reached(backend, marco.id)
    backend.push({ ...invitation({}, 'For Giulia'), to: String(giulia.id) })
    // Sent after the one for the other customer. Once this notice is up, a count of one shows that
    // the earlier push was not displayed.
    backend.push({ ...invitation({}, 'For Marco'), to: String(marco.id) })
    await notice(page).getByText('For Marco').waitFor()
    expect(await notice(page).count()).toBe(1)
  })

  test('is data, whoever has written it', async ({ open, backend, context }) => {
    const page = await open('app')
    await signIn(page, customers(backend)[0])
    await reached(backend, customers(backend)[0].id)
    // Any request for such an address is answered with a valid page, so a page that failed to open
    // cannot be put down to a missing answer.
    backend.fault(/evil/, { body: pageSource('Evil') })
    // Links and buttons must vanish together with their words, which leaves just the first word.
    // Had any of the handlers run, the customer would no longer be signed in at the end.
    const out = `Bye<a href="javascript:logout()">now</a><button onclick="logout()">or later</button><img src=x onerror="logout()">`
    backend.push({ title: '', message: out, additionalData: { azione: 'javascript:alert(1)' } })
    expect(await said(page)).toBe('Bye')
    for (const azione of [`${backend.url}/evil.html`, '../evil.html', '//localhost/evil.html']) {
      // Only the full address opens a page outside. For the other two outside is false, and
      // awaiting that passes at once.
      const outside = azione.startsWith('http') && context.waitForEvent('page')
      backend.push({ title: '', message: azione, additionalData: { azione, apriRemoto: 1 } })
      expect(await said(page)).toBe(azione)
      await outside
    }
    // What the wallet has left is heard once; what nobody can read, never.
    const left = (text: string) => page.evaluate(text => localStorage.setItem('notifica_portfolio', text), text)
    await left('{"message":')
    await restart(page)
    // A text that is not valid JSON is removed at the start as well, so it cannot come up again at
    // each later one.
    await soon(async () => expect(await page.evaluate(() => localStorage.notifica_portfolio)).toBeUndefined())
    await left(JSON.stringify({ message: 'From the wallet', additionalData: { test: 1 } }))
    await restart(page)
    expect(await said(page)).toBe('From the wallet')
    await waitForCustomer(page, 'Giulia')
    expect(backend.calls.filter(({ name }) => name.endsWith('evil.js'))).toEqual([])
  })

  test('waits for an order that is on its way', async ({ open, addPage, backend }) => {
    // A fixed noon in the kitchen keeps the choice of timeslots from depending on when the test
    // runs.
    backend.kitchen.now = noon
    const page = await open('app')
    await addPage('offer', OFFER)
    await signIn(page, customers(backend)[0])
    await reached(backend, customers(backend)[0].id)
    await fillCart(page, { id: 401 })
    await inApp(page, ({ run }) => run({ do: 'checkout' }))
    await page.locator('.line-row').waitFor()
    // Somebody at the shop adds a portion, and says so.
    const [line] = [...backend.kitchen.carts.values()].at(-1)?.items ?? []
    // Only the kitchen's cart changes here. The row on screen turns to 3 because the push carries
    // refreshCart, which works although the notice itself is hidden.
    Object.assign(line ?? {}, { quantity: 3 })
    backend.push(invitation({ showMessage: 1, hideForeground: 1, refreshCart: 1 }))
    await soon(async () => expect(await page.locator('.line-row').innerText()).toMatch(/^3/))
    await page.locator('.timeslots button:enabled').nth(2).click()
    await page.getByRole('radio', { name: 'Contanti' }).click()
    await settled(page)
    // Switched off before the order is placed, so that the word about notifications is due right
    // after it.
    await page.evaluate(() => Object.assign(window.device?.push ?? {}, { allowed: false }))
    const { until, give } = signal()
    // The answer to the checkout is held back. This keeps the order on its way while the next push
    // arrives.
    backend.fault('out/selforder/checkout', { until, times: 1 })
    await page.locator('.modal-view .footer .pulsante').click()
    await said(page, 'Sì')
    // Fired at the device itself and not sent through the backend, so it arrives even with
    // permission off.
    await page.evaluate(() =>
      window.device?.fire('push', { additionalData: { tipo: 'generico', azione: 'offer.html' } }),
    )
    give()
    // Who has ordered is told that she will not hear of it.
    await page.getByText('Le notifiche sono spente').waitFor()
    await button(page, 'Non ora').click()
    // What has been pushed meanwhile does not cover that the order is placed.
    await onward(page).click()
    await offer(page)
    expect(backend.kitchen.orders.length).toBeGreaterThan(0)
  })
})

test.concurrent('a device says by which service it is reached, and whether it wants to be', async ({
  open,
  backend,
}) => {
  const page = await open('app', {
    ready: async page => {
      // The ready step changes the device before the app reaches the home, so that the first
      // registration already meets another service and a failure.
      await page.evaluate(() => Object.assign(window.device?.push ?? {}, { kind: 'huawei', fails: true }))
      await home(page)
    },
  })
  const { fields } = await backend.waitFor('push_register.php')
  // A device without a token still registers: the token goes as the text null, consent as 0, and
  // the last flag names the service. The slice also fixes the order of these fields.
  expect(fields.slice(0, 4)).toEqual([
    ['push_token', 'null'],
    ['android_push_sender_id', '100000000000'],
    ['consenso', '0'],
    ['huawei', '1'],
  ])
  await page.evaluate(() => Object.assign(window.device?.push ?? {}, { kind: 'usual' }))
  // The rejection is turned into a value, so the test can compare the reason it carries.
  expect(await inApp(page, ({ check_push_permission }) => check_push_permission().catch(reason => reason))).toEqual({
    reason: 'error',
  })
  // The usual one says why it does not take the device.
  await page.reload()
  // A reload brings the device back with its initial settings, so the failure has to be set again.
  await page.evaluate(() => Object.assign(window.device?.push ?? {}, { fails: true }))
  expect(await said(page)).toBe('message: SERVICE_NOT_AVAILABLE')
})

test.concurrent('the shop hears where a device is, on an iPhone after a word about it', async ({
  open,
  backend,
  context,
}) => {
  // Granted in the browser beforehand, so the only question that can appear is the app's own.
  await context.grantPermissions(['geolocation'])
  await context.setGeolocation({ latitude: 44.49, longitude: 11.34 })
  const page = await open('app', {
    ready: async page => {
      // Copies the device's record with another platform, before the app gets as far as the home.
      await page.evaluate(() =>
        Object.assign(window.device ?? {}, { record: { ...window.host?.device, platform: 'iOS' } }),
      )
      await home(page)
    },
  })
  const question = page.getByText('Con la tua posizione')
  await question.waitFor()
  // Nothing may be sent until she has answered the explanation.
  expect(backend.called('current_position.php')).toEqual([])
  // The first report is refused once, so the position can reach the phone's record only through
  // another attempt.
  backend.fault('current_position.php', { body: '{"message":"ko"}', times: 1 })
  await page.locator('#htmlAlert').getByRole('button', { name: 'Ok' }).click()
  await soon(() => expect(backend.phones[0]?.place).toEqual({ latitude: '44.49', longitude: '11.34' }))
  await restart(page)
  // Three calls in all: the refused one, its repetition and one after the restart, which no longer
  // asks her.
  await backend.waitFor('current_position.php', 3)
  expect(await question.count()).toBe(0)
})

test.concurrent('the web version knows of none', async ({ open, page, backend }) => {
  // Installed before the app opens, so that a delayed registration would be set on this clock.
  // Five seconds pass both before and after the sign-in, as either could set one off.
  await page.clock.install()
  await open('web')
  await page.clock.runFor(5_000)
  await signIn(page, customers(backend)[0], 'web')
  await page.clock.runFor(5_000)
  await settled(page)
  expect([backend.called('push_register.php'), backend.phones]).toEqual([[], []])
})
