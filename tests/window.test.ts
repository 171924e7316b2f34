/*
 * Checks the shop's product lists: reading them in parts, buying from them, searching, and coming
 * back to where one was. The helpers narrow down from the panel in view to its tiles, one tile and
 * its button, while asked reads the requests from the backend and cart reads the basket from the
 * app's state. Most expectations compare these two with what the page shows. The first group runs
 * for each kind of app and the tests after it on the web only; lists made by manyWares have to be
 * added to the backend before the page is shown.
 */
import type { Page } from 'playwright-core'
import { describe, expect } from 'vitest'
import type { Backend } from '../backend/index'
import { manyWares } from '../backend/shop/wares'
import {
  test as appTest,
  back,
  button,
  choice,
  inApp,
  KINDS,
  label,
  said,
  settled,
  show,
  soon,
  textOf,
  urls,
} from './app'

const test = appTest.extend({ shop: 'lorvani' })

/** What is in view: the panel of the chosen tab, or the whole page. */
const panel = (page: Page) =>
  page.locator('.carousel-panel:not([inert]) .tabPanel, .swipeTabs > .tabPanel, .shop-window:not(.swipeTabs)')
/**
 * Takes tiles from the panel in view only, because panels of other tabs can stay in the document
 * beside it.
 */
const tiles = (page: Page) => panel(page).locator('.ware-tile')
const tile = (page: Page, name: string) => tiles(page).filter({ has: button(page, name) })
const tab = (page: Page, name: string) => page.getByRole('tab', { name, exact: true })
const add = (page: Page, name: string) => tile(page, name).getByRole('button', { name: /Aggiungi al carrello/ })

/**
 * These fields say nothing about the list that is wanted. What remains is joined in the order it
 * was sent, as in "pagina 12 1".
 */
const COMMON = ['pid', 'area_clienti', 'app_nome', 'lang', 'uuid', 'platform']
/** What the lists were asked for, each time. */
const asked = (backend: Backend) =>
  backend.called('vetrina.php').map(({ fields }) =>
    fields
      .filter(([key]) => !COMMON.includes(key))
      .map(([, value]) => value)
      .join(' '),
  )

const cart = (page: Page) =>
  inApp(page, ({ state }) => {
    // Picks out plain values, since the result has to travel from the page to the test.
    const { prodotti, totale, battute, articoli, negozio_forzato } = state.CARRELLO
    return { lines: prodotti.map(({ nome, qnt }) => `${qnt} ${nome}`), totale, battute, articoli, negozio_forzato }
  })

describe.concurrent.for(KINDS)('in the %s', kind => {
  test('products are read tab by tab, and what is bought of them stands under each', async ({ open, backend }) => {
    const page = await open(kind)
    await show(page, 'vetrina_redirect.html?id=1', 'La bottega')
    await tiles(page).first().waitFor()
    // The window is asked for first and then its first page; the other tabs wait until they are
    // chosen.
    expect(asked(backend)).toEqual(['vetrina 1', 'pagina 11'])
    expect(await textOf(tile(page, 'Pecorino di fossa'))).toMatch(/Appena tornato\s+8,90 €\s+7,90 €/)

    // Two quick taps are two pieces.
    await add(page, 'Pecorino di fossa').dblclick()
    const pieces = tile(page, 'Pecorino di fossa').getByRole('group', { name: 'Pecorino di fossa' })
    await pieces.getByText('2', { exact: true }).waitFor()
    // Two pieces at the reduced price: 2 × 7,90 = 15,80.
    expect(await textOf(tile(page, 'Pecorino di fossa'))).toContain('15,80 €')
    expect(await page.locator('#external_content [role=status]').textContent()).toContain('Carrello: 2, 15,80')
    await pieces.getByRole('button', { name: '+' }).click()
    await add(page, 'Parmigiano Reggiano, 24 mesi, 300 g').click()
    // Three pieces at 7.90 make 23.70, and the Parmigiano brings the total to 30.60. battute
    // counts the two lines, articoli the four pieces.
    expect(await cart(page)).toMatchObject({
      lines: ['3 Pecorino di fossa', '1 Parmigiano Reggiano, 24 mesi, 300 g'],
      totale: 30.6,
      battute: 2,
      articoli: 4,
    })
    const less = tile(page, 'Parmigiano Reggiano, 24 mesi, 300 g').getByRole('button', { name: '−' })
    await less.click()
    // Taking away the last piece removes the line, and the button goes with it.
    await less.waitFor({ state: 'detached' })
    expect((await cart(page)).lines).toEqual(['3 Pecorino di fossa'])

    await tab(page, 'Salumi').click()
    await tiles(page).first().waitFor()
    // Goes away from the second tab and back, to show that a page once read is not asked for
    // again.
    await tab(page, 'Formaggi').click()
    await settled(page)
    await tab(page, 'Salumi').click()
    await settled(page)
    expect(asked(backend)).toEqual(['vetrina 1', 'pagina 11', 'pagina 12 1'])
  })

  test('back from a product leads to where it was chosen, and after an order to the first tab', async ({
    open,
    backend,
  }) => {
    const long = manyWares(70)
    // Joins two long lists into one window, so that there is a second tab to come back to.
    backend.windows.push({
      ...long,
      pages: [...long.pages, ...manyWares(70, 91).pages.map(p => ({ ...p, title: 'Altro' }))],
    })
    const page = await open(kind)
    await show(page, 'vetrina.html?id=90', 'La bottega')
    await tiles(page).first().waitFor()
    await tab(page, 'Altro').click()
    // Every scroll to the end brings a further part, so this is repeated until all 70 tiles are
    // there.
    await soon(async () => {
      await panel(page).evaluate(element => element.scrollTo(0, element.scrollHeight))
      expect(await tiles(page).count()).toBe(70)
    })
    const chosen = tiles(page).nth(50)
    await chosen.scrollIntoViewIfNeeded()
    await settled(page)
    // The position is taken only after the page has settled, as it is compared after the return.
    const before = await chosen.boundingBox()
    await chosen.locator('.ware-name').click()
    await soon(async () => expect(await urls(page)).toContain('vetrina_prodotto.html?vetrina_id=90&id='))
    // Requests for the product itself are left out, so that the number covers the lists alone.
    const requests = asked(backend).filter(one => !one.startsWith('prodotto')).length
    await back(page)
    await chosen.waitFor()
    await settled(page)
    // A precision of -1 allows less than 5 pixels of difference (10 / 2).
    expect((await chosen.boundingBox())?.y).toBeCloseTo(before?.y ?? 0, -1)
    expect(asked(backend).filter(one => !one.startsWith('prodotto'))).toHaveLength(requests)

    await chosen.locator('.ware-name').click()
    await soon(async () => expect(await urls(page)).toContain('vetrina_prodotto.html'))
    // The order is announced while the product page lies on top, so the list has to forget its
    // place without being in view.
    await inApp(page, ({ emit }) => emit('ordered'))
    await back(page)
    await soon(async () => expect(await tab(page, 'Tutto').getAttribute('aria-selected')).toBe('true'))
  })

  test('a search finds what was typed, and back leads out of it', async ({ open, backend }) => {
    const page = await open(kind)
    await show(page, 'vetrina.html?id=1', 'La bottega')
    await tiles(page).first().waitFor()
    const field = page.getByRole('searchbox', { name: 'Cerca nella bottega' })
    const opener = button(page, 'Cerca nella bottega')
    await opener.click()
    // Blanks are no search: the field stays open, and back closes it without leaving the page.
    await field.fill('  ')
    await field.press('Enter')
    await back(page)
    await field.waitFor({ state: 'detached' })
    expect(await label(page)).toBe('La bottega')

    await opener.click()
    // These characters have a meaning of their own in addresses, so they show whether the text is
    // encoded on its way to the server.
    await field.fill('pane & vino + 100%')
    await field.press('Enter')
    await page.getByText('prova con un altro scaffale').waitFor()
    expect(asked(backend).at(-1)).toBe('cerca pane & vino + 100% 1')
    expect(await field.inputValue()).toBe('pane & vino + 100%')
    await field.fill('pecorino')
    await field.press('Enter')
    await add(page, 'Pecorino di fossa').click()
    // Two searches were made, yet a single back leads out of both. The piece bought in the results
    // has to show in the ordinary list too.
    await back(page)
    await tile(page, 'Pecorino di fossa').getByRole('group', { name: 'Pecorino di fossa' }).waitFor()
    expect(await urls(page)).toBe('home.html vetrina.html?id=1')
  })
})

test('what one store sells does not go with what is from another', async ({ open }) => {
  const page = await open('web')
  await show(page, 'vetrina.html?id=2', 'Il banco')
  const name = (await tiles(page).first().locator('.ware-name').textContent()) ?? ''
  await add(page, name).click()
  await soon(async () => expect(await cart(page)).toMatchObject({ articoli: 1, negozio_forzato: '1' }))
  await inApp(page, ({ carrello_hide }) => carrello_hide())

  // Annulla has to come first: it leaves the basket full, so that the question is asked again,
  // while Svuota empties it and lets the page open.
  for (const answer of ['Annulla', 'Svuota']) {
    await show(page, 'vetrina.html?id=5', 'Il forno')
    await choice(page, answer).waitFor()
    // No product may be shown before the question is answered.
    expect(await tiles(page).count()).toBe(0)
    await choice(page, answer).click()
    if (answer === 'Annulla') await soon(async () => expect(await urls(page)).toBe('home.html vetrina.html?id=2'))
  }
  await tiles(page).first().waitFor()
  expect((await cart(page)).lines).toEqual([])
  // One page needs no tabs: its search is always there.
  await show(page, 'vetrina.html?id=6', 'Le serate')
  await page.getByRole('searchbox').waitFor()
})

test('of two that were put together, the one goes that was meant', async ({ open, backend }) => {
  // That is for the pages of products: a list may sell all the same.
  backend.shop.opzioni.prodotti_ordinabili = '2'
  const page = await open('web')
  await show(page, 'vetrina.html?id=2', 'Il banco')
  const first = tiles(page).first()
  const name = (await first.locator('.ware-name').textContent()) ?? ''
  // The same product is added twice so that it makes two lines. Each round waits for the basket to
  // open and to go again, or it would lie over the button in the next one.
  for (let pieces = 1; pieces <= 2; pieces++) {
    await add(page, name).click()
    await soon(async () => expect((await cart(page)).articoli).toBe(pieces))
    await page.locator('#carrello .attribute-list').waitFor()
    await inApp(page, ({ carrello_hide }) => carrello_hide())
    await page.locator('#carrello').waitFor({ state: 'detached' })
  }
  await inApp(page, ({ state, attributi_associa_prodotto }) => {
    const names = ['burro', 'senape']
    // The index picks the addition, so the first line gets burro and the second senape, which
    // makes the two distinguishable.
    for (const [id, line] of state.CARRELLO.prodotti.entries())
      attributi_associa_prodotto(line, [{ id, nome: names[id] ?? '', prezzo: 0.5, prezzo_meno: 0, action: 'add' }])
  })
  // After the first click the other line may move into the same place, and the second click must
  // not take it away.
  await first.getByRole('button', { name: /^Rimuovi.*burro/ }).dblclick()
  await soon(async () => expect((await cart(page)).articoli).toBe(1))
  expect(await textOf(first)).toContain('+ senape')
})

test('who comes when no orders are taken is told so once, and may look around', async ({ open, backend }) => {
  // A minute that is over, or still to come.
  const hour = String((new Date().getHours() + 12) % 24).padStart(2, '0')
  Object.assign(backend.shop.opzioni, { orario_disponibile_ordini: { da: `${hour}:00`, a: `${hour}:01` } })
  const page = await open('web')
  await show(page, 'vetrina_redirect.html?id=1', 'La bottega')
  expect(await said(page)).toContain(`${hour}:00 - ${hour}:01`)
  await tiles(page).first().locator('.ware-name').click()
  await soon(async () => expect(await urls(page)).toContain('vetrina_prodotto.html'))
  await back(page)
  await tiles(page).first().waitFor()
  await settled(page)
  // The customer has been told already, so coming back to the list must not open the dialog again.
  expect(await page.locator('.dialog').count()).toBe(0)
})

test('without prices there is nothing to tap but the product', async ({ open, backend }) => {
  backend.shop.opzioni.nascondi_prezzi = '1'
  const page = await open('web')
  await show(page, 'vetrina.html?id=1', 'La bottega')
  await tiles(page).first().waitFor()
  expect(await textOf(panel(page))).not.toContain('€')
  // The only button left is the one with the product's name; the one for adding is gone.
  expect(await tiles(page).first().getByRole('button').count()).toBe(1)
})

test('a server in trouble is asked again, for what is missing only', async ({ open, backend }) => {
  backend.windows.push(manyWares(50))
  const page = await open('web')
  // An answer can arrive and still be no list. Each of these has to offer another try and must not
  // leave an empty page.
  for (const body of ['', 'null', '[]', '<html>']) {
    const undo = backend.fault('vetrina.php', { body })
    await show(page, 'vetrina.html?id=90', 'La bottega')
    await button(page, 'Riprova').waitFor()
    undo()
  }
  let undo = backend.fault('vetrina.php', { status: 500 })
  // The new try fails as well, and the button has to be there for a third one.
  await button(page, 'Riprova').click()
  await settled(page)
  undo()
  await button(page, 'Riprova').click()
  await tiles(page).first().waitFor()
  // The first part is loaded by now, so this fault strikes the next part only.
  undo = backend.fault('vetrina.php', { status: 500 })
  // Scrolls both places that could be the scroller, far beyond any real height.
  const toEnd = () => page.locator('#page-scroller, .tabPanel').evaluateAll(all => all.map(one => one.scrollTo(0, 1e9)))
  await toEnd()
  const again = page.locator('.paged-end button')
  await again.waitFor()
  undo()
  // An answer without products ends the list, although it names a further page; otherwise the app
  // would go on asking.
  undo = backend.fault('vetrina.php', {
    body: JSON.stringify({ id: '9000', prodotti: [], paginazione: '3' }),
    times: 1,
  })
  await again.click()
  await page.locator('.paged-end').waitFor({ state: 'detached' })
  // The 20 tiles of the first part are all still there, neither lost nor doubled by the failures.
  expect(await page.locator('.ware-tile').count()).toBe(20)
  undo()
})

test('an addition redraws one product of many', async ({ open, backend }) => {
  backend.windows.push(manyWares(300))
  const page = await open('web')
  await show(page, 'vetrina.html?id=90', 'La bottega')
  await tiles(page).first().waitFor()
  const redrawn = await page.evaluate(async () => {
    const list = document.querySelector('.paged-list') as HTMLElement
    const scroller = document.querySelector('.tabPanel') as HTMLElement
    // Moves to the end once per frame until no further part is announced, so that all 300 tiles
    // exist before the watching begins.
    for (; document.querySelector('.paged-end'); await new Promise(requestAnimationFrame)) scroller.scrollTop = 1e9
    const changed = new Set<unknown>()
    const look = new MutationObserver(all => {
      // Collects the tile around each change. A change outside the tiles adds null or undefined to
      // the set, so a size of 1 together with the altered tile leaves no room for any other.
      for (const { target } of all) changed.add((target as Element).closest?.('.ware-tile'))
    })
    look.observe(list, { subtree: true, childList: true, attributes: true, characterData: true })
    list.querySelector<HTMLElement>('.ware-price button')?.click()
    // The lines of the basket appear in the tile when the addition has been drawn. Observers are
    // called before the next frame, so the changes have been collected by then.
    while (!list.querySelector('.ware-lines')) await new Promise(requestAnimationFrame)
    return [list.querySelectorAll('.ware-tile').length, changed.size]
  })
  expect(redrawn).toEqual([300, 1])
})
