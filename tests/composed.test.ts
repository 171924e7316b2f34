/*
 * Builds dishes made of several parts on screen and compares what reaches the backend's cart with
 * what was chosen. A test opens a page, and `toMenu` gives it a cart and the list of dishes; taps
 * then go through `dish` and `pick`, while `lines` reads the backend's side. The open views and
 * the page's history are checked as well, since a finished or abandoned dish has to leave both as
 * they were. Faults are set just before the tap that is to meet them.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import type { Backend } from '../backend/index'
import { back, button, home, inApp, said, settled, show, signal, soon, test, urls } from './app'
import { fillCart, noon } from './ordering'

const MENU = 'selforder_catalog.html?catalogId=1'
const [DIAVOLA, MORTADELLA, PIZZA] = [204, 301, 290]
const LINES = 'out/selforder/cart/items'

const views = (page: Page) => page.locator('.modal-view').count()
/** On the screen that lies on top. */
const dish = (page: Page, id: number) => page.locator(`.product${id} button:not([inert] *)`)
/**
 * Reads the cart made last, as a Map keeps the order of insertion. Without a cart this is
 * undefined, with an empty one `[]`, so the two can be told apart.
 */
const lines = ({ kitchen }: Backend) =>
  [...kitchen.carts.values()].at(-1)?.items.map(({ quantity, description, amount }) => [quantity, description, amount])

/** Picks a dish from the list on screen, and confirms it as it comes. */
async function pick(page: Page, id: number, confirm: RegExp) {
  await dish(page, id).click()
  // Views lie on top of each other and may have buttons of the same name; the last in the document
  // is taken.
  await page.getByRole('button', { name: confirm }).last().click()
  await settled(page)
}

async function toMenu(page: Page, backend: Backend) {
  backend.kitchen.now = noon
  await fillCart(page)
  await show(page, MENU, 'Ordina')
}

/**
 * Stops with one half chosen and the other open, which is where the first test needs it.
 */
async function halfAndHalf(page: Page) {
  await dish(page, PIZZA).click()
  await button(page, 'Normale').click()
  await button(page, '1° gusto').click()
  await pick(page, DIAVOLA, /^Scegli gusto/)
}

test.concurrent('a pizza of two halves: given up, sold out, sent twice, lost on the way, and in the end one', async ({
  open,
  backend,
}) => {
  const page = await open('app')
  await toMenu(page, backend)
  await halfAndHalf(page)
  const add = page.getByRole('button', { name: /^Aggiungi 1 al carrello/ })
  // Half a pizza goes nowhere: the other half is asked for.
  await add.click()
  // Three views are open by now, so it takes three steps back to close them.
  await soon(async () => expect(await views(page)).toBe(3))
  await back(page)
  await back(page)
  await back(page)
  await settled(page)
  expect([await views(page), lines(backend)]).toEqual([0, []])

  await halfAndHalf(page)
  await button(page, '2° gusto').click()
  await pick(page, MORTADELLA, /^Scegli gusto/)
  expect(await add.innerText()).toContain('10,50')
  // Without `times` the fault lasts until `refuse` is called. The refused pizza has to stay on
  // screen with both halves, because the next tap sends it again.
  const refuse = backend.fault(LINES, { status: 422, body: '{"message":"La mortadella è finita."}' })
  await add.click()
  expect(await said(page)).toBe('La mortadella è finita.')
  refuse()
  // The server has it, but its answer is lost, and she taps twice.
  backend.fault(LINES, { cut: 0, times: 1 })
  await add.dblclick()
  await soon(async () => expect(await views(page)).toBe(0))
  // One line with quantity 1: neither the lost answer nor the second tap may add another pizza.
  expect(lines(backend)).toEqual([[1, 'Pizza a più gusti', 10.5]])
  expect(await urls(page)).toBe(`home.html ${MENU}`)

  // A cart that is no more takes all of it along.
  await halfAndHalf(page)
  await button(page, '2° gusto').click()
  await pick(page, MORTADELLA, /^Scegli gusto/)
  backend.kitchen.carts.clear()
  await add.click()
  await home(page)
  await said(page)
  expect([await views(page), await urls(page)]).toEqual([0, 'home.html'])
})

test.concurrent('a menu for many keeps to its limits, and is not lost without a question', async ({
  open,
  backend,
}) => {
  const page = await open('web')
  await toMenu(page, backend)
  await dish(page, 902).click()
  await page.getByText('Vai al riepilogo').waitFor()
  // The count starts at 1, so `more(4)` makes 5 and `more(3)` makes 4. Together that is 9, one
  // above the limit of 8; a single "−" brings it to 5 + 3 = 8.
  const more = async (times: number) => {
    for (let i = 0; i < times; i++) await button(page, '+').click()
  }
  const confirm = button(page, 'Aggiungi al carrello')
  await dish(page, 101).click()
  await more(4)
  await confirm.click()
  await settled(page)
  await dish(page, 806).click()
  await more(3)
  await confirm.click()
  expect(await said(page)).toBe('Puoi aggiungere al massimo 8 pietanze per questo menu')
  await button(page, '−').click()
  await confirm.click()
  await settled(page)
  // The menu is full with 8, so even one more dish is refused.
  await pick(page, 104, /^Aggiungi al carrello/)
  expect(await said(page)).toContain('al massimo 8')
  // The first step back leaves the dish, the second would leave the menu and brings up the
  // question. "No" keeps the menu's view open.
  await back(page)
  await back(page)
  await said(page, 'No')
  expect(await views(page)).toBe(1)

  const toSummary = page.getByRole('button', { name: /Vai al riepilogo/ })
  expect(await toSummary.innerText()).toContain('8')
  await toSummary.click()
  const remove = page.getByRole('button', { name: 'Rimuovi Bruschette al pomodoro' })
  await remove.click()
  await said(page, 'Sì')
  // The rows below move up.
  await remove.waitFor({ state: 'detached' })
  await page.getByRole('button', { name: /^3x Sangiovese/ }).click()
  // The summary below has a "−" as well, and it can't be used.
  const update = button(page, /^Aggiorna il carrello/)
  await update.waitFor()
  await button(page, '−').last().click()
  await update.click()
  await settled(page)
  await page.getByRole('button', { name: /^Aggiungi 1 al carrello/ }).click()
  await soon(async () => expect(await views(page)).toBe(0))
  expect(lines(backend)).toEqual([[1, 'Aperitivo da dividere', 8]])
  // `Object()` hands back the same value and merely loosens its type, so that `flatMap` can be
  // called on it.
  const { groups } = Object.fromEntries(backend.called('out/selforder/cart/menu-items')[0].fields)
  const [{ amount, price, details }] = Object(groups).flatMap(({ items }: { items: object[] }) => items)
  // An array in `toMatchObject` must also agree in length: exactly one detail, with the amount and
  // price of its item.
  expect(details).toMatchObject([{ amount, price }])

  // From the cart, only how many.
  await page.locator('#checkoutButtonContainer').click()
  await page.locator('.line-edit').click()
  await button(page, '+').click()
  await button(page, /^Aggiorna il carrello/).click()
  await soon(() => expect(lines(backend)).toEqual([[2, 'Aperitivo da dividere', 16]]))
})

test.concurrent('a menu of courses is sent whole, with what was chosen last at every step', async ({
  open,
  backend,
}) => {
  const page = await open('app')
  await toMenu(page, backend)
  await show(page, 'selforder_catalog_menu_choice.html?catalogId=1', 'Ordina')
  await button(page, 'Un menù completo').click()
  const choose = /^Scegli/
  await pick(page, 501, choose)
  await pick(page, 601, choose)
  await back(page)
  await settled(page)
  // The step back reopens the second course, so 602 takes the place of 601 in what is sent.
  await pick(page, 602, choose)
  // The answer is held back until `give()`, so the second tap of the double click falls while the
  // first request is still under way.
  const { until, give } = signal()
  backend.fault('out/selforder/cart/bulk-items', { until, times: 1 })
  await dish(page, 801).click()
  await page.getByRole('button', { name: choose }).last().dblclick()
  give()
  await button(page, 'Un menù completo').waitFor()
  const [{ menuItems = [], amount }] = [...backend.kitchen.carts.values()].at(-1)?.items ?? []
  expect(menuItems.map(({ details }) => details[0].productId)).toEqual([501, 602, 801])
  expect(amount).toBe(24)
  expect(backend.called('out/selforder/cart/bulk-items')).toHaveLength(1)
})

test.concurrent('a catalogue of categories: back from the dishes leads to the first level', async ({
  open,
  backend,
}) => {
  const page = await open('web')
  await toMenu(page, backend)
  await page.locator('#catalogSwitcherLabel').click()
  await button(page, 'Per categorie').click()
  const tree = `home.html ${MENU}-categorie`
  // Both ways out of the dishes, going back and adding one, must end at the first level and not at
  // "Pizze". The second round starts where the first one ended.
  for (const leave of [() => back(page), () => pick(page, MORTADELLA, /^Aggiungi 1/)]) {
    await button(page, 'Pizze').click()
    await button(page, 'Pizze bianche').click()
    await dish(page, MORTADELLA).waitFor()
    // Two levels of categories were opened, yet the history has grown by one entry.
    expect(await urls(page)).toBe(`${tree} selforder_catalog.html`)
    await leave()
    await button(page, 'Dalla cucina').waitFor()
    expect(await urls(page)).toBe(tree)
  }
  await page.locator('#catalogSwitcherLabel').click()
  await button(page, 'Il menù').click()
  await dish(page, PIZZA).waitFor()
  // Home and the menu: switching catalogues replaces the entry and adds none.
  expect(await inApp(page, ({ state }) => state.CRONOLOGIA.length)).toBe(2)
})
