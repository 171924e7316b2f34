/*
 * Checks the app's calls to its server from inside the running page: that values arrive unchanged,
 * that failures come back in a fixed form, and that a payment window reports how it ended. The
 * backend records the calls or spoils its answers, and each test compares that with what the app's
 * functions return.
 */
import { expect } from 'vitest'
import type { ExceptionRecord } from '../src/kernel/types'
import { inApp, KINDS, lead, test } from './app'

/** What people type, and what a text cut inside an emoji leaves behind. */
const TYPED = ['a&b=c', '100%', '%20+%2B', '1 + 1 "x" \'y\'', ' è 😀\nnew line ', '#?/', '[]', '', '😀'.slice(0, 1)]
/**
 * The last value is half of a surrogate pair, which UTF-8 cannot carry, so it arrives as the
 * replacement character.
 */
const RECORDED = [...TYPED.slice(0, -1), '\uFFFD']

test('every typed value reaches the server as it is', async ({ open, backend }) => {
  const page = await open('app')
  const values = Object.fromEntries(TYPED.map((text, i) => [`v${i}`, text]))
  await inApp(
    page,
    async (app, values) => {
      await app.webservice('log.php', values)
      await app.webservice('log.php', values, { method: 'GET' })
      const calls = [app.zeltoServerGet, app.zeltoServerPost].map(call => call('out/echo', { ...values, list: values }))
      // Only what was sent matters here, so a call that fails must not end the test.
      await Promise.allSettled(calls)
    },
    values,
  )
  const recorded = [...backend.called('log.php'), ...backend.called('out/echo')]
  expect(recorded).toHaveLength(4)
  for (const { fields } of recorded) {
    const all = new Map(fields as [string, unknown][])
    expect(TYPED.map((_, i) => all.get(`v${i}`))).toEqual(RECORDED)
  }
})

test('however the server fails, a call ends and says how', async ({ open, backend }) => {
  const page = await open('app')
  const ask = () =>
    inApp(page, async app => {
      // The two calls fail differently: webservice resolves to null, while zeltoServerGet rejects
      // with a status and a message. The loader's count is read last, after both have ended, and
      // must be back at 0.
      const failure = (error: ExceptionRecord) => [error.status, error.message]
      return [
        await app.webservice('log.php', {}, { timeout: 500 }),
        await app.zeltoServerGet('out/x', {}, { timeout: 500 }).catch(failure),
        app.state.blockingLoader,
      ]
    })
  const offline = [0, await inApp(page, app => app.l.controlla_connessione)]
  // The delay of 2,000 outlasts the timeout of 500, so it counts as offline. An empty body is a
  // failure even with status 200.
  const cases = [
    [{ silent: true }, offline],
    [{ delay: 2_000 }, offline],
    [{ gone: true }, offline],
    [{ cut: 1 }, offline],
    [{ status: 500, body: 'broken' }, [500, 'broken']],
    [{ status: 200, body: '' }, [200, '']],
  ] as const
  for (const [fault, said] of cases) {
    const undo = backend.fault(/^(log\.php|out\/x)$/, fault)
    expect(await ask(), JSON.stringify(fault)).toEqual([null, said, 0])
    undo()
  }
})

/**
 * Encoded twice, so a percent sign travels as %2525 and is whole again only after two decodings.
 */
const DATA = encodeURIComponent(encodeURIComponent('{"paid":"è 100% & 1+1"}'))

test.for(KINDS)('a payment in a window of its own, in the %s', async (kind, { open, backend, context }) => {
  await context.route('http://pay.localhost/**', route => route.fulfill({ contentType: 'text/html', body: 'pay' }))
  const page = await open(kind)
  const pay = async () => {
    const opened = context.waitForEvent('page')
    await inApp(page, app => {
      // Both endings become plain values, so a failure is no unhandled rejection. The promise is
      // left on the window and not awaited, since it settles only when the payment ends.
      const outcome = app.openBrowser('http://pay.localhost/').then(
        done => ({ done }),
        failed => ({ failed }),
      )
      Object.assign(window, { outcome })
    })
    const window = await opened
    // The browser may lose sight of a window that is closed on its way to its first page.
    await window.waitForURL('http://pay.localhost/')
    return window
  }
  const outcome = () => page.evaluate('window.outcome')
  const goTo = async (address: string) => {
    const window = await pay()
    await lead(window, address)
    return outcome()
  }
  // The last page may have another origin than the app.
  const ends = `${backend.url}/app/webservice`
  expect(await goTo(`${ends}/chiudi.html?data=${DATA}`)).toEqual({ done: { paid: 'è 100% & 1+1' } })
  expect(await goTo(`${ends}/annulla.html`)).toEqual({ failed: null })
  // The timer lets evaluate return before its own window closes.
  await (await pay()).evaluate(() => void setTimeout(() => window.close()))
  expect(await outcome()).toMatchObject({ failed: { message: 'Operazione annullata' } })
})
