import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import type { Backend, ShopName } from '../backend/index'
import { test as appTest, choice, inApp, restart, settled, signal, soon } from './app'
import { FOLDER, signIn } from './customers'

/** A service host of another make, which keeps no names of requests: there is nobody to ask what has become of one. */
export const keepsNoNames = (backend: Backend) => backend.fault('esito_richiesta.php', { status: 404 })

/** The service does it, and a warning of the server's comes before its answer. */
export const warns = (page: Page, service: string) =>
  page.route(`**/${service}*`, async route => {
    const response = await route.fetch()
    await route.fulfill({ response, body: `Warning: mail(): no server on line 88\n${await response.text()}` })
  })

type Change = {
  shop?: ShopName
  /** The service that does it. */
  service: string
  /** Who asks for it, by her first name; nobody is signed in without one. */
  by?: string
  /** What the shop is like, before the app starts. */
  prepare?(backend: Backend): unknown
  /** What stands between her sign-in and the home. */
  enter?(page: Page): Promise<unknown>
  /** Leads to the last tap, and makes it. Called twice: what is done twice is another one. */
  ask(page: Page, backend: Backend): Promise<unknown>
  /** How often it has happened. */
  count(backend: Backend): number
  /** What she is told. */
  told: string | RegExp
  /** It can be done once only: the second time she hears of the first. */
  isUnique?: boolean
}

/** What the app still has to tell. */
export async function keptEntries(page: Page): Promise<unknown[]> {
  const read = async ({ state }: typeof import('../src/app'), folder: string) => {
    const name = `operazioni_${state.AREA_CLIENTI}`
    if (window.host) return window.host.files.read(`${folder}/${name}`)
    return new Promise<string>((resolve, reject) => {
      const opening = indexedDB.open('kept', 1)
      opening.onerror = reject
      opening.onsuccess = () => {
        const request = opening.result.transaction('texts').objectStore('texts').get(name)
        request.onsuccess = () => resolve(request.result)
        request.onerror = reject
      }
    })
  }
  return JSON.parse(await inApp(page, read, `${FOLDER}/operazioni`)).all
}

/** Until what she has read is written down, a restart would tell it again. */
export const isWritten = (page: Page) => soon(async () => expect(await keptEntries(page)).toEqual([]))

/** Whatever becomes of the answer, and of the app: it is done once, and told once. */
export function happensOnce(
  name: string,
  { shop = 'tarvello', service, by, prepare, enter, ask, count, told, isUnique }: Change,
) {
  appTest.extend({ shop })(`${name} happens once, and is told`, async ({ open, backend }) => {
    prepare?.(backend)
    const page = await open('app')
    const customer = backend.accounts.find(({ nome }) => nome === by)
    if (customer) await signIn(page, customer)
    await enter?.(page)
    const before = count(backend)

    // It is done, and the app dies before it hears of it.
    const { until, give } = signal()
    const asked = backend.called(service).length
    backend.fault(service, { until, times: 1 })
    void ask(page, backend).catch(() => {})
    await backend.waitFor(service, asked + 1)
    await soon(() => expect(count(backend)).toBe(before + 1))
    await page.reload()
    give()
    const dialog = page.locator('.dialog-text').filter({ hasText: told })
    await dialog.waitFor()
    await choice(page, 'OK').click()
    await isWritten(page)
    await restart(page)
    await settled(page)
    expect(await dialog.count()).toBe(0)
    if (isUnique) return

    // The answer gets lost.
    backend.fault(service, { cut: 0, times: 1 })
    await ask(page, backend)
    await page.getByText(told).first().waitFor()
    expect(count(backend)).toBe(before + 2)
    await isWritten(page)
    await restart(page)
    await settled(page)
    expect(await dialog.count()).toBe(0)
  })
}
