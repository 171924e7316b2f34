/*
 * Checks the menu as customers see it: stock, recommendations, allergens, search, scroll position
 * and the look of a card. The answers come from the test backend. Where its menu has no suitable
 * case, a test reads a real answer through the app, changes it and serves it back through
 * backend.fault. Stock, shop options and invented menus are set before the app reads them. The
 * helpers at the top read only what is on the screen, so filters and search are judged by the
 * dishes that remain visible.
 */
import type { Page } from 'playwright-core'
import { describe, expect } from 'vitest'
import type { Backend } from '../backend/index'
import type { Showcase } from '../src/cart/types'
import { back, button, home, inApp, label, said, settled, show, soon, test } from './app'
import { fillCart } from './ordering'

const CATALOGUE = 'selforder_catalog.html?catalogId=1'
/**
 * Waits for a dish, so it suits only a menu that does load. Tests that expect an error call show
 * with the same address instead.
 */
const openCatalogue = async (page: Page) => {
  await show(page, CATALOGUE, 'Ordina')
  await page.locator('.dish').first().waitFor()
}
const dish = (page: Page, id: number) => page.locator(`.product${id} .dish`)
/**
 * Only visible dishes count, since a filter or a search may hide a card without taking it out of
 * the page.
 */
const names = (page: Page) => page.locator('.dish:visible .dish-body > b').allTextContents()
const top = (page: Page) => page.locator('#page-scroller').evaluate(({ scrollTop }) => Math.round(scrollTop))
const filter = (page: Page) => button(page, 'Allergeni')
/**
 * Throws with the name of the category when it is missing, which says more than a failed access to
 * its dishes would.
 */
const category = ({ kitchen }: Backend, name: string) => {
  const found = kitchen.menu.find(({ nome }) => nome === name)
  if (!found) throw new Error(name)
  return found.dishes
}

/**
 * The caller says how the dish is opened, from its card or from a recommendation. The view must
 * have gone and the page settled before it returns, because callers read the counts at once.
 */
async function add(page: Page, open: () => Promise<void>) {
  await open()
  await page.getByRole('button', { name: /^Aggiungi 1/ }).click()
  await page.locator('.modal-view').waitFor({ state: 'detached' })
  await settled(page)
}

/**
 * Leaves the search open, so that a test can type again, close it or open a dish from it.
 */
async function search(page: Page, text: string) {
  await page.locator('.fab-button').click()
  await page.locator('#anchorsTabsSearchInput').fill(text)
}

describe.concurrent('the catalogue', () => {
  test('counts what is in the cart and in the kitchen, and recommends what goes with it', async ({
    open,
    page,
    backend,
  }) => {
    const [sorbet] = category(backend, 'Dolci')
    // The numbers are pieces left for each dish id, one for each case: 0 is sold out, 1 is the
    // last piece, 3 is shown as a number, and 50 is so many that nothing is said.
    backend.kitchen.stock = { [sorbet.id]: 0, 203: 1, 204: 3, 205: 50 }
    await open('app')
    await fillCart(page, { id: 201, format: 1, quantity: 2 })
    const showcase = 'out/selforder/showcases/1'
    const menu = (await inApp(page, ({ zeltoServerGet }, path) => zeltoServerGet(path), showcase)).data as Showcase
    const all = Object.values(menu.categorie).flatMap(({ products }) => Object.values(products))
    const beer = all.find(({ nome }) => nome === 'Birra chiara')
    // The beer gets recommendations of its own, needed further down to see what happens when a
    // recommended dish has some too.
    Object.assign(beer as object, { crossSellingProducts: all.filter(({ nome }) => nome.startsWith('Mortadella')) })
    backend.fault(showcase, { body: JSON.stringify({ data: menu }) })
    await openCatalogue(page)
    expect(await dish(page, 203).locator('.dish-label').textContent()).toContain('Ultimo pezzo')
    expect(await dish(page, 204).locator('.dish-label').first().textContent()).toContain('Ancora 3')
    expect(await dish(page, 205).locator('.dish-label').count()).toBe(0)
    const gone = dish(page, sorbet.id)
    expect(await gone.getAttribute('class')).toContain('sold-out')
    await gone.click()
    // A tap on a dish that is sold out explains why and opens nothing.
    expect(await said(page)).toBe(await inApp(page, ({ l }) => l.product_sold_out_error_message))
    expect(await page.locator('.modal-view').count()).toBe(0)
    // Who is given it has it laid aside.
    await inApp(
      page,
      ({ NavigationService, SelforderProductDetailModal }, productId) =>
        void NavigationService.push(SelforderProductDetailModal, 'Omaggio', {
          productId,
          // The gift uses the same view, but its callback only closes it. So no line is added to
          // the cart, which holds three lines further down, not four.
          confirmCallback: () => NavigationService.pop(),
        }),
      sorbet.id,
    )
    await page.locator('.dish-detail').getByText('Esaurito').waitFor()
    await page.getByRole('button', { name: /^Aggiungi 1/ }).click()
    await page.locator('.modal-view').waitFor({ state: 'detached' })

    // The count of the first dish must be drawn before the observer starts, or that late change
    // would be taken for an effect of the next dish.
    await soon(async () => expect(await dish(page, 201).locator('.dish-ordered').textContent()).toBe('2'))
    await page.evaluate(() => {
      const changed = new Set<string>()
      new MutationObserver(changes => {
        for (const { target } of changes) {
          // A change of text is reported on a text node, which has no closest, so the search for
          // the card starts from its parent element.
          const card = (target instanceof Element ? target : target.parentElement)?.closest('.dish')
          if (card) changed.add(card.querySelector('b')?.textContent ?? '')
        }
      }).observe(document.getElementById('content') as Element, { subtree: true, childList: true, characterData: true })
      Object.assign(window, { changed })
    })
    await add(page, () => dish(page, 202).click())
    expect(await dish(page, 202).locator('.dish-ordered').textContent()).toBe('1')
    // Adding Marinara may touch only Marinara's card. A second name here would mean that the menu
    // is redrawn more widely than needed.
    expect(await page.evaluate(() => [...(Reflect.get(window, 'changed') as Set<string>)])).toEqual(['Marinara'])

    const recommended = page.locator('.cross-selling')
    expect(await recommended.getByRole('button').allInnerTexts()).toHaveLength(3)
    const place = await recommended.boundingBox()
    const footer = await page.locator('#page-fixed-cart-footer').boundingBox()
    // The lower edge of the recommendations may not lie below the upper edge of the cart footer,
    // which would cover them. A missing footer counts as 0 and fails the comparison.
    expect((place?.y ?? 0) + (place?.height ?? 0)).toBeLessThanOrEqual(footer?.y ?? 0)
    await add(page, () => recommended.getByRole('button', { name: 'Birra chiara' }).click())
    // It has recommendations of its own, where it stands in the menu.
    await recommended.getByRole('button', { name: 'Mortadella' }).waitFor()
    expect(await recommended.count()).toBe(1)
    // The lines are the dish from the start, Marinara and the beer. Only the beer came from a
    // recommendation, so it alone carries the id of the dish that recommended it, 202.
    expect(await inApp(page, ({ cartRecord }) => cartRecord.cart?.items.map(one => one.crossSellProductId))).toEqual([
      undefined,
      undefined,
      202,
    ])

    // A dish may know only its own stock. What is known of the others stays.
    const path = 'out/selforder/products/204'
    const { data } = await inApp(page, ({ zeltoServerGet }, path) => zeltoServerGet(path), path)
    // The changed answer knows the stock of 204 alone, and gives it as text. It has to be merged
    // into what is known: 204 goes from 3 to 2 on its card, while the sorbet stays sold out.
    backend.fault(path, {
      body: JSON.stringify({ data: { ...Object(data), stockAvailability: { stock: { 204: '2' } } } }),
    })
    await dish(page, 204).click()
    await page.locator('.dish-detail .dish-label').getByText('Ancora 2').waitFor()
    await back(page)
    await settled(page)
    expect(await dish(page, 204).locator('.dish-label').first().innerText()).toContain('Ancora 2')
    expect(await gone.getAttribute('class')).toContain('sold-out')
  })

  test('an allergen that is kept out stays out', async ({ open, page, backend }) => {
    const MILK = 5
    // Kept as names because the cards on the screen are read by name too.
    const withMilk = new Set(
      backend.kitchen.menu.flatMap(({ dishes }) =>
        dishes.filter(({ allergens }) => allergens.some(({ id }) => id === MILK)).map(({ nome }) => nome),
      ),
    )
    const offersNone = async () => {
      const shown = await names(page)
      // An empty list would also be free of milk. Asking for more than ten dishes makes sure that
      // the filter leaves a menu to choose from.
      expect(shown.length).toBeGreaterThan(10)
      expect(shown.filter(name => withMilk.has(name))).toEqual([])
      await page.locator('#sharing .fa6-filter-circle-xmark').waitFor()
    }
    await open('web')
    await fillCart(page, { id: 202, format: 1 })
    await openCatalogue(page)
    expect(await names(page)).toContain('Margherita')
    await filter(page).click()
    await button(page, 'No Latte').click()
    await button(page, 'Applica filtri').click()
    await soon(offersNone)
    // On a desktop too: whoever cannot see the filter could neither set it nor take it off.
    await page.setViewportSize({ width: 1280, height: 800 })
    expect(await filter(page).isVisible()).toBe(true)
    await page.setViewportSize({ width: 390, height: 844 })

    await search(page, 'pomodoro')
    // This passes on an empty result as well, so the line after it asks for a dish that must be
    // found.
    await soon(async () => expect((await names(page)).every(name => !withMilk.has(name))).toBe(true))
    await soon(async () => expect(await names(page)).toContain('Marinara'))
    await button(page, 'Chiudi').click()

    // A dish may know fewer allergens, and others.
    const path = 'out/selforder/products/202'
    const { data } = await inApp(page, ({ zeltoServerGet }, path) => zeltoServerGet(path), path)
    // The dish reports one allergen that the menu did not have, and none of the others. It must be
    // added to the choice without dropping the milk that was picked before.
    const filters = { allergens: [{ id: '99', icon: '', content: 'Lupini' }] }
    backend.fault(path, { body: JSON.stringify({ data: { ...Object(data), filters } }) })
    await dish(page, 202).click()
    // The view opens before the answer about the dish is in. Only when it is no longer busy can
    // the new allergen be known.
    await page.locator('.dish-detail[aria-busy=false]').waitFor()
    await settled(page)
    await filter(page).click()
    await button(page, 'No Lupini').waitFor()
    await button(page, 'Chiudi').click()
    await back(page)
    await settled(page)
    await offersNone()

    // Signing in, or a phone that closes the app, starts it anew in the middle of an order.
    await page.reload()
    await home(page)
    // The question whether to go on with the order depends on the cart, so the cart has to be read
    // again before that page is opened.
    await soon(async () => expect(await inApp(page, ({ cartRecord }) => cartRecord.cart?.items.length)).toBe(1))
    await inApp(page, ({ apri }) => apri('selforder_select_order_type.html', 'Ordina'))
    await button(page, await inApp(page, ({ l }) => l.selforder_yes_continue)).click()
    await page.locator('.dish').first().waitFor()
    await soon(offersNone)

    await filter(page).click()
    // The icon tells the two states apart: a crossed circle while dishes are held back, as
    // offersNone expects, and a plain list once the filter is off.
    await button(page, await inApp(page, ({ l }) => l.remove_applied_filters)).click()
    await soon(async () => expect(await names(page)).toContain('Margherita'))
    await page.locator('#sharing .fa6-filter-list').waitFor()
  })

  test('comes as soon as it can, finds dishes, and is where it was when somebody comes back', async ({
    open,
    page,
    backend,
  }) => {
    await open('app')
    await fillCart(page)
    // A message that the server sends along with its error is shown as it is.
    const broken = backend.fault('out/selforder/showcases/1', { status: 500, body: '{"message":"Siamo in stampa."}' })
    await show(page, CATALOGUE, 'Ordina')
    await page.getByText('Siamo in stampa.').waitFor()
    broken()
    const mend = backend.fault('out/selforder/showcases/1', { gone: true })
    await show(page, CATALOGUE, 'Ordina')
    await page.locator('.result-icon').waitFor()
    // The fault must end before the tap, or asking again would only fail once more.
    mend()
    await page.locator('.result-icon').click()
    await page.locator('.dish').first().waitFor()
    await search(page, 'CAPRICCIOSA')
    await soon(async () => expect(await names(page)).toEqual(['Capricciosa']))
    await page.locator('#anchorsTabsSearchInput').fill('xyz')
    await page.locator('#noContentText').waitFor()
    await page.locator('#anchorsTabsSearchInput').fill('capricciosa')
    // The search closes before the dish opens. Back leads to the dish among all others.
    await dish(page, 205).click()
    await page.locator('.modal-view .menu-product').waitFor()
    await back(page)
    await settled(page)
    // More than forty dishes means that the search is over: with it still on, only Capricciosa
    // would be here.
    expect((await names(page)).length).toBeGreaterThan(40)
    const box = await dish(page, 205).boundingBox()
    // Between 100 and 700 the dish is on the screen, neither at the very top nor below the edge,
    // so coming back has scrolled to it.
    expect(box?.y).toBeGreaterThan(100)
    expect(box?.y).toBeLessThan(700)

    await show(page, 'info_rivenditore.html', 'Info')
    await back(page)
    await page.locator('.dish').first().waitFor()
    // The place is restored some time after the page is back, hence the repeated try. Zero digits
    // allow a difference of less than half a pixel.
    await soon(async () => expect((await dish(page, 205).boundingBox())?.y).toBeCloseTo(box?.y ?? 0, 0))

    // Another menu of the same store; back from elsewhere leads to the one that was chosen.
    await page.locator('#catalogSwitcherLabel').click()
    await page.getByRole('button', { name: 'Pausa pranzo' }).click()
    await soon(async () => expect(await names(page)).not.toContain('Capricciosa'))
    // A different menu starts at the top, since the old position would point at some unrelated
    // dish.
    expect(await top(page)).toBe(0)
    await show(page, 'info_rivenditore.html', 'Info')
    await back(page)
    await page.getByRole('button', { name: 'Pausa pranzo' }).waitFor()
  })
})

test.concurrent('a card shows what the shop wants it to', async ({ open, page, backend }) => {
  const label = { content: 'Novità', color: '#fff', text_color: '#000', icon: 'fa fa-star' }
  // Eight times 18 characters and the word at the end make 148. The pattern for the cut text
  // allows the first 18 and 70 to 95 more, so the cut has to fall between 88 and 113 characters,
  // before "Fine".
  const long = `${'Una storia lunga. '.repeat(8)}<b>Fine</b>`
  const atTheEnd = { properties: { cut_long_description: true, price_view_type: 1 } }
  const whole = { properties: { cut_long_description: false, price_view_type: 0 } }
  // Each entry pairs a product with the whole text of its card. A price of 0 is left out, and so
  // is the price of a dish that is composed, whatever it says. HTML labels come before the others,
  // a label without text adds nothing, and a long description is cut unless the style of the dish
  // forbids it.
  const cards: [product: object, text: string | RegExp][] = [
    [{ normalPrice: 7.5 }, 'x 7,50 €'],
    [{ normalPrice: 0 }, 'x'],
    [{ normalPrice: 0, labels: [label] }, 'x Novità'],
    [{ normalPrice: 9, isComposition: 1 }, 'x'],
    [{ normalPrice: 9, isComposition: 1, labels: [label], labelsHtml: '<i>Da comporre</i>' }, 'x Da comporre Novità'],
    [{ normalPrice: 4, descrizione: 'Una <b>buona</b> idea' }, 'x Una buona idea 4,00 €'],
    [{ normalPrice: 4, descrizione: long }, /^x Una storia lunga\. .{70,95}… 4,00 €$/],
    [{ normalPrice: 4, descrizione: long, style: whole }, /Fine 4,00 €$/],
    [{ normalPrice: 4, descrizione: long, style: atTheEnd }, /… · 4,00$/],
    [
      {
        normalPrice: 4,
        availabilityLabel: [
          { icon: 'clock', label: 'Solo la sera' },
          { icon: 'sun', label: '' },
        ],
      },
      'x Solo la sera 4,00 €',
    ],
  ]
  // The index serves as id, so the first card has id 0 and must be shown like the rest.
  const products = cards.map(([product], id) => ({ id, nome: 'x', ...product }))
  const data = { id: 1, nome: 'Il menù', style: 1, categorie: [{ id: 1, nome: 'Tutto', products }] }
  backend.fault('out/selforder/showcases/1', { status: 200, body: JSON.stringify({ data }) })
  await open('web')
  await openCatalogue(page)
  // Texts and patterns end up in one list, so a single comparison checks the contents, the number
  // and the order of the cards.
  const expected = cards.map(([, text]) => (typeof text === 'string' ? text : expect.stringMatching(text)))
  await soon(async () => {
    const texts = await page.locator('.dish').allInnerTexts()
    // Line breaks and the fixed space before the euro sign all become plain spaces, so that the
    // expected texts can be typed normally.
    expect(texts.map(text => text.replace(/\s+/g, ' ').trim())).toEqual(expected)
  })
  // One category needs neither a tab nor a title.
  expect(await page.getByRole('tab').count()).toBe(0)
  expect(await page.locator('.catalogue-category h2').count()).toBe(0)
})

test.concurrent('a menu or a dish that somebody else answers for can be asked for again', async ({
  open,
  page,
  backend,
}) => {
  await open('app')
  const retry = page.locator('.result-icon')
  // A foreign page instead of data, an error without a body, and a proper answer with an empty
  // menu. In none of these cases may the customer be left before a blank page.
  const nobody = [{ body: '<!doctype html>Accept our terms' }, { status: 500, body: '' }, { body: '{"data":[]}' }]
  for (const fault of nobody) backend.fault(/^out\/selforder\/showcases/, { ...fault, times: 1 })
  await show(page, CATALOGUE, 'Ordina')
  // Each fault serves one request. Opening the menu uses up one, the first two taps the others,
  // and the third tap gets the real menu.
  for (const _ of nobody) await retry.click()
  await dish(page, 201).waitFor()
  backend.fault(/^out\/selforder\/products/, { body: '{"data":{}}', times: 1 })
  await dish(page, 201).click()
  await retry.click()
  await page.getByRole('button', { name: /^Aggiungi 1/ }).waitFor()
})

test.concurrent('a shop may show what is found on a page of its own', async ({ open, page, backend }) => {
  backend.shop.opzioni.showSearchResultsInModal = '1'
  await open('app')
  await openCatalogue(page)
  // With the clock in the test's hands, the wait below passes at once and fires whatever a search
  // may have put off.
  await page.clock.install()
  await search(page, 'fu')
  await page.keyboard.press('Enter')
  // Two letters are too few for a page of results, even with Enter. The 700 ms give a delayed
  // search its chance to open one by mistake.
  await page.clock.runFor(700)
  expect(await label(page)).toBe('Ordina')
  await page.locator('#anchorsTabsSearchInput').fill('funghi')
  await page.keyboard.press('Enter')
  await soon(async () => expect(await label(page)).toContain('unghi'))
  await soon(async () => expect((await names(page)).length).toBeGreaterThan(1))
  expect(await names(page)).not.toContain('Margherita')
  // The results have no search button of their own, so one page of results cannot be opened on top
  // of another.
  expect(await page.locator('.fab-button').count()).toBe(0)
  await back(page)
  await soon(async () => expect(await names(page)).toContain('Margherita'))
})
