/*
 * Runs the request functions against a real local server and a simulated device, and checks what
 * callers get, what the server sees and what stays on the device. Before each test the stored
 * files, the seen requests and the answer are reset, and the module is loaded afresh. A test sets
 * `answer` first and then asks; calling `start` again in the middle plays a restart, which keeps
 * `stored`. Copies are written and refreshed in the background, so tests wait for them before they
 * go on.
 */
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { testHost, testServer } from '../../tests/unit'
import type { RequestOptions } from './http'

/**
 * The name comes from the address without its query, so requests for lista.php share this one copy
 * whatever they ask.
 */
const COPY = '.lumenpass2015/cards/card_0/downloads/lista.php'
/**
 * A plain text is answered with status 200, a pair with its own status.
 */
let answer: string | [number, string]
let server: Awaited<ReturnType<typeof testServer>>
let stored: Map<string, string>
let http: typeof import('./http')

beforeAll(async () => {
  server = await testServer(() => answer)
})
afterAll(() => server.close())

/**
 * Resetting the modules gives `http` and `state` new instances, so what outlives a restart has to
 * come from `stored`.
 */
async function start(inApp = true) {
  vi.stubGlobal('window', inApp ? { host: testHost(stored) } : {})
  vi.resetModules()
  http = await import('./http')
}
beforeEach(async () => {
  stored = new Map()
  server.requests.length = 0
  answer = 'uno'
  await start()
})
afterEach(() => vi.unstubAllGlobals())

const ask = (options: RequestOptions & { quiet?: boolean } = {}) =>
  http.sincrono(`${server.root}lista.php?a=1&b=x%20y`, options)
/**
 * `sendAndKeep` does not await the write, so the answer can arrive before the copy exists.
 */
const written = () => vi.waitFor(() => expect(stored.size).toBe(1))

test('a posted query becomes the body, byte for byte', async () => {
  await ask()
  await ask({ method: 'GET' })
  await http.sincrono(`${server.root}lista.php`)
  // The time that `nocache` adds has 13 digits and differs on each run.
  const seen = server.requests.map(({ method, url, body }) => [method, url.replace(/\d{13}$/, 'TIME'), body])
  expect(seen).toEqual([
    ['POST', '/lista.php?&var=TIME', 'a=1&b=x%20y'],
    ['GET', '/lista.php?a=1&b=x%20y&var=TIME', ''],
    ['POST', '/lista.php?var=TIME', ''],
  ])
  expect(server.requests[0].headers['content-type']).toMatch(/^application\/x-www-form-urlencoded/)
  expect(http.nocache('')).toBe('')
  expect(http.nocache('a.png?x', 1)).toBe(http.nocache('a.png?x', 1))
})

test('failures are null, or a record', async () => {
  answer = [500, 'broken']
  expect(await ask()).toBeNull()
  await expect(http.asincrono(server.root)).rejects.toEqual({ status: 500, responseText: 'broken' })
  answer = 'null'
  expect(await ask({ json: true })).toBeNull()
  answer = 'unexisting_customer'
  expect(await ask({ json: true })).toBeNull()
  const json = http.asincrono(server.root, { json: true })
  await expect(json).rejects.toEqual({ status: 200, responseText: 'unexisting_customer' })
  // Nothing listens there, so `fetch` itself fails and the record keeps status 0.
  await expect(http.asincrono('http://127.0.0.1:1/')).rejects.toEqual({ status: 0, responseText: '' })
  answer = ''
  expect(await ask()).toBeNull()
  answer = '{"a":1}'
  expect((await http.asincrono(server.root, { json: true })).responseJSON).toEqual({ a: 1 })
})

test('a slow server counts as no answer', async () => {
  // This server stays silent: the promise ends only when the 10 ms limit aborts it.
  vi.stubGlobal('fetch', (_: string, { signal }: RequestInit) => {
    return new Promise((_, reject) => signal?.addEventListener('abort', reject))
  })
  await expect(http.asincrono(server.root, { timeout: 10 })).rejects.toEqual({ status: 0, responseText: '' })
})

test('a request holds the user back, unless it only reads', async () => {
  const { state } = await import('./state')
  const both = [ask(), ask(), ask({ quiet: true })]
  // The counter rises before the first await inside `sincrono`, so it can be read at once: three
  // requests, of which the quiet one does not count.
  expect(state.blockingLoader).toBe(2)
  await Promise.all(both)
  expect(state.blockingLoader).toBe(0)
})

/** What a first start with the answer "uno" leaves for later starts: with the answer "due", and without the server. */
test.each<[0 | 1 | 2 | 3, string | null, string | null, string | undefined]>([
  [0, 'due', null, undefined],
  [1, 'due', 'due', 'due'],
  [2, 'uno', 'uno', 'uno'],
  [3, 'uno', 'due', 'due'],
])('backup %d over two restarts', async (backup, later, offline, copy) => {
  expect(await ask({ backup })).toBe('uno')
  if (backup) await written()
  await start()
  answer = 'due'
  expect(await ask({ backup })).toBe(later)
  if (copy) await vi.waitFor(() => expect(stored.get(COPY)).toBe(copy))
  await start()
  answer = [503, 'gone']
  expect(await ask({ backup })).toBe(offline)
  // With 3, each start sends one request, the last two after the copy was returned. Waiting for
  // the third shows that the 503 left "due" in place.
  if (backup === 3) await vi.waitFor(() => expect(server.requests).toHaveLength(3))
  expect(stored.get(COPY)).toBe(copy)
})

test('the sign-in page of a network, or a failure, never becomes the copy', async () => {
  answer = '{"a":1}'
  await ask({ backup: 3, json: true })
  await written()
  answer = '<html>sign in to this network</html>'
  // The page is no JSON, so the request counts as failed and the copy steps in.
  expect(await ask({ backup: 1, json: true })).toBe('{"a":1}')
  expect(await ask({ backup: 3, json: true })).toBe('{"a":1}')
  await vi.waitFor(() => expect(server.requests).toHaveLength(3))
  // The copy answers here, though this address has no query.
  const record = await http.asincrono(`${server.root}lista.php`, { backup: 2, json: true })
  expect(record.responseJSON).toEqual({ a: 1 })
  // Without `json` these reach the caller as they came; they are only not kept.
  for (const said of [answer, 'false', '{"error":"db"}', '{"status":500,"message":"db"}']) {
    answer = said
    expect(await ask({ backup: 1 })).toBe(answer)
  }
  expect([...stored.values()]).toEqual(['{"a":1}'])
})

test('an empty answer is never kept, nor what a customer was told who has left since', async () => {
  const { state } = await import('./state')
  await ask({ backup: 1 })
  await written()
  answer = ''
  expect(await ask({ backup: 1 })).toBeNull()
  // An empty file counts as no copy, so even 2 asks the server.
  stored.set(COPY, '')
  answer = 'due'
  expect(await ask({ backup: 2 })).toBe('due')
  expect(stored.get(COPY)).toBe('due')

  Object.assign(state, { LOGIN: true, DATI: { token: 'anna' } })
  answer = 'for Anna'
  const asked = ask({ backup: 1 })
  // The token was noted when the request began. Signing out before the answer arrives makes the
  // two differ, and nothing is written.
  Object.assign(state, { LOGIN: false, DATI: null })
  expect(await asked).toBe('for Anna')
  expect(stored.get(COPY)).toBe('due')
})

test('without a copy there is nothing offline; the web version keeps none', async () => {
  answer = [500, 'broken']
  expect(await ask({ backup: 1 })).toBeNull()
  // The rejection is that of the missing copy, with status 0, not the server's 500.
  await expect(http.asincrono(server.root, { backup: 1 })).rejects.toEqual({ status: 0, responseText: '' })
  await start(false)
  answer = 'uno'
  expect(await ask({ backup: 3 })).toBe('uno')
  answer = 'due'
  expect(await ask({ backup: 3 })).toBe('due')
})

test('a local name is a file of the card', async () => {
  stored.set('.lumenpass2015/cards/card_0/dati.json', '{}')
  expect(await http.sincrono('dati.json')).toBe('{}')
  expect(await http.sincrono('other.json')).toBeNull()
})

test('makeAjaxRequest', async () => {
  answer = '{"ok":true}'
  const options = { url: server.root, method: 'PUT', data: { a: 1 }, headers: [{ key: 'X-Key', value: 'k' }] }
  expect(await http.makeAjaxRequest(options)).toEqual({ ok: true })
  expect(server.requests[0]).toMatchObject({ method: 'PUT', body: '{"a":1}', headers: { 'x-key': 'k' } })
  answer = [400, '{"error":2}']
  // A refusal is parsed whenever its text is JSON; otherwise the text itself is thrown, as "busy"
  // is below.
  await expect(http.makeAjaxRequest(options)).rejects.toEqual({ error: 2 })
  answer = [400, 'busy']
  await expect(http.makeAjaxRequest(options)).rejects.toBe('busy')
  await expect(http.makeAjaxRequest({ ...options, url: 'http://127.0.0.1:1/' })).rejects.toBeUndefined()
  const missing = 'Missing required parameters: url and method'
  await expect(http.makeAjaxRequest({ url: server.root, method: '' })).rejects.toBe(missing)
})
