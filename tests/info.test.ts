/*
 * Opens the about page from the home page and checks its text, its links and two hidden gestures.
 * Five taps on the text fetch the content again; a touch of ten seconds opens a prompt whose words
 * switch logs, show the server, register the device or change to the development content. The
 * gesture tests count backend requests and drive the clock by hand, so taps and time must come in
 * the order given.
 */
import { expect } from 'vitest'
import { home, inApp, KINDS, soon, test } from './app'

test.for(KINDS)(
  'the about page of the %s tells of the shop, its dealer and the version',
  async (kind, { open, backend }) => {
    // Every document has something of this name.
    backend.shop.mess_info = backend.shop.mess_info?.replaceAll('allergeni"', 'links"')
    const page = await open(kind)
    await page.locator('#info_rivenditore').click()
    const text = page.locator('.info-text')
    await text.getByText('ristorante-pizzeria').waitFor()
    expect(await page.locator('#briciola_label').textContent()).toBe('INFO')
    expect(await page.getByText('ver.5.9').isVisible()).toBe(true)
    const top = () => page.locator('#page-scroller').evaluate(({ scrollTop }) => scrollTop)
    const before = page.url()
    await text.getByRole('link', { name: 'Allergeni' }).press('Enter')
    await soon(async () => expect(await top()).toBeGreaterThan(50))
    // The link scrolls within the page but must leave the address as it was.
    expect(page.url()).toBe(before)
    const popup = page.context().waitForEvent('page')
    await page.getByRole('button', { name: 'solvanto.example' }).click()
    await (await popup).close()
  },
)

test('the fifth tap on the text installs the content again', async ({ open, backend }) => {
  const page = await open('app')
  await page.locator('#info_rivenditore').click()
  await page.getByRole('link', { name: 'Orari' }).click()
  const text = page.locator('.info-text p').last()
  // Four taps, and then a short pause in which a request could show up, prove that fewer than five
  // do nothing.
  for (let taps = 4; taps; taps--) await text.click()
  await page.waitForTimeout(300)
  expect(backend.called('zip.php')).toEqual([])
  await text.click()
  await home(page)
  expect(backend.called('zip.php')).toHaveLength(1)
})

test('a finger held on the text for ten seconds opens the console', async ({ open, backend }) => {
  const page = await open('app')
  await page.locator('#info_rivenditore').click()
  await page.getByText('ver.5.9').waitFor()
  // The clock is replaced only after the page is there, then stopped a minute ahead. From here the
  // app's timers advance only through runFor.
  await page.clock.install()
  await page.clock.pauseAt(Date.now() + 60_000)
  const touch = await page.context().newCDPSession(page)
  const prompt = page.getByText('Inserire un comando da eseguire')
  const hold = async (ms: number) => {
    await touch.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [{ x: 200, y: 300 }] })
    // The browser has a long press of its own, which must not end this one.
    await new Promise(resolve => setTimeout(resolve, 1_000))
    await page.clock.runFor(ms)
    await touch.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
  }
  // Released after 9.9 seconds, the touch must cancel its timer: the further second passes the ten
  // without a prompt.
  await hold(9_900)
  await page.clock.runFor(1_000)
  expect(await prompt.isVisible()).toBe(false)

  const said: string[] = []
  // These are the browser's own message boxes, which would block the page until accepted. The
  // prompt for commands is a dialog element and does not come through here.
  page.on('dialog', dialog => {
    said.push(dialog.message())
    void dialog.accept()
  })
  const enter = async (word: string) => {
    await hold(10_000)
    await prompt.waitFor()
    await page.locator('dialog input').fill(word)
    await page.getByRole('button', { name: 'Ok' }).click()
    await prompt.waitFor({ state: 'detached' })
  }
  // Four words give three messages: "Log" with a capital is no command, and the other two switch
  // the logs on and off again.
  for (const word of ['Log', 'log', 'log', 'server']) await enter(word)
  expect(said).toEqual(['LOG ATTIVATI', 'LOG DISATTIVATI', `${backend.url}/zelto-server/public/api`])

  await enter('totem')
  await page.getByText('Inserisci nome dispositivo').waitFor()
  await page.locator('dialog input').fill('Cassa 1')
  await page.getByRole('button', { name: 'OK', exact: true }).click()
  await page.getByText('Cassa 1 aspetta che il negozio lo ammetta').waitFor()
  await page.getByRole('button', { name: 'OK', exact: true }).click()
  expect(await page.evaluate(() => localStorage.getItem('totem'))).toBe('1')
  // The name goes to the backend as a form field, while the device itself only keeps the flag "1".
  expect(backend.called('out/totem/register')[0]?.fields).toContainEqual(['name', 'Cassa 1'])

  await enter('dev')
  // The development content comes from an address of its own.
  await backend.waitFor('staging/zip.php')
  expect(await inApp(page, ({ state }) => state.IS_DEV)).toBe(true)
})
