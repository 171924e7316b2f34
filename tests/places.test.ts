/*
 * Checks in the running app how places are looked up and how the position of the device is
 * obtained. Calls go through inApp, which hands the app's functions to a callback, and failures
 * are mostly turned into plain values so that one expectation can compare them. The lookups run
 * against the backend, which also plays the failing service; the positions come from the browser
 * context or from a stub put in its place.
 */
import { expect } from 'vitest'
import texts from '../public/lingua/it.lang.json'
import type { GeocodeParams } from '../src/widgets/geo'
import { inApp, KINDS, press, test } from './app'

const TIGLI = { address: 'Via dei Tigli 12' }

test('the online maps find addresses and places, or say why not', async ({ open, backend }) => {
  backend.shop.opzioni.googleApiKey = ''
  const page = await open('web')
  // An address found and the message of a failure both come back as a string, so a wrong outcome
  // shows up as a wrong text and not as an exception.
  const ask = (params: GeocodeParams) =>
    inApp(
      page,
      ({ geocodeFromParams }, params) =>
        geocodeFromParams(params).then(
          found => found.formattedAddress,
          failure => failure.message,
        ),
      params,
    )
  expect(await ask(TIGLI)).toBe(texts.controlla_connessione)
  await inApp(page, ({ state }) => {
    if (state.GRUPPO) state.GRUPPO.opzioni.googleApiKey = 'key'
  })
  const tigli = 'Via dei Tigli, 12, 40124 Bologna BO, Italia'
  // The two fields name different streets, so the result tells which one counts: the address wins
  // over the placeId.
  expect(await ask({ ...TIGLI, placeId: 'Via Zamboni 3' })).toBe(tigli)
  expect(await ask({ address: '', placeId: 'Via Zamboni 3' })).toBe('Via Zamboni, 3, 40126 Bologna BO, Italia')
  // One coordinate is a string and the other a number; both forms have to work, even mixed.
  expect(await ask({ lat: '44.49345', lon: 11.3432 })).toContain('Via dei Tigli')
  expect(await ask({ address: 'Via che non c’è' })).toBe(texts.selforder_cant_find_address)
  expect(await inApp(page, app => app.daCoordinate_aIndirizzo('44.49345', '11.3432'))).toContain('Via dei Tigli')
  expect(await inApp(page, app => app.daIndirizzo_aCoordinate('Via+dei+Tigli+12'))).toMatch(/^44\.49\d+,11\.34\d+$/)
  const mended = backend.fault('out/geocode', { status: 500 })
  // A failing service is told as a connection problem, while an unknown address has a text of its
  // own.
  expect(await ask(TIGLI)).toBe(texts.controlla_connessione)
  mended()

  // The failure is returned as a value, because the last check looks into its data and not at a
  // message.
  const server = (params: GeocodeParams) =>
    inApp(page, (app, params) => app.geocodeFromParamsUsingServer(params).catch(failure => failure), params)
  expect(await server(TIGLI)).toMatchObject({ road: 'Via dei Tigli', houseNumber: '12', formattedAddress: tigli })
  expect(await server({ lat: 0, lon: 0 })).toMatchObject({ data: { errorMessageTitle: 'Indirizzo non trovato' } })
})

test.for(KINDS)('a position in the %s: found, refused, late', async (kind, { open, context }) => {
  await context.grantPermissions(['geolocation'])
  await context.setGeolocation({ latitude: 44.49, longitude: 11.34 })
  const page = await open(kind)
  const ask = () =>
    inApp(page, ({ getCurrentPosition }) =>
      getCurrentPosition().then(
        ({ coords }) => coords.latitude,
        error => `error ${error.code}`,
      ),
    )
  expect(await ask()).toBe(44.49)
  await context.clearPermissions()
  // Code 1 is the browser's PERMISSION_DENIED.
  expect(await ask()).toBe('error 1')

  // A device that needs as long as it may.
  await page.evaluate(() => {
    // The stub reports the timeout it was given as the error code. A caller that sets 10000 gets
    // "error 10000", and one that sets none gets latitude 45, so the result reveals which limit
    // was passed.
    navigator.geolocation.getCurrentPosition = (found, fail, { timeout } = {}) => {
      if (timeout) fail?.({ code: timeout } as GeolocationPositionError)
      else found({ coords: { latitude: 45 } } as GeolocationPosition)
    }
  })
  // Only the app sets a limit, of ten seconds; on the web the request may take as long as it
  // needs.
  expect(await ask()).toBe(kind === 'app' ? 'error 10000' : 45)
})

test('the position is explained before it is asked for', async ({ open }) => {
  const page = await open('app')
  await inApp(page, ({ showLocationPermissionPrompt }) => {
    const answered = (name: string) => () => {
      document.title += name
    }
    // Emptied first, so that the title holds nothing but the answers. If both prompts were
    // answered it would read "firstsecond"; the check for "second" means that the earlier one
    // stays unanswered.
    document.title = ''
    void showLocationPermissionPrompt().then(answered('first'))
    void showLocationPermissionPrompt().then(answered('second'))
  })
  await page.getByText('Con la tua posizione ti mostriamo il Tarvello più vicino').waitFor()
  await press(page)
  await page.getByRole('button', { name: 'Ok', exact: true }).click()
  expect(await page.title()).toBe('second')
  expect(await page.locator('dialog').count()).toBe(0)
})
