/*
 * Follows the store finder from its tile on the home page to the list, the map, a single store and
 * the way there. The backend's list of stores is changed before the page opens, and the position
 * and the platform are given by the browser context or by window.device. Map and list fill at
 * their own pace, so counts and labels are retried until they fit. The order of the list is read
 * at once, after something visible has shown that it is ready.
 */
import type { Page } from 'playwright-core'
import { describe, expect } from 'vitest'
import { back, home, KINDS, label, settled, soon, test } from './app'

const NEARER = 'Qual è il più vicino?'
const toLocator = (page: Page) => page.locator('.tile[aria-label="Dove siamo"]').click()
/**
 * In the order on the screen, and without waiting for rows that are still to come.
 */
const names = (page: Page) => page.locator('.store-list strong').allTextContents()
/**
 * Grants the permission as well as the position. The point lies 272 m from one store and 1.89 km
 * from another.
 */
const hereIsTheUser = async (page: Page) => {
  await page.context().grantPermissions(['geolocation'])
  await page.context().setGeolocation({ latitude: 44.5106, longitude: 11.3462 })
}

describe.concurrent.for(KINDS)('the stores in the %s', kind => {
  test('stand on the map and in a list, the nearest first when asked', async ({ open, backend, page }) => {
    // A fourth store that is not meant for the web: it must appear neither among the pins nor in
    // the list.
    backend.shop.negozi?.push({ id: '9', nome: 'Magazzino', in_area_web: '0', gps_coordinate: '45, 11' })
    // The third store loses its postcode and province. Its address must then show the town alone,
    // with no "null" and no gap, as the detail page is asked below.
    Object.assign(backend.shop.negozi?.[2] ?? {}, { cap: null, provincia: null })
    await open(kind)
    await toLocator(page)
    // One store has no coordinates: its address is looked up.
    await soon(async () => expect(await page.locator('.map-pin').count()).toBe(3))
    expect(await names(page)).toEqual(['Tarvello Centro', 'Tarvello Bolognina', 'Tarvello ai Giardini'])
    // Without the permission the first press can only explain what is needed. The button has to
    // work afterwards, once the permission is there.
    await page.context().clearPermissions()
    await page.getByRole('button', { name: NEARER }).click()
    await page.getByText('Attivare il GPS e concedere il permesso di utilizzarlo per proseguire.').waitFor()
    await page.getByRole('button', { name: 'OK' }).click()
    await hereIsTheUser(page)
    await page.getByRole('button', { name: NEARER }).click()
    await page.getByText('(272 m)').waitFor()
    expect(await names(page)).toEqual(['Tarvello Bolognina', 'Tarvello Centro', 'Tarvello ai Giardini'])
    // Two distances for three stores: the one without its own coordinates gets none and stays
    // last.
    expect(await page.locator('.store-list small').allTextContents()).toEqual(['(272 m)', '(1.89 km)'])
    expect(await page.getByRole('button', { name: NEARER }).count()).toBe(0)

    await page.getByRole('button', { name: 'Tarvello ai Giardini' }).tap()
    await page.getByText('tel.: 3330001214').waitFor()
    // The list is still sliding away.
    await soon(async () => expect(await page.locator('.map-pin').count()).toBe(1))
    expect(await page.locator('.store-links a').count()).toBe(1)
    expect(await page.locator('.store-detail p').innerText()).toMatch(/^Via[^\n]+\nBologna\n/)
    await back(page)
    await soon(async () => expect(await label(page)).toBe('DOVE SIAMO'))
    // The order that was asked for stays.
    await page.getByText('(272 m)').waitFor()
    expect(await names(page)).toEqual(['Tarvello Bolognina', 'Tarvello Centro', 'Tarvello ai Giardini'])
  })

  test('open at once when there is only one', async ({ open, backend, page }) => {
    // Leaves the first store alone in the list.
    backend.shop.negozi?.splice(1)
    await open(kind)
    await toLocator(page)
    await page.getByText('Via dei Tigli 12').waitFor()
    expect(await label(page)).toBe('DOVE SIAMO')
    // The list was skipped on the way in, so going back leads straight to home.
    await back(page)
    await home(page)
  })

  test('the map fills its place after a rotation, and leaves nothing running', async ({ open, page }) => {
    // Counts the intervals that are running. The script has to be in place before the page's own
    // code runs, and the original functions are taken aside first, because the replacements would
    // otherwise call themselves.
    await page.addInitScript(() => {
      const running = new Set<unknown>()
      Object.assign(window, { running })
      const { setInterval, clearInterval } = window
      Object.assign(window, {
        setInterval: (...args: Parameters<typeof setInterval>) => {
          const timer = setInterval(...args)
          running.add(timer)
          return timer
        },
        clearInterval: (timer: number) => {
          running.delete(timer)
          clearInterval(timer)
        },
      })
    })
    const timers = () => page.evaluate(() => (window as unknown as { running: Set<unknown> }).running.size)
    await open(kind)
    const before = await timers()
    await toLocator(page)
    await page.locator('.map-pin').first().waitFor()
    await page.setViewportSize({ width: 844, height: 390 })
    // Looks for a piece of the map just inside the upper right corner. The page becomes wider when
    // it is turned, so a map that kept its old size would leave that place empty.
    const corner = () =>
      page.locator('.street-map').evaluate(map => {
        const { right, top } = map.getBoundingClientRect()
        return document.elementsFromPoint(right - 3, top + 20).some(element => element.matches('.leaflet-tile'))
      })
    // Pictures of a map take no taps, but they have their place.
    await page.addStyleTag({ content: '.leaflet-tile { pointer-events: auto !important }' })
    await soon(async () => expect(await corner()).toBe(true))
    // Half the height of the turned screen: 390 / 2 = 195.
    expect((await page.locator('.street-map').boundingBox())?.height).toBe(195)
    await back(page)
    await home(page)
    await settled(page)
    // Those of the start may have ended meanwhile.
    expect(await timers()).toBeLessThanOrEqual(before)
  })
})

test.concurrent('the map follows keys and the mouse wheel, and rows open by key', async ({ open }) => {
  const page = await open('web')
  await toLocator(page)
  const map = page.locator('.street-map')
  const scale = () => page.locator('.leaflet-control-scale-line').textContent()
  await soon(async () => expect(await page.locator('.map-pin').count()).toBe(3))
  await soon(async () => expect(await scale()).toBe('1 km'))
  // The scale can be right while the page is still moving, and a key pressed then might be lost.
  await settled(page)
  await map.focus()
  await page.keyboard.press('+')
  await soon(async () => expect(await scale()).toBe('500 m'))
  // The wheel acts where the mouse is, so it must be over the map. Turning it down zooms out
  // again, and the scale leaves 500 m.
  await map.hover()
  await page.mouse.wheel(0, 120)
  await soon(async () => expect(await scale()).not.toBe('500 m'))
  await page.getByRole('button', { name: 'Tarvello Bolognina' }).focus()
  await page.keyboard.press('Enter')
  await page.getByText('tel.: 0510001213').waitFor()
})

test.concurrent('the maps app shows the way to a store', async ({ open, context }) => {
  // Answers the address of the maps service in the browser, so the test depends on no outside
  // server.
  await context.route('**/?daddr=*', route => route.fulfill({ body: '' }))
  const page = await open('app')
  // Else an iPhone would ask first what its position may be used for.
  await page.evaluate(() => localStorage.setItem('location_permission', 'ok'))
  await toLocator(page)
  await page.getByRole('button', { name: 'Tarvello Centro' }).click()
  // The platform is read when the button is pressed, so one page can play both. Calls pile up on
  // the device, hence the search for the last one.
  const asked = async (platform: 'Android' | 'iOS') => {
    await page.evaluate(platform => {
      if (window.device) window.device.record = { ...window.device.record, platform }
    }, platform)
    await page.getByRole('button', { name: 'Portami qui' }).click()
    return page.evaluate(() => window.device?.calls.findLast(call => call.name === 'openExternal')?.url)
  }
  const address = 'Via+dei+Tigli+12+40124+Bologna+BO'
  expect(await asked('Android')).toBe(`geo://${address}?q=${address}`)
  // In a pattern a plus means repetition, so those in the address are escaped. The host is left
  // open.
  expect(await asked('iOS')).toMatch(new RegExp(`^http://[^/]+/\\?daddr=${address.replaceAll('+', '\\+')}$`))
})

test.concurrent('the installed app draws its map without the shop, and none without a network', async ({
  open,
  backend,
}) => {
  const page = await open('app')
  // The shop disappears after the start and before the map is first opened. The zoom button has
  // its full height only if the map's styles came along with the app.
  backend.gone(true)
  await toLocator(page)
  expect((await page.locator('.leaflet-control-zoom-in').boundingBox())?.height).toBe(44)
  await back(page)
  await home(page)
  await page.evaluate(() => {
    if (window.device) window.device.online = false
  })
  await settled(page)
  await toLocator(page)
  await page.getByRole('button', { name: 'Tarvello Centro' }).waitFor()
  // Without a network the list has to be usable by itself: no map, and no button to sort by
  // distance.
  expect(await page.locator('.store-map').count()).toBe(0)
  expect(await page.getByRole('button', { name: NEARER }).count()).toBe(0)
  await page.getByRole('button', { name: 'Tarvello Centro' }).click()
  // The store still opens, but the way there cannot be asked for.
  expect(await page.getByRole('button', { name: 'Portami qui' }).isDisabled()).toBe(true)
  expect((await page.locator('.store-map').boundingBox())?.height).toBe(80)
})
