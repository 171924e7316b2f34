/*
 * Turns an HTTP request into a Call and finds the function that answers it. The path, and whether
 * the host ends in .localhost, decide between a service of the registry, a fixed page, a file and
 * the web version. The function is handed back without being run, so the caller chooses when to
 * run it and for which Instance. Services are looked up only then, and a Refusal they throw
 * becomes an answer, while other errors go on to the caller.
 */
import { readFileSync } from 'node:fs'
import type { IncomingMessage } from 'node:http'
import { text } from 'node:stream/consumers'
import { contentType } from '../../host/content-type'
import { escaped } from '../common/markup'
import { mapFile } from '../map'
import { geocoded } from '../map/geocoder'
import { type Answer, file, json } from './answer'
import { isDeaf } from './dialects'
import { firstValues, nested } from './fields'
import { picture } from './pictures'
import { type Call, type Instance, Refusal, serviceFor } from './registry'
import { inLanguage } from './translations'
import { uploads } from './uploads'
import { endPages, web } from './web'

const facebook = readFileSync(new URL('facebook.js', import.meta.url), 'utf8')

const LEGACY = '/app/webservice/'
/** Where the services are that know a customer by her password. */
const OLDER = '/app/servizi/'
const API = '/zelto-server/public/api/'
const CONTENT = '/zelto_3.0/area_clienti/mobile/lumenpass2015.9/'

interface Route {
  kind: Call['kind']
  name: string
  serve(call: Call, to: Instance): Answer
}

/** Reads a request whole, decodes it once and finds who answers it. */
export async function receive(request: IncomingMessage): Promise<{ call: Call; serve: Route['serve'] }> {
  const { headers, method: sent = 'GET' } = request
  const address = new URL(request.url ?? '/', 'http://localhost')
  const { kind, name, serve } = route(decode(address.pathname), /\.localhost(:\d+)?$/.test(headers.host ?? ''))
  const query = address.search.slice(1)
  const body = await text(request)
  // Only the JSON API may rename its method. The fields below still follow the method really sent:
  // a POST that calls itself PUT is looked up as PUT, but its body is read.
  const method = (kind === 'api' && String(headers['x-http-method-override'] ?? '')) || sent
  const pairs = [...new URLSearchParams(sent === 'POST' ? body : query)]
  const fields = kind === 'api' ? Object.entries(sent === 'POST' ? parse(body) : nested(pairs)) : pairs
  return { call: { kind, name, method, fields, headers, query }, serve }
}

/**
 * The first match wins, so the order counts: fixed pages and images under the webservice path come
 * before the services there, which take whatever is left. A path that is just a root gives an
 * empty rest and falls through.
 */
function route(path: string, isWeb: boolean): Route {
  const below = (root: string) => (path.startsWith(root) ? path.slice(root.length) : '')
  const single = (name: string, serve: Route['serve']): Route => ({ kind: 'file', name, serve })

  if (below(API)) return { kind: 'api', name: below(API), serve: apiAnswer }
  const service = below(LEGACY)
  const end = endPages.get(service)
  if (end) return single(service, () => end)
  const image = /^images\/(\w+)\.png$/.exec(service)?.[1]
  if (image) return single(service, () => file('.svg', picture(`${image}.svg`)))
  if (['user-shape.png', 'no_foto_cliente.png'].includes(service))
    return single(service, (_, to) => file('.svg', to.content.read('morvik/images/user-shape.svg')))
  if (service) return { kind: 'legacy', name: service, serve: legacyAnswer }
  const older = below(OLDER)
  if (older) return { kind: 'legacy', name: older, serve: legacyAnswer }
  const content = below(CONTENT)
  if (content === 'zip.php') return single('staging/zip.php', archive)
  if (content) return single(content, (_, to) => file(content, to.content.read(content)))
  if (path === '/app/zip.php') return single('zip.php', archive)
  // Takes every path that is still left, so on such a host nothing below is reached.
  if (isWeb) {
    const page = path.slice(1) || 'index.html'
    return single(`morvik/${page}`, (call, to) => web(page, call, to))
  }
  const name = path.slice(1)
  const map = mapFile(path)
  if (map) return single(name, () => file(name, map))
  if (path === '/maps/api/geocode/json')
    return single(name, ({ fields }) => json(geocoded(firstValues(fields).address)))
  if (path === '/facebook.js') return single(name, () => file(name, facebook))
  if (below('/shop/')) return single(name, (_, to) => file(name, picture(below('/shop/'), to.shop)))
  if (below('/uploads/')) return single(name, (_, to) => file(name, uploads(to).get(below('/uploads/'))))
  const language = /^\/localizations\/([\w-]+)\.json$/.exec(path)?.[1]
  return single(name, (_, to) =>
    file(name, language ? to.content.read(`morvik/lingua/${language}.lang.json`) : undefined),
  )
}

function legacyAnswer(call: Call, to: Instance): Answer {
  const found = isDeaf(call, to.dialect) ? undefined : serviceFor(call)
  if (!found) return file(call.name, undefined)
  try {
    // Older services get texts, the first with content for each key; those of the JSON API get the
    // values as they were sent.
    const result = found.service(firstValues(call.fields), to, call, found.path)
    return typeof result === 'string'
      ? { type: contentType('.html'), body: result }
      : json(result, 200, to.dialect, found.name)
  } catch (error) {
    if (!(error instanceof Refusal)) throw error
    return { status: error.httpStatus, type: contentType('.txt'), body: error.message }
  }
}

function apiAnswer(call: Call, to: Instance): Answer {
  try {
    const found = serviceFor(call)
    // Thrown inside the try, so that an unknown name is answered as JSON like any other refusal.
    if (!found) throw new Refusal(`${call.name}: non trovato`, 404, null, 404)
    const result = found.service(Object.fromEntries(call.fields), to, call, found.path)
    return json(result, 200, to.dialect, found.name)
  } catch (error) {
    if (!(error instanceof Refusal)) throw error
    // The app reads status from the body; httpStatus is that of the response itself, and the two
    // may differ.
    const { message, status, data, httpStatus } = error
    const { appLanguage } = firstValues(call.fields)
    // It may name a dish or a person, and is shown as markup.
    return json({ message: escaped(inLanguage(message, appLanguage)), status, data }, httpStatus, to.dialect)
  }
}

/** The app expects a failure here as a text that is no archive, with a good status. */
function archive(_: Call, to: Instance): Answer {
  try {
    return {
      type: 'application/zip',
      headers: { 'Content-Disposition': 'attachment; filename="morvik.zip"' },
      body: to.content.archive(),
    }
  } catch (error) {
    return { type: 'text/plain; charset=utf-8', body: String(error) }
  }
}

function decode(path: string) {
  try {
    return decodeURIComponent(path)
  } catch {
    // A stray "%" makes decoding throw; the path is then taken as it came.
    return path
  }
}

function parse(body: string): Record<string, unknown> {
  try {
    // Object() turns a body of "null" into an empty record, where Object.entries would throw on
    // null itself.
    return Object(JSON.parse(body))
  } catch {
    return {}
  }
}
