import type { BrowserContext, Locator, Page } from 'playwright-core'
import { vi } from 'vitest'
import { type Backend, createBackend, type ShopName } from '../backend/index'
import type { Dialect } from '../backend/server/dialects'
import { createDevice } from '../host/server'
import type { Build } from '../shell/constants'
import { browserTest } from './browser'
import { createInstaller } from './device/installed'

/** The app as people meet it: installed on a device, or as the shop's web version. */
export type Kind = 'app' | 'web'
export const KINDS: Kind[] = ['app', 'web']

export const PHONE = {
  viewport: { width: 390, height: 844 },
  hasTouch: true,
  userAgent:
    'Mozilla/5.0 (Linux; Android 14; Pixel 8) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/156.0 Mobile Safari/537.36',
}

type App = typeof import('../src/app')

/** Runs a function in the page with everything that pages import from `app`. */
export const inApp = <T, A>(page: Page, work: (app: App, argument: A) => T, argument?: A): Promise<Awaited<T>> =>
  page.evaluate(`import('app').then(app => (${work})(app, ${JSON.stringify(argument)}))`)

/** Waits for what only a promise can tell: to `waitForFunction` every promise is a yes. */
export async function until<T, A>(page: Page, look: (argument: A) => Promise<T> | undefined, argument?: A) {
  for (;;) {
    const found = await page.evaluate(look as (argument: unknown) => Promise<T>, argument)
    if (found) return found
    await page.waitForTimeout(50)
  }
}

/** For answers that are to come when the test says so: `until` of a fault, and the way to end it. */
export function signal() {
  let give = () => {}
  const until = new Promise<void>(resolve => {
    give = resolve
  })
  return { until, give }
}

/** Repeats a check until it passes. In place of `expect.poll`, which fails when another test ends beside it. */
export const soon = (check: () => unknown) => vi.waitFor(check, { timeout: 20_000, interval: 50 })

/** While a page is on its way, or a screen on its way out, back does nothing. Nor does anything scroll any more. */
export async function settled(page: Page) {
  const moving = ({ NavigationService, state }: App) =>
    NavigationService.isLeaving ||
    state.blockingLoader > 0 ||
    !!document.querySelector('#main #main_loader') ||
    !!document.querySelector('[class*=-leave-active]') ||
    document.getAnimations().some(one => one instanceof CSSTransition) ||
    [...document.querySelectorAll('#page-scroller, .modal-view > .content, .tabTitlesWrapper, .carousel-track')]
      .map(({ scrollTop, scrollLeft }) => `${scrollTop} ${scrollLeft}`)
      .join()
  for (let before: unknown; ; ) {
    const now = await inApp(page, moving)
    if (now !== true && now === before) return
    before = now
    await page.waitForTimeout(50)
  }
}

/** The device's back button in the app, the one on screen in a browser. */
export async function press(page: Page) {
  if (await page.evaluate(() => !!window.device)) await page.evaluate(() => window.device?.fire('back'))
  else await page.locator('#history_back').click()
}

export async function back(page: Page) {
  await settled(page)
  await press(page)
}

/** A finger on the screen, whose movements the browser turns into scrolling by itself. */
export async function swipe(page: Page, from: [x: number, y: number], to: [x: number, y: number], ms = 80) {
  const STEPS = 5
  const input = await page.context().newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchMove', part: number) =>
    input.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: [{ x: from[0] + (to[0] - from[0]) * part, y: from[1] + (to[1] - from[1]) * part }],
    })
  await touch('touchStart', 0)
  for (let step = 1; step <= STEPS; step++) {
    await page.waitForTimeout(ms / STEPS)
    await touch('touchMove', step / STEPS)
  }
  await input.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
  await input.detach()
}

/** Sends a window on from within. The call ends first: a page that has gone to another process may never answer it. */
export const lead = (window: Page, address: string) =>
  window.evaluate(address => void setTimeout(() => location.assign(address)), address)

export const home = (page: Page) => page.locator('#home_container, .desktop-home').waitFor()
export const restart = (page: Page) => page.reload().then(() => home(page))
/** Opens a page without a slide, in which the fields of the one before it would still be there. */
export const show = (page: Page, url: string, title?: string) =>
  inApp(page, ({ apri }, [url = '', title]) => apri(url, title, { transition_direction: 'no' }), [url, title])

export const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true })
/** Fills fields, named by their ids. */
export async function fill(page: Page, values: Record<string, string | undefined>) {
  for (const [id, value = ''] of Object.entries(values)) await page.locator(`#${id}`).fill(value)
}
/** A button of the dialog that is on screen or about to come; the page below may have one of the same name. */
export const choice = (page: Page, name: string) => page.locator('.dialog').getByRole('button', { name, exact: true })
/** Leads on from a message in place of a page. */
export const onward = (page: Page) => page.locator('.result').getByRole('button', { name: 'Continua', exact: true })
/** What stands on screen, with amounts as they are typed. */
export const textOf = async (at: Locator) => (await at.innerText()).replaceAll('\u00a0', ' ')

/** Reads the dialog on screen, and closes it by one of its buttons. */
export async function said(page: Page, name = 'OK') {
  const text = await textOf(page.locator('.dialog-text'))
  await choice(page, name).click()
  return text
}

/** The heading of a page or a view that has come; one that is leaving may still be there. */
export const heading = (page: Page, name: string) =>
  page.getByRole('heading', { name, exact: true, level: 2 }).last().waitFor()
/** The title in the breadcrumb. */
export const label = (page: Page) => page.locator('#briciola_label').textContent()
/** What back leads through, the screen now shown last. */
export const urls = (page: Page) =>
  inApp(page, ({ state }) => state.CRONOLOGIA.map(entry => ('url' in entry ? entry.url : 'view')).join(' '))

/** A page module, as the server or an update would bring it. `body` stands inside the class. */
export const pageSource = (title: string, body = '') => `
  import * as app from 'app'
  import { h } from 'vue'
  export default class extends app.Page {
    content() { return h('h2', ${JSON.stringify(title)}) }
    ${body}
  }`

interface Shared {
  installer: Awaited<ReturnType<typeof createInstaller>>
}

interface Fixtures {
  /** Nothing slides or fades, except in tests that are about it. */
  reducedMotion: 'reduce' | 'no-preference'
  /** Whether the shop has articles and pictures to be kept on a device. To fetch them costs as much as to start the app. */
  hasOfflineContent: boolean
  /** Which of the demo shops it is. */
  shop: ShopName
  /** How its server writes, if not as ours does. */
  dialect: Dialect | undefined
  backend: Backend
  context: BrowserContext
  page: Page
  /**
   * Starts the app for the first time, up to its home unless the address says otherwise. It is installed already, but not
   * on a new device or from a package of its own.
   */
  open(
    kind: Kind,
    options?: { isNew?: boolean; build?: Partial<Build>; query?: string; ready?: (page: Page) => Promise<unknown> },
  ): Promise<Page>
  /** Adds a page to what is installed, or to what the web version serves. */
  addPage(name: string, source: string): Promise<void>
}

export const test = browserTest.extend<Shared & Fixtures>({
  installer: [
    async ({ browser }, use) => {
      const installer = await createInstaller(browser)
      await use(installer)
      installer.close()
    },
    { scope: 'worker' },
  ],
  hasOfflineContent: false,
  shop: 'tarvello',
  dialect: undefined,
  backend: async ({ hasOfflineContent, shop, dialect }, use) => {
    const backend = await createBackend({ shop, dialect })
    if (!hasOfflineContent)
      for (const list of ['cms_offline.php', 'immagini_offline.php']) backend.fault(list, { body: '{}' })
    await use(backend)
    await backend.close()
  },
  reducedMotion: 'reduce',
  context: async ({ browser, reducedMotion }, use) => {
    const context = await browser.newContext({ ...PHONE, reducedMotion })
    await use(context)
    await context.close()
  },
  page: async ({ context }, use) => {
    const page = await context.newPage()
    await use(page)
    // What it still asks for when a test ends is nobody's failure.
    await page.unrouteAll({ behavior: 'ignoreErrors' })
  },
  open: async ({ backend, installer, page, shop }, use) => {
    const devices: { close(): Promise<void> }[] = []
    await use(async (kind, { build, isNew = !!build, query, ready = home } = {}) => {
      if (kind === 'web') await page.goto(backend.web(shop, query))
      else {
        const device = await createDevice({ service: backend.url, key: backend.key, build })
        devices.push(device)
        if (!isNew) await installer.install(page, device.url)
        await page.goto(device.url)
        if (isNew) await page.getByRole('button', { name: 'Continua' }).click()
      }
      await ready(page)
      return page
    })
    for (const device of devices) await device.close()
  },
  addPage: async ({ backend, page }, use) => {
    await use(async (name, source) => {
      backend.file(`morvik/${name}.js`, source)
      await page.evaluate(
        ([name, source]) => window.host?.files.write(`.tarvello/morvik/morvik/${name}.js`, source as string),
        [name, source] as const,
      )
    })
  },
})
