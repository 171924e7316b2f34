/*
 * These tests drive the customer form in a real page and check what reaches the backend, what the
 * page keeps and what it hands to a caller. Fields are found by number, and those numbers reappear
 * as the ids of the submitted values. The first test follows one registration from refused
 * attempts to the stored account, in each of KINDS. The others cover returning to a half-filled
 * form, leaving it, choosing a date, and ordering without an account.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import type { Account } from '../backend/people/accounts'
import type { FormValue } from '../src/profile/formDefinition'
import { back, button, home, inApp, KINDS, said, settled, show, soon, test } from './app'
import { signIn } from './customers'

const field = (page: Page, id: number) => page.locator(`#DynamicCustomerFormField-${id}`)
const errors = (page: Page) => page.locator('.dynamic-customer-form-item-error')

/**
 * Gives back the picture as the page holds it, a data URL, so that the caller can compare it with
 * what is sent and stored. A small piece of the page itself serves as the photo.
 */
async function takePhoto(page: Page) {
  const picture = await page.screenshot({ clip: { x: 0, y: 0, width: 40, height: 30 } })
  // The wait has to begin before the clicks, otherwise the file chooser could open unnoticed. It
  // is awaited only after them.
  const chooser = page.waitForEvent('filechooser')
  await field(page, 20).click()
  await button(page, 'Scatta una foto').click()
  await (await chooser).setFiles({ name: 'foto.png', mimeType: 'image/png', buffer: picture })
  await page.waitForFunction(() =>
    document.querySelector<HTMLImageElement>('#DynamicCustomerFormField-20')?.src.startsWith('data:'),
  )
  return field(page, 20).getAttribute('src')
}

/**
 * Keyed by field number. Quotes, plus signs, percent sequences, a backslash and an emoji would
 * each show a wrong escaping or a double decoding on the way, and 10 stays empty to show that an
 * empty text is sent too.
 */
const TYPED = {
  2: 'Zoë "Zizì" + 100%',
  3: "D'Àngelo <b>\\",
  6: '+39 333 000 42',
  7: 'zoe+card@example.com',
  8: 'Via dell’Orso = 5; 3#',
  9: '40124',
  10: '',
  11: '🍕',
  15: 'noci?',
  18: 'p%C3%A8+ "ò"',
  19: 'p%C3%A8+ "ò"',
}

test.for(KINDS)('a registration with the form of the shop comes whole from the %s', async (kind, { open, backend }) => {
  backend.shop.opzioni.useDynamicCustomerForm = 1
  const page = await open(kind)
  await show(page, 'login.html?first_tab=2')
  const register = page.locator('#pulsante_registrati')
  // Nothing is filled in yet, so the form must name the first missing field in the message and
  // beside the field, and move the focus there.
  await register.click()
  expect(await said(page)).toContain('Compila il campo "Nome"')
  expect(await errors(page).textContent()).toContain('Compila il campo "Nome"')
  expect(await page.evaluate(() => document.activeElement?.id)).toBe('DynamicCustomerFormField-2')

  for (const [id, text] of Object.entries(TYPED)) await field(page, Number(id)).fill(text)
  expect(await errors(page).count()).toBe(0)
  await field(page, 14).selectOption('Integrale')
  await field(page, 4).click()
  // Day, month, span of years and year are picked in this order, and only then does the field show
  // 5/3/1990.
  for (const choice of ['5', 'Marzo', 'Anni 1990–1999', '1990']) await button(page, choice).click()
  await page.waitForFunction(
    () => document.querySelector<HTMLInputElement>('#DynamicCustomerFormField-4')?.value === '5/3/1990',
  )
  await register.click()
  expect(await said(page)).toContain('Senza il consenso al trattamento')
  await page.getByText('Accetto tutti i consensi').click()
  await field(page, 24).uncheck()
  const photo = kind === 'app' ? await takePhoto(page) : ''

  // The ampersand is refused in this field before any request leaves. The typed text is put back
  // below, because the expected values are built from TYPED.
  await field(page, 11).fill('Zoë & Co.')
  await register.click()
  expect(await said(page)).toContain('carattere proibito "&"')
  expect(await errors(page).innerText()).toContain('Nome sul campanello')
  expect(backend.called('register.php')).toEqual([])
  await field(page, 11).fill(TYPED[11])
  // Two quick clicks must still make a single registration, which the count of calls checks.
  await register.dblclick()
  await page.locator('.result-done').waitFor()

  const calls = backend.called('register.php')
  expect(calls).toHaveLength(1)
  const sent = JSON.parse(String(new Map(calls[0].fields).get('formOutput'))) as FormValue[]
  // The same birthday has three shapes: 5/3/1990 in the field, 1990-3-5 when sent and 05/03/1990
  // in the account. Field 13 is expected although the test never fills it.
  const expected = { ...TYPED, 4: '1990-3-5', 13: '1', 14: 'Integrale', 16: true, 20: photo }
  expect(Object.fromEntries(sent.map(({ id, value }) => [id, value]))).toEqual({
    ...expected,
    ...{ 22: true, 23: true, 24: false },
  })

  const account = backend.accounts.at(-1)
  expect(account).toMatchObject({
    nome: TYPED[2],
    password: TYPED[18],
    data_nascita: '05/03/1990',
    consenso_newsletter: 1,
    consenso_trasferimento: 0,
    campo_14: 'Integrale',
  })
  if (!photo) return expect(account?.foto).toBe('')
  // The chosen file was a PNG, yet the stored bytes must equal the JPEG that the page showed, so
  // the picture is converted before sending and not altered afterwards.
  const kept = Buffer.from(await (await fetch(String(account?.foto))).arrayBuffer())
  expect(`data:image/jpeg;base64,${kept.toString('base64')}`).toBe(photo)
})

test('a long form is as she left it when she comes back to it', async ({ open, backend }) => {
  backend.shop.opzioni.useDynamicCustomerForm = 1
  const page = await open('app')
  // Opens another page and comes back, which is the way a half-filled form must survive.
  const lookElsewhere = async () => {
    await show(page, 'dove_siamo.html', 'Dove siamo')
    await back(page)
  }
  await show(page, 'login.html?first_tab=2', 'login')
  await field(page, 2).fill('Ada')
  await field(page, 14).selectOption('Integrale')
  await field(page, 24).check()
  await lookElsewhere()
  await soon(async () => expect(await field(page, 2).inputValue()).toBe('Ada'))
  expect([await field(page, 14).inputValue(), await field(page, 24).isChecked()]).toEqual(['Integrale', true])
  // Another time it starts anew.
  await show(page, 'home.html')
  await show(page, 'login.html?first_tab=2', 'login')
  expect(await field(page, 2).inputValue()).toBe('')

  await signIn(page, backend.accounts[0] as Account)
  // The form of the registration slides away.
  await settled(page)
  await show(page, 'anagrafica.html', 'I tuoi dati')
  await field(page, 8).fill('Via Nuova 1')
  await lookElsewhere()
  await soon(async () => expect(await field(page, 8).inputValue()).toBe('Via Nuova 1'))
})

test('a form that took some work is not given up by a slip of the thumb', async ({ open }) => {
  const page = await open('app')
  await show(page, 'register_dynamic.html')
  // Here id is the position and text the field number, so fields 2, 3 and 6 receive 330, 331 and
  // 332.
  for (const [id, text] of [2, 3, 6].entries()) await field(page, text).fill(`33${id}`)
  await back(page)
  expect(await said(page, 'No')).toContain('non è ancora salvato')
  expect(await field(page, 6).inputValue()).toBe('332')
  // Another page between does not make it less her work.
  await show(page, 'info.html', 'Info')
  // The first step back only leaves Info; the second reaches the form's question again.
  await back(page)
  await back(page)
  await said(page, 'No')
  // What she has taken back is no loss.
  await field(page, 6).fill('')
  // Fields 2 and 3 are still filled, but with 6 empty the form lets her go without asking.
  await back(page)
  await home(page)
})

test('a date of birth is chosen by keys, exists, and can be taken back', async ({ open }) => {
  const page = await open('app')
  await show(page, 'register_dynamic.html')
  const date = field(page, 4)
  const press = async (...keys: string[]) => {
    for (const key of keys) await page.keyboard.press(key)
  }
  await date.focus()
  await press('Enter')
  // 29 February 1999, then 28.
  await button(page, '1').and(page.locator(':focus')).waitFor()
  // Each arrow down moves a week: from 1 to 8, 15, 22 and 29. The wait above matters because the
  // keys go to whatever has the focus.
  await press('ArrowDown', 'ArrowDown', 'ArrowDown', 'ArrowDown', 'Enter')
  await button(page, 'Febbraio').click()
  await button(page, 'Anni 1990–1999').click()
  await button(page, '1999').click()
  // 1999 is no leap year, so the date is refused and the choice starts again from the day.
  expect(await said(page)).toContain('Questa data non esiste')
  await button(page, '28').click()
  await button(page, 'Febbraio').click()
  await button(page, 'Anni 1990–1999').click()
  await button(page, '1999').click()
  await soon(async () => expect(await date.inputValue()).toBe('28/2/1999'))
  await page.locator('.popup-sheet').waitFor({ state: 'detached' })
  // Once the sheet is gone the focus must be back on the field, or someone using keys would lose
  // her place.
  expect(await date.evaluate(element => element === document.activeElement)).toBe(true)

  await date.click()
  await settled(page)
  // Going back closes the sheet and leaves the earlier date as it was.
  await back(page)
  await page.locator('.popup-sheet').waitFor({ state: 'detached' })
  expect(await date.inputValue()).toBe('28/2/1999')
  await date.click()
  await button(page, 'Cancella e ricomincia').click()
  await button(page, 'Chiudi').click()
  await soon(async () => expect(await date.inputValue()).toBe(''))
})

test('who orders without an account is asked for little, and hands it over', async ({ open }) => {
  const page = await open('web')
  await inApp(page, async ({ InsertCustomerDataModal, NavigationService }) => {
    // The callback runs inside the page, so its result is left on window for the test to read
    // later.
    const confirmCallback = (output: unknown) => Object.assign(window, { output })
    await NavigationService.push(InsertCustomerDataModal, 'Chi sei?', { message: 'Per <b>chi</b>?', confirmCallback })
  })
  // The tags must appear as plain characters, which shows that the message is not read as markup.
  await page.getByText('Per <b>chi</b>?').waitFor()
  await field(page, 2).fill(' Ada ')
  await button(page, 'Conferma').click()
  expect(await said(page)).toContain('Lasciaci un numero')
  await field(page, 6).fill('333 1')
  await field(page, 22).check()
  await button(page, 'Conferma').click()
  // Only the fields she filled are handed over, and the name has lost the spaces around it.
  expect(await page.evaluate(() => Reflect.get(window, 'output'))).toEqual([
    { id: 2, value: 'Ada' },
    { id: 6, value: '333 1' },
    { id: 22, value: true },
  ])
})
