/*
 * Runs a real back end over a small content folder and checks what a client gets over HTTP: legacy
 * form calls, the JSON API, the archive and single files, the web version under a shop's host, and
 * faults. The folder is written once for all tests, while `beforeEach` starts a new back end for
 * each, so recorded calls, changed files and faults do not carry over. Many tests look at both
 * sides: the answer that arrives, and what the back end has noted of the request.
 */
import { cpSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { request } from 'node:http'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { text } from 'node:stream/consumers'
import { strFromU8, unzipSync } from 'fflate'
import { afterAll, afterEach, beforeEach, expect, test } from 'vitest'
import { type Backend, createBackend } from '../index'
import { api } from '../service'
import { Refusal } from './registry'

const BUILT = '2026-12-01 10:00:00'
const FILES = {
  'download14.log': 'ok14',
  'lumen_versione.txt': '5.9.1',
  'update_lumenpass_version.json': JSON.stringify({ 'js/init.js': BUILT, 'morvik/home.js': BUILT }),
  'js/init.js': 'start()',
  'morvik/index.html': '<head></head><body><div id="root"></div></body>',
  'morvik/home.js': 'export default 1',
  'morvik/js/env.js': 'the build’s own',
  'morvik/lingua/it.lang.json': '{"salta":"salta"}',
}
const folder = mkdtempSync(join(tmpdir(), 'backend-'))
/**
 * The content lies one level below the temporary folder, which leaves room beside it for files
 * that must not be given out.
 */
const dist = join(folder, 'content')
for (const [path, content] of Object.entries(FILES)) {
  mkdirSync(dirname(join(dist, path)), { recursive: true })
  writeFileSync(join(dist, path), content)
}
writeFileSync(join(folder, 'secret.txt'), 'outside')
afterAll(() => rmSync(folder, { recursive: true }))

const CONTENT = '/zelto_3.0/area_clienti/mobile/lumenpass2015.9/'
let backend: Backend
beforeEach(async () => {
  backend = await createBackend({ dist })
})
afterEach(() => backend.close())

/**
 * The odd `?&var=17` is deliberate input: the recorded query must come out as `&var=17`, its empty
 * first part included. `of` lets a test ask another back end than the current one.
 */
const legacy = (name: string, body = '', of = backend) =>
  fetch(`${of.url}/app/webservice/${name}?&var=17`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/x-www-form-urlencoded' },
    body,
  })
const content = async (path: string) => (await fetch(`${backend.url}${CONTENT}${path}?var=17`)).text()

/** Node does not resolve the names of the shops' hosts, and fetch does not let a caller choose the host. */
function fromShop(address: string, headers = {}) {
  const { pathname, search, host, port } = new URL(address)
  return new Promise<{ status?: number; location?: string; body: string }>((resolve, reject) =>
    request({ host: '127.0.0.1', port, path: pathname + search, headers: { host, ...headers } }, async answer =>
      resolve({ status: answer.statusCode, location: answer.headers.location, body: await text(answer) }),
    )
      .on('error', reject)
      .end(),
  )
}

test('a legacy call keeps its fields in order, a repeated key included, and is decoded once', async () => {
  // Decoded once, `a%2Bb%2520c` is `a+b%20c`; a second decoding would turn the `%20` into a space.
  // The repeated `pid` is recorded twice, yet the answer still speaks of 27 and not of the empty
  // one that follows.
  const answer = await legacy('dati_gruppo.php', 'v=5.9.4&pid=27&note=a%2Bb%2520c&pid=')
  expect(answer.headers.get('access-control-allow-origin')).toBe('*')
  expect(await answer.json()).toMatchObject({ pid: '27', lingua: 'it', opzioni: { stile_home: 'metro' } })
  expect(backend.called('dati_gruppo.php')).toMatchObject([
    {
      kind: 'legacy',
      method: 'POST',
      query: '&var=17',
      fields: [
        ['v', '5.9.4'],
        ['pid', '27'],
        ['note', 'a+b%20c'],
        ['pid', ''],
      ],
    },
  ])
  expect((await legacy('no_such.php')).status).toBe(404)
})

test('sign-in answers the customer or the word for what is wrong', async () => {
  // Success comes as JSON and a failure as a bare word, so the answer is read as text and parsed
  // only where a record is expected.
  const word = async (fields: string) => (await legacy('login.php', fields)).text()
  const record = JSON.parse(await word('email=giulia.ferri%40example.com&card=&password=margherita'))
  expect(record).toMatchObject({ nome: 'Giulia', token: expect.stringMatching(/./) })
  const card = `card=${record.codice_chiaro}`
  // Card with password and card with PIN must give the very same record as the email did, token
  // included: signing in again does not change it.
  expect(JSON.parse(await word(`email=&${card}&password=margherita`))).toEqual(record)
  expect(JSON.parse(await word(`${card}&pin=${record.pin}`))).toEqual(record)
  expect(await word('email=nobody%40example.com&card=&password=x')).toBe('no_email')
  expect(await word('email=&card=99&password=x')).toBe('no_card')
  expect(await word(`${card}&pin=`)).toBe('no_password')
  // The PIN goes with the card. Beside an email it does not count as a password, even though it is
  // the right one for this customer.
  expect(await word(`email=giulia.ferri%40example.com&pin=${record.pin}`)).toBe('no_password')
})

test('the JSON API tells the real method, decodes lists and records, and refuses in its own form', async () => {
  api('PUT', 'out/test', 'anybody', fields => ({ data: fields }))
  // `fail` is taken out of the fields, so the other calls get back just what they sent. In a query
  // it arrives as the text `1`, which is enough to set off the refusal.
  api('GET', 'out/test', 'anybody', ({ fail, ...data }) => {
    if (fail) throw new Refusal('Carrello scaduto', 49, { id: 3 })
    return { data }
  })
  const url = `${backend.url}/zelto-server/public/api/out/test`
  const headers = (method: string) => ({ 'X-HTTP-Method-Override': method, 'Content-Type': 'application/json' })

  const preflight = await fetch(url, { method: 'OPTIONS' })
  expect(preflight.ok).toBe(true)
  expect(preflight.headers.get('access-control-allow-headers')).toBe('Token, X-HTTP-Method-Override, Content-Type')
  // Sent as POST, but the header makes it a PUT, and only the PUT handler wraps a body like this.
  // Numbers in a JSON body stay numbers.
  const put = await fetch(url, { method: 'POST', headers: headers('PUT'), body: '{"a":[1],"isApp":1}' })
  expect(await put.json()).toEqual({ data: { a: [1], isApp: 1 } })
  // Values from a query stay text: `id=7` gives `'7'`. `k[]` gathers a list in order, `r[x][y]`
  // nests records, a plus sign becomes a space, and `none=` is kept as empty text.
  const get = await fetch(`${url}?id=7&k[]=a+b&k[]=c&r[x][y]=1&none=`, { headers: headers('GET') })
  expect(await get.json()).toEqual({ data: { id: '7', k: ['a b', 'c'], r: { x: { y: '1' } }, none: '' } })
  const refused = await fetch(`${url}?fail=1`, { headers: headers('GET') })
  // The HTTP status is 422 while the refusal's own number, 49, travels in the body.
  expect(refused.status).toBe(422)
  expect(await refused.json()).toEqual({ message: 'Carrello scaduto', status: 49, data: { id: 3 } })
  // Four requests were made but three are recorded: the preflight does not count as a call. The
  // methods are those of the override header.
  expect(backend.calls.map(call => `${call.kind} ${call.method}`)).toEqual(['api PUT', 'api GET', 'api GET'])
})

test('the archive unpacks to the content folder, with the addresses of this back end', async () => {
  const answer = await fetch(`${backend.url}/app/zip.php?a=lumenpass2015.9`)
  const bytes = new Uint8Array(await answer.arrayBuffer())
  expect(answer.headers.get('content-type')).toBe('application/zip')
  expect(answer.headers.get('content-length')).toBe(String(bytes.length))
  // `env.js` is set apart because the back end puts its own in place of the build's; the other
  // files must come out of the archive unchanged.
  const { 'morvik/js/env.js': env, ...files } = unzipSync(bytes)
  for (const [path, text] of Object.entries(FILES))
    if (path !== 'morvik/js/env.js') expect(strFromU8(files[path] as Uint8Array)).toBe(text)
  expect(strFromU8(env as Uint8Array)).toContain(`"WEBSERVICE_ROOT": "${backend.url}/app/webservice/"`)
  // An app that unpacks the archive and one that fetches the file must end up with the same
  // addresses.
  expect(strFromU8(env as Uint8Array)).toBe(await content('morvik/js/env.js'))
})

test('a changed file is given out everywhere and gets a new time, twice in the same second too', async () => {
  const versions = async () => (await (await legacy('update_lumenpass_version_app.php')).json()).files
  expect(await versions()).toEqual({ 'js/init.js': BUILT, 'morvik/home.js': BUILT })
  backend.file('morvik/home.js', 'export default 2')
  const first = await versions()
  expect(first).toEqual({
    'js/init.js': BUILT,
    'morvik/home.js': expect.stringMatching(/^\d{4}-\d\d-\d\d \d\d:\d\d:\d\d$/),
  })
  expect(await content('morvik/home.js')).toBe('export default 2')
  backend.file('morvik/home.js', 'export default 3')
  // Times have whole seconds, so the second change is pushed at least one second past the first:
  // after 10:00:01 comes 10:00:02 or later. Text in this form sorts as the times do, which is why
  // `>` will do.
  expect((await versions())['morvik/home.js'] > first['morvik/home.js']).toBe(true)
  expect(JSON.parse(await content('update_lumenpass_version.json'))).toEqual(await versions())
})

test('nothing outside the content folder is given out', async () => {
  // This path begins with the path of the content folder itself, so a comparison of beginnings
  // that left out the separator would take it for a file inside.
  cpSync(join(folder, 'secret.txt'), join(folder, 'content-secret.txt'))
  // The slashes are encoded because `fetch` would otherwise resolve the `..` before sending. The
  // last path is absolute, and `resolve` lets such a path replace the folder altogether.
  for (const path of [
    '..%2fsecret.txt',
    '%2e%2e%2fcontent-secret.txt',
    `${encodeURIComponent(join(folder, 'secret.txt'))}`,
  ])
    expect((await fetch(`${backend.url}${CONTENT}${path}`)).status).toBe(404)
})

test('the web version has the shop’s loading layer, and takes desktop browsers to it', async () => {
  backend.shop.nome_gruppo = 'Pane & <Vino>'
  const page = await fromShop(backend.web())
  expect(page.body).toMatch(
    /<body><div id="morvik-initial-loader"[\s\S]*Pane &#38; &#60;Vino&#62;[\s\S]*<div id="root"><\/div><\/body>/,
  )
  expect((await fromShop(`${backend.web()}home.js`)).body).toBe(FILES['morvik/home.js'])
  expect((await fromShop(`${backend.web()}js/env.js`)).body).toContain(backend.url)
  expect((await fromShop(`${backend.web()}host.js`)).status).toBe(404)
  // `q` holds a whole query, encoded once more. After unpacking, the `#` must go out as `%23`, or
  // the browser would take `x` for a fragment and the page would never get it.
  const desktop = await fromShop(`${backend.web()}morvik?&q=${encodeURIComponent('apri=card.html&menu=La%20card#x')}`)
  expect(desktop).toMatchObject({
    status: 302,
    location: '/index.html?apri=card.html&menu=La%20card%23x&visione_web=1',
  })
  const { location } = await fromShop(`${backend.web()}morvik.php?apri=card.html`)
  expect(location).toBe('/index.html?apri=card.html')
})

test('faults: late, replaced, cut, without length, and gone', async () => {
  const log = (of = backend) => legacy('log.php', '', of).then(answer => answer.text())
  backend.fault('log.php', { times: 1, body: '<h1>Manutenzione</h1>' })
  // The two calls run one after the other, so the first uses up the single `times` and the second
  // gets the ordinary answer.
  expect([await log(), await log()]).toEqual(['<h1>Manutenzione</h1>', 'ok'])

  // Without `times` this fault stays until `undo` is called, and its pattern would also match the
  // calls to `log.php` further down.
  const undo = backend.fault(/^log/, { status: 500 })
  expect((await legacy('log.php')).status).toBe(500)
  undo()
  backend.fault('log.php', { times: 1, delay: 80 })
  const start = performance.now()
  expect(await log()).toBe('ok')
  // A few milliseconds less than the delay of 80, to leave room for the rounding of timers.
  expect(performance.now() - start).toBeGreaterThan(75)

  backend.fault('zip.php', { times: 1, noLength: true })
  expect((await fetch(`${backend.url}/app/zip.php`)).headers.get('content-length')).toBeNull()
  backend.fault('zip.php', { times: 1, cut: 20 })
  // The headers arrive with the full length, so `fetch` itself succeeds; only reading the body
  // fails, as it ends after 20 bytes. With `gone` no answer can be read at all.
  const half = await fetch(`${backend.url}/app/zip.php`)
  await expect(half.arrayBuffer()).rejects.toThrow()
  backend.fault('log.php', { times: 1, gone: true })
  await expect(log()).rejects.toThrow()

  backend.gone(true)
  await expect(log()).rejects.toThrow()
  backend.gone(false)
  expect(await log()).toBe('ok')
})

test('a silent request is seen by waitFor and does not hold up close', async () => {
  backend.fault('log.php', { silent: true })
  const second = backend.waitFor('log.php', 2)
  // The `catch` is attached at once, because `close` breaks both requests before anybody awaits
  // them.
  const answers = [legacy('log.php', 'text=1'), legacy('log.php', 'text=2')].map(one => one.catch(() => 'closed'))
  expect(await second).toBe(backend.called('log.php')[1])
  await backend.close()
  expect(await Promise.all(answers)).toEqual(['closed', 'closed'])
  // `afterEach` closes whatever `backend` holds, so a running one takes the place of the one
  // closed here.
  backend = await createBackend({ dist })
})

test('two back ends share nothing', async () => {
  // Started before the first one is changed, so anything shared between the two would show.
  // `afterEach` does not know it, hence the `finally`.
  const other = await createBackend({ dist })
  try {
    backend.shop.nome_gruppo = 'Altrove'
    backend.file('morvik/home.js', 'changed')
    backend.fault('log.php', { status: 500 })
    expect((await legacy('log.php', '', other)).status).toBe(200)
    expect(await (await legacy('dati_gruppo.php', '', other)).json()).toMatchObject({ nome_gruppo: 'Tarvello' })
    expect(await (await fetch(`${other.url}${CONTENT}morvik/home.js`)).text()).toBe(FILES['morvik/home.js'])
    expect(backend.calls).toEqual([])
  } finally {
    await other.close()
  }
})
