import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { button, inApp, settled, show, test } from './app'
import { fillCart, noon } from './ordering'

/** What cannot be read as it was written: out of its box, shortened, or broken within a word or a price. */
const unreadable = (page: Page) =>
  page.evaluate(() => {
    const found: string[] = []
    const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT)
    const range = document.createRange()
    while (texts.nextNode()) {
      const node = texts.currentNode as Text
      const parent = node.parentElement
      // Rows of choices go on beyond the edge, and are scrolled.
      if (
        !parent?.checkVisibility({ visibilityProperty: true }) ||
        parent.closest('.spoken, .chips, [role=tablist]:not(.two), [inert]')
      )
        continue
      const box = parent.closest('.popup-sheet, .dish, .pulsante, .tabTitlesWrapper, #briciola_label') ?? document.body
      const { left, right } = box.getBoundingClientRect()
      for (const { 0: word, index } of node.data.matchAll(/[\d,.]+ €|[\p{L}\d]+/gu)) {
        range.setStart(node, index)
        range.setEnd(node, index + word.length)
        const place = range.getBoundingClientRect()
        const lines = new Set([...range.getClientRects()].map(({ top }) => Math.round(top)))
        if (lines.size > 1 || place.left < left - 1 || place.right > right + 1) found.push(node.data)
      }
    }
    return found
  })

test('text of twice the size can be read on a small phone', async ({ open, backend }) => {
  backend.kitchen.now = noon
  const page = await open('web')
  await page.setViewportSize({ width: 360, height: 640 })
  // What is far from the screen is not drawn, and could not be measured.
  const all = '* { content-visibility: visible !important }'
  await page.addStyleTag({ content: `:root { font-size: 225% !important } ${all}` })
  const reads = async () => {
    await settled(page)
    expect(await unreadable(page)).toEqual([])
  }
  await show(page, 'login.html', 'Accedi')
  await button(page, /Accedi con la tua e-mail/).waitFor()
  await reads()

  await fillCart(page, { id: 203, quantity: 2, format: 2 })
  await show(page, 'selforder_catalog.html?catalogId=1', 'Ordina')
  await button(page, /^Bruschette/).waitFor()
  await reads()
  await button(page, 'Allergeni').click()
  await button(page, 'No Crostacei').waitFor()
  await reads()
  await button(page, 'Applica filtri').click()
  await button(page, /^Bruschette/).click()
  await page.locator('.dish-detail[aria-busy=false]').waitFor()
  await reads()

  await inApp(page, ({ run }) => run({ do: 'checkout' }))
  // The one at the edge, of which only a part can be seen, comes into sight when it is chosen.
  const times = page.locator('.timeslots')
  await times
    .locator('button')
    .nth(2)
    .click({ position: { x: 4, y: 20 } })
  await reads()
  const [row, time] = await Promise.all([times.boundingBox(), times.locator('[aria-pressed=true]').boundingBox()])
  expect(time && row && time.x >= row.x && time.x + time.width <= row.x + row.width).toBe(true)
  const footer = await page.locator('.modal-view > .footer').last().boundingBox()
  expect(footer?.height).toBeLessThan(640 / 4)
})
