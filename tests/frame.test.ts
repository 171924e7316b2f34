/*
 * Checks what surrounds the pages of the app: banners, the sponsor, the bars, the filter button,
 * the offer to install, and the colours and layout that a shop's theme brings. The tests in the
 * first group run for each of KINDS, while the later ones open one kind by name. Where a test
 * needs other shop data, it changes the backend ahead of open or of a restart, so that a start of
 * the app can pick it up. Results are read from the browser itself, as boxes, computed styles,
 * addresses and the document's title.
 */
import { describe, expect } from 'vitest'
import { heading, inApp, KINDS, pageSource, restart, settled, show, soon, test, urls } from './app'

describe.concurrent.for(KINDS)('around the pages of the %s', kind => {
  test('banners follow each other, and lead to pages and outside', async ({ open, addPage, backend, context }) => {
    const img = `${backend.url}/shop/banner-eventi.webp`
    const banners = [
      { img, azione: 'eventi.html?id=3', azione_titolo: 'Eventi' },
      { img, azione: `${backend.url}/outside`, azione_titolo: 'Outside' },
      { img, azione: 'javascript:document.title="evil"', azione_titolo: 'Evil' },
    ]
    backend.fault('banner.php', { body: JSON.stringify(banners) })
    // A short interval brings the next banner while the test is waiting for it.
    backend.shop.opzioni.visualizza_banner_intervallo = '500'
    const page = await open(kind)
    // The page copies its id parameter to the title, so a title of "3" proves that the query in
    // the banner's address reached the page.
    await addPage('eventi', pageSource('Eventi', 'onShown() { document.title = this.request.id }'))
    const banner = (name: string) => page.locator('#banner').getByRole('button', { name })
    // Nothing turns for who wants no motion, until she says so.
    await banner('Ferma la pubblicità').click()
    await banner('Outside').waitFor()
    // The crafted one is only a picture.
    await page.locator('#banner > div').click()
    // The wait starts before the click, since the new page could open before a later listener is
    // in place.
    const outside = context.waitForEvent('page')
    await banner('Outside').click()
    expect((await outside).url()).toBe(`${backend.url}/outside`)
    // This banner is the first of the list, so meeting it after the second shows that the turning
    // goes round to the start.
    await banner('Eventi').click()
    await heading(page, 'Eventi')
    expect(await page.title()).toBe('3')
    expect(await urls(page)).toBe('home.html eventi.html?id=3')
    expect(await page.locator('#banner').count()).toBe(0)
  })

  test('the sponsor opens the page that its text names, and no other text does anything', async ({ open, addPage }) => {
    const page = await open(kind)
    await addPage('vini', pageSource('Vini'))
    async function enter(visualizza_sponsor_link: string) {
      // The option is written into the running state, so several texts can be tried in one session
      // without a restart.
      await inApp(page, ({ state }, option) => void Object.assign(state.GRUPPO?.opzioni ?? {}, option), {
        visualizza_sponsor_link,
      })
      await page.getByRole('button', { name: 'Sponsor' }).click()
      await page.getByRole('button', { name: 'ENTER' }).click()
    }
    // In turn: another function, an argument without quotes, a valid call with more code behind
    // it, and an address outside the app. The third shows that matching only the start of the text
    // would not do.
    for (const text of [
      'navigate("vini")',
      'apri(vini.html)',
      'apri("vini.html") || logout()',
      'apri("http://x.example")',
    ])
      await enter(text)
    // A navigation that must not happen cannot be waited for, so the address is read only once the
    // page has settled.
    await settled(page)
    expect(await urls(page)).toBe('home.html')
    // The template turns the double backslash into one, so the app gets L\'annata in single quotes
    // and has to undo the escape. The first argument uses double quotes and carries a query.
    await enter(`apri("vini.html?anno=1", 'L\\'annata')`)
    await heading(page, 'Vini')
    expect(await page.locator('#briciola_label').textContent()).toBe("L'annata")
  })

  test('the bars cover neither the end of a page nor its controls, and make room for writing', async ({
    open,
    addPage,
  }) => {
    const page = await open(kind)
    await addPage(
      'long',
      pageSource(
        'Long',
        `content() { return [h('form', { class: 'form' }, [h('input'), h('select'), h('input', { type: 'checkbox' })]), ...Array.from({ length: 99 }, (_, i) => h('p', 'line ' + i))] }
        external_content() { return h('button', { onClick: () => { document.title = 'paid' } }, 'Pay') }`,
      ),
    )
    await inApp(page, ({ apri }) => apri('long.html', 'Long'))
    const bars = page.locator('#banner_br')
    // A missing element must fail the comparisons below, not slip through them. Bars without a box
    // count as 0, which Pay cannot be above, and a text without a box counts as infinitely low.
    const top = async () => (await bars.boundingBox())?.y ?? 0
    const bottom = async (text: string) => {
      const box = await page.getByText(text, { exact: true }).boundingBox()
      return box ? box.y + box.height : Number.POSITIVE_INFINITY
    }
    // The sponsor has to be there before anything is measured, or it could still change the height
    // of the bars.
    await page.locator('#sponsor').waitFor()
    await page.locator('#page-scroller').evaluate(area => area.scrollTo(0, area.scrollHeight))
    expect(await bottom('line 98')).toBeLessThan(await bottom('Pay'))
    expect(await bottom('Pay')).toBeLessThanOrEqual(await top())

    // Focus in a text field hides the bars, and Pay has to move down into the room they leave, its
    // lower edge at exactly 844.
    await page.locator('#content input').first().focus()
    await bars.waitFor({ state: 'hidden' })
    expect(await bottom('Pay')).toBe(844)
    // The tap that ends the writing still meets what it is meant for.
    await page.getByText('Pay').click({ delay: 100 })
    expect(await page.title()).toBe('paid')
    await bars.waitFor()

    // They would come back over what the keyboard has reached, or over what is tapped next.
    await page.locator('#content input').first().focus()
    // Tab goes on from the input to the select, and the click lands on the checkbox, the last
    // input. Neither is a text field, yet the bars must stay away; the 400 ms give them time to
    // return wrongly.
    for (const next of [() => page.keyboard.press('Tab'), () => page.locator('#content input').last().click()]) {
      await next()
      await page.waitForTimeout(400)
      expect(await bars.isVisible()).toBe(false)
    }
  })

  test('the filter button belongs to the page that has a filter', async ({ open, addPage }) => {
    const page = await open(kind)
    // The page offers one filter when it is shown, and its apriFilter selects that one. The
    // button's icon tells the two states apart: a list while nothing is selected, a crossed circle
    // once ALLERGEN_FILTER holds 7.
    await addPage(
      'dishes',
      pageSource(
        'Dishes',
        `onShown() {
          app.state.ALLERGEN_FILTERS = [{ id: 7, icon: '', content: 'Sedano' }]
        }
        apriFilter() {
          app.state.ALLERGEN_FILTER = [7]
        }`,
      ),
    )
    await addPage('other', pageSource('Other'))
    await inApp(page, ({ apri }) => apri('dishes.html', 'Dishes'))
    const button = page.getByRole('button', { name: 'Allergeni' })
    await button.locator('.fa6-filter-list').waitFor()
    await button.click()
    await button.locator('.fa6-filter-circle-xmark').waitFor()
    await inApp(page, ({ resetAllergenFilters }) => resetAllergenFilters())
    await button.locator('.fa6-filter-list').waitFor()
    await inApp(page, ({ apri }) => apri('other.html', 'Other'))
    // This page has no apriFilter and sets no filters, so the button must go, although the earlier
    // page had put filters into the shared state.
    expect(await button.count()).toBe(0)
  })
})

test.concurrent("a phone's browser is offered the app, and led to its store", async ({
  open,
  backend,
  context,
  page,
}) => {
  backend.shop.androidUrl = `${backend.url}/store`
  // The clock is replaced before the app starts, so its timers belong to the test and the 5
  // seconds below pass at once.
  await context.clock.install()
  await open('web')
  const bar = page.locator('#div_scarica_app')
  expect(await bar.count()).toBe(0)
  await context.clock.fastForward(5_000)
  await bar.getByText('GRATIS').waitFor()
  // Buttons of a view stand where the bar does.
  await inApp(page, ({ InputModal, NavigationService }) => void NavigationService.push(InputModal, 'x', {}))
  await bar.waitFor({ state: 'detached' })
  // The bar has to come back when the view is gone, or there would be no close button to click in
  // the next step.
  await inApp(page, ({ NavigationService }) => void NavigationService.pop())
  await bar.getByRole('button', { name: 'Chiudi' }).click()
  await bar.waitFor({ state: 'detached' })
  // Closing the bar is not final: a direct request shows it again.
  await inApp(page, ({ richiesta_scarica_app }) => richiesta_scarica_app())
  await bar.getByRole('button', { name: 'Scarica' }).click()
  await page.waitForURL(`${backend.url}/store`)
  expect(backend.called('store')).toHaveLength(1)
})

test.concurrent('where nothing is to move, a change can be measured at once', async ({ open }) => {
  const page = await open('web')
  const width = await page.evaluate(() => {
    document.body.style.width = '123px'
    // Reading offsetWidth forces a layout within the same script. A transition on the width would
    // still give a value near the old one here, not 123.
    return document.body.offsetWidth
  })
  expect(width).toBe(123)
})

test.concurrent('a text of the shop has a part for each layout', async ({ open }) => {
  const page = await open('web')
  const text = '<b class="only_mobile">Telefono</b><b class="only_desktop">Computer</b>'
  await inApp(page, ({ ialert }, text) => void ialert(text), text)
  const shown = page.locator('.dialog-text')
  // innerText leaves out what is not rendered, so it tells which part is visible; textContent
  // would return both.
  await soon(async () => expect(await shown.innerText()).toBe('Telefono'))
  await page.setViewportSize({ width: 801, height: 800 })
  await soon(async () => expect(await shown.innerText()).toBe('Computer'))
})

test.concurrent('a small phone keeps its screen for the pages', async ({ open }) => {
  const page = await open('web')
  await page.setViewportSize({ width: 360, height: 640 })
  await page.locator('#banner img').waitFor()
  // The part of the window's height that the scrolling area gets. On this screen, more than 0.8
  // means more than 512 of 640 pixels.
  const share = () => page.locator('#page-scroller').evaluate(({ clientHeight }) => clientHeight / innerHeight)
  await soon(async () => expect(await share()).toBeGreaterThan(0.8))
  await show(page, 'notifiche.html', 'Notifiche')
  await page.locator('#notifiche li').first().waitFor()
  await soon(async () => expect(await share()).toBeGreaterThan(0.8))
})

test.concurrent('text keeps its size when the bars of the browser come and go', async ({ open }) => {
  const page = await open('web')
  const size = () => page.evaluate(() => getComputedStyle(document.body).fontSize)
  const before = await size()
  await page.setViewportSize({ width: 412, height: 805 })
  // The app must have taken in the new height first. Otherwise the comparison below could pass
  // just because nothing had reacted yet.
  await soon(async () => expect(await inApp(page, ({ state }) => state.SCREEN_H)).toBe(805))
  expect(await size()).toBe(before)
})

test.concurrent('an icon that only the shop names is there without a network, too', async ({ open }) => {
  const page = await open('app')
  await page.evaluate(() => {
    if (window.device) window.device.online = false
  })
  await inApp(page, ({ success_text }) => success_text('<i class="fa fa-anchor"></i> Al porto'))
  const drawn = () => page.locator('.fa-anchor').evaluate(icon => getComputedStyle(icon, '::before').content)
  // Without a rule for the class, the content of ::before would be "none". The check is repeated
  // because the glyph may arrive after the element.
  await soon(async () => expect(await drawn()).toContain('\uf13d'))
})

test.concurrent("the colours of a theme's classes are the app's, as far as they can be read", async ({
  open,
  backend,
}) => {
  const body = `
    .colore { background: #102030 }
    .colore2 { background: #fff; color: #fff !important }
    .colore_titolo_articolo { color: #ffcc00 }
    .colore_sfondo_pulsante { background: #aa0000 }`
  backend.fault('app_tema.css.php', { body })
  const { texture } = backend.shop.opzioni
  // The picture is taken away so that the theme's plain background decides which text can be read
  // on it.
  backend.shop.opzioni.texture = ''
  const page = await open('app')
  await inApp(page, ({ ialert }) => void ialert('Ciao'))
  const colours = (selector: string) =>
    page.locator(selector).evaluate(element => {
      const { backgroundColor, color } = getComputedStyle(element)
      return [backgroundColor, color]
    })
  // The theme asks for white on white, even with !important, and the header has to turn its text
  // black.
  expect(await colours('#header_fix')).toEqual(['rgb(255, 255, 255)', 'rgb(0, 0, 0)'])
  // #102030 is 16, 32, 48 in decimal, dark enough to need white text.
  expect(await colours('#background-layer')).toEqual(['rgb(16, 32, 48)', 'rgb(255, 255, 255)'])
  expect((await colours('.dialog h2'))[1]).toBe('rgb(255, 204, 0)')
  expect(await colours('.dialog .pulsante')).toEqual(['rgb(170, 0, 0)', 'rgb(255, 255, 255)'])

  // Over a light picture the page's own colour is never seen.
  backend.shop.opzioni.texture = texture
  await restart(page)
  await restart(page)
  // Going by .colore, the text would be white as before. The picture now hides that dark colour,
  // so the text has to be dark.
  await soon(async () => expect((await colours('#content'))[1]).toBe('rgb(48, 56, 60)'))
})

/**
 * Neither white text can be read on its background: one is white, the other a bright yellow, 255,
 * 238, 0. Both must end up with black text.
 */
const COLOURS = '.colore2 { background: #fff; color: #fff } .colore_pulsante { background: #fe0; color: #fff }'
// The imported address would be cut in two by a split at each ";". After the surplus brace, CSS
// drops the rule for .y but keeps those that follow. The last case puts an id or an element name
// in front of the classes, so a search for the bare class at the start of a selector would miss
// them.
test.concurrent.for([
  [
    'brings in another sheet, by an address with a ";"',
    `/* Fonts */ @import url('data:text/css;charset=utf-8,header{letter-spacing:3px}'); ${COLOURS}`,
  ],
  ['closes a brace too many', `.x { color: red }} .y { color: red } ${COLOURS}`],
  ['names elements and ids', COLOURS.replace('.colore2', '#header_fix.colore2').replace('.colore_', 'button.colore_')],
])('a theme that %s can be read', async ([, body], { open, backend }) => {
  backend.fault('app_tema.css.php', { body })
  backend.shop.opzioni.texture_header = ''
  const page = await open('app')
  await inApp(page, ({ ialert }) => void ialert('Ciao'))
  const look = (selector: string) =>
    page.locator(selector).evaluate(element => {
      const { backgroundColor, color, letterSpacing } = getComputedStyle(element)
      return [backgroundColor, color, letterSpacing]
    })
  // The imported sheet only sets the letter spacing of the header, which makes it visible whether
  // the import took effect.
  const spacing = body.includes('@import') ? '3px' : 'normal'
  await soon(async () => expect(await look('#header_fix')).toEqual(['rgb(255, 255, 255)', 'rgb(0, 0, 0)', spacing]))
  expect((await look('.dialog .pulsante')).slice(0, 2)).toEqual(['rgb(255, 238, 0)', 'rgb(0, 0, 0)'])
})
