import { beforeEach, expect } from 'vitest'
import { soon } from '../../tests/app'
import { test, zip } from '../../tests/device/fixture'
import type { Host } from '../types'

declare const host: Host

beforeEach<{ open(): Promise<void>; page: import('playwright-core').Page }>(async ({ open, page }) => {
  await open()
  await page.evaluate(() => host.ready)
})

test('files keep the order of their changes, and say what is wrong', async ({ page }) => {
  const seen = await page.evaluate(async () => {
    const { files } = host
    const code = (task: Promise<unknown>) => task.then(() => 'done').catch(error => error.code)
    const log = Promise.all([
      files.write('a/log.txt', 'x'.repeat(1e6)),
      files.write('a/log.txt', '1'),
      files.append('a/log.txt', '2'),
    ])
    const read = await files.read('a/log.txt')
    await log
    await files.write('a/old', 'old')
    await files.move('a/log.txt', 'a/old')
    await files.append('b/new', 'new')
    return {
      read,
      moved: await files.read('a/old'),
      appended: await files.read('b/new'),
      names: await files.list('a'),
      exists: await Promise.all(['a', 'a/old', 'a/log.txt', 'a/old/x', 'c/d'].map(path => files.exists(path))),
      errors: await Promise.all([
        code(files.read('a/none')),
        code(files.read('none/none')),
        code(files.remove('none')),
        code(files.write('a', 'a folder')),
        code(files.write('../a', '')),
        code(files.move('a/none', 'a/old')),
      ]),
      kept: await files.read('a/old'),
      removed: [await code(files.remove('a')), await files.exists('a')],
    }
  })
  expect(seen).toEqual({
    read: '12',
    moved: '12',
    appended: 'new',
    names: ['old'],
    exists: [true, true, false, false, false],
    errors: ['missing', 'missing', 'missing', 'refused', 'refused', 'missing'],
    kept: '12',
    removed: ['done', false],
  })
})

test('what a kill leaves beside a file is gone with the file, and with the next start', async ({ page }) => {
  const names = () =>
    page.evaluate(async () => {
      const found: string[] = []
      const look = async (folder: FileSystemDirectoryHandle): Promise<unknown> => {
        for await (const [name, entry] of folder.entries())
          if (entry.kind === 'directory') await look(entry)
          else found.push(name)
        return found
      }
      return look(await navigator.storage.getDirectory())
    })
  /** As the browser names what is to take a file's place. */
  const leave = (...left: string[]) =>
    page.evaluate(async left => {
      const folder = await (await navigator.storage.getDirectory()).getDirectoryHandle('cards', { create: true })
      for (const name of left) await folder.getFileHandle(name, { create: true })
    }, left)
  await leave('dati.json', 'dati.json.crswap', 'dati.json.1.crswap', 'foto.jpg', 'foto.jpg.crswap', 'chat.txt.crswap')
  await page.evaluate(() => host.files.remove('cards/dati.json'))
  await page.evaluate(() => host.files.remove('cards/chat.txt').catch(() => {}))
  expect(await names()).toEqual(expect.arrayContaining(['foto.jpg', 'foto.jpg.crswap']))
  expect(String(await names())).not.toMatch(/dati|chat/)
  await page.reload()
  await page.evaluate(() => host.files.write('cards/new', ''))
  expect(await names()).toContain('foto.jpg')
  expect(String(await names())).not.toContain('crswap')
})

test('a page loads files by their address', async ({ page }) => {
  const load = () =>
    page.evaluate(async () => {
      const answer = await fetch(host.files.url('a b/100%.json'))
      return [answer.status, answer.headers.get('content-type'), await answer.text()]
    })
  expect((await load())[0]).toBe(404)
  await page.evaluate(() => host.files.write('a b/100%.json', '{"è":1}'))
  expect(await load()).toEqual([200, 'application/json', '{"è":1}'])
})

test('only the pages of the program are pages of the app', async ({ page }) => {
  const { origin } = new URL(page.url())
  for (const [path, expected] of [
    ['.shop/morvik/morvik/index.html', origin],
    ['.shop/cards/card_0/articoli/logo.svg', 'null'],
    ['.shop/cards/card_0/.shop/morvik/morvik/index.html', 'null'],
  ] as const) {
    const text = path.endsWith('svg') ? '<svg xmlns="http://www.w3.org/2000/svg"/>' : '<p>'
    const opened = await page.context().newPage()
    await opened.goto(
      await page.evaluate(([path, text]) => host.files.write(path, text).then(() => host.files.url(path)), [
        path,
        text,
      ] as const),
    )
    expect([path, await opened.evaluate(() => window.origin)]).toEqual([path, expected])
    await opened.close()
  }
})

test('a failed transfer leaves the file as it was', async ({ page, service }) => {
  const download = () =>
    page.evaluate(async url => {
      const { files } = host
      const steps: unknown[] = []
      const result = await files
        .download(url, 'file', { progress: (loaded, total) => steps.push([loaded, total]) })
        .catch(({ code, status }) => [code, status])
      return [result, await files.read('file'), steps.at(-1)]
    }, service.url)

  service.answer('whole')
  expect(await download()).toEqual([undefined, 'whole', [5, 5]])
  service.answer('no such page', 404)
  expect(await download()).toEqual([['missing', 404], 'whole', undefined])
  service.respond = response => {
    response.writeHead(200, { 'content-length': 10 }).write('half')
    setTimeout(() => response.destroy(), 50)
  }
  expect((await download()).slice(0, 2)).toEqual([['connection', undefined], 'whole'])

  service.respond = response => response.writeHead(200).write('endless')
  const aborted = await page.evaluate(async url => {
    const stop = new AbortController()
    const options = { signal: stop.signal, progress: () => stop.abort() }
    return [await host.files.download(url, 'file', options).catch(error => error.code), await host.files.read('file')]
  }, service.url)
  expect(aborted).toEqual(['aborted', 'whole'])
})

test('an upload is a form with the file', async ({ page, service }) => {
  let sent = ''
  service.respond = (response, request) => {
    request.on('data', piece => (sent += piece)).on('end', () => response.end('thanks'))
  }
  const result = await page.evaluate(async url => {
    await host.files.write('a/photo.jpg', 'picture')
    return host.files.upload('a/photo.jpg', url, { type: 'image/jpeg' })
  }, service.url)
  expect(result).toEqual({ status: 200, response: 'thanks', bytesSent: 7 })
  expect(sent).toMatch(/name="file"; filename="photo.jpg"\r\nContent-Type: image\/jpeg\r\n\r\npicture\r\n/)
})

test('an archive is unpacked whole, its last file in the end, or not at all', async ({ page, service }) => {
  const unzip = async (body: Buffer) => {
    service.answer(body)
    return page.evaluate(async url => {
      await host.files.download(url, 'x.zip')
      const code = await host.files.unzip('x.zip', 'x', 'last').catch(error => error.code)
      return [code, (await host.files.exists('x')) && (await host.files.list('x')).sort()]
    }, service.url)
  }
  const whole = { last: 'ok', 'a/b.txt': 'b', 'empty/': '' }
  expect(await unzip(zip({ ...whole, 'a/../../b': '' }))).toEqual(['refused', false])
  expect(await unzip(zip({ 'a/b.txt': 'b' }))).toEqual(['missing', false])
  expect(await unzip(zip(whole))).toEqual([undefined, ['a', 'empty', 'last']])
})

test('secrets and the device record outlive a restart, the clear text is nowhere', async ({ page }) => {
  const sealed = await page.evaluate(async () => {
    if (window.device) window.device.record = { ...window.device.record, platform: 'iOS', model: 'iPhone15,2' }
    return host.secrets.protect('4711 è')
  })
  expect(atob(sealed)).not.toContain('4711')
  await page.reload()
  expect(await page.evaluate(sealed => host.secrets.reveal(sealed), sealed)).toBe('4711 è')
  expect(await page.evaluate(() => host.device.model)).toBe('iPhone15,2')
  const foreign = sealed.replace(/^./, first => (first === 'A' ? 'B' : 'A'))
  await expect(page.evaluate(sealed => host.secrets.reveal(sealed), foreign)).rejects.toThrow()
})

test('the in-app browser reports the addresses of its own pages and of others that tell, which lead nobody away', async ({
  page,
  service,
}) => {
  service.respond = response =>
    response
      .writeHead(200, { 'content-type': 'text/html' })
      .end(`<script>opener.postMessage({ address: location.href }, '*'); opener.top.location = '/evil'</script>`)
  const seen: string[] = []
  await page.exposeFunction('report', (text: string) => seen.push(text))
  const opening = page.waitForEvent('popup')
  await page.evaluate(() => {
    const { report } = window as unknown as { report(text: string): void }
    host.browser.open('/www/js/build.js', '', { start: report, exit: () => report('closed') })
    window.postMessage({ address: 'https://elsewhere.example/' }, '*')
  })
  const popup = await opening
  const own = new URL('/www/js/build.js', page.url()).href
  await popup.waitForURL(own)
  await popup.goto(`${service.url}/paid?id=1`)
  await soon(() => expect(seen).toContain(`${service.url}/paid?id=1`))
  await popup.close()
  await soon(() => expect(seen).toEqual([own, `${service.url}/paid?id=1`, 'closed']))
  expect(service.asked).not.toContain('/evil')
})
