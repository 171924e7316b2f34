import { once } from 'node:events'
import { type AddressInfo, createServer, type Socket } from 'node:net'

export type Place = { host: string; port: number }

/** A device of the shop, on a free port of this machine. */
export async function listen(serve: (socket: Socket) => void) {
  const sockets = new Set<Socket>()
  const server = createServer(socket => {
    sockets.add(socket)
    socket.on('close', () => sockets.delete(socket))
    // The other side may be gone at any time.
    socket.on('error', () => {})
    serve(socket)
  }).listen(0, '127.0.0.1')
  await once(server, 'listening')
  server.unref()
  return {
    host: '127.0.0.1',
    port: (server.address() as AddressInfo).port,
    /** How many connections there are. */
    get open() {
      return sockets.size
    },
    close() {
      for (const socket of sockets) socket.destroy()
      return new Promise<void>(resolve => server.close(() => resolve()))
    },
  }
}

/** The real device that a setting of the environment names as "host:port", or ours. */
export function placeOf(setting: string, ours: Place): Place {
  const [, host = ours.host, port = ours.port] = /^(.+):(\d+)$/.exec(process.env[setting] ?? '') ?? []
  return { host, port: Number(port) }
}

/** A list that others can wait for: resolves with the first entry that `is` finds right. */
export function watched<T>() {
  const list: T[] = []
  const waiting = new Set<() => void>()
  return {
    list,
    changed() {
      for (const look of waiting) look()
    },
    waitFor(is: (one: T) => boolean): Promise<T> {
      return new Promise(resolve => {
        const look = () => {
          const found = list.find(is)
          if (found === undefined) return
          waiting.delete(look)
          resolve(found)
        }
        waiting.add(look)
        look()
      })
    },
  }
}
