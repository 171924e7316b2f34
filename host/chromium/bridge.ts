import type { BridgeEvent, BridgeKey } from '../bridge'
import type { Connection, Host } from '../types'

const KEY = 'bridge'

/** What the program that has opened this window tells it. Nobody else should find it in the address. */
export function bridgeKey(): BridgeKey | undefined {
  const start = `#${KEY}=`
  try {
    if (location.hash.startsWith(start)) {
      sessionStorage.setItem(KEY, decodeURIComponent(location.hash.slice(start.length)))
      history.replaceState(history.state, '', location.pathname + location.search)
    }
    return JSON.parse(sessionStorage.getItem(KEY) ?? 'null') ?? undefined
  } catch {
    return undefined
  }
}

type Handlers = Parameters<NonNullable<Host['connect']>>[1]

const bytesOf = (base64: string) => Uint8Array.from(atob(base64), sign => sign.charCodeAt(0))

/** Brings the devices of the shop to a page: the other half is a program on this machine. */
export function bridge({ secret, kiosk }: BridgeKey): Pick<Host, 'connect' | 'kiosk'> {
  const page = crypto.randomUUID()
  const open = new Map<number, Handlers>()
  let count = 0
  let listening: Promise<void> | undefined

  async function call(name: string, body?: BodyInit | object, connection?: number) {
    const headers: Record<string, string> = { 'x-bridge-secret': secret, 'x-bridge-page': page }
    if (connection) headers['x-bridge-connection'] = String(connection)
    const isBytes = body instanceof Uint8Array
    const answer = await fetch(`/bridge/${name}`, {
      method: 'POST',
      headers,
      body: isBytes ? (body as Uint8Array<ArrayBuffer>) : JSON.stringify(body ?? null),
    })
    if (answer.ok) return answer
    const { message = `${name}: ${answer.status}`, code } = await answer.json().catch(() => ({}))
    throw Object.assign(new Error(message), { code })
  }

  function hear({ id, data, error }: BridgeEvent) {
    const on = open.get(id)
    if (data) on?.data(bytesOf(data))
    if (error) on?.error(new Error(error))
  }

  async function listen() {
    const { body } = await call('listen')
    const follow = async () => {
      let text = ''
      for await (const piece of (body as ReadableStream<Uint8Array<ArrayBuffer>>).pipeThrough(
        new TextDecoderStream(),
      )) {
        const lines = (text + piece).split('\n')
        text = lines.pop() ?? ''
        for (const line of lines) if (line) hear(JSON.parse(line))
      }
    }
    const end = () => {
      listening = undefined
      const lost = [...open.values()]
      open.clear()
      for (const on of lost) on.error(new Error('the program of this device has ended'))
    }
    follow().then(end, end)
  }

  const ignore = (task: Promise<unknown>) => void task.catch(console.warn)

  return {
    async connect(to, on): Promise<Connection> {
      const started = (listening ??= listen())
      await started.catch(error => {
        listening = undefined
        throw error
      })
      const id = ++count
      open.set(id, on)
      await call('connect', { id, ...to }).catch(error => {
        open.delete(id)
        throw error
      })
      return {
        write: async bytes => void (await call('write', bytes, id)),
        end: () => ignore(call('end', undefined, id)),
        close() {
          open.delete(id)
          ignore(call('close', undefined, id))
        },
      }
    },
    kiosk: kiosk && {
      getConfig: () => kiosk.config,
      desktopShell: action => ignore(call('desktopShell', { action })),
      close: () => ignore(call('exit')),
      openDevTools: () => ignore(call('openDevTools')),
      print: async (printer, steps) => void (await call('print', { printer, steps })),
    },
  }
}
