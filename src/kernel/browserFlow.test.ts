import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { testHost } from '../../tests/unit'
import { apri_ext, browser, openBrowser } from './browserFlow'
import { dismissDialog } from './dialogs'
import { state } from './state'

const PAY = 'https://pay.test/pay?back=https://a.it/chiudi.html'
const DATA = encodeURIComponent(encodeURIComponent('{"a":1}'))
const CANCELLED = { message: 'cancelled' }

beforeEach(() => {
  vi.stubGlobal('document', { baseURI: 'http://localhost/' })
  state.LINGUA = { operation_canceled: 'cancelled' }
})
afterEach(() => {
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

/** The in-app browser, which reports its first address at once and its closing also when the app closes it. */
function app(online = true) {
  const window = { visit: (_: string) => {}, close: vi.fn(), openExternal: vi.fn() }
  const open = vi.fn((url: string, _: string, on: { start(url: string): void; exit(): void }) => {
    window.visit = on.start
    window.close.mockImplementation(on.exit)
    on.start(url)
    return window
  })
  vi.stubGlobal('window', {
    host: testHost(undefined, { browser: { open }, online: () => online, openExternal: window.openExternal }),
  })
  return window
}

test.each([
  ['none', 'https://a.it/chiudi.html?x=1', undefined],
  ['query', 'https://a.it/chiudi.html?x=1', { x: '1' }],
  ['json', `https://a.it/chiudi.html?data=${DATA}`, { a: 1 }],
  ['json', 'https://a.it/chiudi.html', null],
  ['json', 'https://a.it/chiudi.html?ricaricard=1', 'https://a.it/chiudi.html?ricaricard=1'],
] as const)('%s of %s', async (result, address, expected) => {
  const window = app()
  const flow = browser(PAY, { result })
  window.visit('https://pay.test/wait?then=annulla.html')
  await Promise.resolve()
  window.visit(address)
  expect(await flow).toEqual(expected)
  expect(window.close).toHaveBeenCalledOnce()
})

test('a flow is cancelled by its page, by closing it and without a network', async () => {
  const window = app()
  let flow = openBrowser(PAY)
  window.visit(`https://a.it/annulla.html?data=${DATA}`)
  await expect(flow).rejects.toEqual({ a: 1 })
  flow = openBrowser(PAY)
  window.close()
  await expect(flow).rejects.toMatchObject(CANCELLED)
  app(false)
  await expect(openBrowser(PAY)).rejects.toMatchObject({ message: '', shown: true })
  expect(dismissDialog()).toBe(true)
  await expect(openBrowser('javascript:alert(1)')).rejects.toBeDefined()
})

test('the web version watches a window, and asks for a tap when the browser refuses it', async () => {
  vi.useFakeTimers()
  const popup = { location: { href: 'about:blank' }, closed: false, close: vi.fn(), focus: vi.fn() }
  const open = vi.fn().mockReturnValue(popup)
  vi.stubGlobal('window', Object.assign(new EventTarget(), { open }))
  const contentWindow = Object.assign(new EventTarget(), { open: vi.fn() })
  const createElement = () => ({ contentWindow, remove() {} })
  vi.stubGlobal('document', { ...document, createElement, body: { append() {} } })
  let flow = openBrowser(PAY)
  await vi.advanceTimersByTimeAsync(500)
  popup.location.href = `https://a.it/chiudi.html?data=${DATA}`
  await vi.advanceTimersByTimeAsync(500)
  expect(await flow).toEqual({ a: 1 })
  expect(popup.close).toHaveBeenCalledOnce()
  expect(vi.getTimerCount()).toBe(0)

  popup.location.href = PAY
  flow = openBrowser(PAY)
  window.dispatchEvent(new Event('click'))
  expect(popup.focus).toHaveBeenCalledOnce()
  const tell = (source: object, origin: string) =>
    contentWindow.dispatchEvent(
      Object.assign(new Event('message'), { source, origin, data: { address: 'https://a.it/chiudi.html' } }),
    )
  tell({}, 'https://a.it')
  tell(popup, 'https://b.it')
  await vi.advanceTimersByTimeAsync(500)
  expect(vi.getTimerCount()).toBe(1)
  tell(popup, 'https://a.it')
  expect(await flow).toBeNull()

  flow = openBrowser(PAY)
  popup.closed = true
  await vi.advanceTimersByTimeAsync(500)
  await expect(flow).rejects.toMatchObject(CANCELLED)
  expect(vi.getTimerCount()).toBe(0)

  open.mockReturnValue(null)
  flow = openBrowser(PAY)
  expect(dismissDialog()).toBe(true)
  // No window was there that could have taken a payment.
  await expect(flow).rejects.toMatchObject({ ...CANCELLED, shown: true })
  await expect(flow).rejects.not.toHaveProperty('closed')
})

test('only addresses for other programs leave the app', () => {
  const { openExternal } = app()
  const good = [
    'https://a.it',
    'tel:123',
    'geo://Via Roma 1',
    'whatsapp://send?text=a',
    'itms-appss://a',
    'FB://page/1',
  ]
  const bad = ['javascript:alert(1)', 'data:text/html,x', 'file:///etc', ' JavaScript:1', 'intent://a', 'lumenpass://a']
  for (const url of [...good, ...bad]) apri_ext(url)
  // As it gets pasted.
  apri_ext(' https://b.it\n')
  expect(openExternal.mock.calls.flat()).toEqual([...good, 'https://b.it'])
})
