/*
 * Checks the app's own dialogs in the web version: which number a button gives, what happens to
 * the focus afterwards, and which gestures must not count as an answer. A dialog's promise settles
 * when it closes, so the tests start the call, act on the page, and only then await the result.
 * Where the call sits in an event handler or must not be awaited, the answer goes through
 * `window.answer`.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { fill, inApp, show, test } from './app'

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
/**
 * Undefined until the code in the page has stored an answer there.
 */
const answer = (page: Page) => page.evaluate(() => Reflect.get(window, 'answer'))

test('a confirmation answers by the place of the button, and the same when it is dismissed', async ({ open }) => {
  const page = await open('web')
  // Each case holds the button names, a way to close, and the expected number. The first button
  // gives 1, the second of two gives 3, and the third gives 2. A click outside or Escape gives 3
  // as well, so a caller cannot tell it from that second button.
  const cases: [string[], () => Promise<void>, number][] = [
    [['No', 'Si'], () => button(page, 'No').click(), 1],
    [['No', 'Si'], () => button(page, 'Si').click(), 3],
    [['Scatta', 'Scegli', 'Elimina', 'Quarto'], () => button(page, 'Elimina').click(), 2],
    [['Ok'], () => page.mouse.click(5, 5), 3],
    [['Ok'], () => page.keyboard.press('Escape'), 3],
    [['Ok'], () => page.keyboard.press('Enter'), 1],
  ]
  for (const [buttons, close, expected] of cases) {
    const title = 'Citt&agrave; <b>chiusa</b>'
    // Not awaited here: the promise waits for `close` below, and awaiting it now would hang.
    const asked = inApp(page, ({ iconfirm }, options) => iconfirm('Sicuro?', options), { buttons, title })
    await page.getByRole('heading', { name: 'Città chiusa', exact: true }).waitFor()
    // Of four names, three become buttons; 'Quarto' is dropped.
    expect(await page.locator('dialog button').count()).toBe(Math.min(buttons.length, 3))
    await close()
    expect((await asked).answer).toBe(expected)
  }
})

test('a field takes what is typed again when the dialog has gone', async ({ open }) => {
  const page = await open('web')
  await show(page, 'login_cliente.html')
  await fill(page, { email: 'giulia.ferri@example.com' })
  await page.locator('#password').click()
  await page.keyboard.type('sbagliata')
  await page.keyboard.press('Enter')
  await button(page, 'OK').click()
  // Keys typed while the dialog is still there would not reach the field behind it. The '?' must
  // then land after the old text, which shows that both focus and caret came back.
  await page.locator('dialog').waitFor({ state: 'detached' })
  await page.keyboard.type('?')
  expect(await page.locator('#password').inputValue()).toBe('sbagliata?')
})

test('neither a double tap nor a text selection answers a dialog', async ({ open }) => {
  const page = await open('web')
  await inApp(page, ({ iconfirm }) => {
    const tile = document.querySelector<HTMLElement>('.tile')
    const ask = async (event: Event) => {
      event.stopPropagation()
      Object.assign(window, { answer: (await iconfirm('Elimini tutto?')).answer })
    }
    tile?.addEventListener('click', ask, true)
  })
  // The first click opens the question, so the second falls on a page that already shows it. Had
  // that one answered it, there would be no 'No' left to click.
  await page.locator('.tile').first().dblclick()
  await button(page, 'No').click()
  expect(await answer(page)).toBe(3)

  const asked = inApp(page, ({ iprompt }) => iprompt('Nome?'))
  const box = await page.locator('dialog input').boundingBox()
  if (!box) throw new Error('no field')
  await page.keyboard.type('Ada')
  await page.mouse.move(box.x + 60, box.y + 20)
  await page.mouse.down()
  // The drag starts in the field and is let go at the left edge, outside the dialog. It must not
  // count as a click outside, so Enter still gives button 1 with the text.
  await page.mouse.move(2, box.y + 20, { steps: 3 })
  await page.mouse.up()
  await page.keyboard.press('Enter')
  expect(await asked).toEqual({ buttonIndex: 1, input1: 'Ada' })
})

test('the message panel starts at its top, and closes by its buttons alone', async ({ open }) => {
  const page = await open('web')
  const panel = page.locator('#htmlAlert')
  await inApp(page, ({ htmlAlert }) => {
    // Sixty paragraphs push the links far down, so a panel that scrolled to its first link would
    // not be at 0.
    const text = '<p>Un testo lungo.</p>'.repeat(60)
    const buttons = '<a class="pulsante nojs">resta</a><a class="pulsante" onclick="apri(\'x.html\', \'Via\')">vai</a>'
    const link = '<svg height="20"><a xlink:href="https://elsewhere.example/"><text y="16">fuori</text></a></svg>'
    void htmlAlert(text + buttons + link, false).then(() => Object.assign(window, { answer: 'closed' }))
  })
  await panel.waitFor()
  expect(await page.locator('#htmlAlertScroll').evaluate(element => element.scrollTop)).toBe(0)
  // Pressed three times, so that a panel which holds out once but gives in to a repeated Escape is
  // noticed.
  for (let presses = 3; presses; presses--) await page.keyboard.press('Escape')
  await page.getByText('fuori').click()
  await page.getByText('resta').click()
  expect(await panel.isVisible()).toBe(true)
  // A question on top of it can be answered.
  const asked = inApp(page, ({ iconfirmPromise }) => iconfirmPromise('Sicuro?'))
  await button(page, 'Sì').click()
  expect(await asked).toBe(true)
  await page.getByText('vai').press('Enter')
  await panel.waitFor({ state: 'detached' })
  expect([await answer(page), await page.locator('#briciola_label').textContent()]).toEqual(['closed', 'Via'])
})
