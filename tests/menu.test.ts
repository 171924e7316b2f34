/*
 * Drives the digital menu in a real page, for each entry of KINDS, and then the dish of the day on
 * the web. Clicks and keys move through categories, dishes and pictures, while the texts, the
 * titles in the label and the requests that the backend recorded are compared with what is
 * expected. The second test replaces answers of the backend before it opens the menu, because the
 * app reads them while a view is being built.
 */
import type { Page } from 'playwright-core'
import { describe, expect } from 'vitest'
import { back, home, inApp, KINDS, press, settled, soon, test } from './app'

/**
 * Several views can lie on one another, so the last one in the document stands for the one on top.
 */
const view = (page: Page) => page.locator('.modal-view').last()
const title = (page: Page) => page.locator('#briciola_label').textContent()

describe.concurrent.for(KINDS)('the digital menu of the %s', kind => {
  test('leads from its tile to an ingredient, and back', async ({ open, backend }) => {
    const page = await open(kind)
    await page.getByRole('button', { name: 'Il menù' }).click()
    await page.getByRole('button', { name: 'Primi' }).click()
    await settled(page)
    const card = page.getByRole('button', { name: 'Tortelloni di ricotta' })
    expect(await card.locator('.menu-price').textContent()).toBe('12,50 €')
    await card.click()
    await page.getByText('Ricotta di pecora', { exact: true }).waitFor()
    // The label keeps the first 25 characters of a long title and ends it with an ellipsis.
    expect(await title(page)).toBe('Tortelloni di ricotta bur…')
    // Fields are pairs of name and text, so the store is '1' and not a number; other fields may
    // come along.
    expect(backend.called('out/menu-products/404')[0].fields).toContainEqual(['storeId', '1'])

    await page.getByRole('button', { name: 'Ricotta', exact: true }).click()
    const picture = page.locator('.zoomable_img_element.loaded')
    await picture.waitFor()
    expect(await picture.getAttribute('alt')).toBe('Ricotta')
    if (kind === 'app') await press(page)
    else await page.keyboard.press('Escape')
    await page.locator('#carrello').waitFor({ state: 'detached' })
    // For 300 ms a second press of back still belongs to the picture.
    await page.waitForTimeout(300)
    // Closing the picture gives the focus back to the button that opened it, so someone using the
    // keyboard goes on from there.
    expect(await page.evaluate(() => document.activeElement?.ariaLabel)).toBe('Ricotta')

    const titles = []
    // Each title is read before the step back, so the three rounds see the dish, its category and
    // the menu.
    for (let views = 3; views; views--) {
      titles.push(await title(page))
      await back(page)
    }
    expect(titles).toEqual(['Tortelloni di ricotta bur…', 'Primi', 'Il menù'])
    await home(page)
    await settled(page)
    expect(await page.locator('.modal-view').count()).toBe(0)
  })

  test('shows what there is of a dish, and says why there is nothing', async ({ open, backend }) => {
    const page = await open(kind)
    const menu = (id: string) => inApp(page, ({ apri }, id) => apri(`digital_menu.html?storeId=1&catalogId=${id}`), id)
    // Decoded, this id is 9/../x. The expected request still holds all three parts, so the dots
    // have not swallowed the 9.
    await menu('9%2F..%2Fx')
    await page.getByText('non trovato').waitFor()
    expect(backend.called('out/menu-showcases/9/../x')).toHaveLength(1)
    await back(page)
    await home(page)

    // The description mixes markup with 180 characters of repeated text, enough to be cut on the
    // card.
    const plain = {
      id: 7,
      nome: 'Pane',
      normalPrice: 2,
      imageUrl: 'pane.svg',
      descrizione: `<b>Sale</b> ${'e farina '.repeat(20)}`,
    }
    // One category has no products key at all, the other an empty image.
    const categorie = [{ nome: 'Vuota' }, { nome: 'Piena', image: '', products: [plain] }]
    backend.fault('out/menu-showcases/1', { body: JSON.stringify({ data: { categorie } }) })
    const product = { nome: 'Pane', price: 2, showIngredients: true, variations: { ingredients: [] } }
    backend.fault('out/menu-products/7', { body: JSON.stringify({ data: product }) })
    await settled(page)
    await menu('1')
    await page.getByRole('button', { name: 'Vuota' }).click()
    await soon(async () => expect(await title(page)).toBe('Vuota'))
    expect(await view(page).textContent()).toContain('non c’è ancora niente')
    await back(page)
    await settled(page)
    await page.getByRole('button', { name: 'Piena' }).click()
    const card = page.getByRole('button', { name: 'Pane' })
    expect(await card.textContent()).toMatch(/^Pane2,00 €Sale e farina .{80,}…$/)
    // Markup from the description would show up as a b inside another b.
    expect(await card.locator('img, b b').count()).toBe(0)
    await card.click()
    await page.locator('.menu-product').waitFor()
    // The whole text is compared: with an empty ingredient list, showIngredients adds nothing to
    // name and price.
    expect(await view(page).textContent()).toBe('Pane2,00 €')
  })
})

test('the dish of the day shows its pictures, and what is in it', async ({ open }) => {
  const page = await open('web')
  await inApp(page, ({ apri_remoto }) => apri_remoto('oggi.html', 'Il piatto del giorno'))
  await page.locator('.today-pictures button').nth(2).click()
  await page.getByText(/^Con un calice di/).waitFor()
  await page.keyboard.press('ArrowRight')
  // The next picture has the dish's own name as its caption, so the expected text is read from the
  // heading.
  await page
    .locator('#zoom_image_descrizione', { hasText: (await page.locator('.today h2').textContent()) ?? '' })
    .waitFor()
  await page.keyboard.press('Escape')
  await page.getByRole('button', { name: 'Ingredienti e allergeni' }).click()
  await page.locator('#carrello_lista').getByText('Glutine').waitFor()
})
