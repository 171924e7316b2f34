/*
 * Checks how new content reaches an app that is already installed, and that a failure leaves the
 * old content working. Content comes in two ways: quietly, as single changed files that wait on
 * the device for the next start, or as a whole through zip.php when the customer accepts an
 * update. The tests change files on the backend after or just before the app opens, move the
 * page's clock to set off the quiet check, and reload to make a new start. The heading of NEW_HOME
 * tells new content from old.
 */
import { readFileSync } from 'node:fs'
import type { Page } from 'playwright-core'
import { describe, expect } from 'vitest'
import type { Backend } from '../backend/index'
import { choice, home, inApp, pageSource, restart, signal, soon, test, until } from './app'

const NEW_HOME = pageSource('New home', 'onShown() { app.reportLoaded(); app.removeSplash() }')
const newHome = (page: Page) => page.getByRole('heading', { name: 'New home' }).waitFor()
const notice = (page: Page) => page.locator('#pulsante_aggiorna')
/**
 * The answer stays in force for the rest of the test, so every later question about the day gets
 * the same one.
 */
const requireUpdate = (backend: Backend, day: string) =>
  backend.fault('data_aggiornamento.php', { body: JSON.stringify({ message: 'ok', data: day }) })

/** The first day that the device hears of is no news to it. */
const firstDayKept = (page: Page) =>
  soon(async () => {
    // The key has to be spelled just as the app writes it. Until a first day is kept, the value is
    // null.
    expect(await page.evaluate(() => localStorage.getItem('data_utlimo_aggiornamento_app'))).toBeTruthy()
  })

/** The next start will bring the file. */
const silentlyUpdated = (page: Page, path: string) =>
  until(
    page,
    async path => (await window.host?.files.read('.tarvello/morvik_tmp.json').catch(() => ''))?.includes(path),
    path,
  )

describe.concurrent('the installed content', () => {
  test('a changed file arrives while the app is in use, and is there at the next start', async ({
    open,
    page,
    backend,
  }) => {
    backend.file('morvik/home.js', NEW_HOME)
    // Installed before the app opens, so that its timers are under the test's control from the
    // start.
    await page.clock.install()
    await open('app')
    let starts = 0
    page.on('domcontentloaded', () => starts++)
    await page.clock.runFor(5_000)
    await silentlyUpdated(page, 'morvik/home.js')
    expect(await page.locator('#home_container').isVisible()).toBe(true)
    // No page load since the counter began and a single request for the file: it was fetched
    // without disturbing the customer.
    expect([starts, backend.called('morvik/home.js').length]).toEqual([0, 1])
    await page.reload()
    await newHome(page)
    // Waits for a second report, the one that follows the reload, and checks that its time begins
    // with a year.
    const { time } = Object.fromEntries((await backend.waitFor('update_lumenpass_version_app.php', 2)).fields)
    expect(time).toMatch(/^\d{4}-/)
    expect(backend.called('zip.php')).toEqual([])
  })

  test('what has half arrived waits for the rest', async ({ open, page, context, backend }) => {
    // The new home page only runs with the new program, which does not come.
    backend.file('morvik/home.js', `import { addedLater } from 'app'; ${NEW_HOME}`)
    // The program is the built one with one more export, so dist has to be built before this test.
    backend.file(
      'morvik/js/app.js',
      `${readFileSync('dist/content/morvik/js/app.js', 'utf8')}\nexport const addedLater = 1`,
    )
    const mended = backend.fault('morvik/js/app.js', { body: '<h1>Torniamo subito</h1>', delay: 300 })
    await page.clock.install()
    await open('app')
    await page.clock.runFor(5_000)
    await backend.waitFor('morvik/js/app.js')
    // The wrong answer comes 300 ms late; 800 ms leave time for it to arrive and be dealt with.
    await page.waitForTimeout(800)
    // Without a network the start can use only what lies on the device, and it has to be the old
    // home page with the old program.
    await context.setOffline(true)
    await page.reload()
    await home(page)
    await context.setOffline(false)
    mended()
    // The server is well again, but the program has not been fetched yet, so this start still
    // shows the old home page. Only the five seconds after it bring the missing file.
    await page.reload()
    await home(page)
    await page.clock.runFor(5_000)
    await silentlyUpdated(page, 'morvik/js/app.js')
    await page.reload()
    await newHome(page)
  })

  test('a new day of a required update brings the notice once, and its button installs and starts new content', async ({
    open,
    backend,
  }) => {
    const page = await open('app')
    // The first day has to be kept before a new one is announced, or the new one would count as
    // the first and bring no notice.
    await firstDayKept(page)
    expect(await notice(page).isVisible()).toBe(false)
    requireUpdate(backend, '2027-02-01')
    backend.file('morvik/home.js', NEW_HOME)
    await page.reload()
    await notice(page).click()
    await newHome(page)
    expect(backend.called('zip.php')).toHaveLength(1)
    // The day is asked for at the first start, after the reload and by the new content. Then half
    // a second is left for a notice to show up, since its absence can't be waited for.
    await backend.waitFor('data_aggiornamento.php', 3)
    await page.waitForTimeout(500)
    expect(await notice(page).isVisible()).toBe(false)
  })

  test('an update that fails says so, and leaves the app as it was', async ({ open, context, backend }) => {
    const page = await open('app')
    await firstDayKept(page)
    requireUpdate(backend, '2027-02-01')
    await page.reload()
    await notice(page).waitFor()
    const failed = async (text: string) => {
      await page.locator('dialog').getByText(text, { exact: true }).waitFor()
      await page.getByRole('button', { name: 'OK' }).click()
    }
    const text = "Non è stato possibile completare l'aggiornamento."

    const { until, give } = signal()
    // The answer is held back until give is called and is no archive when it comes.
    const mended = backend.fault('zip.php', { body: 'Fatal error: no such folder', until })
    // The second click of the pair must not begin a second update; the count of one request below
    // covers this and the command that follows.
    await notice(page).dblclick()
    // Neither a tap, nor a key, nor back reaches the app below.
    await inApp(page, ({ run }) => run({ do: 'updateContent' }))
    await page.evaluate(() => window.device?.fire('back'))
    await page.keyboard.press('Escape')
    // A browser may let a page hold off only the first Escape and close the dialog at the next, so
    // one key press would not be enough.
    await page.keyboard.press('Escape')
    await page.getByText('Aggiornamento in corso').waitFor()
    give()
    await failed(text)
    mended()
    expect(backend.called('zip.php')).toHaveLength(1)

    await context.setOffline(true)
    await notice(page).click()
    await failed(`${text}"errore 4 "`)
    await context.setOffline(false)

    backend.fault('zip.php', { silent: true })
    await page.clock.install()
    await notice(page).click()
    // The offline attempt never reached the server, so this is its second request. The clock may
    // move only after it, when the wait for an answer has begun.
    await backend.waitFor('zip.php', 2)
    // The server stays silent, and within 31 seconds the app gives up with the same message as
    // without a network.
    await page.clock.runFor(31_000)
    await failed(`${text}"errore 4 "`)
    await page.clock.resume()
    await page.getByRole('button', { name: 'Chiudi' }).click()
    await page.locator('#info_rivenditore').click()
    await page.getByText('Tarvello è il').waitFor()
    await page.reload()
    await home(page)
  })

  test('a link that comes meanwhile is followed by the new content', async ({ open, backend }) => {
    const page = await open('app')
    backend.file('morvik/table.js', pageSource('Table', 'onShown() { document.title = this.request.storeId }'))
    const { until, give } = signal()
    backend.fault('zip.php', { until })
    await page.clock.install()
    // The promise is dropped with void because the update can't end before give is called, and
    // waiting for it here would block the test.
    await inApp(page, ({ run }) => void run({ do: 'updateContent' }))
    const link = 'tarvello://?azione=openPage&pageUrl=table.html&paramstoreId=4'
    await page.evaluate(link => void window.device?.openLink(link), link)
    // Time passes while the update is held back, so the old content has its chance to follow the
    // link too early.
    await page.clock.runFor(2_500)
    give()
    await page.getByRole('heading', { name: 'Table' }).waitFor()
    expect(await page.title()).toBe('4')
    // The link is emptied once it has been followed. The page got its storeId of 4 from
    // paramstoreId.
    expect(await page.evaluate(() => window.shell?.link)).toBe('')
  })

  test('a full device starts the content that it has, and moves in what has arrived before', async ({
    open,
    context,
    backend,
  }) => {
    const page = await open('app')
    const quota = await context.newCDPSession(page)
    // Without a size the override is lifted and the browser's own limit holds again.
    const limit = (quotaSize?: number) =>
      quota.send('Storage.overrideQuotaForOrigin', { origin: new URL(page.url()).origin, quotaSize })
    const update = () => inApp(page, ({ run }) => void run({ do: 'updateContent' }))
    await limit(1)
    backend.file('morvik/home.js', NEW_HOME)
    await update()
    await choice(page, 'OK').click()
    // The start has to succeed although the cards are gone and there is no room to write them
    // again.
    await page.evaluate(() => window.host?.files.remove('.tarvello/cards'))
    await restart(page)
    // The restart did not try the failed download again.
    expect(backend.called('zip.php')).toHaveLength(1)

    await limit()
    await page.clock.install()
    await restart(page)
    await page.clock.runFor(5_000)
    await silentlyUpdated(page, 'morvik/home.js')
    // The new file is on the device already, so moving it into place has to work without any room
    // to spare.
    await limit(1)
    await page.reload()
    await newHome(page)
  })

  test('a page that the content lacks offers the update, by its icon and by the bar', async ({ open, backend }) => {
    const page = await open('app')
    const openNews = () => inApp(page, ({ apri }) => apri('news.html', 'News'))
    // Added after the app has opened, so the installed content does not know this page.
    backend.file('morvik/news.js', pageSource('The news'))
    await openNews()
    const bar = page.locator('#div_aggiornamento_new')
    await bar.getByRole('button', { name: 'Chiudi' }).click()
    await bar.waitFor({ state: 'detached' })
    await page.locator('#history_back').click()
    await home(page)
    // Closing the bar holds for that visit only; the next one shows it again.
    await openNews()
    await bar.getByRole('button', { name: 'Aggiorna' }).click()
    // The new content starts at the home page, so the news has to be opened once more.
    await home(page)
    await openNews()
    await page.getByRole('heading', { name: 'The news' }).waitFor()
  })
})
