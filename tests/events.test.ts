/*
 * Checks the list of events, the page of one event and the ways between them. Pages are opened
 * through the app's own apri, and answers are replaced by backend faults where a test needs odd or
 * broken data. Events come by two roads: the list and its details ask eventi_1.1.php, while those
 * of the home screen come from eventi.php and open by their place, with no further request.
 */
import type { Page } from 'playwright-core'
import { describe, expect } from 'vitest'
import { back, heading, home, inApp, KINDS, soon, test, urls } from './app'

const openPage = (page: Page, url: string) => inApp(page, ({ apri }, url) => apri(url, 'EVENTI'), url)
const titles = (page: Page) => page.getByRole('tab').allTextContents()

describe.for(KINDS)('events in the %s', kind => {
  test('by day; one opens from the server, and back leads to its list', async ({ open, backend }) => {
    const page = await open(kind)
    await openPage(page, 'eventi.html')
    await soon(async () => expect(await titles(page)).toEqual(['Oggi', 'Prossimi', 'Eventi passati']))
    await page.getByRole('tab', { name: 'Prossimi' }).click()
    await page.getByRole('button', { name: 'Una sera, sei calici' }).click()
    await heading(page, 'Una sera, sei calici')
    // The last request must have asked for this one event, by its id, and not for the list.
    expect(Object.fromEntries(backend.called('eventi_1.1.php').at(-1)?.fields ?? [])).toMatchObject({
      tipo: 'dettaglio',
      evento: '2',
    })
    await back(page)
    // The list must come back on the tab she left, not on its first one.
    await soon(async () => expect(await page.getByRole('tab', { selected: true }).textContent()).toBe('Prossimi'))
    await page.getByRole('button', { name: 'Mani in pasta' }).waitFor()
  })

  test('a link to one event leaves no trace of the list', async ({ open }) => {
    const page = await open(kind)
    await openPage(page, 'eventi_redirect.html?evento=id:3')
    await heading(page, 'Mani in pasta')
    // The redirect page gives up its place to the event, so one step back is enough to be home.
    expect(await urls(page)).toBe('home.html eventi_dettaglio.html?evento=id%3A3&vetrina=')
    await back(page)
    await home(page)
  })
})

test('without events of today there is no tab for them, and empty lists say so', async ({ open, backend }) => {
  const page = await open('web')
  // These faults are not undone, so each later answer must prevail over the one before.
  const answer = (body: object) => backend.fault('eventi_1.1.php', { status: 200, body: JSON.stringify(body) })
  answer({ message: 'ok', prossimi: [], passati: [] })
  await openPage(page, 'eventi.html')
  await soon(async () => expect(await titles(page)).toEqual(['Prossimi', 'Eventi passati']))
  await page.getByText('Qui non c’è ancora niente').first().waitFor()
  // An empty list for today keeps its tab, unlike a missing one. The other two tabs stay even when
  // their lists are null or missing, which makes three.
  answer({ message: 'ok', oggi: [], prossimi: null })
  await openPage(page, 'eventi.html')
  await page.getByText('Oggi niente in programma').waitFor()
  expect(await titles(page)).toHaveLength(3)
  answer({ message: 'ko' })
  await openPage(page, 'eventi.html')
  await soon(async () => expect(await titles(page)).toEqual([]))
  await page.getByText('Qui non c’è ancora niente').waitFor()
})

test('a list that fails can be asked for again; an event that does not exist says so', async ({ open, backend }) => {
  const page = await open('web')
  // The status is 200 but the body is no JSON, as when a network puts its own page in between; it
  // must count as a failed connection.
  const mend = backend.fault('eventi_1.1.php', { status: 200, body: 'Accedi alla rete dell’hotel' })
  for (const url of ['eventi.html', 'eventi_dettaglio.html?evento=id:1']) {
    await openPage(page, url)
    await page.getByText('Non riusciamo a collegarci').waitFor()
  }
  mend()
  // The page of event 1 was opened last, so asking again must bring that event and not the list.
  await page.locator('.result-icon').click()
  await heading(page, 'Pizza e vinili')
  await openPage(page, 'eventi_dettaglio.html?evento=id:99')
  await page.getByText('Qualcosa non ha funzionato').waitFor()
})

test('an event of the home screen opens by its place there', async ({ open, backend }) => {
  // Event 1 is not in the window, so the places there are 0, 2 and 3. Event 3 also lacks a second
  // picture, a coupon and booking, to show a page without extras.
  const events = [1, 0, 1, 1].map((invetrina, i) => ({
    ...{
      id: i,
      titolo: `Event ${i}`,
      sottotitolo: '',
      descrizione: '',
      data: '05/01/2027',
      prenotabile: i % 2 ? 0 : 1,
      invetrina,
    },
    ...{ foto: `${backend.url}/shop/icon.webp`, foto2: i === 3 ? '' : `${backend.url}/shop/logo.webp` },
    ...{ coupon_id: i === 3 ? '0' : '7', coupon_pulsante: 'Coupon &amp; co' },
  }))
  backend.shop.opzioni.slider_home = 'eventi'
  backend.fault('eventi.php', { body: JSON.stringify(events) })
  const page = await open('web')
  await page.getByRole('button', { name: 'Event 0' }).waitFor()
  // Counted after the home screen is up, to prove at the end that none of these pages asked for
  // details.
  const calls = backend.called('eventi_1.1.php').length
  const shown = async (query: string) => {
    await openPage(page, `eventi_dettaglio.html?${query}`)
    return (await page.getByRole('article').allTextContents()).join()
  }
  // Place 2 among the events in the window is Event 3; with vetrina empty, below, place 2 of the
  // whole list is Event 2.
  expect(await shown('evento=2&vetrina=1')).toBe('Event 3')
  // With foto2 empty the page falls back to foto, the icon.
  expect(await page.locator('.event-page img').getAttribute('src')).toContain('icon.webp')
  expect(await page.locator('.event-bar').count()).toBe(0)
  expect(await shown('evento=2&vetrina=')).toBe('Event 2')
  await page.getByRole('button', { name: 'Coupon & co' }).waitFor()
  // The text ends above the buttons.
  // A bar below the page may still be on its way.
  await soon(async () => {
    const scroller = await page.locator('#page-scroller').boundingBox()
    const bar = await page.locator('.event-bar').boundingBox()
    // The bottom of the scroller must meet the top of the bar; a precision of 0 allows less than
    // half a pixel between them.
    expect((scroller?.y ?? 0) + (scroller?.height ?? 0)).toBeCloseTo(bar?.y ?? 0, 0)
  })
  await page.getByRole('button', { name: 'Prenota' }).click()
  expect(await inApp(page, ({ state }) => state.ultima_area)).toBe('prenotazioni.html?evento=2&data=05/01/2027')
  // The window holds three events, at places 0 to 2, so place 3 shows none.
  expect(await shown('evento=3&vetrina=1')).toBe('')
  expect(backend.called('eventi_1.1.php')).toHaveLength(calls)
})
