import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createInterface } from 'node:readline'
import { type Browser, type BrowserContext, chromium, type Page } from 'playwright-core'
import { describe, expect } from 'vitest'
import type { Backend } from '../backend/index'
import { createDevice } from '../host/server'
import { hiddenBrowser } from '../tools/browser.mjs'
import { choice, home, inApp, restart, said, settled, soon, test } from './app'
import { hurry, setClock } from './clock'
import { customers, everythingKept, signIn, who } from './customers'
import { fillCart, noon } from './ordering'

/** A run that failed says with which seed it comes again: `SEED=123 npx vitest run tests/kills.test.ts`. */
const SEED = Number(process.env.SEED) || Math.floor(Math.random() * 1e9)
/** For every scene, after one at the very end of its road. */
const KILLS = 2

/** Numbers from 0 to 1 that follow from the seed. */
function* moments(seed: number) {
  for (let n = seed; ; ) {
    n = (n * 48_271) % 2_147_483_647
    yield n / 2_147_483_647
  }
}

/** Has a browser of its own, with whatever that has kept, so that the power can be taken away from it. */
class Phone {
  declare page: Page
  /** Of the content that the server has. */
  release = 0
  private profile = mkdtempSync(join(tmpdir(), 'phone-'))
  private browser?: ChildProcess
  private connection?: Browser

  constructor(
    private url: string,
    readonly backend: Backend,
  ) {}

  async turnOn() {
    const { args, executablePath } = hiddenBrowser()
    const options = ['--headless', '--no-sandbox', '--remote-debugging-port=0', `--user-data-dir=${this.profile}`]
    const browser = spawn(executablePath as string, [...args, ...options, '--window-size=390,844', 'about:blank'], {
      detached: true,
      stdio: ['ignore', 'ignore', 'pipe'],
    })
    this.browser = browser
    const address = await new Promise<string>(resolve =>
      createInterface(browser.stderr).on('line', line => {
        const [, address] = /listening on (ws:.+)/.exec(line) ?? []
        if (address) resolve(address)
      }),
    )
    this.connection = await chromium.connectOverCDP(address)
    const [context] = this.connection.contexts() as [BrowserContext]
    context.setDefaultTimeout(120_000)
    await setClock(context)
    this.page = context.pages()[0] as Page
    await this.page.goto(this.url)
  }

  async enter() {
    const welcome = this.page.getByRole('button', { name: 'Continua' })
    await welcome.or(this.page.locator('#home_container')).waitFor()
    if (await welcome.isVisible()) await welcome.click()
    await home(this.page)
  }

  async start() {
    await this.turnOn()
    await this.enter()
  }

  /** Ends the browser with all its processes. */
  async kill() {
    const { browser } = this
    if (!browser?.pid || browser.exitCode !== null || browser.signalCode) return
    const ended = once(browser, 'exit')
    process.kill(-browser.pid, 'SIGKILL')
    await ended
  }

  async erase() {
    await this.kill()
    rmSync(this.profile, { recursive: true, force: true, maxRetries: 5 })
  }
}

interface Scene {
  /** The road begins on a new phone, not in the installed app. */
  isInstalling?: boolean
  /** Brings about the old state. */
  begin(phone: Phone): Promise<unknown>
  /** Leads to the new state, and ends when the customer can see it. */
  road(phone: Phone): Promise<unknown>
  /** Whether the app is in the new state after its next start. Fails when it is in neither. */
  isNew(phone: Phone): Promise<boolean>
}

const wait = (ms: number) => new Promise<false>(resolve => setTimeout(() => resolve(false), ms))

const PARTS = Array.from({ length: 30 }, (_, n) => `morvik/parts/${n}.txt`)
/** New content, of which every file says to which release it belongs. */
function publish(phone: Phone) {
  phone.release++
  for (const path of PARTS) phone.backend.file(path, `release ${phone.release}`)
}
async function hasRelease({ page, release }: Phone) {
  const texts = await page.evaluate(
    paths => Promise.all(paths.map(path => window.host?.files.read(`.tarvello/morvik/${path}`).catch(() => 'none'))),
    PARTS,
  )
  expect(new Set(texts).size, `one release in ${texts}`).toBe(1)
  return texts[0] === `release ${release}`
}

/** Of a customer who is not signed in, nothing may be on the phone. */
async function isSignedOut(page: Page) {
  if (await who(page)) return false
  expect(await everythingKept(page)).not.toContain('Ginevra')
  return true
}

/** The app may tell first what has become of the last order. */
const readMessages = (page: Page) => page.addLocatorHandler(choice(page, 'OK'), ok => ok.click())

const SCENES: Record<string, Scene> = {
  'an installation': {
    isInstalling: true,
    begin: async phone => publish(phone),
    road: phone => phone.enter(),
    isNew: hasRelease,
  },
  'a silent update': {
    async begin(phone) {
      const { page, backend } = phone
      publish(phone)
      const asked = backend.called('update_lumenpass_version_app.php').length
      await page.clock.install()
      await restart(page)
      await hurry(page, backend.waitFor('update_lumenpass_version_app.php', asked + 1))
    },
    async road({ page }) {
      await soon(async () =>
        expect(await page.evaluate(() => window.host?.files.exists('.tarvello/morvik_tmp.json'))).toBe(true),
      )
      await restart(page)
    },
    isNew: hasRelease,
  },
  'a required update': {
    begin: async phone => publish(phone),
    async road({ page }) {
      await Promise.all([page.waitForEvent('load'), inApp(page, ({ run }) => void run({ do: 'updateContent' }))])
      await home(page)
    },
    isNew: hasRelease,
  },
  'a sign-in': {
    begin: ({ page }) => inApp(page, ({ state, logout }) => state.LOGIN && logout()),
    road: ({ page, backend }) => signIn(page, customers(backend)[0]),
    isNew: async ({ page }) => !(await isSignedOut(page)),
  },
  'a sign-out': {
    begin: async ({ page, backend }) => (await isSignedOut(page)) && signIn(page, customers(backend)[0]),
    road: ({ page }) => inApp(page, ({ logout }) => logout()),
    isNew: ({ page }) => isSignedOut(page),
  },
  'an order': {
    async begin({ page, backend }) {
      await readMessages(page)
      backend.kitchen.now = noon
      if (await isSignedOut(page)) await signIn(page, customers(backend)[0])
      await fillCart(page, { id: 401 })
      backend.kitchen.orders.length = 0
      await inApp(page, ({ run }) => run({ do: 'checkout' }))
      await page.locator('.timeslots button:enabled').nth(2).click()
      await page.getByRole('radio', { name: 'Contanti' }).click()
      await settled(page)
    },
    async road({ page }) {
      await page.locator('.modal-view .footer .pulsante').click()
      await said(page, 'Sì')
      await page.getByText('Grazie, abbiamo ricevuto il tuo ordine').waitFor()
    },
    async isNew({ page, backend }) {
      if (backend.kitchen.orders.length) return true
      await readMessages(page)
      await page.locator('#checkoutButtonContainer').click()
      await page.locator('.line-row').waitFor()
      await inApp(page, ({ NavigationService }) => NavigationService.clearAll())
      return false
    },
  },
}

describe.concurrent('a phone that goes out', () => {
  test.for(Object.entries(SCENES))(
    'during %s is in the old state or in the new',
    { timeout: 600_000 },
    async ([name, { isInstalling, begin, road, isNew }], { backend }) => {
      // The shop's own pages tell of nobody with this name.
      customers(backend)[0].nome = 'Ginevra'
      // An old package takes its content from the server.
      const build = isInstalling ? { BUILD_DATE_TIME: '2020-01-01T00:00:00' } : {}
      const device = await createDevice({ service: backend.url, build })
      const phone = new Phone(device.url, backend)
      const random = moments(SEED)
      let length = 0
      try {
        if (!isInstalling) await phone.start()
        for (let kill = 0; kill <= KILLS; kill++) {
          if (isInstalling) {
            await phone.erase()
            await phone.turnOn()
          }
          await begin(phone)

          const began = performance.now()
          const end = road(phone).then(() => true)
          const moment = length * (random.next().value as number)
          const isAtEnd = await (kill ? Promise.race([end, wait(moment)]) : end)
          // Of a dead page nobody waits for an answer.
          end.catch(() => {})
          await phone.kill()
          if (!kill) length = performance.now() - began
          const spent = isAtEnd ? 'all' : Math.round(moment)
          console.log(`SEED=${SEED}: out after ${spent} of the ${Math.round(length)} ms of ${name}`)

          await phone.start()
          const isDone = await isNew(phone)
          // What the customer has seen has happened.
          if (isAtEnd) expect(isDone).toBe(true)
        }
      } finally {
        await phone.erase()
        await device.close()
      }
    },
  )
})
