/*
 * Checks what meets a customer at the start: the guide of pictures, the request for a rating and
 * the note of the first opening. Each test sets the shop's options or faults on the backend before
 * it opens the app, because they are read as it starts. What should happen once or every time is
 * then tested by a restart, which keeps the storage of the device.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { test as appTest, home, KINDS, settled, until } from './app'

const test = appTest.extend({ hasOfflineContent: true })

const guide = (page: Page) => page.locator('#initSlide')

async function restart(page: Page) {
  await page.reload()
  await home(page)
  // Something that should not appear has had its chance once the page has settled, which gives the
  // later counts of zero their meaning.
  await settled(page)
}

test.concurrent.for(KINDS)(
  'the %s greets once, and by keys alone the customer goes through and on',
  async (kind, { open, backend }) => {
    backend.shop.opzioni.gallery_guida = 'benvenuto'
    const page = await open(kind)
    // Matches the button only while it is the current one, so waiting for it means waiting for
    // that picture.
    const dot = (name: string) =>
      guide(page).getByRole('button', { name, exact: true }).and(page.locator('[aria-current="true"]'))
    await dot('1 / 3').waitFor()
    await page.keyboard.press('ArrowRight')
    await dot('2 / 3').waitFor()
    await page.keyboard.press('Tab')
    expect(await page.evaluate(() => document.activeElement?.textContent)).toBe('Salta')
    await page.keyboard.press('Enter')
    await guide(page).waitFor({ state: 'detached' })
    // A trial click makes all the checks of a real one without pressing, so it fails if something
    // still covers the button.
    await page.getByRole('button', { name: 'Il menù' }).click({ trial: true })
    await restart(page)
    expect(await guide(page).count()).toBe(0)
  },
)

test.concurrent('a guide for every start stays away from who follows a link', async ({ open, backend, page }) => {
  Object.assign(backend.shop.opzioni, { gallery_guida: 'benvenuto', gallery_guida_mostra: 'sempre' })
  await open('web')
  await guide(page).getByRole('button', { name: 'Salta' }).click()
  // The guide was skipped before, yet with this option it has to come back.
  await restart(page)
  await guide(page).waitFor()
  await page.goto(backend.web('tarvello', 'apri=notifiche.html'))
  // The linked page has to be there before the guide is counted, or zero would only mean that it
  // is too early.
  await page.getByText('Tot.:').first().waitFor()
  expect(await guide(page).count()).toBe(0)
})

test.concurrent('without a network the guide shows the pictures from the device', async ({
  open,
  backend,
  context,
}) => {
  backend.shop.opzioni.gallery_guida = 'benvenuto'
  const page = await open('app')
  // The network may go only after the gallery's file is on the device; before that there might be
  // nothing to show.
  await until(page, () => window.host?.files.exists('.tarvello/cards/card_0/gallery/benvenuto/guida-card.dlog'))
  await context.setOffline(true)
  await restart(page)
  await guide(page).getByRole('button', { name: '3 / 3' }).click()
  await guide(page).locator('[aria-current="true"]:last-child').waitFor()
  const picture = guide(page).locator('.carousel-panel:not([inert]) img')
  // decode rejects if the picture can't be loaded, so this proves that its data is there; the
  // address alone would not.
  await picture.evaluate((img: HTMLImageElement) => img.decode())
  expect(await picture.getAttribute('src')).toContain('/gallery/benvenuto/guida-card.webp')
})

test.concurrent('who skips a guide that does not come waits for nothing, and back skips it too', async ({
  open,
  backend,
}) => {
  Object.assign(backend.shop.opzioni, { gallery_guida: 'benvenuto', gallery_guida_mostra: 'sempre' })
  // Neither request ever gets an answer, so the guide stays without pictures.
  backend.fault('cms.php', { silent: true })
  backend.fault('cms_1.1.php', { silent: true })
  const page = await open('app')
  await guide(page).waitFor()
  await page.evaluate(() => window.device?.fire('back'))
  await guide(page).waitFor({ state: 'detached' })
  // Back has to end with the guide and must not open any question of its own.
  expect(await page.locator('dialog').count()).toBe(0)
  await page.locator('#info_rivenditore').click({ timeout: 5_000 })
})

test.concurrent('after some days the app asks for a rating, and leads to the store', async ({
  open,
  backend,
  context,
}) => {
  backend.shop.androidUrl = `${backend.url}/store`
  const page = await open('app')
  // Assigning to localStorage stores each value under its key. The restart then reads them as a
  // last date and a number of days that are over.
  await page.evaluate(() => Object.assign(localStorage, { rate_app_data: '1/3/2026', rate_app_giorni: '1' }))
  await context.clock.install()
  await restart(page)
  await context.clock.fastForward(8_000)
  // The wait begins before the click, as the new page might otherwise open unnoticed.
  const store = context.waitForEvent('page')
  await page.getByRole('dialog', { name: 'Vota Tarvello' }).getByRole('button', { name: 'Vota ora' }).click()
  expect((await store).url()).toBe(`${backend.url}/store`)
})

test.concurrent('the first start leaves its time on the device, and nothing is tracked', async ({ open, backend }) => {
  const page = await open('app')
  // A file that is missing or empty gives an empty text, which keeps until waiting.
  const time = () => until(page, () => window.host?.files.read('.tarvello/prima_apertura.txt').catch(() => ''))
  const first = await time()
  // The file holds seconds, so the clock's milliseconds are divided by 1000; the time may be up to
  // a minute old.
  expect(Number(first)).toBeGreaterThan(Date.now() / 1000 - 60)
  await page.clock.install()
  // The clock moves on ten seconds, so a file written anew at the restart would hold another time.
  await page.clock.fastForward(10_000)
  await restart(page)
  expect(await time()).toBe(first)
  expect(backend.calls.filter(({ name }) => name.startsWith('outside'))).toEqual([])
})
