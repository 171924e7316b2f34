/*
 * Sends JSON and legacy calls to a local test server and compares the recorded requests, and what
 * the callers get back, with exact expectations. Each test sets the shared answer before it calls,
 * then looks at the last request. Storage, state and server addresses are set up anew before each
 * test, because the calls take their common parameters from them. The error log, stored values and
 * kiosk mode are checked on the same footing.
 */
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { testServer, testStorage } from '../../tests/unit'
import { env } from './env'
import { DOMErrorHandler, log_send } from './errorLog'
import { getAndSaveDeviceUuid, isInstalledTotemModeEnabled, isTotemModeEnabled } from './identity'
import { handleCanaryOverride, zeltoServerGet, zeltoServerPost, zeltoServerPut } from './jsonApi'
import { webservice, webservice_componi, webserviceAsync } from './legacy'
import { on } from './signals'
import { resetState, state } from './state'
import { getLocalStorageItem, localStorage_progressivo, readKey, setLocalStorageItem, writeKey } from './storage'
import type { Dati, Gruppo } from './types'

/**
 * Either a body alone or a pair of HTTP status and body.
 */
let answer: string | [number, string]
let server: Awaited<ReturnType<typeof testServer>>
const last = () => server.requests[server.requests.length - 1]

beforeAll(async () => {
  // Handed over as a function, since the tests assign answer later; the value itself would still
  // be unset here.
  server = await testServer(() => answer)
})
afterAll(() => server.close())
// The order counts: writeKey needs the new storage, and handleCanaryOverride, which without an
// address goes back to the base address, needs env filled first.
beforeEach(() => {
  vi.stubGlobal('localStorage', testStorage())
  resetState()
  writeKey('currentDeviceUuid', 'browser-1')
  Object.assign(env, { ZELTO_SERVER_BASE_URL: `${server.root}api`, WEBSERVICE_ROOT: server.root })
  handleCanaryOverride()
  answer = '{"data":1}'
})
afterEach(() => vi.unstubAllGlobals())

/**
 * The order of these fields matters: bodies and queries are compared as whole strings. The last
 * value is the one that beforeEach stores.
 */
const COMMON = {
  appName: 'lumenpass2015',
  appLanguage: 'it',
  appUuid: 'web',
  isTotem: 0,
  isWindowsTotem: 0,
  isApp: 0,
  appPlatform: 'iOS',
  deviceUuid: 'browser-1',
}

/**
 * Two tokens with different ways out: in JSON calls the one in DATI travels in the body as
 * customerToken, the one in GRUPPO as a header.
 */
function signIn() {
  state.LOGIN = true
  state.DATI = { token: 'anna', codice_chiaro: '1' } as Dati
  state.GRUPPO = { pid: '7', zeltoToken: 'shop' } as Gruppo
  state.cart = { uuid: 'c-1', storeId: 5 }
}

test('a JSON call is a POST that names its method and keeps the order of its fields', async () => {
  const fields = { quantity: 2, note: undefined }
  expect(await zeltoServerPut('out/selforder/cart', fields)).toEqual({ data: 1 })
  expect(last()).toMatchObject({ method: 'POST', url: '/api/out/selforder/cart' })
  // Comparing strings rather than objects pins the order, the call's own fields first. The
  // undefined note is gone, as JSON has no word for it.
  expect(last().body).toBe(JSON.stringify({ quantity: 2, ...COMMON }))
  expect(last().headers).toMatchObject({ 'x-http-method-override': 'PUT', 'content-type': 'application/json' })
  expect(last().headers).not.toHaveProperty('token')

  signIn()
  await zeltoServerPost('x', fields)
  const signedIn = { quantity: 2, ...COMMON, currentCartUuid: 'c-1', currentStoreId: 5, customerToken: 'anna' }
  expect(last().body).toBe(JSON.stringify(signedIn))
  expect(last().headers.token).toBe('shop')
  // The customer of the kiosk goes before the one who is signed in.
  state.TOTEM_CONFIG = { customer: { token: 'guest' } }
  await zeltoServerPost('x')
  expect(JSON.parse(last().body).customerToken).toBe('guest')
  // The common fields must not be written into the caller's own object.
  expect(fields).toEqual({ quantity: 2, note: undefined })
})

test('a JSON read carries its fields in the query', async () => {
  writeKey('LOG_ERRORS', '1')
  await zeltoServerGet('out/booking/rules?storeId=3', { a: 'x y', list: [1, 2], sub: { k: null }, deep: [{ id: 1 }] })
  const common = new URLSearchParams(Object.entries(COMMON).map(([key, value]) => [key, String(value)]))
  expect(last().method).toBe('GET')
  // The service's own query stays in front, and the stored LOG_ERRORS adds throwErrors. Lists
  // repeat list[], a null becomes an empty value, and a record inside a list gets its position:
  // deep[0][id]=1.
  expect(last().url).toBe(
    `/api/out/booking/rules?storeId=3&throwErrors=1&a=x+y&list%5B%5D=1&list%5B%5D=2&sub%5Bk%5D=&deep%5B0%5D%5Bid%5D=1&${common}`,
  )
})

// A status in the body goes before the HTTP one: 422 with status 49 gives status 49 and httpStatus
// 422. Here isOwn comes only where the body brings both a message and a status. An empty list as
// data is dropped. A page of HTML gives an empty message with 500, but the offline text with 200.
test.each([
  [[422, '{"message":"m","status":49}'], { message: 'm', status: 49, httpStatus: 422, isOwn: true }],
  [[500, '{"status":27,"data":[]}'], { status: 27, httpStatus: 500 }],
  [[500, '{"data":{"a":1}}'], { status: 500, data: { a: 1 }, httpStatus: 500, lost: true }],
  [[500, '{"message":"m"}'], { message: 'm', status: 500, httpStatus: 500 }],
  [[500, 'broken'], { message: 'broken', status: 500, httpStatus: 500, lost: true }],
  [[500, 'null'], { status: 500, httpStatus: 500, lost: true }],
  [[500, '<h1>Error'], { message: '', status: 500, httpStatus: 500, lost: true }],
  [[200, '{"message":"m","status":500}'], { message: 'm', status: 500, httpStatus: 500, isOwn: true, lost: true }],
  [[200, ''], { message: '', status: 200, lost: true }],
  [[200, ' <!doctype html>Accept our terms'], { message: 'offline', status: 200, lost: true }],
] as [[number, string], object][])('the answer %j becomes an exception', async (given, expected) => {
  answer = given
  state.LINGUA = { controlla_connessione: 'offline' }
  await expect(zeltoServerGet('x')).rejects.toEqual(expected)
})

test('no answer says to check the connection', async () => {
  state.LINGUA = { controlla_connessione: 'offline' }
  // Status 0 stands for a call that ended without any HTTP answer.
  await expect(zeltoServerGet('http://127.0.0.1:1/')).rejects.toEqual({ message: 'offline', status: 0, lost: true })
})

test('the server can move the API within the trusted domain, which loses the cart', async () => {
  const asked: [string, RequestInit][] = []
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    asked.push([url.split('?')[0], init])
    // A new Response for each call, since a body can be read only once.
    return new Response('{}')
  })
  const resets = vi.fn()
  const off = on('serverChanged', resets)
  const next = async (url?: string) => {
    handleCanaryOverride(url)
    await zeltoServerGet('x')
    return [asked.at(-1)?.[0], resets.mock.calls.length]
  }
  const own = `${server.root}api/x`
  expect(await next('http://canary.localhost/api')).toEqual(['http://canary.localhost/api/x', 1])
  expect(await next('http://canary.localhost/api')).toEqual(['http://canary.localhost/api/x', 1])
  expect(await next()).toEqual([own, 2])
  // Only the host name decides: the right ending in the query, or in front of an @, does not
  // count. The own address is then stored as the override, which signals a change the first time,
  // but not for the second such address.
  expect(await next('http://evil.test/api?.localhost')).toEqual([own, 3])
  expect(await next('http://canary.localhost@evil.test/')).toEqual([own, 3])
  expect(readKey('OVERRIDE_ZELTO_SERVER_URL')).toBe(`${server.root}api`)
  // Unstubbing the globals would not take this listener away.
  off()

  // A call to another host carries neither token, although somebody is signed in. These headers
  // are the ones handed to fetch, so the name still has its capital.
  signIn()
  await zeltoServerPost('https://pay.test/done')
  const [, { headers, body }] = asked.at(-1) as [string, RequestInit]
  expect(headers).not.toHaveProperty('Token')
  expect(JSON.parse(String(body))).not.toHaveProperty('customerToken')
})

test('a legacy call encodes each value once and ends with the common parameters', async () => {
  state.AREA_CLIENTI = 'tarvello'
  const common = 'area_clienti=tarvello&app_nome=lumenpass2015&lang=it&uuid=web&platform=iOS'
  answer = 'ok'
  expect(await webservice('login.php', { email: '', password: 'a&b+%è', card: undefined })).toBe('ok')
  // The empty email stays and the undefined card is left out. A second encoding would turn %26
  // into %2526. Before signing in, pid is sent empty and token not at all.
  expect(last().body).toBe(`email=&password=a%26b%2B%25%C3%A8&pid=&${common}`)
  signIn()
  const composed = `${server.root}cms.php?tipo=gallery&pid=7&${common}&token=anna&currentCartUuid=c-1`
  // Both ways of giving tipo must compose the same address: a service with a query is continued
  // with &, one without starts with ?, and own fields come before the common ones.
  expect(webservice_componi('cms.php?tipo=gallery')).toBe(composed)
  expect(webservice_componi('cms.php', { tipo: 'gallery' })).toBe(composed)
  await expect(webserviceAsync('x.php', {}, { json: true })).rejects.toEqual({ status: 200, responseText: 'ok' })
})

test('the error log keeps what has not arrived, and no secrets', async () => {
  DOMErrorHandler('no http://a.it/login.php?password=x&y=1:3:5)', 'http://a.it/app.js?token=t', 7)
  DOMErrorHandler('two\nlines', 'b.js', 8)
  // Queries are cut from the message and from the address, while the position behind them stays. A
  // line break becomes a space, because each line of the log is one entry.
  const log = 'no http://a.it/login.php:3:5) - http://a.it/app.js:7\ntwo lines - b.js:8'
  expect(readKey('error')).toBe(log)
  // Only the exact word ok confirms the arrival; after any other answer the log must stay.
  answer = 'OK'
  await log_send(log)
  expect(readKey('error')).toBe(log)
  answer = 'ok'
  const sending = log_send(log)
  // Written while the sending is under way: only what was sent may be removed afterwards, or this
  // entry would be lost.
  DOMErrorHandler('new', 'c.js', 9)
  await sending
  expect(readKey('error')).toBe('new - c.js:9')
  for (let i = 0; i < 300; i++) DOMErrorHandler(i, 'c.js', 9)
  // One entry was there and 300 came, yet the log stops at 200 lines.
  expect(readKey('error')?.split('\n')).toHaveLength(200)
  DOMErrorHandler({ status: 500, responseText: '{"token":"anna"}' })
  DOMErrorHandler({ status: 49, message: 'expired', data: { token: 'anna' } })
  // Of a failed request only message and status are logged; responseText and data, where the
  // tokens are, stay out.
  expect(readKey('error')?.split('\n').slice(-2)).toEqual(['no answer 500 - :', 'expired 49 - :'])
})

test('local values', () => {
  setLocalStorageItem('k', { a: 1 })
  expect(getLocalStorageItem('k')).toEqual({ a: 1 })
  state.AREA_CLIENTI = 'other'
  // A value belongs to the customer area under which it was stored.
  expect(getLocalStorageItem('k')).toBeUndefined()
  expect([localStorage_progressivo(), localStorage_progressivo()]).toEqual([1, 2])

  vi.stubGlobal('localStorage', undefined)
  expect(localStorage_progressivo()).toBe(0)
  const made = getAndSaveDeviceUuid()
  expect(made).toMatch(/^[\da-f]{8}-[\da-f]{4}-4[\da-f]{3}-[89ab][\da-f]{3}-[\da-f]{12}$/)
  // Without storage the new id must still be the same at the next call. A forced id goes before
  // it.
  expect(getAndSaveDeviceUuid()).toBe(made)
  state.MAIN_REQUEST = { forcedDeviceUuid: 'forced' }
  expect(getAndSaveDeviceUuid()).toBe('forced')
})

test('kiosk mode', () => {
  expect([isTotemModeEnabled(), isInstalledTotemModeEnabled()]).toEqual([false, false])
  state.MAIN_REQUEST = { totem: '0' }
  // It is the presence of totem in the request that counts, so even 0 turns the mode on. Installed
  // mode takes the stored key.
  expect([isTotemModeEnabled(), isInstalledTotemModeEnabled()]).toEqual([true, false])
  state.MAIN_REQUEST = {}
  writeKey('totem', '1')
  expect([isTotemModeEnabled(), isInstalledTotemModeEnabled()]).toEqual([true, true])
})
