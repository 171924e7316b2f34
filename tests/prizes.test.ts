/*
 * Follows prizes from the catalogue to the pickup code and checks that points are spent once, even
 * when answers are late, lost or refused. Most tests sign a customer in, open a prize through
 * openPrize, set a fault on the ordering service and press the button. They then compare three
 * views that must agree: the balance on the page, the points in the backend's account and the
 * number of calls it received. The customer objects are the backend's own records, so their points
 * change as orders arrive, and a test may set them to play spending elsewhere.
 */
import type { Page } from 'playwright-core'
import { describe, expect } from 'vitest'
import {
  back,
  button,
  choice,
  home,
  inApp,
  KINDS,
  onward,
  restart,
  said,
  settled,
  show,
  signal,
  soon,
  test,
  urls,
} from './app'
import { customers, everythingKept, signIn, signOut } from './customers'
import { happensOnce, keepsNoNames, warns } from './once'

const GET = 'Ottieni premio'
const GLASS = 'Un calice della casa'
const rows = (page: Page) => page.locator('.prize-row')
const code = (page: Page) => page.locator('.pickup-code figcaption')
/**
 * The balance as shown on the page; the tests compare it with the account in the backend to catch
 * a page that lags behind.
 */
const balance = (page: Page) => page.locator('#dc_saldo_punti').innerText()

/** Opens the catalogue, and the prize of a name from it. */
async function openPrize(page: Page, name = GLASS) {
  await show(page, 'catalogo_premi.html', 'Premi')
  // The last button of the first pager leads to the next page of the list.
  const next = page.locator('.pager').first().getByRole('button').last()
  const row = page.getByRole('button', { name })
  // The list must be there before the loop, because isVisible answers at once and does not wait.
  await page.getByText('Tot.: 7').first().waitFor()
  // Turns pages until the row shows. The name has to be in the catalogue, as nothing else ends the
  // loop.
  while (!(await row.isVisible())) await next.click()
  await row.click()
  await page.locator('.prize-page h2').waitFor()
  await settled(page)
}

describe.concurrent.for(KINDS)('in the %s', kind => {
  test('points become a prize, and the balance is right everywhere', async ({ open, backend }) => {
    const [giulia] = customers(backend)
    const page = await open(kind)
    await signIn(page, giulia, kind)
    await button(page, 'Premi').click()
    await page.getByText('Tot.: 7').first().waitFor()
    // Rows of other pages may be present but hidden, so only the visible ones are counted: three
    // of the seven.
    expect(await rows(page).locator('visible=true').count()).toBe(3)
    await settled(page)
    await rows(page).filter({ hasText: GLASS }).click()
    // The answer takes 300 ms, so the second click of the double click lands while the first order
    // is still under way. It must not become a second call.
    backend.fault('ordina_premio.php', { delay: 300 })
    await button(page, GET).dblclick()
    await onward(page).click()

    await code(page).waitFor()
    expect(await code(page).innerText()).toMatch(/^1reg1[A-Z0-9]{8}$/)
    expect(await page.locator('.pickup-state').innerText()).toBe('DA RITIRARE')
    expect(await page.locator('.qr-code').boundingBox()).toMatchObject({ width: 156, height: 156 })
    // The glass costs 50 points: 240 - 50 = 190, on the page and in the account alike.
    expect([await balance(page), giulia.saldo_punti]).toEqual(['190', '190'])
    expect(backend.called('ordina_premio.php')).toHaveLength(1)
    await back(page)
    await page.getByText('Tot.: 7').first().waitFor()
    // One step back from the code leads to the catalogue, with nothing of the ordering left in
    // between.
    expect(await urls(page)).toBe('home.html catalogo_premi.html')
    expect(await balance(page)).toBe('190')

    await show(page, 'transazioni.html')
    await page.getByText('Premio ordinato').first().waitFor()
    expect(await page.locator('.card-movement').first().innerText()).toMatch(/Un calice della casa/)
    if (kind === 'app') await restart(page)
    // In the app this is read after a restart, so the new balance must outlive the running page.
    expect(await inApp(page, ({ state }) => Number(state.DATI?.saldo_punti))).toBe(190)
  })

  test('whoever has brought a friend is thanked with points, and so is the friend', async ({ open, backend }) => {
    const [giulia, marco] = customers(backend)
    const page = await open(kind)
    await show(page, 'bring_a_friend.html')
    await button(page, 'Accedi con la tua e-mail').click()
    await page.locator('#email').fill(marco.email)
    await page.locator('#password').fill(marco.password)
    await page.keyboard.press('Enter')
    await page.locator('#referral-code').waitFor()
    expect(await page.locator('#referral-code').inputValue()).toBe('MARCO-1002')
    expect(await button(page, 'Condividi').count()).toBe(kind === 'app' ? 1 : 0)

    await settled(page)
    await button(page, /Ti ha portato qualcuno/).click()
    await settled(page)
    const apply = async (code: string) => {
      await page.locator('input.code').last().fill(code)
      await button(page, 'Applica').click()
    }
    // Her friend's own code in small letters: it is still recognised as his own and refused, so
    // case does not matter.
    await apply('marco-1002')
    expect(await said(page)).toContain('il tuo codice')
    // The answer gets lost on its way: what has been given is not given again.
    backend.fault('out/customer/bring-a-friend/referral', { cut: 0, times: 1 })
    await apply('Giulia-1001')
    await page.getByText('50 per Giulia').waitFor()
    expect(await inApp(page, ({ NavigationService }) => NavigationService.stack.length)).toBe(0)
    // Both get 50 points, and once only although the first answer was lost: 240 + 50 = 290 and
    // 1315 + 50 = 1365.
    expect([giulia.saldo_punti, marco.saldo_punti]).toEqual(['290', '1365'])
    await soon(async () => expect(await inApp(page, ({ state }) => state.DATI?.saldo_punti)).toBe(1365))
    await onward(page).click()
    await home(page)
    await show(page, 'bring_a_friend.html')
    await page.locator('#referral-code').waitFor()
    // Whoever has named a friend is not offered the question again.
    expect(await button(page, /Ti ha portato qualcuno/).count()).toBe(0)
  })
})

happensOnce('a prize', {
  service: 'ordina_premio.php',
  by: 'Giulia',
  async ask(page) {
    await openPrize(page)
    await button(page, GET).click()
  },
  // Turns spent points into a number of prizes: 240 points left give 0, 190 give 1, and 140 would
  // betray a second order.
  count: ({ accounts }) => (240 - Number(accounts[0].saldo_punti)) / 50,
  told: 'Il premio è tuo',
})

describe.concurrent('an order whose answer gets lost', () => {
  test('is found among her prizes, where the server keeps no names', async ({ open, backend }) => {
    const [giulia] = customers(backend)
    const page = await open('app')
    await signIn(page, giulia)
    await openPrize(page)
    keepsNoNames(backend)
    // The order arrives but its answer is cut off once. The app must find the prize among those
    // she owns and show its code, without spending another 50 points.
    backend.fault('ordina_premio.php', { cut: 0, times: 1 })
    await button(page, GET).click()
    await onward(page).click()
    await code(page).waitFor()
    expect([await balance(page), giulia.saldo_punti]).toEqual(['190', '190'])

    // Her prizes were out of reach: one that she has got since proves nothing.
    await openPrize(page)
    // With both services gone, the app can neither order nor look up what she already has, so it
    // can only say that it does not know.
    const gone = backend.fault('dati_gruppo.php', { gone: true })
    const lost = backend.fault('ordina_premio.php', { gone: true })
    await button(page, GET).click()
    expect(await said(page)).toContain('non sappiamo')
    gone()
    lost()
    await button(page, GET).click()
    // She already owns the same prize from the first half, so the app cannot tell whether the last
    // try worked and asks her. "No" leaves the 190 points alone; "Sì" below orders again and
    // leaves 140.
    expect(await said(page, 'No')).toContain('Un calice della casa')
    expect(giulia.saldo_punti).toBe('190')
    await button(page, GET).click()
    await said(page, 'Sì')
    await onward(page).waitFor()
    expect(giulia.saldo_punti).toBe('140')
  })

  test('or stands behind a warning of the server’s is no refusal', async ({ open, backend }) => {
    const [giulia] = customers(backend)
    const page = await open('app')
    await signIn(page, giulia)
    keepsNoNames(backend)
    await openPrize(page)
    // Here the server's text is a true refusal: it is shown as it stands and no points are taken.
    const refused = backend.fault('ordina_premio.php', { body: 'È rimasto solo quello in vetrina.' })
    await button(page, GET).click()
    expect(await said(page)).toBe('È rimasto solo quello in vetrina.')
    refused()
    await warns(page, 'ordina_premio.php')
    await button(page, GET).click()
    await onward(page).waitFor()
    // Two calls, the refused one and the one with the warning, but points for a single prize.
    expect([giulia.saldo_punti, backend.called('ordina_premio.php').length]).toEqual(['190', 2])
  })

  test('is one with that of another window', async ({ open, backend, context }) => {
    const [giulia] = customers(backend)
    const page = await open('web')
    await signIn(page, giulia, 'web')
    // A second page of the same context shares the browser's storage with the first, as two
    // windows of one customer would.
    const other = await context.newPage()
    await other.goto(backend.web())
    await home(other)
    await signIn(other, giulia, 'web')
    await Promise.all([page, other].map(one => openPrize(one)))
    const { until, give } = signal()
    backend.fault('ordina_premio.php', { until })
    await button(page, GET).click()
    // The second window orders only after the first order has reached the backend, where it is
    // held. It must then be told to wait instead of sending its own, which the single call below
    // confirms.
    await backend.waitFor('ordina_premio.php')
    await button(other, GET).click()
    expect(await said(other)).toContain('in un')
    give()
    await onward(page).waitFor()
    expect([giulia.saldo_punti, backend.called('ordina_premio.php').length]).toEqual(['190', 1])
  })

  test('is nobody else’s in the same browser', async ({ open, backend, page }) => {
    const [giulia, marco] = customers(backend)
    await open('web')
    await signIn(page, giulia, 'web')
    await openPrize(page)
    const { until, give } = signal()
    const answered = backend.fault('ordina_premio.php', { until })
    await button(page, GET).click()
    await backend.waitFor('ordina_premio.php')
    // Nobody signs out by closing a window.
    await page.goto(backend.web())
    give()
    answered()
    await home(page)
    await signIn(page, marco, 'web')
    await openPrize(page)
    await button(page, GET).click()
    await onward(page).waitFor()
    // Marco's order is his own and not taken for Giulia's pending one: 1315 - 50 = 1265.
    expect(marco.saldo_punti).toBe('1265')
  })
})

describe.concurrent('a prize', () => {
  test('for the reduced price leaves her the rest of her points, whoever answers next', async ({ open, backend }) => {
    const [giulia] = customers(backend)
    // Too few points for the full price, which leads to the question about paying the rest at the
    // till.
    giulia.saldo_punti = '150'
    const page = await open('app')
    await signIn(page, giulia)
    await openPrize(page, 'Una pizza margherita')
    // With the login service gone, a fresh balance cannot come from there, yet the app must end up
    // with the same number as the account.
    backend.fault('login.php', { gone: true })
    await button(page, GET).click()
    expect(await said(page, 'Sì')).toContain('alla cassa')
    await onward(page).waitFor()
    expect(await inApp(page, ({ state }) => state.DATI?.saldo_punti)).toBe(Number(giulia.saldo_punti))
  })

  test('that costs other points than she has seen is a question', async ({ open, backend }) => {
    const [giulia] = customers(backend)
    const page = await open('app')
    await signIn(page, giulia)
    await openPrize(page, 'Una pizza margherita')
    // She has spent some of her points elsewhere.
    giulia.saldo_punti = '150'
    // The app is made to believe in 300 points while the account holds 150, so the price it shows
    // differs from the one the server works out.
    await inApp(page, ({ state }) => Object.assign(state.DATI ?? {}, { saldo_punti: '300' }))
    await button(page, GET).click()
    await page.getByText('ora costa 140 punti e 3 € alla cassa').waitFor()
    // Nothing may be taken before she agrees to the new price. Once she does, 150 - 140 = 10
    // points remain.
    expect(giulia.saldo_punti).toBe('150')
    await choice(page, GET).click()
    await onward(page).click()
    await code(page).waitFor()
    expect(giulia.saldo_punti).toBe('10')
  })

  test('waits in the store that she has chosen', async ({ open, backend }) => {
    const [giulia] = customers(backend)
    const page = await open('app')
    await signIn(page, giulia)
    await openPrize(page, 'Il grembiule')
    await button(page, GET).click()
    const stores = page.locator('.pickup-store')
    await stores.first().waitFor()
    await settled(page)
    expect(await stores.locator('button').count()).toBe(2)
    const order = button(page, 'completa ordine')
    await order.click()
    // Without a chosen store the order is not sent, and she is asked to pick one.
    expect(await said(page)).toBe('Selezionare il Punto Vendita..')
    await stores.first().locator('button').click()
    // The button inside a store dials its number; the call is read from the list that the device
    // in the page keeps.
    expect(await page.evaluate(() => window.device?.calls.at(-1)?.url)).toBe('tel:0510001212')
    await stores.nth(0).getByText('Centro').click()
    await stores.nth(1).getByText('Bolognina').click()
    // Picking the second store must release the first.
    expect(await stores.locator(':checked').count()).toBe(1)
    await order.click()
    await onward(page).click()
    await code(page).waitFor()
    const sent = backend.called('ordina_premio.php').map(({ fields }) => new Map(fields).get('negid'))
    // Two calls were made. The first, sent before she was shown the stores, carries "Default"; the
    // second carries the store she picked last.
    expect(sent).toEqual(['Default', '2'])
    expect(giulia.saldo_punti).toBe('60')
  })

  test('that cannot be had says why, and the button is free again', async ({ open, backend }) => {
    const page = await open('app')
    await signIn(page, customers(backend)[0])
    await openPrize(page, 'Cena per due')
    // Pairs of a fault and the text it must lead to. The first has no fault: the backend itself
    // refuses, as the dinner costs more than she has. Markup in a server's text must not reach the
    // reader.
    const answers = [
      [undefined, 'ATTENZIONE!\nPunti insufficienti'],
      [{ body: 'È rimasto solo <b>quello in vetrina</b>.' }, 'È rimasto solo quello in vetrina.'],
      [{ body: '' }, 'Non riusciamo a collegarci'],
      [{ status: 500 }, 'Non riusciamo a collegarci'],
    ] as const
    for (const [fault, text] of answers) {
      const mended = fault && backend.fault('ordina_premio.php', fault)
      // The same button is pressed in every round without reopening the page, which works only if
      // each failure sets it free again.
      await button(page, GET).click()
      expect(await said(page)).toContain(text)
      mended?.()
    }
    await openPrize(page, 'la sfoglia')
    await button(page, GET).click()
    expect(await said(page)).toContain('l’ultimo')
    // None of the refusals may have cost her a point.
    expect(await balance(page)).toBe('240')
  })

  test('can be picked up without a network, until she signs out', async ({ open, backend, context }) => {
    const page = await open('app')
    await signIn(page, customers(backend)[0])
    await show(page, 'catalogo_premi.html')
    // The prize has to be stored on the device before the network goes, or there would be nothing
    // to show after the restart.
    await soon(async () => expect(await everythingKept(page)).toContain('OLIO-7Q4R'))
    await context.setOffline(true)
    await restart(page)
    await show(page, 'catalogo_premi.html')
    await page.locator('.result').waitFor()
    await page.getByRole('tab', { name: 'Premi ordinati' }).click()
    await button(page, 'L’olio dei colli di Brisighella').click()
    expect(await code(page).innerText()).toBe('1reg1OLIO-7Q4R')
    // A path that starts at M0 shows that the code has been drawn, and not just its empty frame,
    // while still offline.
    await page.locator('.qr-code path[d^=M0]').waitFor()
    await context.setOffline(false)
    // A server that says nothing may be in trouble; one that says that there are none has taken it back.
    const rests = async (body: string, count: number) => {
      const mended = backend.fault('premi_ordinati.php', { body })
      // Counted before the catalogue opens, so that the wait below is for a new request and not
      // satisfied by an earlier one.
      const asked = backend.called('premi_ordinati.php').length
      await show(page, 'catalogo_premi.html')
      await backend.waitFor('premi_ordinati.php', asked + 1)
      await soon(async () => expect(await inApp(page, ({ state }) => state.DATI_ORDINATI.length)).toBe(count))
      mended()
    }
    await rests('', 2)
    await rests('null', 0)
    // Prizes that the server has taken back must leave the storage too, not only the list on
    // screen.
    await soon(async () => expect(await everythingKept(page)).not.toContain('OLIO-7Q4R'))
    // An answer that comes after she has gone.
    const { until, give } = signal()
    backend.fault('premi_ordinati.php', { until })
    await show(page, 'catalogo_premi.html')
    // She signs out only after the request has reached the backend, so its answer is sure to come
    // when she is gone.
    await backend.waitFor('premi_ordinati.php', 4)
    await signOut(page)
    give()
    // Gives the late answer time to arrive and be handled; checked at once, the storage would look
    // clear too early.
    await page.waitForLoadState('networkidle')
    expect(await everythingKept(page)).not.toContain('OLIO-7Q4R')
  })
})

test('the catalogue is there for guests, and for who has no card yet', async ({ open, backend }) => {
  const page = await open('app')
  await show(page, 'catalogo_premi.html')
  await page.getByText('Tot.: 7').first().waitFor()
  // A guest has no ordered prizes, so there are no tabs to switch between.
  expect(await page.getByRole('tab').count()).toBe(0)
  expect(await page.locator('.fa-times-circle').count()).toBe(0)
  await openPrize(page, 'la sfoglia')
  expect(await page.locator('.fa-times-circle').count()).toBe(1)
  expect(await button(page, GET).count()).toBe(0)

  await signIn(page, customers(backend)[2])
  // Counted after signing in: for a customer without a card, opening the catalogue must not ask
  // for her data again.
  const asked = backend.called('login.php').length
  await show(page, 'catalogo_premi.html')
  await page.getByText('Tot.: 7').first().waitFor()
  expect(await page.locator('#dati_cliente').count()).toBe(0)
  expect(backend.called('login.php')).toHaveLength(asked)
})

test('a prize may come as a coupon', async ({ open, backend }) => {
  // Set before the app opens, so that it starts with the shop's option already in place.
  backend.shop.opzioni.handlePrizesAsCoupons = '1'
  const page = await open('app')
  await signIn(page, customers(backend)[0])
  await openPrize(page)
  await button(page, GET).click()
  await onward(page).click()
  await page.getByText(GLASS).first().waitFor()
  await back(page)
  await button(page, 'Premi ordinati').waitFor()
})

test('a shop may hand out its prizes without the app', async ({ open, backend }) => {
  Object.assign(backend.shop.opzioni, { disablePrizesDetail: '1', ordinapremi: 'no' })
  const page = await open('app')
  await signIn(page, customers(backend)[0])
  await show(page, 'catalogo_premi.html')
  await page.getByText('Tot.: 7').first().waitFor()
  expect(await page.locator('button .prize-row, .prize-row button').count()).toBe(1)
  // The page of a prize can still be reached by its address, but it must not offer the button to
  // order.
  await show(page, 'premi_dettaglio.html?premio=0')
  await page.getByRole('heading', { name: GLASS }).waitFor()
  expect(await button(page, GET).count()).toBe(0)
})

test('an invitation goes out in the words of the shop', async ({ open, backend }) => {
  const page = await open('app')
  await signIn(page, customers(backend)[0])
  await show(page, 'invita_amico.html')
  const invite = button(page, 'INVITA!')
  // Lists what the app has handed to the sharing of the device, in order, so both the text and the
  // number of shares can be checked.
  const shared = () => page.evaluate(() => window.device?.calls.filter(({ name }) => name === 'share').map(c => c.url))
  await invite.click()
  await soon(async () => expect(await shared()).toEqual([expect.stringContaining('GIULIA-1001')]))
  // Answers of the invitation service with the text that each must bring up. A failure comes as a
  // message to dismiss, a success as a text on the page, and for an answer that means neither no
  // text is checked.
  for (const [body, text] of [
    ['sms::KO', 'Impossibile inviare SMS'],
    ['chissà', ''],
    ['ok', 'Invito inviato'],
  ]) {
    const mended = backend.fault('invita_amico.php', { body })
    const asked = backend.called('invita_amico.php').length
    await invite.click()
    await backend.waitFor('invita_amico.php', asked + 1)
    if (body === 'sms::KO') expect(await said(page)).toContain(text)
    else if (text) await page.getByText(text).waitFor()
    mended()
  }
  // Still the one share from the first tap: the three answers of the service must not open the
  // sharing again.
  expect(await shared()).toHaveLength(1)
})
