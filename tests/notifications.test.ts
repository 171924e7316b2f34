/*
 * Two browser tests drive the notification list and the badge that counts new ones, with the
 * services' answers set through backend.fault. The first pages through 23 entries and follows two
 * of them, one inside the app and one outside. The second needs its steps in order: the number of
 * the first start is stored as read, a later one gives the badge its difference, and a list that
 * has loaded clears it.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import texts from '../public/lingua/it.lang.json'
import { back, inApp, KINDS, pageSource, test } from './app'

const rows = (page: Page) => page.locator('#notifiche li')

test.concurrent.for(KINDS)(
  'the %s lists notifications by tens, and opens what they are about',
  async (kind, { open, addPage, backend, context }) => {
    // From the sixth entry on the index finds no action and it becomes null. The first address has
    // spaces round it, which must not keep it from opening.
    const list = Array.from({ length: 23 }, (_, i) => ({
      titolo: `Number ${i + 1}`,
      messaggio: 'Hello <b>you</b><img src=x onerror="document.title=\'evil\'">',
      data_mese: 'gen',
      data_giorno: '7',
      azione: [' offer.html?id=4 ', `${backend.url}/outside`, 'nessuna', '', 'javascript:alert(1)'][i] ?? null,
      azione_descrizione: 'An offer',
    }))
    // A list may come as a record of its places.
    backend.fault('notifiche.php', { body: JSON.stringify({ ...list }) })
    const page = await open(kind)
    await addPage('offer', pageSource('Offer', 'onShown() { document.title = this.request.id }'))
    await inApp(page, ({ apri }) => apri('notifiche.html', 'Notifiche'))
    await rows(page).nth(9).waitFor()
    // Ten rows, yet two buttons: of the five actions just the page and the outside address can be
    // tapped.
    expect(await rows(page).getByRole('button').count()).toBe(2)

    // Listening starts before the tap, or the new page could open unheard.
    const outside = context.waitForEvent('page')
    await rows(page).nth(1).getByText('Hello').click()
    expect((await outside).url()).toBe(`${backend.url}/outside`)
    const next = page.getByRole('button', { name: 'continua' })
    // One tap on each of the two pagers leads from page 1 to 3, where 21 to 23 are left.
    await next.first().click()
    await next.last().click()
    expect(await rows(page).allTextContents()).toEqual([21, 22, 23].map(i => `gen7Number ${i}Hello you`))
    expect(await next.first().getAttribute('aria-disabled')).toBe('true')
    expect(await page.locator('.pager').allInnerTexts()).toEqual(Array(2).fill('Tot.: 23\npag.: 3 / 3'))

    await inApp(page, ({ ricarica }) => ricarica())
    await rows(page).first().click()
    await page.getByRole('heading', { name: 'Offer', level: 2 }).waitFor()
    expect(await page.title()).toBe('4')
  },
)

test.concurrent('the badge counts what came after the first start, until the list has been seen', async ({
  open,
  backend,
}) => {
  const numero = (number: number) =>
    backend.fault('numero_notifiche.php', { body: JSON.stringify({ message: 'ok', numero: number }) })
  numero(7)
  const page = await open('app')
  // Without this wait the 9 could be stored as the first number, and the badge could not come to 9
  // − 7 = 2.
  await page.waitForFunction(() => localStorage.getItem('notifiche_lette') === '7')
  const badge = page.locator('.badge_notifiche')
  const atHome = async () => {
    await inApp(page, ({ navigate }) => navigate('home'))
    await page.getByText('Notifiche').waitFor()
  }
  await inApp(page, ({ state }) => Object.assign(state, { LOGIN: true, DATI: { token: 'x' } }))
  numero(9)
  await atHome()
  await badge.getByText('2').waitFor()

  // Who is told nothing has seen nothing.
  const mended = backend.fault('notifiche.php', { body: '{"error":"Manutenzione"}' })
  await page.getByRole('button', { name: 'Notifiche' }).click()
  await page.locator('.result-icon').waitFor()
  await back(page)
  await badge.getByText('2').waitFor()
  mended()
  await page.getByRole('button', { name: 'Notifiche' }).click()
  await rows(page).first().waitFor()
  await back(page)
  await page.getByRole('button', { name: 'Notifiche' }).waitFor()
  // count does not wait, so the home button has to be there first.
  expect(await badge.count()).toBe(0)

  // What was there before is gone with them.
  for (const body of ['[]', 'null', '']) {
    backend.fault('notifiche.php', { body })
    await inApp(page, ({ apri }) => apri('notifiche.html'))
    await page.getByText(texts.no_notifications).waitFor()
    await back(page)
    await page.getByRole('button', { name: 'Notifiche' }).waitFor()
  }
})
