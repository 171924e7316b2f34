import { once } from 'node:events'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import { json } from 'node:stream/consumers'
import { watched } from './server'

const PORT = 37150

export type TillOrder = { printer: string; payload: unknown; headers: IncomingMessage['headers'] }

/** Every till has an address of its own, since all have the same port: 127.0.2.3 is this machine too. */
const anyAddress = () => `127.0.${[1, 2].map(() => 1 + Math.floor(253 * Math.random())).join('.')}`

/** The printing service of a till of the shop. A browser asks it from another address, so it allows that. */
export async function openTill({ token, uuid = 'totem-1' }: { token: string; uuid?: string }) {
  const orders = watched<TillOrder>()
  /** The names of those, so that none is printed twice. */
  const printed = new Set<string>()

  async function answer(request: IncomingMessage, response: ServerResponse) {
    const allowed = request.headers['access-control-request-headers']
    response.setHeader('access-control-allow-origin', '*')
    if (allowed) response.setHeader('access-control-allow-headers', allowed)
    const send = (status: number, body: unknown) =>
      response.writeHead(status, { 'content-type': 'application/json' }).end(JSON.stringify(body))
    if (request.method === 'OPTIONS') return response.writeHead(204).end()
    const { pathname, searchParams } = new URL(request.url ?? '', 'http://localhost')
    const [, printer = '', call] = /^\/printer\/([^/]+)\/(order|status)$/.exec(pathname) ?? []
    if (call === 'order' && request.method === 'POST') {
      const payload = await json(request)
      if (till.refusal) return send(500, { message: till.refusal })
      const name = searchParams.get('richiesta')
      if (name && printed.has(name)) return send(200, {})
      if (name) printed.add(name)
      orders.list.push({ printer, payload, headers: request.headers })
      orders.changed()
      return send(200, {})
    }
    if (call === 'status' && request.method === 'GET') {
      till.asked++
      if (till.isSilent) return
      const { 'auth-token': given, 'client-uuid': client } = request.headers
      if (given !== token || client !== uuid) return send(403, { message: 'Totem non autorizzato' })
      return send(200, { data: till.devices && { status: till.devices } })
    }
    send(404, { message: 'Non trovato' })
  }

  const server = createServer((request, response) => {
    answer(request, response).catch(() => response.writeHead(400).end())
  })
  let address = ''
  for (let attempt = 0; !address; attempt++) {
    const tried = process.platform === 'linux' || process.platform === 'win32' ? anyAddress() : '127.0.0.1'
    server.listen(PORT, tried)
    address = await once(server, 'listening').then(
      () => tried,
      error => {
        if (attempt > 9) throw error
        return ''
      },
    )
  }
  server.unref()

  const till = {
    /** `pos` of a receipt that it prints. */
    pos: { ip_address: address, uuid },
    orders: orders.list,
    waitFor: (is: (order: TillOrder) => boolean = () => true) => orders.waitFor(is),
    /** What it tells of its printers; nothing while it does not know yet. */
    devices: { stampante: { status: true, message: '' } } as
      | Record<string, { status: boolean; message: string }>
      | undefined,
    /** Why it takes no order. */
    refusal: '',
    /** It does not answer how the printing goes. */
    isSilent: false,
    /** How often it was asked that. */
    asked: 0,
    close() {
      server.closeAllConnections()
      return new Promise<void>(resolve => server.close(() => resolve()))
    },
  }
  return till
}
export type Till = Awaited<ReturnType<typeof openTill>>
