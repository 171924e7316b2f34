/*
 * Takes the app's shell through first starts, updates and failures, and reads from the heading of
 * the home page which content is running: packaged, new or updated. The build passed to open
 * decides whether the first content comes from the package or from the service, whose replies a
 * test sets beforehand and whose requests are collected in service.asked. A reload stands for the
 * next start of the app. Files on the device are read, written and removed through window.host,
 * which lets a test damage an installation between two starts.
 */
import type { Page } from 'playwright-core'
import { describe, expect } from 'vitest'
import type { Host } from '../host/types'
import { hurry } from './clock'
import { type Content, type Service, test, zip } from './device/fixture'

/**
 * A build this old downloads its content, while one dated now uses what is in the package.
 */
const OLD = { BUILD_DATE_TIME: '2020-01-01T00:00:00' }
/**
 * The first 19 characters of an ISO date end with the seconds, which gives the same form as in
 * OLD, without milliseconds and zone.
 */
const NEW = { BUILD_DATE_TIME: new Date().toISOString().slice(0, 19) }
const CONTENT = '.tarvello/morvik'

const tap = (page: Page, name: string) => page.getByRole('button', { name }).click()
const home = (page: Page, name: string) => page.getByRole('heading', { name, exact: true }).waitFor()
const noConnection = (page: Page) => page.getByText('connessione').waitFor()
const read = (page: Page, path: string) => page.evaluate(path => window.host?.files.read(path), path)
const exists = (page: Page, path: string) => page.evaluate(path => window.host?.files.exists(path), path)
const write = (page: Page, files: Content, folder = CONTENT) =>
  page.evaluate(
    async ([files, folder]) => {
      for (const path in files) await window.host?.files.write(`${folder}/${path}`, files[path] as string)
    },
    [files, folder] as const,
  )

/**
 * The starting point of many tests below: packaged content that is running.
 */
async function install(page: Page, open: (build: object) => Promise<void>) {
  await open(NEW)
  await tap(page, 'Continua')
  await home(page, 'packaged')
}

const LEAST = { 'download14.log': 'ok14', 'js/init.js': ' ' }
/**
 * Put into an archive, this changes the heading to "new", which shows that the archive's content
 * was installed and started.
 */
const newer = { 'morvik/js/name.js': 'export const name = "new"' }

describe.concurrent('installing and starting the content', () => {
  test('a new package installs its own content, which starts again without a network', async ({
    page,
    open,
    service,
  }) => {
    await open(NEW)
    await page.getByText('Inizia a utilizzare TARVELLO').waitFor()
    // On the first screen, back leaves the app.
    await page.evaluate(() => window.device?.fire('back'))
    expect(await page.evaluate(() => window.device?.calls.some(call => call.name === 'exit'))).toBe(true)
    await tap(page, 'Continua')
    await home(page, 'packaged')
    expect(service.asked).toEqual([])
    const cards = await read(page, '.tarvello/cards.json')
    expect(JSON.parse(cards ?? '')).toMatchObject({ 0: { nome_app: 'tarvello', cliente: {} } })
    expect(await exists(page, '.tarvello/cards/card_0')).toBe(true)
    expect(await page.evaluate('order')).toEqual(['first', 'second'])
    // The natural width is 0 until a picture has loaded, so 7 shows that its file could be read.
    expect(await page.evaluate(() => document.images[0]?.naturalWidth)).toBe(7)

    await page.context().setOffline(true)
    await page.reload()
    await home(page, 'packaged')
  })

  test('an older package downloads the archive, with its progress', async ({ page, open, service, built }) => {
    const body = zip(built.content(newer))
    let finish = () => {}
    service.respond = response => {
      // The full length is announced but only half the bytes are sent, so the progress stands
      // still at half until finish sends the rest.
      response.writeHead(200, { 'content-length': body.length }).write(body.subarray(0, body.length / 2))
      finish = () => response.end(body.subarray(body.length / 2))
    }
    await open(OLD)
    await tap(page, 'Continua')
    // finish still does nothing until the request has arrived. The bar can only reach this width
    // afterwards, so the call below is the real one.
    await page.waitForFunction(() => document.getElementById('progress_bar_cursore')?.clientWidth === 100)
    finish()
    await home(page, 'new')
    expect(service.asked).toEqual(['/app/zip.php?a=lumenpass2015.9'])
  })

  // Each case sets one bad reply. The installed content has to start all the same, and the cards
  // must stay as they were.
  test.for<[string, (service: Service, whole: Buffer) => void]>([
    ['an error text', service => service.answer('Fatal error: no such folder')],
    ['an error status', (service, whole) => service.answer(whole, 500)],
    ['a cut archive', (service, whole) => service.answer(whole.subarray(0, 900))],
    ['a lost connection', service => (service.respond = response => response.destroy())],
    ['a silent server', service => (service.respond = response => response.writeHead(200).write('PK'))],
    ['another archive', service => service.answer(zip({ 'download14.log': 'ok14' }))],
    ['an archive that leaves its folder', ({ answer }) => answer(zip({ ...LEAST, '../cards.json': '{}' }))],
  ])('%s in place of the archive costs nothing', async ([name, fail], { page, open, service, built }) => {
    await install(page, open)
    const cards = JSON.stringify({ 0: { nome_app: 'tarvello', cliente: { nome: 'Ada' } }, 1: {} })
    // The log no longer says "ok14", so the next start asks for the archive although all the other
    // files are in place. The cards get a customer's name, to be compared at the end.
    await write(page, { 'cards.json': cards, 'morvik/download14.log': 'no' }, '.tarvello')
    fail(service, zip(built.content()))
    const silent = name === 'a silent server'
    const startsWith = (name: string) => (silent ? hurry(page, home(page, name)) : home(page, name))
    // A reply that never ends is given up only after a time limit, so in this case the clock must
    // be in the test's hands before the reload.
    if (silent) await page.clock.install()
    await page.reload()
    await startsWith('packaged')

    service.asked.length = 0
    service.answer(zip(built.content(newer)))
    await page.reload()
    await startsWith('packaged')
    // A good archive is ready, but a start soon after the failure must not ask for it.
    expect(service.asked).toEqual([])
    if (!silent) await page.clock.install()
    // 3,700,000 ms are 61 minutes and 40 seconds. After that long, the next start tries again.
    await page.clock.setSystemTime(Date.now() + 3_700_000)
    await page.reload()
    await hurry(page, home(page, 'new'))
    // An entry "../cards.json", unpacked from a folder directly under .tarvello, would have
    // replaced this file with an empty object.
    expect(await read(page, '.tarvello/cards.json')).toBe(cards)
  })

  test('a first installation that is cut off needs no second download', async ({ page, open, service, built }) => {
    service.answer(zip(built.content(newer)))
    await open(OLD)
    await page.evaluate(() => {
      const { files } = window.host as Host
      // The replacement writes a damaged loader and never finishes, like an app that is closed
      // while unpacking. The reload removes it again, and the next start has to make do offline
      // with the archive that has already been downloaded.
      files.unzip = async (_, folder) => {
        await files.write(`${folder}/js/init.js`, 'half of the loader')
        document.title = 'cut off'
        return new Promise(() => {})
      }
    })
    await tap(page, 'Continua')
    await page.waitForFunction(() => document.title === 'cut off')
    await page.context().setOffline(true)
    await page.reload()
    await tap(page, 'Continua')
    await home(page, 'new')
  })

  test('files that an update left waiting are moved in once all of them are there', async ({
    page,
    open,
    built,
    service,
  }) => {
    await install(page, open)
    const waiting: Content = {
      'morvik/js/name.js': 'export const name = "updated"',
      // A new loader comes with a version that the old one does not know.
      'js/init.js': built.content()['js/init.js']?.replaceAll('5.9.1', '5.9.2') ?? '',
      'lumen_versione.txt': '5.9.2',
      'morvik/folder': 'takes the place of a folder',
    }
    // One waiting file has to replace a folder that is not empty. The other file is already in its
    // final place.
    await write(page, { 'morvik/folder/a': '', 'morvik/moved.txt': 'by a start that was cut off' })
    // Without the list in morvik_tmp.json the waiting files may be incomplete, so the next start
    // must leave them alone.
    await write(page, waiting, '.tarvello/morvik_tmp')
    await page.reload()
    await home(page, 'packaged')

    // The list also names moved.txt, which is no longer in the waiting folder. It has to count as
    // done, not as missing, or a move that was cut off could never be finished.
    const names = [...Object.keys(waiting), 'morvik/moved.txt']
    await write(page, { 'morvik_tmp.json': JSON.stringify(names) }, '.tarvello')
    await page.reload()
    await home(page, 'updated')
    expect(await read(page, `${CONTENT}/lumen_versione.txt`)).toBe('5.9.2')
    expect(await read(page, `${CONTENT}/morvik/folder`)).toContain('takes')
    expect(await read(page, `${CONTENT}/morvik/moved.txt`)).toContain('cut off')
    expect(await exists(page, '.tarvello/morvik_tmp')).toBe(false)
    expect(service.asked).toEqual([])
  })

  test.for<[string, Content]>([
    ['a foreign version file', { 'lumen_versione.txt': '5.9.1\n' }],
    ['a main page of another form', { 'morvik/index.html': '<html><head></head><body></body></html>' }],
    [
      'a missing script',
      { 'morvik/index.html': '<head><!-- scripts="1" --><script src="no.js"></script></head><body></body>' },
    ],
    ['a home that never loads', { 'morvik/js/app.js': 'export function lumeninit_loaded() {}' }],
  ])('%s, on the server too, does not reload for ever', async ([, fault], { page, open, service, built }) => {
    await install(page, open)
    // The same fault goes onto the device and into the archive, so installing again cannot cure
    // it.
    await write(page, fault)
    service.answer(zip(built.content(fault)))
    await page.clock.install()
    let starts = 0
    page.on('domcontentloaded', () => starts++)
    await page.reload()
    await hurry(page, noConnection(page))
    // Four loads of the page and a single download, then the message: the attempts have an end.
    expect([starts, service.asked.length]).toEqual([4, 1])

    service.answer(zip(built.content(newer)))
    await tap(page, 'riprova')
    await hurry(page, home(page, 'new'))
    // The count of failed starts has to be cleared after a good one, or it would still weigh on a
    // later failure.
    await hurry(
      page,
      page.waitForFunction(() => !localStorage.getItem('failed_starts')),
    )
  })

  test('a lost main page is installed again, and the link that opened the app is not forgotten', async ({
    page,
    open,
    service,
    built,
  }) => {
    await install(page, open)
    await page.evaluate(() => window.host?.files.remove('.tarvello/morvik/morvik/index.html'))
    service.answer(zip(built.content(newer)))
    // The link is encoded as a whole, or its own "&" would split it into two parameters of the
    // page.
    await page.goto(`${page.url()}?link=${encodeURIComponent('tarvello://?azione=openPage&pageUrl=card.html')}`)
    await home(page, 'new')
    const action = await page.evaluate(() => window.shell?.mainAction)
    // The link survives the new installation with its query complete; only its scheme has changed,
    // from tarvello to lumenpass.
    expect(action).toMatch(/&lumenpass:\/\/\?azione=openPage&pageUrl=card\.html$/)
  })

  test('a build without a shop of its own opens the wallet page, once it has one', async ({
    page,
    open,
    service,
    built,
  }) => {
    service.answer(zip(built.content()))
    await open({ ...OLD, seed: null })
    await page.evaluate(() => window.device?.openLink('tarvello://shop=7&x=%20'))
    await tap(page, 'Continua')
    await noConnection(page)
    // The first archive had no portfolio.html and led to the message; this one brings the page.
    service.answer(zip(built.content({ 'morvik/portfolio.html': 'wallet' })))
    await tap(page, 'riprova')
    await page.waitForURL('**/_files/.tarvello/morvik/morvik/portfolio.html?shop=7&x=%20')
    expect(await page.evaluate(() => localStorage.getItem('customUrlScheme'))).toBe('tarvello')
  })

  test.for([
    ['missing', null],
    ['broken', 'window.shell.('],
  ] as const)('a %s loader is installed again', async ([, loader], { page, open, service, built }) => {
    await install(page, open)
    // The broken loader is a syntax error, so it is there but cannot run; null stands for no file
    // at all.
    if (loader) await write(page, { 'js/init.js': loader })
    else await page.evaluate(() => window.host?.files.remove('.tarvello/morvik/js/init.js'))
    // The loader in this archive is damaged too. One request and then the message show that it is
    // not fetched over and over.
    service.answer(zip(built.content({ 'js/init.js': 'broken(' })))
    await page.reload()
    await noConnection(page)
    expect(service.asked).toHaveLength(1)
    service.answer(zip(built.content(newer)))
    await tap(page, 'riprova')
    await home(page, 'new')
  })
})
