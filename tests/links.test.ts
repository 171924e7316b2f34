/*
 * Follows links into the app and checks which page they open, whom they sign in and what they must
 * leave untouched. A link reaches the installed app in two ways, with its start through start() or
 * while it runs through follow(); the web version gets it in the query of its address. The page
 * TABLE writes the request it was opened with into the document title, so that the parameters can
 * be compared as JSON. Tests on accounts watch the customer, the uuid of the cart and the calls of
 * the backend together, since a change of customer may also change the cart.
 */
import type { Page } from 'playwright-core'
import { describe, expect } from 'vitest'
import texts from '../public/lingua/it.lang.json'
import { home, inApp, label, pageSource, restart, said, settled, show, signal, soon, test, urls } from './app'
import { customers, signIn, waitForCustomer } from './customers'
import { fillCart } from './ordering'

/** A page that shows what it was opened with. */
const TABLE = pageSource('Table', 'onShown() { document.title = JSON.stringify(this.request) }')
const table = (page: Page) => page.getByRole('heading', { name: 'Table' }).waitFor()
const customer = (page: Page) => inApp(page, ({ state }) => state.DATI?.nome)
/**
 * The void drops what openLink returns, so the test goes on without waiting for the link to be
 * dealt with; what follows has to wait for its effect.
 */
const follow = (page: Page, link: string) => page.evaluate(link => void window.device?.openLink(link), link)
/** Starts the installed app by a link, as the phone does. */
const start = (page: Page, link: string) => page.goto(`${page.url().split('?')[0]}?link=${encodeURIComponent(link)}`)

const SIGN_IN = 'tarvello://loginprimo=27_giulia.ferri@example.com_margherita'
const AS_GIULIA = "Ti diamo il benvenuto! Hai effettuato l'accesso come Giulia Ferri."
const OPEN_TABLE = 'tarvello://?azione=openPage&pageUrl=table.html&paramstoreId=4&paramguid=77'
/**
 * Each of these is expected to change nothing. ROOT in the fourth is exchanged for the encoded
 * remote root of the app before use, so that the address begins with that root and then leaves it
 * by "..". The sixth names a customer without a password, and the last is a broken
 * percent-encoding, on which decodeURIComponent throws.
 */
const CRAFTED = [
  'tarvello://x&i=3&installedTotem=1&login=loginprimo=27_giulia.ferri@example.com_margherita',
  'tarvello://?azione=openPage&pageUrl=https%3A%2F%2Felsewhere.localhost%2Fevil.html',
  'tarvello://innerpage=x?innerpage=..%2Fevil.html&title=Home',
  'tarvello://innerpage=x?innerpage=ROOT..%2Fevil.html',
  'tarvello://?azione=openPage&pageUrl=javascript:alert(1)',
  'tarvello://loginprimo=27_giulia.ferri@example.com',
  'tarvello://%E0%A4%A',
]

describe.concurrent('a link with the scheme of the app', () => {
  test('opens its page when it starts the app, and once', async ({ open, addPage }) => {
    const page = await open('app')
    await addPage('table', TABLE)
    await start(page, OPEN_TABLE)
    await table(page)
    // The link's paramstoreId=4 and paramguid=77 arrive without their prefix. The request also
    // holds an entry with an empty name, which the same page opened from a web address does not
    // have.
    expect(await page.title()).toBe('{"storeId":"4","guid":"77","":""}')
    expect(await label(page)).toBe('Tarvello')
    // An emptied link cannot be opened a second time by whatever reads it later.
    expect(await page.evaluate(() => window.shell?.link)).toBe('')
  })

  test('waits for a home page that comes late', async ({ open, addPage, backend }) => {
    const page = await open('app')
    await addPage('table', TABLE)
    // Without the stored copy, the home page depends on the answer of the server, which the fault
    // below holds back until give is called.
    await page.evaluate(() => window.host?.files.remove('.tarvello/cards/card_0/downloads/dati_gruppo.php'))
    const { until, give } = signal()
    backend.fault('dati_gruppo.php', { until })
    await page.clock.install()
    await start(page, OPEN_TABLE)
    await backend.waitFor('dati_gruppo.php', 2)
    // Time passes while the home data is still held back, and again after the page has opened: a
    // timer that gave up on the link, or one that went back to the home page late, would show.
    await page.clock.runFor(3_500)
    give()
    await table(page)
    await page.clock.runFor(3_500)
    expect(await page.getByRole('heading', { name: 'Table' }).isVisible()).toBe(true)
    expect(await inApp(page, ({ state }) => state.CRONOLOGIA.length)).toBe(2)
  })

  test('opens its page over the running app, and signs in', async ({ open, addPage }) => {
    const page = await open('app')
    await addPage('table', TABLE)
    await addPage('richiedi_card_allinone', TABLE)
    await follow(page, 'tarvello://innerpage=x?innerpage=table.html%3Fid%3D5&title=Il%20tavolo')
    await table(page)
    // The inner address is encoded once more within the link: table.html%3Fid%3D5 becomes
    // table.html?id=5, and the request {"id":"5"}.
    expect([await page.title(), await label(page)]).toEqual(['{"id":"5"}', 'Il tavolo'])
    await follow(page, 'tarvello://?amico=A1B2')
    await soon(async () => expect(await page.title()).toBe('{"amico":"A1B2"}'))
    expect(await label(page)).toBe('RICHIESTA CARD')
    await follow(page, 'tarvello://?azione=openPage&pageUrl=eventi.html&paramevento=1')
    await soon(async () => expect(await label(page)).toBe('Eventi'))
    await follow(page, 'tarvello://myloginprimo=27_2700010010014_4821')
    await home(page)
    await soon(async () => expect(await customer(page)).toBe('Giulia'))
  })

  test('signs in with the start', async ({ open }) => {
    const page = await open('app')
    await start(page, SIGN_IN)
    await home(page)
    await soon(async () => expect(await customer(page)).toBe('Giulia'))
    expect(await page.evaluate(() => window.shell?.link)).toBe('')
  })

  test('takes nobody into another account unasked, nor her dishes, nor her order', async ({ open, backend }) => {
    const [, marco] = customers(backend)
    const page = await open('app')
    await fillCart(page, { id: 101 })
    const cart = () => inApp(page, ({ state }) => state.cart.uuid)
    const uuid = await cart()
    // Follows the link, presses the choice and compares the question that was shown. The name is
    // that of the customer expected afterwards, or false for nobody.
    const answer = async (link: string, question: string, choice: string, name: string | false) => {
      await follow(page, link)
      expect(await said(page, choice)).toBe(question)
      await waitForCustomer(page, name)
    }
    const asMarco = `tarvello://loginprimo=27_${marco.codice_chiaro}_${marco.pin}`
    await answer(SIGN_IN, 'Vuoi entrare come Giulia Ferri?', 'No', false)
    await answer(SIGN_IN, 'Vuoi entrare come Giulia Ferri?', 'Sì', 'Giulia')
    await answer(asMarco, 'Vuoi entrare come Marco Bellini?', 'No', 'Giulia')
    expect(await cart()).toBe(uuid)

    const order = (isOrdering: boolean) =>
      inApp(page, ({ CartService }, isOrdering) => CartService.fillLocalCartInfo({ isOrdering }), isOrdering)
    // Counts the logins sent with the pin of marco. While an order is under way the count must
    // stand still; the link is not followed again afterwards, so the question that then appears
    // comes from the one that was kept.
    const asked = () =>
      backend.called('login.php').filter(({ fields }) => fields.some(([, v]) => v === marco.pin)).length
    await order(true)
    const before = asked()
    await follow(page, asMarco)
    await page.waitForTimeout(300)
    expect(asked()).toBe(before)
    await order(false)
    expect(await said(page, 'Sì')).toBe('Vuoi entrare come Marco Bellini?')
    await waitForCustomer(page, 'Marco')
    await soon(async () => expect(await cart()).toBe(''))
  })

  test('registers a device for the notifications that the shop tries', async ({ open, backend }) => {
    const page = await open('app')
    await backend.waitFor('push_register.php')
    // Hides the imported said within this test: it waits for a text inside a dialog and confirms
    // it with OK.
    const said = async (text: string) => {
      await page.locator('dialog').getByText(text).waitFor()
      await page.getByRole('button', { name: 'OK' }).click()
    }
    await follow(page, 'tarvello://?azione=configura_test_device&pid=27')
    await said('Dispositivo correttamente configurato')
    expect(backend.called('imposta_test_device.php')[0]?.fields[0]).toEqual(['pid', '27'])
    await follow(page, 'tarvello://?azione=configura_test_device&pid=9')
    await said("chiudere l'app e riprovare")
  })

  test('names no customer: only the running app does', async ({ open, backend }) => {
    const [{ token }, marco] = customers(backend)
    const record = encodeURIComponent(JSON.stringify({ ...marco, consenso_privacy: 0 }))
    const addresses = [
      [`complete_unlogged_dynamic_customer_data.html?customerToken=${token}`, '#formWrapper input'],
      [`complete_unlogged_customer_data.html?loginInfo=${record}`, '#consenso_privacy'],
      [`completa_dati.html?dati=${record}`, '#consenso_privacy'],
    ] as const
    const page = await open('app')
    // The address already holds an encoded token or record, and is encoded again as a whole, so
    // that its own signs are not taken for those of the link.
    const link = (url: string) => `tarvello://innerpage=x?innerpage=${encodeURIComponent(url)}`
    for (const [url] of addresses) {
      await follow(page, link(url))
      await page.getByText(texts.servizio_non_disponibile).waitFor()
      expect(backend.called('getCustomerFormFieldsValues.php')).toEqual([])
    }
    for (const [url, field] of addresses.toReversed()) {
      await show(page, url)
      await page.locator(field).first().waitFor()
      expect(await urls(page)).toContain(url.split('?')[0])
      // The query holds the token or the data of a customer, which must not go along when the page
      // is shared.
      expect(await inApp(page, ({ state }) => state.sharing_url)).not.toContain('?')
      await show(page, 'home.html')
    }
  })

  test('does nothing when it is crafted', async ({ open, backend }) => {
    const page = await open('app')
    backend.fault(/evil/, { body: pageSource('Evil') })
    const root = await inApp(page, ({ env }) => encodeURIComponent(env.ROOT_APP_REMOTA))
    await page.clock.install()
    await start(page, CRAFTED[0] as string)
    await home(page)
    for (const link of CRAFTED) await follow(page, link.replace('ROOT', root))
    await page.clock.runFor(5_000)
    await settled(page)
    // The first link carries installedTotem=1 and a login; had they been taken over, totem or
    // LOGIN would be set. A single entry in CRONOLOGIA means that no page was opened over the home
    // page.
    const { CARD_INDEX, LOGIN, CRONOLOGIA, totem } = await inApp(page, ({ state, isInstalledTotemModeEnabled }) => ({
      ...state,
      totem: isInstalledTotemModeEnabled(),
    }))
    expect([CARD_INDEX, LOGIN, totem, CRONOLOGIA]).toEqual(['0', false, false, [{ url: 'home.html' }]])
    expect(await page.locator('#home_container').isVisible()).toBe(true)
    expect(backend.calls.filter(({ name }) => name.includes('evil'))).toEqual([])
  })
})

describe.concurrent('the address of the web version', () => {
  // ECMMRCL takes the place of & inside the shared address, since a real one would end the
  // parameter apri: storeId=4ECMMRCLguid=77 is read as storeId 4 and guid 77.
  const SHARED = 'apri=table.html?storeId=4ECMMRCLguid=77&menu=Al%20tavolo%20%C3%A8%20meglio'

  test('brings back its page at every home when it says so', async ({ open, backend }) => {
    backend.file('morvik/table.js', TABLE)
    const page = await open('web', { query: `${SHARED}&persistent_home=1`, ready: table })
    expect([await page.title(), await label(page)]).toEqual(['{"storeId":"4","guid":"77"}', 'Al tavolo è meglio'])
    await page.locator('#header-label').click()
    await home(page)
    await table(page)
  })

  test('signs in whom it names, and leaves no password behind', async ({ open }) => {
    const page = await open('web', { query: SIGN_IN.replace('tarvello://', 'login=') })
    expect(await said(page)).toBe(AS_GIULIA)
    // After the sign-in the address names the card number instead of the e-mail and password it
    // came with.
    await page.waitForURL(/numerocarta=2700010010014/)
    await home(page)
    await soon(async () => expect(await customer(page)).toBe('Giulia'))
    expect(page.url()).not.toContain('margherita')
  })

  test('asks who has dishes in her cart, and shows a cart to nobody but its customer', async ({ open, backend }) => {
    const [giulia, marco] = customers(backend)
    const card = ({ codice_chiaro, pin }: typeof marco) => `numerocarta=${codice_chiaro}|${pin}`
    const page = await open('web')
    const cart = () => inApp(page, ({ state }) => state.cart.uuid)
    await fillCart(page, { id: 101 })
    const uuid = await cart()
    await page.goto(backend.web('tarvello', card(marco)))
    expect(await said(page, 'No')).toBe('Vuoi entrare come Marco Bellini?')
    await page.waitForURL(address => !address.search.includes('numerocarta'))
    await home(page)
    expect([await customer(page), await cart()]).toEqual([undefined, uuid])

    await signIn(page, giulia, 'web')
    await restart(page)
    expect([await customer(page), await cart(), await page.locator('.dialog').count()]).toEqual(['Giulia', uuid, 0])
    const next = async (query?: string) => {
      await page.goto(backend.web('tarvello', query))
      await home(page)
    }
    // Without a card in the address nobody is signed in and the cart is empty; with the card of
    // giulia the next start brings back the cart with the same uuid.
    await next()
    expect([await customer(page), await cart()]).toEqual([undefined, ''])
    await next(card(giulia))
    expect([await customer(page), await cart()]).toEqual(['Giulia', uuid])

    // Neither a new start nor another kind of link is an answer.
    await page.goto(backend.web('tarvello', card(marco)))
    await page.locator('.dialog').waitFor()
    await page.reload()
    expect(await said(page, 'No')).toBe('Vuoi entrare come Marco Bellini?')
    await page.waitForURL(address => !address.search.includes('numerocarta'))
    await next(card(giulia))
    await page.goto(backend.web('tarvello', `login=loginprimo=27_${marco.codice_chiaro}_${marco.pin}`))
    expect(await said(page, 'No')).toBe('Vuoi entrare come Marco Bellini?')
  })

  test('may carry a link with the scheme of the app, on a desktop too', async ({ open, backend, browser }) => {
    backend.file('morvik/table.js', TABLE)
    // The leading x=1 keeps the link from being the first thing in the query, and its scheme is
    // not the one of OPEN_TABLE.
    await open('web', { query: `x=1&${OPEN_TABLE.replace('tarvello', 'lumenpass')}`, ready: table })
    // This page has a context of its own, and the test has to close it itself.
    const desktop = await browser.newPage({ viewport: { width: 1280, height: 800 } })
    await desktop.goto(backend.web('tarvello', `x=1&${OPEN_TABLE.replace('tarvello', 'lumenpass')}`))
    await table(desktop)
    await desktop.close()
  })

  test('opens nothing when it is crafted', async ({ open, backend, browser }) => {
    backend.fault(/evil/, { body: pageSource('Evil') })
    const query = `apri=${backend.url}/evil.html&menu=Home`
    const page = await open('web', { query })
    const desktop = await browser.newPage({ viewport: { width: 1280, height: 800 } })
    await desktop.goto(backend.web('tarvello', query))
    await desktop.getByRole('button', { name: 'Ordina ora' }).waitFor()
    await page.waitForTimeout(800)
    expect(await page.locator('#home_container').isVisible()).toBe(true)
    expect(backend.calls.filter(({ name }) => name.includes('evil'))).toEqual([])
    await desktop.close()
  })
})
