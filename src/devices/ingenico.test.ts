/*
 * Tests the payment driver at three levels: the bytes and dates that it converts, whole payments
 * against the terminal that openTerminal starts, and single chunks over a connection in memory.
 * Each test starts with a new terminal and a host that can connect to it; useHost and line replace
 * that host where a test needs another. The tests of time limits run on fake timers, which
 * afterEach puts back.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openTerminal, type Terminal } from '../../backend/devices/terminal'
import { connectTo } from '../../host/connect'
import type { Host } from '../../host/types'
import { testHost } from '../../tests/unit'
import { IngenicoPosHelper, type Payment } from './ingenico'

let terminal: Terminal
/**
 * Has to run before pay, because executePayment takes connect from the host as soon as it is
 * called.
 */
const useHost = (members: Partial<Host>) => vi.stubGlobal('window', { host: testHost(new Map(), members) })

beforeEach(async () => {
  terminal = await openTerminal()
  useHost({ connect: connectTo })
})
afterEach(async () => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
  await terminal.close()
})

const payment = (more: Partial<Payment> = {}): Payment => ({
  ipAddress: terminal.host,
  port: String(terminal.port),
  posId: '00000001',
  contractCode: '4711',
  amount: '1250',
  ...more,
})
const pay = (more?: Partial<Payment>) => IngenicoPosHelper.executePayment(payment(more))

/**
 * Worked out apart from the driver, so that a mistake there shows. For the confirmation: 0x7f ^
 * 0x02 ^ 0x3f ^ 0x03 = 0x41.
 */
const sum = (bytes: number[]) => bytes.reduce((check, byte) => check ^ byte, 0x7f)
const codes = (text: string) => Array.from(text, sign => sign.charCodeAt(0))

// The contract code is filled up to 128 signs: 10 signs need 118 fillers. Padding never cuts, so
// nine digits of amount and a code of 130 signs go out whole.
test.each([
  { amount: '1250', code: '0123456789', sent: '00001250', filler: 118 },
  { amount: '123456789', code: 'x'.repeat(128), sent: '123456789', filler: 0 },
  { amount: '1', code: 'x'.repeat(130), sent: '00000001', filler: 0 },
])('the request for $amount', ({ amount, code, sent, filler }) => {
  const frame = [2, ...codes('77'), 0x1e, ...codes('P000000000'), 0x1e, 0x1e, ...codes(`00${sent}`)]
  // The filler stands in front of the code, not behind it.
  frame.push(...Array(filler).fill(20), ...codes(code), 0x1e, 3)
  expect([...IngenicoPosHelper.getBytesFromPayment(amount, '77', code)]).toEqual([...frame, sum(frame)])
  expect([...IngenicoPosHelper.getConfirmBytes()]).toEqual([0x02, 0x3f, 0x03, 0x41])
})

// The first three digits are the day of the year: 032 is the 1st of February, and 000 falls back
// to the last day of the year before.
test.each([
  ['0011430', '1/1/2026 14:30:00'],
  ['0320005', '1/2/2026 00:05:00'],
  ['0000000', '31/12/2025 00:00:00'],
])('the terminal’s time %s', (text, shown) => {
  // The year comes from the clock, so it is held at 2026.
  vi.useFakeTimers({ now: new Date(2026, 5, 1), toFake: ['Date'] })
  // The real method depends on the machine's locale.
  vi.spyOn(Date.prototype, 'toLocaleTimeString').mockImplementation(function (this: Date) {
    return this.toTimeString().slice(0, 8)
  })
  expect(IngenicoPosHelper.convertPosDateToDate(text)).toBe(shown)
  vi.restoreAllMocks()
})

test.each(['approves', 'approvesInPieces', 'approvesAtOnce'] as const)('a terminal that %s', async behaviour => {
  terminal.behaviour = behaviour
  const started = vi.fn()
  IngenicoPosHelper.posStartedCallback = started
  const written: boolean[] = []
  // Waits before it looks, so a confirmation sent without waiting for approved would be seen here
  // as true.
  const approved = vi.fn(async () => {
    await new Promise(resolve => setTimeout(resolve, 50))
    written.push(!!terminal.payments[0]?.isConfirmed)
  })
  const result = await pay({ approved })
  expect(result).toMatchObject({ pan: '************4821'.padStart(19), type: 'CTL', authCode: '123456' })
  const { isConfirmed, ...read } = result
  expect([approved.mock.calls, isConfirmed]).toEqual([[[read]], true])
  // Of what comes in one piece with the confirmation, only a result counts.
  expect(started).toHaveBeenCalledTimes(behaviour === 'approvesAtOnce' ? 0 : 1)
  // The driver is done once its bytes are written; the terminal may read them a little later.
  const { amount, posId, contractCode } = await terminal.waitFor(({ isConfirmed }) => isConfirmed)
  expect({ amount, posId, contractCode }).toEqual({ amount: '00001250', posId: '00000001', contractCode: '4711' })
  expect([written, terminal.faults]).toEqual([[false], []])
})

// The text of a decline is cut at 24 signs, trailing blanks included.
test.each([
  ['declines', 'CARTA NON ABILITATA     '],
  ['noCard', 'Carta non presente'],
  ['notUnderstood', 'Errore di comunicazione, comando non interpretato'],
  ['refuses', 'Errore nella comunicazione con il POS, il pos ha rifiutato la comunicazione'],
  ['drops', expect.objectContaining({ message: expect.stringContaining('ECONNRESET') })],
] as const)('a terminal that %s', async (behaviour, failure) => {
  terminal.behaviour = behaviour
  const approved = vi.fn()
  await expect(pay({ approved })).rejects.toEqual(failure)
  // A decline is confirmed too, but only after the promise has been rejected.
  if (behaviour === 'declines') await terminal.waitFor(({ isConfirmed }) => isConfirmed)
  expect([approved.mock.calls, terminal.faults]).toEqual([[], []])
})

test('a payment that lacks something opens no connection', async () => {
  const connect = vi.fn(connectTo)
  useHost({ connect })
  for (const lacking of [{ amount: '' }, { posId: undefined }, { contractCode: '' }])
    await expect(pay(lacking as Partial<Payment>)).rejects.toBe('Dati del pagamento incompleti')
  expect(connect).not.toHaveBeenCalled()
  // A host without connect gives an Error with a message, while incomplete data is rejected with a
  // plain string.
  useHost({})
  await expect(pay()).rejects.toHaveProperty('message')
  // The port of the closed terminal is still used, so that opening the connection itself fails.
  await terminal.close()
  useHost({ connect: connectTo })
  await expect(pay()).rejects.toHaveProperty('message', expect.stringContaining('ECONNREFUSED'))
})

/** A connection in memory: what the driver is sent, in the chunks in which it is sent. */
function line() {
  // The first entry is the request for payment, a second one the confirmation.
  const sent: number[][] = []
  const close = vi.fn()
  let data: (bytes: Uint8Array) => void = () => {}
  let error: (error: Error) => void = () => {}
  useHost({
    async connect(_, on) {
      ;({ data, error } = on)
      return { write: async bytes => void sent.push([...bytes]), end() {}, close }
    },
  })
  return {
    sent,
    close,
    lose: () => error(new Error('lost')),
    // Strings go in as character codes, numbers as single bytes: '2' is 50, but 2 is the start
    // character.
    say: (...chunk: (number | string)[]) =>
      data(Uint8Array.from(chunk.flatMap(part => (typeof part === 'string' ? codes(part) : part)))),
  }
}

/**
 * With the start character in front it has 48 bytes: the outcome at 11, the card number at 13, the
 * type at 32, the authorization at 35 and the time at 41. No end character or check byte follows,
 * so the driver judges it only after 300 ms of quiet.
 */
const RESULT = `${'x'.repeat(10)}00${'1'.repeat(19)}CTL123456${'0011430'}`

// Outcome undefined means that the payment is still open. In '1234567890-05' the outcome 05 is at
// 11 even without a start character. Fields that a short message lacks are read as zero
// characters.
test.each([
  { name: 'an ACK with more behind it', chunks: [[6, 'rest']], outcome: undefined },
  { name: 'an ACK with the beginning of nothing behind it', chunks: [[6, 2, 3]], outcome: undefined },
  { name: 'a result that begins with a digit', chunks: [['1234567890-05']], outcome: 'Carta non presente' },
  { name: 'a short failure', chunks: [[2, '0123456789', '51NO']], outcome: `NO${'\0'.repeat(22)}` },
  { name: 'a short approval', chunks: [[2, '0123456789', '0012']], outcome: { pan: `12${'\0'.repeat(17)}` } },
  {
    name: 'the first half behind the ACK',
    chunks: [[6, 2, RESULT.slice(0, 5)], [RESULT.slice(5)]],
    outcome: { type: 'CTL' },
  },
  { name: 'a result of another form behind the ACK', chunks: [[6, '2', RESULT]], outcome: { type: 'CTL' } },
  { name: 'a result behind the call for the card', chunks: [[1, 'CARTA', 2, RESULT]], outcome: { type: 'CTL' } },
  { name: 'a NAK', chunks: [[0x15]], outcome: 'Errore di comunicazione, comando non interpretato' },
  { name: 'a second call for the card', chunks: [[1], [1, 'CARTA'], [63, 3]], outcome: undefined },
])('$name', async ({ chunks, outcome }) => {
  vi.useFakeTimers()
  const { say, sent, close } = line()
  const started = vi.fn()
  IngenicoPosHelper.posStartedCallback = started
  const settled = vi.fn()
  pay().then(settled, settled)
  // Lets the connection open and the request go out before the first chunk comes.
  await vi.advanceTimersByTimeAsync(0)
  for (const chunk of chunks) say(...(chunk as (number | string)[]))
  // Longer than the quiet time of a message that has an outcome, at most 1 second, and shorter
  // than the 10 seconds given to one that has none.
  await vi.advanceTimersByTimeAsync(5_000)
  expect(settled.mock.calls).toEqual(
    outcome ? [[typeof outcome === 'string' ? outcome : expect.objectContaining(outcome)]] : [],
  )
  expect(sent.slice(1)).toEqual(outcome ? [[0x02, 0x3f, 0x03, 0x41]] : [])
  expect(close).toHaveBeenCalledTimes(outcome ? 1 : 0)
  expect(started).toHaveBeenCalledTimes(chunks.some(([first]) => first === 1) ? 1 : 0)
})

// The line is lost while approved runs. The driver counts as answered by then, so the error does
// not reject; it only makes isConfirmed false.
test('an approval stands, also when the line is lost right behind it', async () => {
  const { say, sent, lose } = line()
  const paid = pay({ approved: async () => lose() })
  await vi.waitFor(() => expect(sent).toHaveLength(1))
  say(2, RESULT)
  expect(await paid).toMatchObject({ type: 'CTL', isConfirmed: false })
})

// The sign '5' is 53, the rejectString. It is the one answer that rejects without a confirmation
// and without closing the connection.
test('a terminal that refuses is told nothing more', async () => {
  const { say, sent, close } = line()
  const failed = expect(pay()).rejects.toMatch(/rifiutato la comunicazione$/)
  await vi.waitFor(() => expect(sent).toHaveLength(1))
  say('5')
  await failed
  expect([sent.length, close.mock.calls.length]).toEqual([1, 0])
})

// With nothing received the limit is 30 seconds; an ACK (6) lifts that one and leaves the 120
// seconds.
test.each([
  [[], 30_000, 'Impossibile comunicare con il POS, timeout scaduto'],
  [[6], 120_000, 'Tempo massimo di 120 secondi superato'],
])('what comes too late is still written down and answered', async (first, limit, failure) => {
  vi.useFakeTimers()
  const { say, sent, close } = line()
  // Never settles, so the driver has to go on by its own limit of 3 seconds.
  const approved = vi.fn(() => new Promise<void>(() => {}))
  const settled = vi.fn()
  pay({ approved }).catch(settled)
  await vi.advanceTimersByTimeAsync(0)
  say(...first)
  await vi.advanceTimersByTimeAsync(limit - 1)
  expect(settled).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(1)
  expect(settled.mock.calls).toEqual([[failure]])
  say(2, RESULT)
  // The result is judged after 300 ms and approved is given 3,000, so the confirmation is due at
  // 3,300: not yet at 3,200, but sent at 3,400.
  await vi.advanceTimersByTimeAsync(3_200)
  expect([approved.mock.calls.length, sent.length]).toEqual([1, 1])
  await vi.advanceTimersByTimeAsync(200)
  expect([sent.length, close.mock.calls.length]).toEqual([2, 1])
})
