/*
 * Opens the shop's flyer and other documents in the app and in the web version, and checks which
 * address opens and how often the backend is asked. The app downloads a document and opens its own
 * copy, while the web version opens the shop's address in a window. Faults set on the backend make
 * downloads slow, broken or missing, and the messages are compared. Each test has to clear the
 * windows it opens or count them, as they all belong to one browser context.
 */
import type { BrowserContext, Page } from 'playwright-core'
import { describe, expect } from 'vitest'
import type { Backend } from '../backend/index'
import { inApp, soon, test } from './app'

const PDF = 'shop/volantino.pdf'
const CONNECTION = /Non riusciamo a collegarci/

function addTile({ shop }: Backend) {
  // The option holds JSON as text. It is set before the app opens, so that the home page already
  // shows the tile.
  shop.opzioni.collegamenti_home = JSON.stringify([{ url: 'offerte.html', descrizione: 'Volantino' }])
}
const tap = (page: Page) => page.getByRole('button', { name: 'Volantino' }).click()

/** The address of the window that something opens, and closes again. Not every browser shows documents: some save them. */
async function opened(context: BrowserContext, work: () => Promise<unknown>) {
  // Both waits start before `work`, as the events may come while it runs. The address is read from
  // the request, because a window whose document is saved instead of shown may not take it on.
  // `work` must not cause another navigation, or its request could be the one that is caught.
  const [popup, request] = await Promise.all([
    context.waitForEvent('page'),
    context.waitForEvent('request', request => request.isNavigationRequest()),
    work(),
  ])
  await popup.close()
  return request.url()
}

const noBox = (page: Page) => page.locator('#dialog').waitFor({ state: 'detached' })

describe.concurrent('the flyer in the app', () => {
  test('opens from its copy until the shop changes its date', async ({ open, backend, context }) => {
    addTile(backend)
    const page = await open('app')
    // The delay keeps the loading box on the screen long enough to be found. That is also why
    // `first` is awaited after the box.
    const undo = backend.fault(PDF, { delay: 500 })
    const first = opened(context, () => tap(page))
    await page.locator('#dialog').getByText('caricamento in corso...').waitFor()
    expect(await first).toMatch(/_files\/.*pdf\/volantino\.pdf$/)
    await noBox(page)
    undo()

    await context.setOffline(true)
    expect(await opened(context, () => tap(page))).toMatch(/_files\/.*pdf\/volantino\.pdf$/)
    await context.setOffline(false)
    // Two openings, one of them offline, and a single request: the second came from the copy.
    expect(backend.called(PDF)).toHaveLength(1)

    // A new date makes the copy out of date. The first tap fetches the flyer again and the second
    // uses the new copy, so the backend counts 2 requests and not 3.
    await inApp(page, ({ state }) => Object.assign(state.GRUPPO?.opzioni ?? {}, { pdf_data_modifica: 'today' }))
    await opened(context, () => tap(page))
    await opened(context, () => tap(page))
    expect(backend.called(PDF)).toHaveLength(2)

    // The body starts as a PDF although the address says `.html`. The copy drops the query and has
    // `.pdf` added to its name.
    backend.fault('scheda.html', { body: '%PDF-1.4 <script>parent.host</script>' })
    const sheet = () => inApp(page, ({ apri_pdf }, url) => apri_pdf(url), `${backend.url}/scheda.html?id=3`)
    expect(await opened(context, sheet)).toMatch(/pdf\/scheda\.html\.pdf$/)
  })

  test('says what is wrong, and opens at the next tap', async ({ open, backend, context }) => {
    addTile(backend)
    const page = await open('app')
    // A download that breaks off or cannot be reached is a matter of the connection. A 404 and an
    // answer that is no PDF both mean that the document is not available.
    for (const [fault, text] of [
      [{ cut: 1_000 }, CONNECTION],
      [{ status: 404 }, 'Risorsa non disponibile..'],
      [{ body: '<h1>Torniamo subito</h1>' }, 'Risorsa non disponibile..'],
      [{ gone: true }, CONNECTION],
    ] as const) {
      const undo = backend.fault(PDF, fault)
      await tap(page)
      await page.getByRole('dialog').getByText(text).waitFor()
      await noBox(page)
      await page.getByRole('button', { name: 'OK' }).click()
      undo()
    }
    // Opens at once after four failures, so none of them left a broken copy in the flyer's place.
    await opened(context, () => tap(page))

    await page.evaluate(() => {
      const { files } = window.host as NonNullable<typeof window.host>
      // Replaced in the page, to have the write refused as a device would. `apri_pdf` has to tell
      // the customer and resolve to false, not reject.
      files.download = () => Promise.reject(Object.assign(new Error('no right to write'), { code: 'refused' }))
    })
    const answer = inApp(page, ({ apri_pdf }) => apri_pdf('http://localhost/menu.pdf'))
    await page.getByText('Permessi insufficienti').waitFor()
    expect(await answer).toBe(false)
  })

  test('is read online, or with a new app, where none can show it', async ({ open, backend, context }) => {
    addTile(backend)
    const page = await open('app')
    // Has the device say that it cannot open files, which makes the app offer a choice instead of
    // the copy.
    await page.evaluate(() => Object.assign(window.device ?? {}, { opensFiles: false }))
    const choose = async (name: string) => {
      await tap(page)
      await page.getByRole('button', { name }).click()
    }
    await choose('Annulla')
    expect(await opened(context, () => choose('Leggi online'))).toBe(`${backend.url}/${PDF}`)
    await page.evaluate(() => {
      // With no window to be had, the way to the store has to go through the device, which lists
      // its calls.
      window.open = () => null
    })
    await choose('Installa Adobe Reader')
    const calls = await page.evaluate(() => window.device?.calls.filter(({ name }) => name === 'openExternal'))
    expect(calls).toEqual([{ name: 'openExternal', url: 'market://details?id=com.adobe.reader' }])
  })

  test('two taps on a document are one, and every kind of it settles', async ({ open, backend, context, expect }) => {
    const page = await open('app')
    // Keeps the first download running while the second tap on the same address arrives.
    backend.fault(PDF, { delay: 300 })
    const pages = () => context.pages().length
    const settled = (platform: 'Android' | 'iOS') =>
      inApp(
        page,
        async ({ apri_pdf }, { url, platform }) => {
          const { device } = window
          // Copies the record with another platform and leaves its other fields as they are.
          if (device) device.record = { ...device.record, platform }
          return Promise.all([
            apri_pdf(url),
            apri_pdf(url),
            apri_pdf(`${url}?other`, { temporary: true }),
            apri_pdf(`${url}?kept`, { apri_dopo: false }),
            apri_pdf('javascript:alert(1)'),
          ])
        },
        { url: `${backend.url}/${PDF}`, platform },
      )
    expect(await settled('Android')).toEqual([true, true, true, true, false])
    // Two windows join the app's own page: one for the two equal taps and one for the temporary
    // document. `apri_dopo: false` opens none, and the script address is turned down with false.
    // The second round adds two more, which makes 5.
    await soon(async () => expect(await pages()).toBe(3))
    expect(await settled('iOS')).toEqual([true, true, true, true, false])
    await soon(async () => expect(await pages()).toBe(5))
  })
})

test('the web version opens the flyer in a window, and says when there is none', async ({ open, backend, context }) => {
  addTile(backend)
  const page = await open('web')
  expect(await opened(context, () => tap(page))).toBe(`${backend.url}/${PDF}`)
  expect(await opened(context, () => inApp(page, ({ apri }) => apri('offerte.html', 'Offerte')))).toContain(PDF)
  expect(await opened(context, () => page.getByRole('button', { name: 'Scarica' }).click())).toContain(PDF)
  await inApp(page, ({ state, run }) => {
    // Takes the flyer away while the app runs, so the same action now has nothing to open and must
    // say so.
    delete state.GRUPPO?.opzioni.pdf
    void run({ do: 'flyer' })
  })
  await page.getByRole('dialog').getByText('Risorsa non disponibile..').waitFor()
})
