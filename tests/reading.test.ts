import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import type { Fault } from '../backend'
import type { View } from '../src/nav/view'
import { button, heading, inApp, KINDS, press, settled, signal, soon, test, urls } from './app'

const SERVICE = 'out/shop/dish-of-the-day'
const NOBODY = 'Non riusciamo a collegarci. Controlla la connessione a internet e riprova.'

/** However a server fails, and what the customer reads then. */
const FAILURES: [Fault, text: string][] = [
  [{ gone: true }, NOBODY],
  [{ status: 502, body: '<h1>Bad gateway</h1>' }, NOBODY],
  [{ body: '<!doctype html>Accept our terms' }, NOBODY],
  [
    { status: 422, body: '{"message":"Siamo\\nchiusi","data":{"errorMessageTitle":"Oggi no"}}' },
    'Oggi no\nSiamo\nchiusi',
  ],
  [{ status: 500, body: '{"message":"Siamo in stampa"}' }, 'Siamo in stampa'],
  [{ body: '{"data":{"nome":7}}' }, 'Qualcosa non ha funzionato. Riprova tra qualche istante.'],
]

/** A screen of each kind, which says what it reads and nothing else. */
const SCREENS = `
  import * as app from 'app'
  import { h } from 'vue'
  const reads = Base => class extends Base {
    dish = ''
    async onShown() {
      window.reading = this
      const { data } = await this.load(app.zeltoServerGet('${SERVICE}'))
      this.dish = data.nome.trim()
    }
    content() { return this.dish && h('h2', 'Piatto del giorno') }
  }
  class Full extends reads(app.ModalView) { isFullScreen = true }
  export default class extends reads(app.Page) {
    static open = {
      page: () => app.apri('reads.html', 'Oggi'),
      view: () => app.NavigationService.push(reads(app.ModalView), 'Oggi'),
      full: () => app.NavigationService.push(Full),
      popup: () => void new (reads(app.PopupModalView))().showPopup(),
    }
  }`
const KINDS_OF_SCREEN = ['page', 'view', 'full', 'popup'] as const

const open = (page: Page, screen: string) =>
  inApp(
    page,
    async ({ loadPage }, screen) => {
      const { open } = (await loadPage('reads.html')) as unknown as { open: Record<string, () => unknown> }
      await open[screen ?? '']()
    },
    screen,
  )

test.for(KINDS)(
  'every screen of the %s waits, says why it could not be read, and reads again',
  async (kind, { backend, addPage, open: start }) => {
    const page = await start(kind)
    await addPage('reads', SCREENS)
    const why = page.getByRole('alert')
    /** A browser has a back of its own, also where the screen covers the arrow. */
    const leave = () => (kind === 'web' ? page.goBack() : press(page))
    for (const screen of KINDS_OF_SCREEN) {
      // Who does not want to wait goes back, and hears no more of it.
      const { until, give } = signal()
      backend.fault(SERVICE, { until, status: 422, body: '{"message":"late"}', times: 1 })
      await open(page, screen)
      await page.locator('#main #main_loader').waitFor()
      await leave()
      await settled(page)
      const answer = page.waitForResponse(response => response.url().includes(SERVICE))
      give()
      await (await answer).finished()
      await settled(page)
      expect([screen, await urls(page), await why.count()]).toEqual([screen, 'home.html', 0])

      let ask = () => open(page, screen)
      for (const [fault, text] of FAILURES) {
        const asked = backend.called(SERVICE).length
        const mended = backend.fault(SERVICE, fault)
        await ask()
        await backend.waitFor(SERVICE, asked + 1)
        await soon(async () => expect([screen, await why.innerText()]).toEqual([screen, text]))
        mended()
        ask = () => button(page, 'Riprova').press('Enter')
      }
      await ask()
      await heading(page, 'Piatto del giorno')
      // The button has gone: keys go on where it was.
      expect(await page.evaluate(() => !!document.activeElement?.querySelector('h2'))).toBe(true)
      await settled(page)
      await leave()
      await settled(page)
      await page.locator('.popup-sheet').waitFor({ state: 'detached' })
    }

    // Read again without a word, a screen that has failed comes, and one that is there stays.
    const refresh = () => page.evaluate(() => (Reflect.get(window, 'reading') as View).refresh())
    const mended = backend.fault(SERVICE, { gone: true })
    await open(page, 'view')
    await why.waitFor()
    mended()
    await refresh()
    await heading(page, 'Piatto del giorno')
    backend.fault(SERVICE, { gone: true })
    await refresh()
    await heading(page, 'Piatto del giorno')
    expect(await why.count()).toBe(0)
    await settled(page)
    await leave()
    await settled(page)

    // What covers the way back has one of its own.
    for (const screen of ['full', 'popup']) {
      await open(page, screen)
      await button(page, 'Chiudi').click()
      await why.waitFor({ state: 'detached' })
    }
    expect(await urls(page)).toBe('home.html')
  },
)
