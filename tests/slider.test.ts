/*
 * Checks the slider at the top of the home page: where its slides come from, what a press on one
 * opens, when it moves, and what is left without a network. The `backend` fixture sets the shop's
 * slider to `vetrina` for all tests, and some choose another source before they open the page,
 * which is when it matters. Most checks go through `shows`, which compares the titles under the
 * slider, in order, with those expected. Opening something outside the app is caught and recorded
 * instead of carried out.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import type { Backend } from '../backend/index'
import {
  test as appTest,
  back,
  button,
  heading,
  inApp,
  KINDS,
  label,
  PHONE,
  restart,
  said,
  settled,
  show,
  signal,
  soon,
  swipe,
} from './app'
import { customers, signIn } from './customers'

/**
 * The option is set before a test receives its backend, so a test body that assigns another value
 * overrides it.
 */
const test = appTest.extend({
  backend: async ({ backend }: { backend: Backend }, use: (backend: Backend) => Promise<void>) => {
    backend.shop.opzioni.slider_home = 'vetrina'
    await use(backend)
  },
})

const caption = (page: Page) => page.locator('#sliderEventi_testo > .shown').allInnerTexts()
/**
 * Compares the first line of each visible caption with the whole list of titles, so one slide too
 * many fails as well. It tries again until they agree, which also waits for a slide that is still
 * moving.
 */
const shows = (page: Page, ...titles: string[]) =>
  soon(async () => expect((await caption(page)).map(text => text.split('\n')[0])).toEqual(titles))
/**
 * Finds a slide only when it is a button, that is, when it leads somewhere. A slide that is a mere
 * picture is not found, and a test below relies on that.
 */
const slide = (page: Page, name: string | RegExp) => page.locator('#sliderEventi').getByRole('button', { name })
const logo = (page: Page) => page.locator('#sliderEventi').getByAltText('Tarvello').waitFor()
const next = (page: Page) => page.locator('#sliderEventi .carousel-track').press('ArrowRight')
/** Also a page that only a later version of the app has. */
const opens = (page: Page, url: string) =>
  soon(async () => expect(await inApp(page, ({ state }) => state.ultima_area)).toBe(url))
/** What the device would open in another app. */
const catchOutside = (page: Page) =>
  page.evaluate(() => {
    // Does nothing in a browser, where there is no host. On the device the address ends up in
    // `window.outside`, which the tests read back.
    const { host } = window
    if (host) host.openExternal = address => void Object.assign(window, { outside: address })
  })
const topOfTiles = async (page: Page) => (await page.locator('#articoli_home_wrapper').boundingBox())?.y

/**
 * In the order of the articles in `vetrina`, so that PUMPKIN is index 0 there and MUSIC index 3.
 */
const [PUMPKIN, PIZZA, BICYCLE, MUSIC] = [
  'È tornata la zucca',
  'La lunga notte della pizza',
  'Stasera cucini tu? No.',
  'Giovedì in musica',
]

test.concurrent.for(KINDS)(
  'the %s shows articles of the shop, each of which leads on',
  async (kind, { open, backend }) => {
    // The articles are held back until `give` is called, which leaves time to measure the page
    // while it still shows the logo.
    const { until, give } = signal()
    backend.fault('cms_1.1.php', { until, times: 1 })
    const page = await open(kind)
    await logo(page)
    const top = await topOfTiles(page)
    give()
    await shows(page, PUMPKIN)
    // Nothing moves under a finger when they come.
    expect(await topOfTiles(page)).toBe(top)
    expect(await page.locator('#sliderEventi').boundingBox()).toMatchObject({ width: 370, height: 244.1875 })

    // The finger moves 220 pixels to the left, which brings the next slide in from the right.
    await swipe(page, [300, 200], [80, 200])
    await shows(page, PIZZA)
    await settled(page)
    await slide(page, PIZZA).click()
    await soon(async () => expect(await label(page)).toBe('Eventi'))
    await back(page)
    // Coming back to the home page starts again at the first article, not at the one that was
    // left.
    await shows(page, PUMPKIN)
    // A slide must answer to the keyboard as it does to a click.
    await slide(page, PUMPKIN).press('Enter')
    await page.getByText('Antipasti').waitFor()
  },
)

test('what an article names opens, and an article of its own without that', async ({ open, backend }) => {
  const { vetrina } = backend.cms.articoli
  Object.assign(vetrina[0], { action: '{"azione":"dove_siamo.html"}' })
  // The address is stored percent-encoded and has to be decoded before it is opened: `%3A%2F%2F`
  // becomes `://` and `%20` a blank.
  Object.assign(vetrina[1], { action: 'none', url_ext: 'https%3A%2F%2Ftarvello.example%2Fa%20b' })
  Object.assign(vetrina[2], { action: '', descrizione: '<p>In bici</p>' })
  Object.assign(vetrina[3], { action: '' })
  const page = await open('app')
  await shows(page, PUMPKIN)
  await catchOutside(page)
  await next(page)
  await slide(page, PIZZA).click()
  expect(await page.evaluate('outside')).toBe('https://tarvello.example/a b')
  // From PIZZA two steps lead past BICYCLE to MUSIC.
  await next(page)
  await next(page)
  await shows(page, MUSIC)
  // With no action and no text of its own there is nothing to open, so it is a picture and not a
  // button.
  expect(await slide(page, MUSIC).count()).toBe(0)
  await page.getByRole('img', { name: MUSIC }).waitFor()
  await page.locator('#sliderEventi .carousel-track').press('ArrowLeft')
  await slide(page, BICYCLE).click()
  // The article has no action but a description, so its own page opens. The third article carries
  // the id 3.
  await opens(page, 'articoli_dettaglio.html?alias=vetrina&articolo_id=3')
})

test.concurrent.for([
  ['an alias that the server does not know', { slider_home: 'nothing', slider_home_offline: 'none' }],
  ['a server that fails', { slider_home: 'eventi', slider_home_offline: 'offerte_prodotti' }],
] as const)('%s leaves the logo, and the card of a customer', async ([, options], { open, backend }) => {
  Object.assign(backend.shop.opzioni, options)
  // Broken for both rows, though it is the second that names sources which need these services.
  for (const name of ['eventi.php', 'prodotti_in_offerta.php'])
    backend.fault(name, { status: 500, body: 'Manutenzione' })
  const page = await open('app')
  await logo(page)
  await signIn(page, customers(backend)[0])
  await next(page)
  await page.locator('.card-slide').getByText('2700010010014').waitFor()
  // The failure stays silent: no caption under the slider and no message in front of it.
  expect(await page.locator('#sliderEventi_testo, .dialog').count()).toBe(0)
})

test('events lead to their own pages, and only those that the shop shows there', async ({ open, backend }) => {
  backend.shop.opzioni.slider_home = 'eventi'
  const event = (id: number, invetrina: number, titolo: string) => ({
    ...{ id, invetrina, titolo, sottotitolo: 'Stasera', foto: `${backend.url}/shop/event-jazz.webp` },
  })
  // Of the two events the one with `invetrina` 0 must not appear, so the slider shows a single
  // title.
  const body = JSON.stringify([event(1, 0, 'Prima'), event(2, 1, 'Jazz &amp; "tagliatelle"')])
  backend.fault('eventi.php', { body })
  const page = await open('web')
  await shows(page, 'Jazz & "tagliatelle"')
  await slide(page, /Jazz/).click()
  await heading(page, 'Jazz & "tagliatelle"')
  // The heading keeps the double quotes, while the title of the page has single ones in their
  // place. The entity `&amp;` has become a plain ampersand in both.
  expect(await label(page)).toBe("Jazz & 'tagliatelle'")
})

test('a tile brings the products on offer to the top, or says that there are none', async ({ open, backend }) => {
  const { opzioni } = backend.shop
  const tile = { url: 'offerte_prodotti.html', descrizione: 'Offerte', colore: '#b52d1c' }
  // The tiles are kept as JSON in a string, so the list is parsed, extended and written back. The
  // shop's own tiles stay.
  opzioni.collegamenti_home = JSON.stringify([...JSON.parse(String(opzioni.collegamenti_home)), tile])
  backend.shop.mess_offerte_esaurite = 'Le offerte sono finite.'
  const { until, give } = signal()
  // Keeps the articles waiting while the tile is pressed, so that their answer arrives after the
  // offers are shown and must not replace them.
  backend.fault('cms_1.1.php', { until, times: 1 })
  const page = await open('app')
  await button(page, 'Offerte').click()
  await shows(page, 'La pizza della settimana')
  // What was asked for before comes too late.
  give()
  await settled(page)
  await shows(page, 'La pizza della settimana')
  expect(await page.locator('#page-scroller').evaluate(({ scrollTop }) => scrollTop)).toBe(0)
  // The blanks inside the prices are non-breaking ones, written as `\xa0` because a plain blank
  // would not match.
  expect(await caption(page)).toEqual(['La pizza della settimana\nParma: 11,50\xa0€ 9,90\xa0€ con card 8,90\xa0€'])
  await slide(page, /settimana/).click()
  await opens(page, 'vetrina_prodotto.html?vetrina_id=1&id=210')

  backend.fault('prodotti_in_offerta.php', { body: '' })
  await show(page, 'home.html')
  // Opening home again brings back the articles, so the offers were shown for that one visit. From
  // here the tile is pressed with the service at fault, and ends in the shop's own message above
  // the logo.
  await shows(page, PUMPKIN)
  await button(page, 'Offerte').click()
  expect(await said(page)).toBe('Le offerte sono finite.')
  await logo(page)
})

test('a store presents itself, and can be called and written to', async ({ open, backend }) => {
  backend.shop.opzioni.slider_home = 'presentazione:1'
  const page = await open('app')
  await page.locator('#presentazione').getByText('Forno a legna, pasta fresca').waitFor()
  await catchOutside(page)
  await button(page, '0510001212').click()
  expect(await page.evaluate('outside')).toBe('tel:0510001212')
  await button(page, 'centro@tarvello.example').click()
  expect(await page.evaluate('outside')).toBe('mailto:centro@tarvello.example')
})

test('on a wide screen three stand side by side', async ({ open, page }) => {
  // The size is set before the page opens, so the slider is laid out for it from the start.
  await page.setViewportSize({ width: 1280, height: 800 })
  await open('app')
  await shows(page, PUMPKIN, PIZZA, BICYCLE)
  // Three panels share 1260 pixels, 420 each. With a margin of 10 on the left the second one
  // begins at 430.
  const width = 1260 / 3
  expect(await page.locator('#sliderEventi').boundingBox()).toMatchObject({ width: 1260, height: 277.1875 })
  expect(await page.locator('.carousel-panel').nth(1).boundingBox()).toMatchObject({ x: 10 + width, width })
  // One step moves the row by one panel and not by three: PIZZA, now first, was the second before.
  await next(page)
  await shows(page, PIZZA, BICYCLE, MUSIC)
  await next(page)
  await slide(page, MUSIC).click()
  await opens(page, 'gallery.html?alias=serate&description=Le nostre serate')
})

test('they go on by themselves, but not while somebody is there', async ({ browser, backend }) => {
  const page = await browser.newPage(PHONE)
  // The clock has to be replaced before the page loads, or its timers would run on real time. That
  // is why this test makes a page of its own, and closes it at the end.
  await page.clock.install()
  await page.goto(backend.web())
  await shows(page, PUMPKIN)
  // Four and a half seconds are enough for one move and too short for two, as the checks after
  // each step show.
  const later = () => page.clock.runFor(4_500)
  await later()
  await shows(page, PIZZA)
  await slide(page, PIZZA).focus()
  await later()
  await shows(page, PIZZA)
  // Moving the focus out of the slider lets it go on, from PIZZA to BICYCLE.
  await page.locator('.tile').first().focus()
  await later()
  await shows(page, BICYCLE)
  // `void` keeps the page from handing back what `push` returns, so the test can go on while the
  // window is open.
  await inApp(page, ({ InputModal, NavigationService }) => void NavigationService.push(InputModal, 'Nota', {}))
  // Time stands still unless it is run, so the window may need this step to appear. The slider
  // must not use it to move.
  await later()
  await page.locator('.modal-view').waitFor()
  await later()
  await shows(page, BICYCLE)
  await inApp(page, ({ NavigationService }) => void NavigationService.pop({}))
  await later()
  await shows(page, MUSIC)
  // No touchend follows, so the finger counts as resting on the slider and it has to stay where it
  // is.
  await page.locator('#sliderEventi').dispatchEvent('touchstart')
  await later()
  await shows(page, MUSIC)
  await page.close()
})

test('what is blocked stays while the tiles scroll', async ({ open, backend, page }) => {
  backend.shop.opzioni.blocca_slider = '1'
  await open('web')
  await shows(page, PUMPKIN)
  const tiles = page.locator('#articoli_home_wrapper')
  // The pointer is put over the tiles first, because the wheel scrolls whatever lies under it.
  await page.mouse.move(195, 600)
  await page.mouse.wheel(0, 3_000)
  await soon(async () => expect(await tiles.evaluate(({ scrollTop }) => scrollTop)).toBeGreaterThan(100))
  // A trial click runs all the checks of a real one, such as whether something covers the slide,
  // but does not press it.
  await slide(page, PUMPKIN).click({ trial: true })
  // The tiles have scrolled inside their own box, while the page around them has not moved.
  expect(await page.locator('#page-scroller').evaluate(({ scrollTop }) => scrollTop)).toBe(0)
  await page.locator('.tile').last().click({ trial: true })
  expect(await page.locator('#banner_br').isVisible()).toBe(false)
})

test('the card is at hand without a network, too', async ({ open, backend, context }) => {
  const page = await open('app')
  await signIn(page, customers(backend)[0])
  await shows(page, PUMPKIN)
  await context.setOffline(true)
  await restart(page)
  await next(page)
  // The card takes two slides after the first, one with the bar code and one with the QR code, and
  // both are drawn without a connection.
  expect(await page.locator('.card-slide .bars').boundingBox()).toMatchObject({ width: 286, height: 130 })
  await next(page)
  expect(await page.locator('.card-slide .qr-code').boundingBox()).toMatchObject({ width: 170.5, height: 170.5 })
})

const onDevice = test.extend({ hasOfflineContent: true })

onDevice('without a network there are the articles that the device has', async ({ open, backend, context }) => {
  const { vetrina } = backend.cms.articoli
  // Everything but the one list is taken away, so the device has little else to fetch before the
  // network is cut.
  backend.cms.articoli = { vetrina }
  backend.cms.gallery = {}
  backend.shop.opzioni.slider_home_offline = 'vetrina'
  // This picture never comes.
  const late = vetrina[0]
  late.foto2 = { src: `${backend.url}/shop/none.webp`, w: 0, h: 0 }
  const page = await open('app')
  const last = 'articoli/vetrina/musica.dlog'
  // Waits for the mark of the last article, so that the network is not cut while the articles are
  // still being stored.
  await soon(async () => expect(await inApp(page, ({ file_leggi }, last) => file_leggi(last), last)).toBe('ok'))
  await context.setOffline(true)
  await restart(page)
  // The first article lacks its picture and is passed over, so the slider begins with the second.
  await shows(page, PIZZA)
  const picture = page.locator('.slide img').first()
  // A picture that failed to load has a natural width of 0, so 900 shows that the file came from
  // the device and was decoded.
  await soon(async () => expect(await picture.evaluate(image => (image as HTMLImageElement).naturalWidth)).toBe(900))
  await next(page)
  await shows(page, BICYCLE)
})
