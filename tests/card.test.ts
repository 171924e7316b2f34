/*
 * Checks in a browser what a signed-in customer sees of her card: balances, barcode and QR code,
 * last movement, wallet button and the paged list of movements. The tests prepare the backend by
 * changing shop options or customer data, or by putting a fault on a service, and then compare the
 * texts on the page. A fault lasts until the function it returned is called, which is how a test
 * passes from failure to recovery. Amounts and totals that a test does not set itself, such as 43
 * movements, come from the backend's own data.
 */
import type { Page } from 'playwright-core'
import { describe, expect } from 'vitest'
import type { Movement } from '../src/card/movements'
import { back, button, home, inApp, KINDS, label, restart, settled, show, soon, test, urls } from './app'
import { customers, signIn } from './customers'

/**
 * Amounts such as "18,50 €" may hold a non-breaking space, which becomes a plain one so that
 * expected values can be typed normally. The texts are read at once, without waiting, so callers
 * poll or load the page first.
 */
const balances = async (page: Page) =>
  (await page.locator('.dc-balance strong').allInnerTexts()).map(text => text.replace('\xa0', ' '))

/**
 * `naturalWidth` stays 0 until the picture has loaded, so this waits for the image itself and not
 * just for its element.
 */
const loaded = (page: Page) =>
  soon(async () =>
    expect(await page.locator('.card-picture').evaluate(image => (image as HTMLImageElement).naturalWidth)).toBe(655),
  )

/**
 * Builds a movement as the service delivers it. `more` is spread last and so wins over the
 * defaults; its values are `unknown` because some tests pass numbers as strings.
 */
const movement = (code: string, more: Partial<Record<keyof Movement, unknown>> = {}) => ({
  data: '01/12/2026',
  tipo: code,
  negozio: 'Tarvello Centro',
  punti: 0,
  importo: 12.5,
  tipo_verb: `intPos.${code}`,
  ...more,
})

describe.concurrent.for(KINDS)('in the %s', kind => {
  test('a customer holds out her card, and looks up what has happened on it', async ({ open, backend }) => {
    const [giulia] = customers(backend)
    const page = await open(kind)
    await signIn(page, giulia, kind)
    // Changed after the sign-in, so the "1.250" expected below shows that opening the card has
    // fetched the data again.
    giulia.saldo_punti = '1250'
    await button(page, 'La mia card').click()
    await loaded(page)
    await soon(async () => expect(await balances(page)).toEqual(['1.250', '18,50 €', '32,00']))
    const fields = backend.called('login.php').at(-1)?.fields
    expect(Object.fromEntries(fields ?? [])).toMatchObject({ card: giulia.codice_chiaro, updateTransactions: '1' })

    // Panels out of view are `inert`. In the one that is left, the last element with a class tells
    // which code it shows. It throws on a mismatch, so callers repeat it through `soon`.
    const onScreen = async (code: string) =>
      expect(await page.locator('.carousel-panel:not([inert]) [class]').last().getAttribute('class')).toBe(code)
    // The tap goes to fixed coordinates and would miss its target while the page is still moving.
    await settled(page)
    await page.touchscreen.tap(360, 230)
    await page.locator('.barcode').getByText(giulia.codice_chiaro).waitFor()
    expect(await page.locator('.barcode svg').boundingBox()).toMatchObject({ height: 130 })
    await soon(() => onScreen('bars'))
    // A swipe may begin where the arrow is.
    expect(await page.evaluate(() => !!document.elementFromPoint(360, 230)?.closest('.carousel-track'))).toBe(true)
    await page.locator('.carousel-track').press('ArrowRight')
    await soon(() => onScreen('qr-code'))
    await settled(page)
    expect(await page.locator('.qr-code').boundingBox()).toMatchObject({ width: 170.5, height: 170.5 })

    expect(await page.locator('.last-movement .card-movement').innerText()).toMatch(
      /^\d\d\/\d\d\/\d{4}\nPagato con il credito\nTarvello Centro\nPunti\n31\nImporto€\n31,50\nTavolo 7/,
    )
    await button(page, 'Tutti i movimenti').click()
    await page.getByText('Tot.: 43').first().waitFor()
    // The list gives the amount its sign, while the last movement above shows the same 31,50
    // without one.
    expect(await page.locator('.card-movements .card-movement').first().innerText()).toContain(
      'Importo €\n- 31,50\nTavolo 7',
    )
    await settled(page)
    await back(page)
    // Going back finds the carousel at the QR code where it was left, not at its first panel.
    await soon(() => onScreen('qr-code'))
    expect(await urls(page)).toBe('home.html card.html')
  })
})

describe.concurrent('the card', () => {
  test('is there without a network, and before a slow server answers', async ({ open, backend, context }) => {
    const [giulia] = customers(backend)
    const page = await open('app')
    await signIn(page, giulia)
    // From here until `mended()` the login service does not answer, so the balances below are
    // those kept since the sign-in.
    const mended = backend.fault('login.php', { silent: true })
    await show(page, 'card.html')
    await loaded(page)
    // `attached` asks only that the element exists: the barcode's panel need not be the one in
    // view.
    await page.locator('.barcode').getByText(giulia.codice_chiaro).waitFor({ state: 'attached' })
    expect(await balances(page)).toEqual(['240', '18,50 €', '32,00'])
    mended()
    await inApp(page, ({ updateCustomerDataIfPossible }) => updateCustomerDataIfPossible())
    // The network may be cut only once this file reads 'ok'. A failed read counts as an empty
    // text, so the polling goes on instead of ending in an error.
    await soon(async () =>
      expect(await inApp(page, ({ file_leggi }) => file_leggi('Tarvello_Card_app.dlog').catch(() => ''))).toBe('ok'),
    )

    await context.setOffline(true)
    await restart(page)
    await button(page, 'La mia card').click()
    await loaded(page)
    await page.locator('.barcode').getByText(giulia.codice_chiaro).waitFor({ state: 'attached' })
    // Each path starts with a dark run in the top left corner. In a QR code that is the edge of
    // the corner square, seven modules wide, hence `h7`.
    expect(await page.locator('.barcode path').getAttribute('d')).toContain('M0 0h2')
    expect(await page.locator('.qr-code path').getAttribute('d')).toContain('M0 0h7')
    expect(await balances(page)).toEqual(['240', '18,50 €', '32,00'])
    // The absence of a last movement means something only when the waiting sign has gone; before
    // that, a count of 0 would prove nothing.
    await page.locator('.last-movement-wait').waitFor({ state: 'detached' })
    expect(await page.locator('.last-movement, dialog, .result').count()).toBe(0)

    await show(page, 'transazioni.html')
    await page.locator('.result').waitFor()
    await context.setOffline(false)
    // The icon of the failure message tries again on the same page, now with a network.
    await page.locator('.result-icon').click()
    await page.getByText('Tot.: 43').first().waitFor()
  })

  test('leads a visitor to the sign-in and back', async ({ open, backend }) => {
    const [{ email = '', password }] = customers(backend)
    const page = await open('app')
    await show(page, 'card.html')
    await button(page, 'Accedi con la tua e-mail').click()
    await page.locator('#email').fill(email)
    await page.locator('#password').fill(password)
    await page.keyboard.press('Enter')
    await loaded(page)
    // Back from the card leads home: the sign-in does not stay in between.
    await back(page)
    await home(page)
  })

  test('leads to its request while it is provisional', async ({ open, backend }) => {
    const page = await open('app')
    await signIn(page, customers(backend)[2])
    for (const url of ['card.html', 'transazioni.html']) {
      await settled(page)
      await show(page, url)
      await page.locator('.confirmation-notice').waitFor()
      expect(await label(page)).toBe('Richiedi la card')
      // Both addresses end at the same request form, with the same type. The check on
      // `transazioni.php` below shows that the customer is led away before any movements are asked
      // for.
      expect(await inApp(page, ({ state }) => state.REQUEST.richiedi_card_tipo)).toBe('autorizzazione')
      await back(page)
      await home(page)
    }
    expect(backend.called('transazioni.php')).toEqual([])
  })

  test('shows what the shop wants, and goes into the wallet of the phone', async ({ open, backend }) => {
    const { shop } = backend
    Object.assign(shop.opzioni, { hideCardImageInFidelitySection: '1', showAddToWalletButton: '1' })
    shop.opzioni.showTransactionNotes = '0'
    const page = await open('app')
    await signIn(page, customers(backend)[0])
    await show(page, 'card.html')
    await button(page, 'Google Wallet').click()
    // The device object records its calls, so the wallet address can be compared without opening
    // it.
    expect(await page.evaluate(() => window.device?.calls.at(-1))).toEqual({
      name: 'openExternal',
      url: `${backend.url}/zelto-server/public/api/out/wallet/android/1001/get?zeltoToken=tarvello-demo`,
    })
    expect(await page.locator('.carousel-panel').count()).toBe(2)
    expect(await page.locator('.movement-note').count()).toBe(1)

    // A valid JSON text, but a string where group data are expected. The page must then do without
    // the last movement and the wallet button, and still stop waiting.
    backend.fault('dati_gruppo.php', { body: '"errore"' })
    await show(page, 'card.html')
    await page.locator('.last-movement-wait').waitFor({ state: 'detached' })
    expect(await page.locator('.last-movement, .add-to-wallet').count()).toBe(0)
  })
})

test('the screen stays on while a code can be seen, and no longer', async ({ context, open, backend }) => {
  await context.grantPermissions(['screen-wake-lock'])
  // Runs before the app's own scripts, so the app gets the wrapped `request`. The wrapper marks
  // the root element while a lock is held and clears the mark on `release`, whoever causes it.
  // `bind` is needed because the native method fails without its own receiver.
  await context.addInitScript(() => {
    const request = navigator.wakeLock.request.bind(navigator.wakeLock)
    navigator.wakeLock.request = async () => {
      const lock = await request('screen')
      document.documentElement.dataset.lit = 'yes'
      lock.addEventListener('release', () => document.documentElement.removeAttribute('data-lit'))
      return lock
    }
  })
  const page = await open('app')
  const isLit = (lit: boolean) =>
    soon(async () => expect(await page.evaluate(() => !!document.documentElement.dataset.lit)).toBe(lit))
  await signIn(page, customers(backend)[0])
  await show(page, 'card.html')
  await loaded(page)
  // The first panel shows the card's picture and no code, so nothing holds the screen on yet.
  await isLit(false)
  await page.locator('.carousel-track').press('ArrowRight')
  await isLit(true)
  // The modal covers the code without leaving the card: the lock must go, and be requested anew
  // when the modal closes.
  await inApp(page, ({ InputModal, NavigationService }) => NavigationService.push(InputModal, 'Nota', {}))
  await isLit(false)
  await back(page)
  await isLit(true)
  await show(page, 'home.html')
  await isLit(false)
})

describe.concurrent('the movements', () => {
  test('come by ten, and can leave out a currency', async ({ open, backend }) => {
    Object.assign(backend.shop.opzioni, { valuta_alt_abilitata: '1', valuta_alt_html: 'Gettoni' })
    // The list has 1 + 1 + 10 + 13 = 25 movements: one in Gettoni, 14 in euro (`vendita` and the
    // `scardnr` ones) and ten `carpnt` that belong to neither currency. At ten a page, that makes
    // three pages with five rows on the last.
    const list = [
      movement('caricaCreditoAlt', { importo: '1250' }),
      movement('vendita', { tipo: 'Pane &amp; vino', punti: '1234' }),
      ...Array.from({ length: 10 }, () => movement('carpnt')),
      ...Array.from({ length: 13 }, () => movement('scardnr')),
    ]
    backend.fault('transazioni.php', { body: JSON.stringify(list) })
    const page = await open('app')
    await signIn(page, customers(backend)[0])
    await show(page, 'transazioni.html')
    const pagers = () => page.locator('.pager').allInnerTexts()
    const next = page.getByRole('button', { name: 'continua' })
    const rows = page.locator('.card-movement')
    // Two pagers show the same text. The rows are counted only after both have changed, so that
    // the previous page is not counted.
    const shows = async (total: number, place: string, count: number) => {
      const text = `Tot.: ${total}\npag.: ${place}`
      await soon(async () => expect(await pagers()).toEqual([text, text]))
      expect(await rows.count()).toBe(count)
    }
    await shows(25, '1 / 3', 10)
    expect(await rows.nth(0).innerText()).toContain('Importo Gettoni\n+ 1.250,00')
    expect(await rows.nth(1).innerText()).toMatch(/Pane & vino\n.*\nPunti\n1\.234\nImporto €\n12,50/)

    await next.last().click()
    await next.last().click()
    await shows(25, '3 / 3', 5)
    // On the last page the button has nowhere to go. `force` skips Playwright's wait for a
    // clickable button, and the page must stay the same.
    await next.first().click({ force: true })
    await shows(25, '3 / 3', 5)
    // Each button switches its currency off or on. Without euro, 25 - 14 = 11 remain; without
    // Gettoni as well, 10; with euro back, 24. The place returns from page 3 to page 1, since page
    // 3 no longer exists.
    await button(page, 'Euro').click()
    await shows(11, '1 / 2', 10)
    await button(page, 'Gettoni').click()
    await shows(10, '1 / 1', 10)
    await button(page, 'Euro').click()
    await shows(24, '1 / 3', 10)
  })

  test('say when they cannot be had', async ({ open, backend }) => {
    const page = await open('app')
    await signIn(page, customers(backend)[0])
    // Three kinds of failure: no connection at the login, HTML instead of JSON, and JSON that is
    // no list of movements.
    for (const [service, fault] of [
      ['login.php', { gone: true }],
      ['transazioni.php', { body: '<h1>Manutenzione</h1>' }],
      ['transazioni.php', { body: '{"errore":1}' }],
    ] as const) {
      const mended = backend.fault(service, fault)
      await show(page, 'transazioni.html')
      // `trial` waits until the icon can be clicked but does not click it, so the new attempt
      // starts only after the service is mended.
      await page.locator('.result-icon').click({ trial: true })
      mended()
      await page.locator('.result-icon').click()
      await page.getByText('Tot.: 43').first().waitFor()
    }
  })
})
