/*
 * Checks what the tracking service sends to its three receivers: the pixel's queue, the HTTP
 * endpoint and the analytics. A local server records the requests, while the arrays collect script
 * elements and analytics calls. Each test calls start, which builds the browser globals, loads
 * fresh modules and runs setupFacebookPixel. The cases cover full tracking, no consent, a card in
 * the address, and a shop without a token.
 */
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import type { Host } from '../../host/types'
import { testHost, testServer } from '../../tests/unit'

/**
 * The "&" in the token shows whether it is encoded on its way into the address.
 */
const SETTINGS = { id_app_facebook: '77', facebookPixelId: '900', facebook_access_token: 'a&b' }
/**
 * The odd 123 ms show that event ids keep milliseconds while event_time is rounded down to whole
 * seconds.
 */
const NOW = 1_718_000_000_123

let server: Awaited<ReturnType<typeof testServer>>
let scripts: { src: string }[]
let logged: unknown[]

beforeAll(async () => {
  server = await testServer(() => '{}')
})
afterAll(() => server.close())
beforeEach(() => {
  // Only Date is frozen; real timers must go on for the server and for waitFor.
  vi.useFakeTimers({ now: NOW, toFake: ['Date'] })
  // Emptied in place, because the server goes on recording into this same array.
  server.requests.length = 0
  scripts = []
  logged = []
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

async function start(opzioni: Partial<typeof SETTINGS>, members: Partial<Host> = {}, address = '/index.html') {
  // This window has no fbq, so initialize has to install the pixel anew in each test.
  vi.stubGlobal('window', { host: testHost(new Map(), members) })
  // Script elements are plain objects that land in the array, so no pixel script is loaded or run.
  vi.stubGlobal('document', { createElement: () => ({}), head: { append: (one: never) => scripts.push(one) } })
  vi.stubGlobal('location', new URL(`http://tarvello.localhost${address}`))
  vi.stubGlobal('navigator', { userAgent: 'Phone' })
  vi.stubGlobal('LUMENPASS_ENV', { PIXEL_URL: `${server.root}pixel.js`, GRAPH_URL: server.root })
  // The tracking module remembers the permission once it has been asked for. Without fresh
  // modules, the answer of one test would decide the next, and so the imports have to follow the
  // reset and the stubs.
  vi.resetModules()
  const { state } = await import('../kernel/state')
  const { qstring2array } = await import('../kernel/query')
  // Set before setupFacebookPixel runs, which reads the options from the shop's data and
  // numerocarta from the request.
  state.MAIN_REQUEST = qstring2array(address)
  state.GRUPPO = { pid: '27', nome_gruppo: '', lingua: 'it', client_ip_address: '10.0.0.7', opzioni }
  const tracking = await import('./tracking')
  return { service: tracking.FacebookEventsService, isOn: await tracking.setupFacebookPixel() }
}

const analytics = { logEvent: (name: string, params: object) => void logged.push([name, params]) }
/**
 * Without an answer the permission counts as already decided; with one it is still undetermined,
 * and request returns that answer.
 */
const advertising = (limited: boolean, answer?: 'authorised' | 'refused'): Host['advertising'] => ({
  info: async () => ({ limited, ios: 'id-1', permission: answer ? 'undetermined' : 'decided' }),
  request: async () => answer ?? 'refused',
})

test('every step goes to the pixel, to the server of the pixel, and to the analytics', async () => {
  const setAdvertiserTrackingEnabled = vi.fn(async () => {})
  const facebook = { setAdvertiserTrackingEnabled } as Partial<Host['facebook']> as Host['facebook']
  const { service } = await start(SETTINGS, { analytics, facebook }, '/index.html?apri=card.html')
  expect(setAdvertiserTrackingEnabled).toHaveBeenCalledWith(true)
  expect(scripts.map(({ src }) => src)).toEqual([`${server.root}pixel.js`])
  service.addToCart({ content_name: 'Margherita', value: 7 })
  service.initiateCheckout({ value: 14 })
  service.addPaymentInfo({ value: 14, payment_type: 'Contanti' })
  service.purchase({ value: 14, num_items: 2 })
  service.completeRegistration()
  const currency = 'EUR'
  // The first step comes from initialize itself, the other five from the calls above.
  const steps = [
    ['ViewContent', { content_name: 'Homepage' }],
    ['AddToCart', { content_name: 'Margherita', value: 7, currency }],
    ['InitiateCheckout', { value: 14, currency }],
    ['AddPaymentInfo', { value: 14, payment_type: 'Contanti', currency }],
    ['Purchase', { value: 14, num_items: 2, currency }],
    ['CompleteRegistration', { value: 0, currency }],
  ]
  // No script sets callMethod, so every command stays in the queue, in order.
  expect(window.fbq?.queue).toEqual([
    ['init', '900'],
    ...steps.map(([event, params]) => ['track', event, params, { eventID: `${event}.${NOW}` }]),
  ])
  // Analytics calls wait for the permission promise, so they arrive after the service methods have
  // returned.
  await vi.waitFor(() => expect(logged).toHaveLength(steps.length))
  expect(logged).toEqual([
    ['view_item', { item_name: 'Homepage' }],
    ['add_to_cart', { item_name: 'Margherita', value: 7, currency }],
    ['begin_checkout', { value: 14, currency }],
    ['add_payment_info', { value: 14, payment_type: 'Contanti', currency }],
    ['purchase', { value: 14, quantity: 2, currency }],
    ['login', {}],
  ])
  await vi.waitFor(() => expect(server.requests).toHaveLength(steps.length))
  // The requests are sent without waiting for one another, so the event is looked up by name and
  // not by position.
  const seen = server.requests.find(({ body }) => body.includes('ViewContent'))
  expect([seen?.method, seen?.url]).toEqual(['POST', '/v13.0/900/events?access_token=a%26b'])
  // The time is 1718000000123 / 1000 rounded down, and the source address has lost
  // "?apri=card.html".
  expect(JSON.parse(seen?.body ?? '')).toEqual({
    data: [
      {
        event_name: 'ViewContent',
        event_time: 1_718_000_000,
        event_id: `ViewContent.${NOW}`,
        custom_data: { content_name: 'Homepage' },
        user_data: { client_ip_address: '10.0.0.7', client_user_agent: 'Phone' },
        event_source_url: 'http://tarvello.localhost/index.html',
        action_source: 'website',
      },
    ],
  })
})

// Only the last case has analytics, so there completeRegistration gets past its first check and
// the refusal alone must stop it.
test.each([
  ['the shop has no pixel', { id_app_facebook: '77' }, {}],
  ['the customer has refused before', SETTINGS, { advertising: advertising(true) }],
  ['the customer refuses now', SETTINGS, { advertising: advertising(true, 'refused'), analytics }],
])('nothing is sent when %s', async (_, settings, members) => {
  const { service, isOn } = await start(settings, members)
  service.addToCart({ content_name: 'Margherita', value: 7 })
  service.completeRegistration()
  expect([isOn, scripts, server.requests, logged]).toEqual([false, [], [], []])
})

test('a card and its PIN in the address reach nobody', async () => {
  // Decoded, the value is "27|4821", card and PIN. It keeps the pixel's script off the page, yet
  // the homepage event still goes to the server.
  await start(SETTINGS, {}, '/index.html?numerocarta=27%7C4821')
  await vi.waitFor(() => expect(server.requests).toHaveLength(1))
  expect([scripts, JSON.stringify(server.requests).includes('4821')]).toEqual([[], false])
})

test('who agrees is tracked; without a token only by the pixel, and registrations only with analytics', async () => {
  const { service, isOn } = await start(
    { ...SETTINGS, facebook_access_token: '' },
    { advertising: advertising(true, 'authorised') },
  )
  service.completeRegistration()
  // The two commands are init and the homepage view; completeRegistration adds none, because
  // without analytics it returns at once.
  expect([isOn, window.fbq?.queue.length, server.requests.length]).toEqual([true, 2, 0])
})
