/*
 * Fills in two small forms the way a person would: an amount whose digits come in from the right,
 * then a field that is marked when it fails a check. Each test adds a page of its own, opens it
 * with the app's apri, and works on it through Playwright's keyboard, with inApp for direct calls
 * into the app. Within a test the steps build on each other, because the field keeps its value
 * from one check to the next.
 */
import { expect } from 'vitest'
import { inApp, pageSource, test } from './app'

test('an amount is typed as cents, by keys, by the keyboards of phones and by pasting', async ({ open, addPage }) => {
  const page = await open('web')
  await addPage(
    'top_up',
    pageSource('Ricarica').replace(
      /content\(\).*/,
      `amount = '0.00'
      content() {
        return h('form', { onSubmit: event => { event.preventDefault(); document.title = 'sent ' + this.amount } }, [
          h('input', { id: 'amount', ...app.importo_scrivi_facile(this, 'amount') }), h('button', { id: 'next' }, 'ok')])
      }`,
    ),
  )
  await inApp(page, ({ apri }) => apri('top_up.html', 'Ricarica'))
  const field = page.locator('#amount')
  await field.click()
  const after = async (...keys: string[]) => {
    for (const key of keys) await page.keyboard.press(key)
    return field.inputValue()
  }
  const typed = []
  // Digits enter at the right: 1 gives 0.01, 2 gives 0.12, the letter and the point change
  // nothing, 3 gives 1.23. Home does not move the place of entry, so 4 gives 12.34.
  for (const key of ['1', '2', 'a', '.', '3', 'Home', '4']) typed.push(await after(key))
  expect(typed).toEqual(['0.01', '0.12', '0.12', '0.12', '1.23', '1.23', '12.34'])
  expect(await after('Backspace', 'Backspace', 'Backspace')).toBe('0.01')
  expect(await after('Backspace', 'Backspace', 'Delete')).toBe('0.00')

  // No key events at all, then a keyboard that composes.
  for (const digit of '507') await page.keyboard.insertText(digit)
  expect(await field.inputValue()).toBe('5.07')
  const keyboard = await page.context().newCDPSession(page)
  // A second composition normally replaces the text of the first, yet here 9 has to follow 8:
  // 5.07, 50.78, 507.89.
  for (const text of ['8', '9']) {
    await keyboard.send('Input.imeSetComposition', { text, selectionStart: 1, selectionEnd: 1 })
    expect(await field.inputValue()).toBe({ 8: '50.78', 9: '507.89' }[text])
  }
  await keyboard.send('Input.insertText', { text: '' })

  // A whole amount takes the place of 507.89: the point groups thousands, the comma starts the
  // decimals, and the missing cent is filled in.
  await page.keyboard.insertText('1.250,5 €')
  expect(await field.inputValue()).toBe('1250.50')
  expect(await after('Enter')).toBe('1250.50')
  expect(await page.title()).toBe('sent 1250.50')
  await page.keyboard.press('Tab')
  expect(await page.locator('#next').evaluate(element => element === document.activeElement)).toBe(true)
  // Coming back starts a new amount. Had 7 been added to 1250.50, the field would show 12505.07.
  await page.keyboard.press('Shift+Tab')
  expect(await after('7')).toBe('0.07')
  // Who has come back to correct it may click into it first.
  await inApp(page, ({ focusField }) => focusField('amount', true))
  await field.click()
  expect([await after('5'), await after('6')]).toEqual(['0.05', '0.56'])
})

test('a field that does not pass is marked until the user changes it, and says why', async ({ open, addPage }) => {
  const page = await open('web')
  await addPage('form', pageSource('Dati').replace(/content\(\).*/, `content() { return h('input', { id: 'name' }) }`))
  await inApp(page, ({ apri }) => apri('form.html', 'Dati'))
  const field = page.locator('#name')
  const passes = (value: string) =>
    inApp(
      page,
      ({ controllaCampoMaggioreDi, controllaCampoNonVuoto }, value) => {
        const input = document.getElementById('name') as HTMLInputElement
        input.value = value
        return [controllaCampoNonVuoto('name', ''), controllaCampoMaggioreDi('name', 0, '')]
      },
      value,
    )
  // Blanks count as empty, and "0" is filled in but not greater than 0.
  expect([await passes(''), await passes('  '), await passes('0'), await passes('2')]).toEqual([
    [false, false],
    [false, false],
    [true, false],
    [true, true],
  ])
  await inApp(page, ({ controllaCampoNonVuoto, setOnSend }) => {
    const input = document.getElementById('name') as HTMLInputElement
    setOnSend(input, () => {
      input.value += 'a'
    })
    setOnSend(input, () => {
      input.value += 'b'
    })
    input.value = ''
    // The first check returns false, so the one for a field that the page lacks runs too. It must
    // not leave a dialog behind.
    return controllaCampoNonVuoto('name', 'Come ti chiami?') || controllaCampoNonVuoto('none', 'Niente')
  })
  await page.getByText('Come ti chiami?').waitFor()
  expect(await field.getAttribute('class')).toBe('inputWarn')
  await page.getByRole('button', { name: 'OK' }).click()
  await field.press('Enter')
  // Both handlers ran, in the order they were set. A value changed by code leaves the mark; only
  // the typed key below removes it.
  expect([await field.getAttribute('class'), await field.inputValue()]).toEqual(['inputWarn', 'ab'])
  await field.press('c')
  expect(await field.getAttribute('class')).toBe('')
  expect(await page.locator('dialog').count()).toBe(0)
})
