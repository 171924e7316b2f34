import { expect, vi } from 'vitest'
import type { KioskProgram } from '../host/bridge'
import { createDevice } from '../host/server'
import type { Host } from '../host/types'
import { soon, test } from './app'

declare const host: Host

test('a kiosk reaches what stands in the shop, and nobody else does', async ({ backend, installer, page }) => {
  const close = vi.fn()
  const program: KioskProgram = { config: { debug: 1 }, uuid: 'kiosk-1', close, openDevTools() {} }
  const device = await createDevice({ service: backend.url, bridge: program })
  await installer.install(page, device.url)
  await page.goto(device.url)
  // Opened by its plain address, the page has neither `connect` nor `kiosk`, so the filtered list
  // is empty.
  expect(await page.evaluate(() => [host.connect, host.kiosk].filter(Boolean).length)).toBe(0)
  await page.goto('about:blank')
  await page.goto(device.start)
  expect(page.url()).toBe(device.url)
  await page.waitForFunction(() => window.shell?.mainAction.includes('&installedTotem=1'))
  // The reload shows that the page keeps what the start address gave it.
  await page.reload()
  const { uuid, config } = await page.evaluate(() => ({ uuid: host.device.uuid, config: host.kiosk?.getConfig() }))
  expect([uuid, config]).toEqual(['kiosk-1', { debug: 1 }])

  // A terminal that does not understand says so, and hangs up when it is told to.
  const { host: shop, port } = backend.terminal
  const heard = await page.evaluate(
    async to => {
      // Gathers plain numbers, because the result travels out of the page as data and is compared
      // with an array.
      const heard: number[] = []
      const line = await host.connect?.(to, {
        data: bytes => heard.push(...bytes),
        error: ({ message }) => alert(message),
      })
      await line?.write(Uint8Array.from([2, 65, 3, 0]))
      while (!heard.length) await new Promise(resolve => setTimeout(resolve, 10))
      line?.close()
      return heard
    },
    { host: shop, port },
  )
  expect(heard).toEqual([0x15])

  // Turns both outcomes into text, 'open' or the error's message, so that a refusal can be
  // compared instead of thrown.
  const connect = (to: { host: string; port: number }) =>
    page.evaluate(
      to =>
        host.connect?.(to, { data() {}, error() {} }).then(
          () => 'open',
          ({ message }) => message,
        ),
      to,
    )
  expect(await connect({ host: '192.0.2.1', port: 80 })).toContain('outside')
  // The same host with another port gets as far as a real attempt, and fails there with the
  // system's own error.
  expect(await connect({ host: shop, port: 1 })).toContain('ECONNREFUSED')
  // This line is left open on purpose. A count of 1 shows that the first line was hung up, and
  // leaving the page must later bring it to 0.
  await connect({ host: shop, port })
  await soon(() => expect(backend.terminal.open).toBe(1))

  await page.evaluate(
    port => host.kiosk?.print({ host: '127.0.0.1', port }, [{ do: 'text', text: 'Ordine 12' }, { do: 'cut' }]),
    backend.printer.port,
  )
  expect(backend.printer.receipts[0]?.printed[0]).toMatchObject({ text: 'Ordine 12' })

  await page.evaluate(() => host.kiosk?.desktopShell('userinit'))
  await soon(() => expect(device.commands).toEqual(['c:\\windows\\system32\\Userinit.exe']))
  const ask = (method: string, secret: string) =>
    fetch(new URL('/bridge/exit', device.url), { method, headers: { 'x-bridge-secret': secret } })
  // Both requests carry the same wrong secret, yet GET gets 405: the method is judged apart from
  // the secret. Neither may reach the program's `close`.
  expect([(await ask('POST', 'guessed')).status, (await ask('GET', 'guessed')).status]).toEqual([403, 405])
  expect(close).not.toHaveBeenCalled()
  await page.evaluate(() => host.kiosk?.close())
  await soon(() => expect(close).toHaveBeenCalled())

  // Connections end with their page.
  await page.goto('about:blank')
  await soon(() => expect(backend.terminal.open).toBe(0))
  await device.close()
})
