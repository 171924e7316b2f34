import { spawn } from 'node:child_process'
import { randomBytes, timingSafeEqual } from 'node:crypto'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { buffer, json } from 'node:stream/consumers'
import { connectTo } from './connect'
import { printReceipt } from './receipt'
import type { Connection, Host, PrintError } from './types'

type Kiosk = NonNullable<Host['kiosk']>
type ShellAction = Parameters<Kiosk['desktopShell']>[0]

/** The program around a kiosk's browser. */
export interface KioskProgram {
  config: ReturnType<Kiosk['getConfig']>
  /** The device stays the same one, also when its browser begins anew. */
  uuid: string
  /** The device file of the USB printer. */
  usbPrinter?: string
  close(): void
  openDevTools(): void
}

/** What the page is told in the fragment of its address. */
export type BridgeKey = { secret: string; kiosk?: Pick<KioskProgram, 'config' | 'uuid'> }

/** The bridge's own line to the page: one for all its connections, since a browser has few to a server. */
export type BridgeEvent = { id: number; data?: string; error?: string }

export const BRIDGE = '/bridge/'
export const SECRET_HEADER = 'x-bridge-secret'

const COMMANDS: Record<ShellAction, [program: string, ...args: string[]]> = {
  stop: ['taskkill.exe', '/F', '/IM', 'explorer.exe'],
  start: ['explorer.exe'],
  userinit: ['c:\\windows\\system32\\Userinit.exe'],
}

/**
 * Serves a page of this machine with what no browser has: connections to devices of the shop, and where there is a kiosk
 * its printer and its program. Nobody else knows the secret, which is a new one in every run.
 */
export function createBridge(kiosk?: KioskProgram) {
  const secret = randomBytes(24).toString('base64url')
  /** Connections end with the page that has opened them. */
  const pages = new Map<string, { line: ServerResponse; connections: Map<number, Connection> }>()
  const commands: string[] = []

  const operations: Record<string, (request: IncomingMessage, response: ServerResponse) => unknown> = {
    listen(request, response) {
      const name = pageOf(request)
      const page = { line: response, connections: new Map<number, Connection>() }
      pages.set(name, page)
      response.on('close', () => {
        if (pages.get(name) === page) pages.delete(name)
        for (const connection of page.connections.values()) connection.close()
      })
      response.writeHead(200, { 'content-type': 'application/x-ndjson', 'cache-control': 'no-store' }).flushHeaders()
      response.write('\n')
      return RESPONDED
    },
    async connect(request) {
      const { id, host, port } = (await json(request)) as { id: number; host: string; port: number }
      const page = pages.get(pageOf(request))
      if (!page) throw new Error('the page has gone')
      const tell = (event: Omit<BridgeEvent, 'id'>) => page.line.write(`${JSON.stringify({ id, ...event })}\n`)
      const connection = await connectTo(
        { host: String(host), port: Number(port) },
        {
          data: bytes => tell({ data: Buffer.from(bytes).toString('base64') }),
          error: ({ message }) => tell({ error: message }),
        },
      )
      if (page.line.destroyed) connection.close()
      else page.connections.set(id, connection)
    },
    write: async request => connectionOf(request).write(await buffer(request)),
    end: request => connectionOf(request).end(),
    close(request) {
      connectionOf(request).close()
      pages.get(pageOf(request))?.connections.delete(idOf(request))
    },
  }
  const ofKiosk: typeof operations = !kiosk
    ? {}
    : {
        async print(request) {
          const { printer, steps } = (await json(request)) as { printer: 'usb'; steps: [] }
          await printReceipt(printer, steps, kiosk.usbPrinter ?? '/dev/usb/lp0')
        },
        async desktopShell(request) {
          const { action } = (await json(request)) as { action: ShellAction }
          if (!Object.hasOwn(COMMANDS, action)) throw new Error(`no such action: ${action}`)
          const [program, ...args] = COMMANDS[action]
          commands.push([program, ...args].join(' '))
          if (process.platform === 'win32')
            spawn(program, args, { stdio: 'ignore', detached: true }).on('error', console.error).unref()
        },
        exit: () => void setTimeout(kiosk.close),
        openDevTools: () => void setTimeout(kiosk.openDevTools),
      }

  const pageOf = ({ headers }: IncomingMessage) => String(headers['x-bridge-page'] ?? '')
  const idOf = ({ headers }: IncomingMessage) => Number(headers['x-bridge-connection'])
  function connectionOf(request: IncomingMessage) {
    const found = pages.get(pageOf(request))?.connections.get(idOf(request))
    if (!found) throw new Error('no such connection')
    return found
  }

  const isKnown = (given: unknown) => {
    const [one, other] = [Buffer.from(String(given)), Buffer.from(secret)]
    return one.length === other.length && timingSafeEqual(one, other)
  }

  const key: BridgeKey = { secret, kiosk: kiosk && { config: kiosk.config, uuid: kiosk.uuid } }
  return {
    /** Behind the address of a page that may use it. */
    fragment: `#bridge=${encodeURIComponent(JSON.stringify(key))}`,
    /** What the desktop around the kiosk was told; only Windows does it. */
    commands,
    async serve(request: IncomingMessage, response: ServerResponse) {
      const name = new URL(request.url ?? '', 'http://localhost').pathname.slice(BRIDGE.length)
      const all = { ...operations, ...ofKiosk }
      if (request.method !== 'POST') return void response.writeHead(405).end()
      if (!isKnown(request.headers[SECRET_HEADER])) return void response.writeHead(403).end()
      if (!Object.hasOwn(all, name)) return void response.writeHead(404).end()
      try {
        if ((await all[name]?.(request, response)) !== RESPONDED) response.writeHead(204).end()
      } catch (error) {
        const { message, code } = error as PrintError
        response.writeHead(502, { 'content-type': 'application/json' }).end(JSON.stringify({ message, code }))
      }
    },
  }
}

const RESPONDED = Symbol()
