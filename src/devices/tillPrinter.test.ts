/*
 * Tests printing by the shop's till against an emulated one. The mocked `dialog` draws each screen
 * at once and adds its texts and its button's action to `shown`; a call without a screen, which
 * closes the dialog, adds undefined. The tests change the till's fields while a receipt is under
 * way, watch the last screen and press its button through `retry`. Each test gets its own till,
 * storage and settings.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { VNode } from 'vue'
import { openTill, type Till } from '../../backend/devices/till'
import texts from '../../public/lingua/it.lang.json'
import { testStorage } from '../../tests/unit'
import { state } from '../kernel/state'
import { readTallon, type TallonSettings } from './tallon'

type Drawn = { text: string; retry?(): void }
const shown: (Drawn | undefined)[] = []
// The factory may use `shown` and `read` although it is moved to the top: the module that needs it
// is imported in `beforeEach`, when both exist.
vi.mock('../nav/wait', () => ({ dialog: (draw?: () => VNode) => shown.push(draw && read(draw())) }))

/** The texts on screen, and what its button does. */
function read(node: unknown): Drawn {
  // Texts of neighbours are joined with a bar, empty ones dropped, and the first button found
  // wins.
  if (Array.isArray(node)) {
    const parts = node.map(read)
    return {
      text: parts
        .map(({ text }) => text)
        .filter(Boolean)
        .join(' | '),
      retry: parts.find(({ retry }) => retry)?.retry,
    }
  }
  if (!node || typeof node !== 'object') return { text: typeof node === 'string' ? node : '' }
  const { children, props } = node as VNode
  // A node without children may carry its text as a property, as `Markup` does. Its own click
  // handler takes precedence over one found inside.
  return { ...read(children ?? props?.text), ...(props?.onClick && { retry: props.onClick }) }
}

const TOKEN = 'token of the till'
let till: Till
let settings: TallonSettings
let printer: typeof import('./tillPrinter')

// Till and kiosk get the same token. The printer's id goes in as the number 7 and is expected back
// as text.
beforeEach(async () => {
  shown.length = 0
  vi.stubGlobal('localStorage', testStorage())
  state.LINGUA = { ...texts }
  state.TOTEM_CONFIG = { settings: { posPrinterToken: TOKEN } }
  printer = await import('./tillPrinter')
  till = await openTill({ token: TOKEN })
  settings = readTallon({
    printType: 2,
    pos: till.pos,
    printer: { id: 7 },
    payload: { rows: ['1', { price: '2.50' }] },
    headers: [{ key: 'X-Shop', value: 'tarvello' }],
  })
})
afterEach(async () => {
  // Real time returns first, so that closing the till does not hang on a fake timer.
  vi.useRealTimers()
  vi.unstubAllGlobals()
  await till.close()
})

const last = () => shown.at(-1)

// Only the device that is not ready is named on the screen, so the till drawer's state does not
// appear.
test('the till gets the order as it is, and its problems are told until they are solved', async () => {
  till.devices = { cassa: { status: true, message: '' }, stampante: { status: false, message: 'Carta finita' } }
  const printed = printer.handleQuintaroPosReceipt(settings)
  expect(last()?.text).toBe('Attendi | Stampa in corso..')
  await vi.waitFor(() =>
    expect(last()?.text).toBe('Attenzione | Errore di stampa: Carta finita. Risolvilo per completare la stampa'),
  )
  // Without any device list the kiosk neither finishes nor reports a new problem, it goes on
  // asking. An empty list counts as ready, because no device in it has a problem.
  till.devices = undefined
  const { asked } = till
  await vi.waitFor(() => expect(till.asked).toBeGreaterThan(asked), 2000)
  till.devices = {}
  await printed
  expect(last()).toBeUndefined()
  expect(till.orders).toMatchObject([{ printer: '7', payload: settings.payload, headers: { 'x-shop': 'tarvello' } }])
})

test('who tries again sends the order again, but not one that the till has taken', async () => {
  till.refusal = 'Stampante spenta'
  const printed = printer.handleQuintaroPosReceipt(settings, 'Il tuo numero è 42')
  await vi.waitFor(() =>
    expect(last()?.text).toBe(
      'Errore | Stampa dello scontrino non riuscita. Stampante spenta | Il tuo numero è 42 | Riprova',
    ),
  )
  // The first retry sends the order, then the till falls silent. The 3 seconds are enough for the
  // status request's limit of 1 second but not for the order's 25, and this failure has no
  // message, hence the bar right after the full stop.
  till.refusal = ''
  till.isSilent = true
  last()?.retry?.()
  await vi.waitFor(() => expect(last()?.text).toContain('non riuscita. |'), 3000)
  till.isSilent = false
  // By now the order counts as taken, so this retry goes straight to the status, and the till ends
  // up with one order.
  last()?.retry?.()
  await printed
  expect(till.orders).toHaveLength(1)
})

test('a receipt that never comes does not hold up the kiosk', async () => {
  await till.close()
  // Only the two functions behind the 120 second limit and the pauses are faked. `vi.waitFor`
  // moves the fake clock a little itself, so the checks keep a second's distance: not ended after
  // 119 seconds, ended after 121.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const ended = vi.fn()
  void printer.handleQuintaroPosReceipt(settings).then(ended)
  await vi.waitFor(() => expect(last()?.text).toContain('Errore'))
  await vi.advanceTimersByTimeAsync(119_000)
  expect(ended).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(2_000)
  expect([ended.mock.calls.length, last()]).toEqual([1, undefined])
  // The clean-up closes `till`, so there has to be an open one again.
  till = await openTill({ token: TOKEN })
})

// Outside debugging the address comes from the settings. With the debug key it is the local
// machine, and the path says `printers` instead of `printer`.
test('the address of the till', () => {
  const url = () =>
    printer.buildQuintaroPosPrinterUrl(readTallon({ pos: { ip_address: '10.0.0.7' }, printer: { id: '3' } }))
  expect(url()).toBe('http://10.0.0.7:37150/printer/3')
  localStorage.setItem('QUINTARO_DEBUG', '1')
  expect(url()).toMatch(/^http:\/\/localhost.*\/printers\/3$/)
})
