/*
 * Drives the app in a browser to check that it stays usable for people who see little or work by
 * keyboard. The first test goes through the screens that `walk` yields, runs axe on each through
 * `findings` and gathers the results by screen, once for a phone and once for a desktop. The other
 * two look at behaviour directly: where the focus goes after a refused form, and what large text
 * and a low window do to the layout.
 */
import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import type { AxeResults } from 'axe-core'
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import type { Backend } from '../backend/index'
import { button, home, inApp, settled, show, test } from './app'
import { customers, signIn } from './customers'
import { fillCart, noon } from './ordering'

/**
 * An ES module has no `require` of its own, so one is made to find the script in the installed
 * package. Its text is read once and put into every page that is checked.
 */
const AXE = readFileSync(createRequire(import.meta.url).resolve('axe-core/axe.min.js'), 'utf8')
/** Of shops that have picked their colours by their looks. */
const THEMES = {
  phone: `
    .colore2 { background: #fff; color: #fff }
    .colore_pulsante { background: #ffd400; color: #fff }
    .colore_testo2, .colore_titolo_articolo { color: #c9b8a8 }`,
  desktop: '.colore { background: #111 } .colore2 { background: #000 } .colore_pulsante { background: #f5c518 }',
}
/**
 * Tags of axe: only rules that carry one of them run, which leaves out its mere best practices.
 */
const RULES = ['wcag2a', 'wcag2aa', 'wcag21a', 'wcag21aa', 'wcag22aa']

/** What stands in the way of somebody on the screen as it is. */
async function findings(page: Page) {
  await settled(page)
  // The program must not get in the way of the app's own modules. The pattern behind a page hides its colour from it.
  await page.addStyleTag({ content: '#background-layer { background-image: none !important }' })
  // The trailing 0 becomes the result of the evaluation, so nothing of the script itself has to be
  // carried back from the page.
  await page.evaluate(`${AXE};0`)
  const { violations } = await page.evaluate<AxeResults>(`axe.run(document, { runOnly: ${JSON.stringify(RULES)} })`)
  // One entry for each element: a rule broken by two buttons gives two lines, each with the
  // selector of its button.
  return violations.flatMap(({ id, nodes }) => nodes.map(({ target }) => `${id}: ${target}`))
}

/** Opens a page from the home, whatever lies over the one before. */
async function from(page: Page, url: string) {
  await inApp(page, ({ NavigationService }) => NavigationService.clearAll())
  await show(page, url)
}

/**
 * The keys name the screens in the findings. All of these are opened after `enter`, so as a
 * signed-in customer.
 */
const PAGES = {
  card: 'card.html',
  movements: 'transazioni.html',
  notifications: 'notifiche.html',
  events: 'eventi.html',
  event: 'eventi_redirect.html?evento=id:3',
  gallery: 'gallery.html?alias=serate',
  'map of the stores': 'dove_siamo.html',
  'about the shop': 'info_rivenditore.html',
  'her data': 'anagrafica.html',
  'kinds of order': 'selforder_select_order_type.html',
}

/** From screen to screen, in the order in which each can be reached. */
async function* walk(page: Page, { shop }: Backend, enter: () => Promise<unknown>) {
  // A generator stands still at each `yield` until the next screen is asked for. The caller can
  // therefore examine a screen at leisure, but has to leave it in a state from which the following
  // step works.
  yield 'home'
  await show(page, 'login.html')
  yield 'ways to sign in'
  await button(page, /e-mail$/).click()
  yield 'sign-in'
  await show(page, 'login.html?first_tab=2')
  // Sent without filling anything in, so that the messages of the refusal are on the screen when
  // it is examined.
  await page.locator('#register_area [type=submit]').click()
  yield 'refused registration'
  // Not earlier: the screens for signing in and registering are visited as a guest, and what
  // follows needs the customer.
  await enter()
  for (const [name, url] of Object.entries(PAGES)) {
    await from(page, url)
    yield name
  }
  await page.locator('#takeAwayButton').click()
  await page.locator('.order-store').first().waitFor()
  yield 'stores'
  await from(page, 'ordini.html')
  await page.locator('.order-card').first().waitFor()
  yield 'orders'
  await page.locator('.order-card').first().click()
  yield 'order'
  await inApp(page, ({ NavigationService }) => NavigationService.clearAll())
  // The menu is to be examined with a cart beside it, and the checkout button further down needs
  // something to order.
  await fillCart(page, { id: 101 })
  await show(page, 'selforder_catalog.html?catalogId=1')
  await page.locator('.dish').first().waitFor()
  yield 'menu and cart'
  await page.locator('.dish').first().click()
  yield 'dish'
  await from(page, 'home.html')
  await page.locator('#checkoutButtonContainer').click()
  await page.locator('.checkout').waitFor()
  yield 'checkout'
  // `void` drops the promise of the dialog, which waits for an answer that nobody gives here.
  await inApp(page, ({ iconfirm }) => void iconfirm('?'))
  yield 'dialog'
  await page.keyboard.press('Escape')
  // The shop's own links for signed-in customers are kept as JSON text. Those that begin with http
  // or https lead out of the app and are passed over.
  for (const { url } of JSON.parse(String(shop.opzioni.collegamenti_home_loggato)))
    if (/^https?:/.test(url)) {
      await from(page, url)
      yield url
    }
}

test.for(['phone', 'desktop'] as const)(
  'nobody is shut out from the main screens on a %s',
  async (screen, { backend, browser, open }) => {
    backend.kitchen.now = noon
    const [giulia] = customers(backend)
    const kind = screen === 'phone' ? 'app' : 'web'
    // Set before the page is opened, so that the colours are already the shop's when the first
    // screen is drawn.
    backend.fault('app_tema.css.php', { body: THEMES[screen] })
    const page =
      kind === 'app'
        ? await open(kind)
        : await browser.newPage({ viewport: { width: 1280, height: 800 }, reducedMotion: 'reduce' })
    if (kind === 'web') {
      await page.goto(backend.web('tarvello', 'visione_web=1'))
      await home(page)
    }
    const found: Record<string, string[]> = {}
    for await (const name of walk(page, backend, () => signIn(page, giulia, kind))) {
      const here = await findings(page)
      if (here.length) found[name] = here
    }
    // Compared only after the whole walk: a failure then lists every screen that has findings, not
    // just the first.
    expect(found).toEqual({})
    if (kind === 'web') await page.close()
  },
)

test.concurrent('a refused form leads to what is wrong and says why until it is changed, above the keyboard', async ({
  open,
}) => {
  const page = await open('app')
  const focused = () =>
    page.evaluate(() => {
      const { id, ariaInvalid, attributes } = document.activeElement as HTMLInputElement
      const reason = document.getElementById(attributes.getNamedItem('aria-describedby')?.value ?? '')
      return [id, ariaInvalid, reason?.textContent]
    })
  const bottom = async (selector: string) => {
    const box = await page.locator(selector).boundingBox()
    // An element that is not drawn has no box. Infinity makes the comparison with an upper limit
    // fail, where 0 would let it pass.
    return box ? box.y + box.height : Number.POSITIVE_INFINITY
  }
  await show(page, 'login.html?first_tab=2')
  const send = page.locator('#register_area [type=submit]')
  await send.click()
  expect(await focused()).toEqual(['nome', 'true', 'Compila il campo "Nome".'])
  // Moving the focus to a field must not scroll the header out of the window.
  expect((await page.locator('#header').boundingBox())?.y).toBe(0)
  await page.keyboard.type('Zoe')
  // Typing has to take away both the mark and the link to the reason, while the focus stays where
  // it was.
  expect(await focused()).toEqual(['nome', null, undefined])

  // `password2` is left out on purpose, so the second refusal has to lead there, past the fields
  // that are now filled.
  for (const id of ['cognome', 'telefono', 'rpassword']) await page.fill(`#${id}`, '33333')
  await page.fill('#remail', 'zoe@example.com')
  await send.click()
  await page.evaluate(() => window.device?.fire('keyboardWillShow', { keyboardHeight: 400 }))
  await settled(page)
  expect((await focused())[0]).toBe('password2')
  expect(await bottom('.problem:visible')).toBeLessThanOrEqual(444)
  expect((await page.locator('#header').boundingBox())?.y).toBe(0)
})

test.concurrent('text of twice the size is whole, a low window belongs to the page, and the texts have a language', async ({
  open,
  backend,
}) => {
  Object.assign(backend.shop, { lingua: 'en', lingua_json: 'en' })
  const page = await open('web')
  expect(await page.evaluate(() => document.documentElement.lang)).toBe('en')
  await page.setViewportSize({ width: 320, height: 256 })
  await fillCart(page, { id: 101 })
  await show(page, 'selforder_catalog.html?catalogId=1')
  await page.locator('.dish').first().waitFor()
  // Of 256 pixels in height, more than 100 must remain for the page itself, even with something in
  // the cart.
  expect((await page.locator('#page-scroller').boundingBox())?.height).toBeGreaterThan(100)

  await show(page, 'home.html')
  await page.setViewportSize({ width: 390, height: 844 })
  await page.addStyleTag({ content: ':root { font-size: 225% !important }' })
  // Content higher than its button is cut off or spills over. The labels are returned so that a
  // failure names the buttons.
  const cut = (buttons: Element[]) =>
    buttons.filter(one => one.scrollHeight > one.clientHeight).map(one => one.ariaLabel)
  expect(await page.locator('.central, .tile').evaluateAll(cut)).toEqual([])
})
