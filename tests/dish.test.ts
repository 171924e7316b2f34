/*
 * Opens dishes from the menu, changes them, puts them into the cart and reads the cart back from
 * the app's own record. One test follows a single pizza through sizes, additions, allergens and a
 * later edit; the others cover missing pictures, and dishes that need a choice or a consent first.
 * The prices on the button and in the cart are both compared, so the two ways of adding up have to
 * agree. Each test opens an app of its own, which lets them run at the same time.
 */
import type { Page } from 'playwright-core'
import { describe, expect } from 'vitest'
import { back, button, inApp, said, settled, show, soon, test } from './app'
import { fillCart } from './ordering'

/**
 * The exact text keeps a dish with a longer name from matching; what comes back is the whole card
 * around it.
 */
const card = (page: Page, name: string) => page.locator('.dish').filter({ has: page.getByText(name, { exact: true }) })
/**
 * Matches once the dish is no longer busy, so waiting for it also waits for its data.
 */
const detail = (page: Page) => page.locator('.dish-detail[aria-busy=false]')
const confirm = (page: Page) => page.locator('.confirm')
const choices = (page: Page) => page.locator('.dish-chosen').innerText()
/**
 * Gives each line as name with quantity, variations and amount, such as `['2x Margherita', '−
 * Basilico', 15]`. The amount is a number for the whole line, not for one piece. Without a cart
 * the result is undefined.
 */
const cart = (page: Page) =>
  inApp(page, ({ cartRecord }) =>
    cartRecord.cart?.items.map(({ description, quantity, amount, details }) => [
      `${quantity}x ${description}`,
      details[0].variations.map(one => one.description.trim()).join(', '),
      amount,
    ]),
  )

async function openMenu(page: Page) {
  await fillCart(page)
  await show(page, 'selforder_catalog.html?catalogId=1', 'Menù')
  await card(page, 'Margherita').waitFor()
}

/** Opens the first line of the cart again, as the checkout does. */
const edit = (page: Page, gone?: string) =>
  inApp(
    page,
    ({ CartService, cartRecord, changeCart, deepClone, NavigationService, SelforderProductDetailModal }, gone) => {
      // A copy, so that neither the dish page nor the change below touches the cart before it is
      // confirmed.
      const item = deepClone(cartRecord.cart?.items[0])
      if (!item) return
      // Puts a variation in the first place that the dish page will not find, as if the shop had
      // dropped it since.
      if (gone) Object.assign(item.details[0].variations[0], { variationId: 999, description: gone })
      void NavigationService.push(SelforderProductDetailModal, 'Modifica', {
        productId: item.productId,
        item,
        confirmText: 'Aggiorna il carrello',
        confirmCallback: async (details, product) => {
          // The dish closes when the cart has taken the change; otherwise it stays open with the
          // customer's choices.
          if (await changeCart(CartService.buildAndUpdateItem(item, details, product))) await NavigationService.pop()
        },
      })
    },
    gone,
  )

describe.concurrent('a dish', () => {
  test('is put together, added, and opened again as it was', async ({ open }) => {
    const page = await open('app')
    await openMenu(page)
    await card(page, 'Margherita').click()
    await detail(page).waitFor()
    expect(await confirm(page).innerText()).toMatch(/Aggiungi 1 al carrello\s+7,50 €/)

    await button(page, /^Maxi \d+,\d\d €$/).click()
    await button(page, '− Basilico').click()
    await button(page, '+ Mozzarella').click()
    // The whole row of an addition takes the tap, and the keys stay where they are.
    await page.getByText('Champignon freschi', { exact: true }).click({ force: true })
    await button(page, '+ Cornicione ripieno').focus()
    await page.keyboard.press('Enter')
    // The focused button has turned from '+' to '−' in place, so a second Enter would take the
    // addition off again.
    expect(await page.evaluate(() => document.activeElement?.ariaLabel)).toBe('− Cornicione ripieno')
    await button(page, '+').click()
    expect(await choices(page)).toBe('extra Mozzarella, − Basilico, Cornicione ripieno, + Funghi')
    // Two pieces at 18,50 € each, with the surcharge for the size in the sum.
    expect(await confirm(page).innerText()).toMatch(/Aggiungi 2 al carrello\s+37,00 €/)

    // The normal size has no stuffed crust.
    await button(page, /^Normale/).click()
    await button(page, '+ Bufala').click()
    // Changing the size drops the crust alone; the other choices move over to the new size.
    expect(await choices(page)).toBe('extra Mozzarella, − Basilico, + Funghi, + Bufala')
    // Additions that the customer must not eat go; what is in the dish stays to be seen.
    await button(page, 'Allergeni').click()
    await button(page, 'No Latte').click()
    await button(page, 'Applica filtri').click()
    await button(page, '− Bufala').waitFor({ state: 'detached' })
    expect(await choices(page)).toBe('extra Mozzarella, − Basilico, + Funghi')
    await confirm(page).click()
    await detail(page).waitFor({ state: 'detached' })
    // 7,50 € with 1,50 € for the extra mozzarella and 1,00 € for the mushrooms is 10,00 €, twice.
    // Without the mushrooms the line later costs 18.
    const line = ['2x Margherita', 'extra Mozzarella, − Basilico, + Funghi', 20]
    expect(await cart(page)).toEqual([line])

    await edit(page)
    await detail(page).waitFor()
    expect(await confirm(page).innerText()).toMatch(/Aggiorna il carrello\s+20,00 €/)
    expect(await choices(page)).toBe(line[1])
    await button(page, '− Funghi').click()
    await confirm(page).click()
    await detail(page).waitFor({ state: 'detached' })
    expect(await cart(page)).toEqual([['2x Margherita', 'extra Mozzarella, − Basilico', 18]])

    await edit(page, '+ Tartufo')
    await page.getByText('+ Tartufo non è stata trovata').waitFor()
    await back(page)
    // No dialog may be left over, such as the message about what was not found.
    await soon(async () => expect(await page.locator('.modal-view').count()).toBe(0))
    await settled(page)
  })

  test('leaves no broken picture where one does not come', async ({ open }) => {
    const page = await open('web')
    // Set before the menu opens, so that no picture has been loaded by then.
    await page.route(/\/shop\/(dish|extra)/, route => route.abort())
    await openMenu(page)
    await card(page, 'Margherita').click()
    await detail(page).waitFor()
    const pictures = detail(page).locator('img')
    await pictures.first().waitFor({ state: 'hidden' })
    // Makes sure that there were pictures to hide; a dish without any would pass the line above
    // for the wrong reason.
    expect(await pictures.count()).toBeGreaterThan(0)
    expect(await page.locator('.menu-picture').isVisible()).toBe(false)
  })

  test('asks what it has to know first', async ({ open, backend }) => {
    const page = await open('web')
    await openMenu(page)
    // Who closes the question is back in the menu.
    await card(page, 'Tagliata di manzo').click()
    await button(page, 'Chiudi').click()
    await page.locator('.popup-sheet').waitFor({ state: 'detached' })
    // The dish is not asked for until its question has an answer, so closing the question costs no
    // request.
    expect(backend.called('out/selforder/products/502')).toHaveLength(0)

    await card(page, 'Tagliata di manzo').click()
    await button(page, 'Media').click()
    await detail(page).waitFor()
    expect(await choices(page)).toBe('Media')
    // Takes the required choice away again. Confirming must then name what is missing and add
    // nothing, until another choice is made.
    await button(page, '− Media').click()
    await confirm(page).click()
    expect(await said(page)).toContain('Cottura')
    await button(page, '+ Ben cotta').click()
    await confirm(page).click()
    await detail(page).waitFor({ state: 'detached' })
    expect(await cart(page)).toEqual([['1x Tagliata di manzo', 'Ben cotta', 19]])

    // A dish that takes its time says so; no is no.
    await card(page, 'Orata al forno').click()
    await detail(page).waitFor()
    await confirm(page).click()
    // After 'No' the dish stays open and the cart keeps its one line, so the same button can be
    // pressed again.
    expect(await said(page, 'No')).toContain('mezz’ora')
    expect(await cart(page)).toHaveLength(1)
    await confirm(page).click()
    await said(page, 'Sì')
    await detail(page).waitFor({ state: 'detached' })
    expect(await cart(page)).toHaveLength(2)

    // What cannot be read says why, and leaves the menu as it was.
    backend.fault('out/selforder/products/201', { gone: true })
    await card(page, 'Margherita').click()
    await button(page, 'Riprova').waitFor()
    await back(page)
    await page.locator('.modal-view').waitFor({ state: 'detached' })
    await back(page)
  })
})
