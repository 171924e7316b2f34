/*
 * Runs PagedList against a local test server and checks what it asks for, what it keeps and when
 * it stops. Each test fills the queue `answers` and calls `load`, `restart` or `renew`; the server
 * takes one entry for each request, in order. The fields that were sent are then read back from
 * the recorded bodies. The queue and the server are shared by the tests, so these cannot run at
 * the same time.
 */
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { testServer, testStorage } from '../../tests/unit'
import { env } from '../kernel/env'
import { amount, type Known, record, text } from '../kernel/records'
import { byToken, PagedList } from './pagedList'

const item = record({ id: amount })
type Item = Known<typeof item>

/**
 * A text is a body, a pair is a status with its body. Once the queue is empty every request gets a
 * 500, which the renewal test below relies on.
 */
let answers: (string | [number, string])[]
let server: Awaited<ReturnType<typeof testServer>>
beforeAll(async () => {
  vi.stubGlobal('localStorage', testStorage())
  server = await testServer(() => answers.shift() ?? [500, 'no answer left'])
  env.WEBSERVICE_ROOT = server.root
})
afterAll(() => server.close())
// The record is emptied in place. `answers` is not reset here, so each test has to set its own.
beforeEach(() => {
  server.requests.length = 0
})

/**
 * One value for each request, in the order of sending; null where the field was not sent at all.
 */
const asked = (key: string) => server.requests.map(({ body }) => new URLSearchParams(body).get(key))
const ids = (list: PagedList<Item>) => list.items.map(item => item.id)
const page = (...ids: number[]) => ids.map(id => ({ id }))

/** The answers of a service, and the places that the list asks for. */
const OFFSETS: [unknown[], string[]][] = [
  [
    [
      { list: [{ id: 1 }, null, { id: 2 }, 0, false, ''], next: 2 },
      { list: page(3), next: '40' },
      { list: page(4), next: 0 },
    ],
    ['0', '2', '40'],
  ],
  [[{ list: page(1, 2, 3, 4), next: '0' }], ['0']],
  [[{ list: page(1, 2, 3, 4), next: null }], ['0']],
  [[{ list: page(1, 2, 3, 4) }], ['0']],
]

// Four calls even where one page is all there is: `load` sends nothing once the list is complete,
// so a request too many would show in `places`. A next of 0, "0", null or none ends the list, and
// empty entries among the items are dropped.
test.each(OFFSETS)('by offset: %j', async (given, places) => {
  answers = given.map(answer => JSON.stringify(answer))
  const list = new PagedList('partite.php?stato=prenotate', { item })
  for (let call = 0; call < 4; call++) await list.load()
  expect([ids(list), asked('offset'), list.isComplete]).toEqual([[1, 2, 3, 4], places, true])
  expect(server.requests[0].body).toMatch(/^stato=prenotate&offset=0&/)
})

// An empty text is still sent as the first token, while null leaves the field out.
test.each([
  ['1', '1'],
  ['', ''],
  [null, null],
])('by token, beginning with %j', async (first, sent) => {
  // The first token has characters that a form body must escape. The second page has no items but
  // does have a token, so without `endsEmpty` the list goes on with 7.
  const given = [
    { coupon: page(1), paginazione: 'a&b=/+ 1' },
    { coupon: false, paginazione: 7 },
    { coupon: page(2), paginazione: 'no' },
  ]
  answers = given.map(answer => JSON.stringify(answer))
  const list = new PagedList('coupon_new.php', { item, paging: byToken('coupon', first) })
  for (let call = 0; call < 4; call++) await list.load()
  expect([ids(list), asked('paginazione'), list.isComplete]).toEqual([[1, 2], [sent, 'a&b=/+ 1', '7'], true])
})

// After rows have come, an empty body is a failure: the token stays "b" and each further call asks
// for it again.
test.each([
  ['the last', JSON.stringify({ elenco: [], paginazione: 'c' }), [null, 'b'], true],
  // There a server has lost its thread.
  ['no page at all, when it is an empty text', '', [null, 'b', 'b', 'b'], false],
])('a page without items may be %s', async (_, answer, tokens, isComplete) => {
  answers = [JSON.stringify({ elenco: page(1, 2), paginazione: 'b' }), answer, answer, answer]
  const list = new PagedList('ordine_web.php', { item, paging: { ...byToken('elenco', null), endsEmpty: true } })
  for (let call = 0; call < 4; call++) await list.load()
  expect([ids(list), asked('paginazione'), list.isComplete]).toEqual([[1, 2], tokens, isComplete])
})

// `{"coupon":false}` fails too, since it has neither items nor a token; only a record without any
// keys passes as an empty page.
test('a failure that comes as an answer is no page, and an empty record is one without items', async () => {
  const list = new PagedList('coupon_new.php', { item, paging: byToken('coupon') })
  answers = ['false', '{"status":500,"message":"db"}', '{"coupon":false}', '[]']
  for (const status of ['failed', 'failed', 'failed', 'ready']) {
    await list.load()
    expect(list.status).toBe(status)
  }
})

// The second of two simultaneous calls finds the status "loading" and returns. The offset moves on
// only with a good page, hence "1" three times.
test('one request at a time, and after a failure the same page again', async () => {
  const list = new PagedList('a.php', { item })
  answers = [
    JSON.stringify({ list: page(1), next: 1 }),
    [500, ''],
    '<h1>Manutenzione</h1>',
    JSON.stringify({ list: page(2) }),
  ]
  await Promise.all([list.load(), list.load()])
  expect(server.requests).toHaveLength(1)
  for (const status of ['failed', 'failed', 'ready']) {
    await list.load()
    expect(list.status).toBe(status)
  }
  expect([ids(list), asked('offset')]).toEqual([
    [1, 2],
    ['0', '1', '1', '1'],
  ])
})

// Whether the cancelled request still uses up an answer is open, so the test counts the rows and
// looks at the last request only.
test('a new search cancels the one before, whose rows stay until the new ones come', async () => {
  const list = new PagedList('a.php', { item, fields: { cerca: 'a' } })
  answers = [page(1), page(2), page(3)].map(list => JSON.stringify({ list, next: 1 }))
  await list.load()
  const searches = ['ab', 'abc'].map(cerca => list.restart({ cerca }))
  expect(ids(list)).toEqual([1])
  await Promise.all(searches)
  expect(ids(list)).toHaveLength(1)
  expect([asked('cerca').at(-1), asked('offset').at(-1)]).toEqual(['abc', '0'])
  answers = [JSON.stringify({ list: page(4) })]
  await list.load()
  expect([asked('cerca').at(-1), asked('offset').at(-1), ids(list).at(-1)]).toEqual(['abc', '1', 4])
})

// The refused page adds no rows and leaves the status at "loading", so the third call sends
// nothing.
test('an answer that is refused ends the list', async () => {
  const answer = record({ message: text })
  const list = new PagedList('a.php', { item, answer, accepts: ({ message }) => message === 'ok' })
  answers = [
    JSON.stringify({ message: 'ok', list: page(1), next: 1 }),
    JSON.stringify({ message: 'no', list: page(2), next: 2 }),
  ]
  for (let call = 0; call < 3; call++) await list.load()
  expect([ids(list), server.requests.length, list.answer]).toEqual([[1], 2, expect.objectContaining({ message: 'ok' })])
})

// The first renewal gets one page and then the 500 of the empty queue, so even the page that did
// come is discarded.
test('what has come is asked for again: rows that are still there stay the same, and a failure takes none away', async () => {
  type Coupon = Item & { left: number }
  const coupons = (...all: [number, number][]) => all.map(([id, left]) => ({ id, left }))
  const answer = (list: Coupon[], next?: number) => JSON.stringify({ list, next })
  const list = new PagedList('a.php', { item: record({ id: amount, left: amount }) })
  answers = [answer(coupons([1, 5], [2, 5]), 2), answer(coupons([3, 5], [4, 5]), 4), answer(coupons([1, 4], [3, 5]), 2)]
  await list.load()
  await list.load()
  const before = [...list.items]
  await list.renew()
  expect([list.items, list.status]).toEqual([before, 'ready'])

  // Two pages of two reach the four rows held before, so the renewal stops there. Row 3 comes
  // twice and is kept once; 2 and 4 are gone.
  answers = [answer(coupons([1, 4], [3, 5]), 2), answer(coupons([3, 5], [5, 5]), 4), answer(coupons([6, 5]))]
  await list.renew()
  expect(list.items).toEqual(coupons([1, 4], [3, 5], [5, 5]))
  expect([list.items[0], list.items[1]]).toEqual([before[0], before[2]])
  // The same object, with `left` updated in place.
  expect(list.items[0]).toBe(before[0])
  await list.load()
  expect([ids(list), list.isComplete]).toEqual([[1, 3, 5, 6], true])
})

// The kept row 7 gives way to the first real page instead of standing before it, and only that
// first page is handed to `keep`.
test('what the device has kept stands in until the first page comes', async () => {
  const kept: unknown[] = []
  const spare = { keep: (answer: unknown) => kept.push(answer), read: async () => ({ list: page(7) }) }
  const list = new PagedList('a.php', { item, spare })
  answers = [[500, ''], JSON.stringify({ list: page(1), next: 1 }), JSON.stringify({ list: page(2) })]
  await list.load()
  expect([ids(list), list.status]).toEqual([[7], 'failed'])
  await list.load()
  await list.load()
  expect([ids(list), kept.length, list.isComplete]).toEqual([[1, 2], 1, true])
})
