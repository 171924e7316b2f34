/*
 * Checks how the program starts: the installed app from its package, its archive and its saved
 * files, the web version from the server, and both with the shop's own texts. Tests arrange a
 * state by writing files through window.host or by setting faults on the backend, then reload and
 * wait for home. What is written must be there before the reload, and what the app saves must be
 * awaited before it is read, since saving goes on after home has appeared. The number of calls for
 * zip.php tells whether something was installed from the archive.
 */
import type { Page } from 'playwright-core'
import { describe, expect, vi } from 'vitest'
import english from '../public/lingua/en.lang.json'
import { test as appTest, home, inApp, pageSource, signal, until } from './app'
import { hurry } from './clock'

const test = appTest.extend({ hasOfflineContent: true })

/**
 * With this build date the first start fetches the archive, one call for zip.php. Without it the
 * package is enough and there is none.
 */
const OLD = { BUILD_DATE_TIME: '2020-01-01T00:00:00' }
const noShop = (page: Page) => page.getByText('Non riusciamo a raggiungere il negozio.').waitFor()
const read = (page: Page, path: string) => page.evaluate(path => window.host?.files.read(`.tarvello/${path}`), path)
const write = (page: Page, path: string, text: string) =>
  page.evaluate(([path, text]) => window.host?.files.write(`.tarvello/${path}`, text as string), [path, text] as const)

const SAVED = 'cards/card_0/downloads/dati_gruppo.php'
/**
 * Waits until the saved configuration contains a text. A file that cannot be read counts as not
 * there yet, because at a first start it does not exist until the server has answered.
 */
const saved = (page: Page, text = '"pid"') =>
  until(
    page,
    ([path, text]) =>
      window.host?.files.read(path).then(
        found => found.includes(text),
        () => false,
      ),
    [`.tarvello/${SAVED}`, text] as const,
  )
/**
 * The token, the password and the pin are the values that must not be found in clear in any of the
 * files looked at below.
 */
const CUSTOMER = { token: 'tok-1', password: 'pass&word', pin: '4821', codice_chiaro: '2700010010014', nome: 'Ada' }

describe.concurrent('the installed app', () => {
  test('starts from the package, and again without a network', async ({ open, context, backend }) => {
    const page = await open('app', { isNew: true })
    expect(backend.called('zip.php')).toEqual([])
    expect(await page.title()).toBe(backend.shop.nome_gruppo)
    // A new version waits for the network, too.
    await write(page, SAVED, JSON.stringify({ ...backend.shop, app_version: '99' }))
    // The saved configuration now asks for version 99, but its archive cannot be fetched. The app
    // has to open with what it has instead of waiting.
    await context.setOffline(true)
    await page.reload()
    await home(page)
  })

  test('starts from the archive, and installs it again when the shop names a new version', async ({
    open,
    backend,
  }) => {
    const page = await open('app', { build: OLD })
    expect(backend.called('zip.php')).toHaveLength(1)
    // Stored before the new installation, to show that replacing the program leaves the customer
    // alone.
    await write(page, 'cards/card_0/dati.json', JSON.stringify(CUSTOMER))

    // A number is a version too.
    Object.assign(backend.shop, { app_version: 99 })
    backend.file('morvik/home.js', pageSource('New home', 'onShown() { app.reportLoaded(); app.removeSplash() }'))
    // The saved configuration still names the old version: the new one arrives for the start after.
    const refreshed = backend.waitFor('dati_gruppo.php', 2)
    await page.reload()
    await home(page)
    await refreshed
    // The version is a number, so the file has :99 without quotes. Reloading before this is saved
    // would start from the old configuration once more.
    await saved(page, ':99')
    // The first round installs the new version, and the second must start from it without fetching
    // it again.
    for (const _ of ['installed', 'started again']) {
      await page.reload()
      await page.getByRole('heading', { name: 'New home' }).waitFor()
    }
    // One archive at the first start and one for version 99.
    expect(backend.called('zip.php')).toHaveLength(2)
    expect(await inApp(page, ({ state }) => state.DATI?.nome)).toBe('Ada')
  })

  test('what is no configuration never replaces the saved one', async ({ open, backend }) => {
    // At a first start there is no saved configuration to fall back on, so an answer that is none
    // leaves the customer with the message and the button to try again.
    const mended = backend.fault('dati_gruppo.php', { body: '{"error":"Manutenzione"}' })
    const page = await open('app', { ready: noShop })
    mended()
    await page.getByRole('button', { name: 'riprova' }).click()
    await home(page)
    await saved(page)

    const copy = await read(page, SAVED)
    // All of these arrive as successful answers, and some even carry a pid. A list, an error, a
    // status of 500, options that are false and a page of HTML must each be told from a real
    // configuration.
    const answers = [
      '[]',
      '{"error":"Manutenzione"}',
      '{"pid":"27","status":500}',
      '{"pid":"27","opzioni":false}',
      '<h1>Fatal error</h1>',
    ]
    for (const [i, body] of answers.entries()) {
      backend.fault('dati_gruppo.php', { body })
      await page.reload()
      await home(page)
      // The failed start and the retry made two calls, so the reload of round 0 makes the third
      // and that of round 4 the seventh. Without this wait the next reload could come before the
      // answer was even asked for.
      await backend.waitFor('dati_gruppo.php', 3 + i)
    }
    expect(await read(page, SAVED)).toBe(copy)
  })

  test('a home page that was lost is installed again', async ({ open, backend }) => {
    const page = await open('app')
    await page.evaluate(() => window.host?.files.remove('.tarvello/morvik/morvik/home.js'))
    await page.reload()
    await home(page)
    // The package needed no archive at the first start, so this one call is the repair.
    expect(backend.called('zip.php')).toHaveLength(1)
  })

  test('a server that never answers holds up no start that has a saved configuration', async ({
    open,
    page,
    backend,
  }) => {
    backend.fault(/./, { silent: true })
    // Playwright can steer only timers that are created after its clock is installed, so this
    // comes before the page opens.
    await page.clock.install()
    await open('app', { ready: page => hurry(page, noShop(page)) })
    // An empty fault for the same pattern takes the place of the silent one, and the server
    // answers again.
    backend.fault(/./, {})
    await page.getByRole('button', { name: 'riprova' }).click()
    await home(page)
    await saved(page)
    // The same silence as at the beginning, but now a configuration is saved, and the start has to
    // end at home instead of at the message.
    backend.fault(/./, { silent: true })
    await page.reload()
    await hurry(page, home(page))
  })

  test('survives being started anew in the middle of an installation', async ({ open, backend }) => {
    const undo = backend.fault('zip.php', { delay: 500 })
    // Opening counts as ready once the archive has been asked for. Its answer is held back for
    // half a second, so the reload falls into the middle of the installation.
    const page = await open('app', { build: OLD, ready: () => backend.waitFor('zip.php') })
    await page.reload()
    undo()
    await page.getByRole('button', { name: 'Continua' }).click()
    await home(page)
    // The list of cards must still be valid JSON and name the app; an interrupted write would make
    // the parsing fail.
    expect(JSON.parse((await read(page, 'cards.json')) ?? '')[0].nome_app).toBe('tarvello')
  })

  test('keeps the customer, and no secret in clear', async ({ open }) => {
    const page = await open('app')
    // Older versions could leave two records in the file, and wrote everything as it was.
    await write(page, 'cards/card_0/dati.json', `{"nome":"Old"}${JSON.stringify(CUSTOMER)}`)
    // The wallet file holds a pin of its own, so it is given one in clear as well.
    const cards = JSON.parse((await read(page, 'cards.json')) ?? '')
    cards[0].cliente = { nome: 'Ada', pin: '4821' }
    await write(page, 'cards.json', JSON.stringify(cards))
    // The first start reads the plain records and writes them anew, and the second has to
    // understand what the first one wrote.
    for (const _ of ['rewritten', 'read again']) {
      await page.reload()
      await home(page)
      const { DATI, LOGIN, pin } = await inApp(page, ({ state }) => ({
        DATI: { ...state.DATI },
        LOGIN: state.LOGIN,
        pin: state.CARD.cliente?.pin,
      }))
      // Of the two records in the file the last one counts: Ada, not Old.
      expect([LOGIN, DATI, pin]).toMatchObject([true, CUSTOMER, '4821'])
      // The files may be rewritten after home has appeared, hence the retries. The name has to
      // stay readable, which also shows that the data were not simply lost.
      await vi.waitFor(async () => {
        const stored = `${await read(page, 'cards/card_0/dati.json')}${await read(page, 'cards.json')}`
        expect(stored).toContain('Ada')
        expect(stored).not.toMatch(/tok-1|pass&word|4821/)
      }, 10_000)
    }
  })

  test('an unreadable wallet file is set aside, and the app starts', async ({ open }) => {
    const page = await open('app')
    await write(page, 'cards.json', '{"0":{"pid"')
    await page.reload()
    await home(page)
    const names = await page.evaluate(() => window.host?.files.list('.tarvello'))
    // One is the new wallet file and the other the unreadable one under a changed name, so nothing
    // has been thrown away.
    expect(names?.filter(name => /^cards\..*json$/.test(name))).toHaveLength(2)
  })
})

describe.concurrent('the web version', () => {
  // The configuration, a script of the program and the texts: without any one of them the page
  // cannot start. The pattern covers both it.json and it.lang.json.
  test.for(['dati_gruppo.php', 'morvik/js/app/start.js', /it\.(lang\.)?json/])(
    'says so when %s does not come, and goes on when it does',
    async (name, { open, backend }) => {
      const mended = backend.fault(name, { status: 500, body: 'Fatal error' })
      const page = await open('web', { ready: noShop })
      mended()
      await page.getByRole('button', { name: 'riprova' }).click()
      await home(page)
    },
  )

  test('opens its home without a theme or the latest texts', async ({ open, backend }) => {
    // The theme never answers at all, so a start that waited for it would hang. There is nothing
    // to expect afterwards: open has to succeed.
    backend.fault('app_tema.css.php', { silent: true })
    backend.fault('localizations/it.json', { gone: true })
    await open('web')
  })

  test('follows a share link once, and leads a desktop browser to the wide layout', async ({
    open,
    backend,
    browser,
  }) => {
    // This page shows its request as the title of the document, where the test can read it.
    backend.file('morvik/table.js', pageSource('Table', 'onShown() { document.title = JSON.stringify(this.request) }'))
    // ECMMRCL takes the place of an ampersand inside the link, where a real one would end the
    // parameter apri. The page therefore receives storeId 4 and guid 77, while menu stays a
    // parameter of its own and becomes the heading.
    const query = 'apri=table.html?storeId=4ECMMRCLguid=77&menu=Ordina%20al%20tavolo'
    const page = await open('web', { query, ready: page => page.getByRole('heading', { name: 'Table' }).waitFor() })
    expect(await page.title()).toBe('{"storeId":"4","guid":"77"}')
    expect(await page.locator('#briciola_label').textContent()).toBe('Ordina al tavolo')
    await page.locator('#header-label').click()
    await home(page)
    // Time enough for the link to be followed a second time, which must not happen after going
    // back.
    await page.waitForTimeout(700)
    expect(await page.locator('#home_container').isVisible()).toBe(true)

    const desktop = await browser.newPage({ viewport: { width: 1920, height: 1000 } })
    await desktop.goto(backend.web('tarvello', 'x=1'))
    await desktop.getByRole('button', { name: 'Ordina ora' }).waitFor()
    // The parameter that was there is kept, and the one for the wide layout is added behind it.
    expect(new URL(desktop.url()).search).toBe('?x=1&visione_web=1')
    const box = await desktop.locator('#content').boundingBox()
    // The content is 900 wide and centred: (1920 - 900) / 2 = 510.
    expect([box?.x, box?.width]).toEqual([510, 900])
    await desktop.close()
  })
})

describe.concurrent("the shop's own texts", () => {
  type Choice = { lingua: string; localizationUrl: string; lastLocalizationUpdateDate?: string }
  // Makes the open page use a language with the given address and date, runs the update and
  // returns one text to recognise the result by. A date that is left out keeps its earlier value.
  const choose = (page: Page, { lingua, ...options }: Choice) =>
    inApp(
      page,
      async ({ state, handleLocalizationUpdate }, { lingua, options }) => {
        Object.assign(state.GRUPPO ?? {}, { lingua })
        Object.assign(state.GRUPPO?.opzioni ?? {}, options)
        state.LANGUAGE = lingua
        await handleLocalizationUpdate()
        return state.LINGUA.salta
      },
      { lingua, options },
    )

  test('are there in every language, and asked for when they are new', async ({ open, backend }) => {
    const page = await open('app')
    const [it, en] = ['it', 'en'].map(lingua => ({
      lingua,
      localizationUrl: `${backend.url}/localizations/${lingua}.json`,
    }))
    // Changes the answer for all languages at once. A text that stays the same after this was
    // therefore not fetched again.
    const write = (salta: string) => backend.fault(/^localizations/, { body: JSON.stringify({ salta }) })
    write('Primo')
    expect(await choose(page, { ...it, lastLocalizationUpdateDate: '1' })).toBe('Primo')
    write('First')
    expect(await choose(page, { ...en, lastLocalizationUpdateDate: '1' })).toBe('First')
    write('Second')
    // The date for Italian is still 1, so the stored text is used although the server has a newer
    // one. The update of English has not pushed it out, either.
    expect(await choose(page, { ...it, lastLocalizationUpdateDate: '1' })).toBe('Primo')
    expect(await choose(page, { ...en, lastLocalizationUpdateDate: '2' })).toBe('Second')
    expect(await choose(page, { ...it, lastLocalizationUpdateDate: '2' })).toBe('Second')

    // A server in trouble takes none away, and is asked again.
    backend.fault(/^localizations/, { body: '{"status":500,"message":"db","error":"db"}' })
    // The answer is valid JSON and could pass for texts. The stored file must survive it, and date
    // 3 must not be noted as done: the next call with the same date fetches "Third".
    await choose(page, { ...it, lastLocalizationUpdateDate: '3' })
    expect(await read(page, 'cards/card_0/localizations/it.json')).toContain('Second')
    write('Third')
    expect(await choose(page, { ...it, lastLocalizationUpdateDate: '3' })).toBe('Third')
  })

  test('leave a kiosk in the language that somebody has chosen, and are not needed for it', async ({
    open,
    backend,
  }) => {
    const page = await open('web')
    // The answer is held back until give is called, so the test decides what happens while the
    // request is under way.
    const { until, give } = signal()
    backend.fault('localizations/it.json', { until, body: '{"salta":"Primo"}' })
    const localizationUrl = `${backend.url}/localizations/it.json`
    // The text is read in the same breath as the switch, with no waiting for the network.
    const switchTo = (code: string) =>
      inApp(
        page,
        ({ state, quickSelectLanguage }, code) => {
          quickSelectLanguage(code)
          return state.LINGUA.salta
        },
        code,
      )
    await inApp(page, ({ state, loadLanguages }) => {
      Object.assign(state.GRUPPO?.opzioni ?? {}, { localizationUrl: '' })
      return loadLanguages([{ code: 'it' }, { code: 'en' }])
    })
    // Not awaited on purpose: the language is changed while this update still waits for its texts.
    const late = choose(page, { lingua: 'it', localizationUrl })
    await backend.waitFor('localizations/it.json')
    expect(await switchTo('en')).toBe(english.salta)
    give()
    // The Italian texts have come too late to replace what somebody chose meanwhile. They are not
    // lost, though, as the next switch to Italian shows them.
    expect(await late).toBe(english.salta)
    expect(await switchTo('it')).toBe('Primo')
  })
})
