import { lookup as findAddresses } from 'node:dns'
import { once } from 'node:events'
import { BlockList, connect, isIP, type LookupFunction } from 'node:net'
import type { Connection, Host } from './types'

/** This machine and private networks. What stands in the shop has no address of another kind. */
const own = new BlockList()
for (const [net, prefix, family] of [
  ['127.0.0.0', 8, 'ipv4'],
  ['10.0.0.0', 8, 'ipv4'],
  ['172.16.0.0', 12, 'ipv4'],
  ['192.168.0.0', 16, 'ipv4'],
  ['::1', 128, 'ipv6'],
  ['fc00::', 7, 'ipv6'],
] as const)
  own.addSubnet(net, prefix, family)

const isOwn = (address: string) => own.check(address, isIP(address) === 6 ? 'ipv6' : 'ipv4')
const outside = (host: string) => new Error(`${host} is outside the shop's own network`)

/** The address that is connected to is the one that was looked at: a name may lead elsewhere a moment later. */
const lookup: LookupFunction = (name, options, give) =>
  findAddresses(name, { ...options, all: true }, (error, found = []) => {
    const [first, ...others] = found.filter(({ address }) => isOwn(address))
    if (error || !first) give(error ?? outside(name), '')
    else if (options.all) give(null, [first, ...others])
    else give(null, first.address, first.family)
  })

const CONNECT_TIMEOUT = 15_000
const LAST_BYTES_MS = 1_000

/** Serves `connect` of a host from Node. A connection that the other side ends has failed, unless it was told to end. */
export const connectTo: NonNullable<Host['connect']> = async ({ host, port }, on): Promise<Connection> => {
  if (isIP(host) && !isOwn(host)) throw outside(host)
  const socket = connect({ host, port, lookup, noDelay: true })
  socket.setTimeout(CONNECT_TIMEOUT, () => socket.destroy(new Error(`${host}:${port} does not answer`)))
  await once(socket, 'connect')
  socket.setTimeout(0)
  let isEnded = false
  let isClosed = false
  socket.on('data', bytes => isClosed || on.data(bytes))
  socket.on('error', error => isClosed || on.error(error))
  socket.on('close', failed => {
    if (!failed && !isEnded) on.error(new Error(`${host}:${port} has closed the connection`))
  })
  return {
    write: bytes =>
      new Promise((resolve, reject) => socket.write(bytes, error => (error ? reject(error) : resolve(undefined)))),
    end() {
      isEnded = true
      socket.end()
    },
    close() {
      isEnded = isClosed = true
      // What was written last would be lost if something came in at this moment.
      socket.end()
      setTimeout(() => socket.destroy(), LAST_BYTES_MS).unref()
    },
  }
}
