import { readFile } from 'node:fs/promises'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import type { Build } from '../shell/constants'
import { BRIDGE, createBridge, type KioskProgram } from './bridge'
import { contentType } from './content-type'
import { safePath } from './paths'

/** The service host that the built files name, with and without the scheme. */
const BUILT_FOR = /(http:\/\/)?localhost:4100\b/g
const NAMES_SERVICE = /^www\/(js\/build|morvik\/morvik\/js\/env)\.js$/

interface DeviceOptions {
  /** The service host's address, such as "http://localhost:4100". */
  service: string
  dist?: string
  port?: number
  /** Constants of this package that differ from the built ones. */
  build?: Partial<Build>
  /** Its files that differ from the built ones, as those of its look do: "www/index.html". */
  files?: Record<string, string | Uint8Array>
  /** The key of the service host's run: whoever is signed in on the device at Facebook or Apple can prove it. */
  key?: string
  /** Runs before the app, for those who develop it. */
  script?: string
  /** Lets the app speak with what stands in the shop: as a phone would, or as a kiosk with its program. */
  bridge?: boolean | KioskProgram
}

/** Serves the app package to Chromium, in place of a store. Opening `url` starts the app; only from `start` it has the bridge. */
export async function createDevice({
  service,
  dist = 'dist/package',
  port = 0,
  build = {},
  files = {},
  key,
  script = '',
  bridge: program,
}: DeviceOptions) {
  const bridge = program ? createBridge(program === true ? undefined : program) : undefined
  const file = async (path: string) => {
    const bytes = files[path] ?? (await readFile(join(dist, safePath(path))))
    if (!NAMES_SERVICE.test(path)) return bytes
    const { origin, host } = new URL(service)
    // In one pass: the port put in may begin like the one taken out.
    const text = bytes.toString().replace(BUILT_FOR, (_, scheme) => (scheme ? origin : host))
    if (path !== 'www/js/build.js') return text
    const identities = key && `window.IDENTITIES = '${origin}/app/webservice/identita.php?chiave=${key}'`
    return [text, `Object.assign(BUILD, ${JSON.stringify(build)})`, identities, script].filter(Boolean).join('\n')
  }

  const server = createServer(async (request, response) => {
    try {
      const path = decodeURIComponent(new URL(request.url ?? '/', 'http://localhost').pathname).slice(1)
      if (bridge && `/${path}`.startsWith(BRIDGE)) return void (await bridge.serve(request, response))
      if (!path) return void response.writeHead(302, { location: '/www/index.html' }).end()
      const body = await file(path)
      response.writeHead(200, { 'content-type': contentType(path), 'cache-control': 'no-cache' }).end(body)
    } catch {
      response.writeHead(404).end()
    }
  })
  await new Promise<void>((resolve, reject) => server.once('error', reject).listen(port, '127.0.0.1', resolve))
  const url = `http://localhost:${(server.address() as AddressInfo).port}/www/index.html`
  return {
    url,
    start: url + (bridge?.fragment ?? ''),
    /** What a kiosk has told the desktop around it. */
    commands: bridge?.commands ?? [],
    close: () =>
      new Promise<void>(resolve => {
        server.close(() => resolve())
        server.closeAllConnections()
      }),
  }
}
