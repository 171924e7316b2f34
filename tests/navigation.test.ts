/*
 * Checks how pages and views are stacked, replaced and left, by the customer as well as by calls
 * of the app's own functions. Tests add small pages of their own, whose title or heading tells
 * what they were given, and read the stack as one line in which pages stand with their address and
 * views as the word view. Much depends on timing: answers are delayed or held back so that they
 * arrive after the customer has moved on. Because movements are animated here, settled() comes
 * before many of the checks and taps.
 */
import type { Page } from 'playwright-core'
import { describe, expect } from 'vitest'
import {
  test as appTest,
  back,
  heading,
  home,
  inApp,
  KINDS,
  label,
  pageSource,
  press,
  settled,
  show,
  signal,
  urls,
} from './app'
import { fillCart } from './ordering'

/**
 * Asks the browser for full motion, so that pages and views really slide and the tests meet the
 * states in between.
 */
const test = appTest.extend({ reducedMotion: 'no-preference' })

/** The page before may still be sliding away. */
const VIEW = `
  class View extends app.ModalView {
    content() { return h('h2', this.params.name) }
    onLeaving() { return { from: this.params.name } }
  }`

/** A page address that stands for a view. */
const viewSource = (title: string, body = '') => `
  import * as app from 'app'
  import { h } from 'vue'
  class View extends app.ModalView {
    content() { return h('h2', ${JSON.stringify(title)}) }
    ${body}
  }
  export default app.modalPage(View, () => ({}))`

describe.concurrent.for(KINDS)('moving through the %s', kind => {
  test('back returns page by page, with the record that the opener gave', async ({ open, addPage }) => {
    const page = await open(kind)
    await addPage(
      'first',
      pageSource('First', 'onShown() { document.title = JSON.stringify([this.request.a, this.requestObject]) }'),
    )
    await addPage('second', pageSource('Second'))
    // The label starts with a capital and keeps 20 characters, followed by two dots.
    await inApp(page, ({ apri }) =>
      apri('first.html?a=x%20y', 'a title of more than twenty', { requestObject: { id: 7 } }),
    )
    expect(await label(page)).toBe('A title of more than..')
    // The state keeps the value as it stands in the address; the page gets it decoded, as its
    // title shows further down.
    expect(await inApp(page, ({ state }) => ({ ...state.REQUEST }))).toEqual({ a: 'x%20y' })
    await inApp(page, ({ apri }) => apri('second.html', 'Two'))
    // Loading the page again must not add a second entry to the stack.
    await inApp(page, ({ ricarica }) => ricarica())
    await heading(page, 'Second')
    expect(await urls(page)).toBe('home.html first.html?a=x%20y second.html')
    await back(page)
    await heading(page, 'First')
    // On the way back the page gets the record of its opener again, with isReturning added to it.
    expect(await page.title()).toBe('["x y",{"id":7,"isReturning":true}]')
    expect(await label(page)).toBe('A title of more than..')
    await back(page)
    await home(page)
    expect(await urls(page)).toBe('home.html')
  })

  test('views close before the page under them, and give their result to who closed them', async ({
    open,
    addPage,
  }) => {
    const page = await open(kind)
    // Replacing a string changes just its first occurrence, so the class and its entry in the
    // state land right before the export of the page.
    await addPage(
      'base',
      pageSource('Base', 'isReturningFromModalCallback() { document.title = "back on the page" }').replace(
        'export',
        `${VIEW}; app.state.View = View; export`,
      ),
    )
    await inApp(page, ({ apri }) => apri('base.html', 'Base'))
    const push = (name: string) =>
      inApp(
        page,
        async ({ NavigationService, state }, name) => {
          // The class exists in the page alone; the base page has left it in the state, from where
          // each push takes it.
          const { View } = state as unknown as { View: Parameters<typeof NavigationService.push>[0] }
          await NavigationService.push(View, name, { name })
        },
        name,
      )
    await push('one')
    await push('two')
    expect(await urls(page)).toBe('home.html base.html view view')
    expect(await label(page)).toBe('Two')
    await back(page)
    await settled(page)
    expect(await label(page)).toBe('One')
    await press(page)
    await settled(page)
    // When the last view has gone, the label returns to the page, which is told so and sets its
    // title.
    expect([await label(page), await page.title()]).toEqual(['Base', 'back on the page'])
    expect(await page.locator('.modal-view').count()).toBe(0)

    await push('three')
    // The result of pop is what onLeaving of the closed view returns.
    expect(await inApp(page, ({ NavigationService }) => NavigationService.pop())).toEqual({ from: 'three' })
    await push('four')
    await push('five')
    // Clearing takes the base page away together with both views, so home is all that remains.
    await inApp(page, ({ NavigationService }) => NavigationService.clearAll())
    expect(await urls(page)).toBe('home.html')
  })

  test('home in a text of the shop leads out of every view', async ({ open }) => {
    const page = await open(kind)
    await show(page, 'notifiche.html', 'Notifiche')
    await inApp(page, ({ NavigationService, OptionsListModal }) => {
      const params: { message?: string } = {
        message: `<button class="pulsante" onclick="carica_home()">Alla home</button>`,
      }
      // With void the result of push is not handed back to the test.
      return void NavigationService.push(OptionsListModal, 'Scegli', params)
    })
    await page.getByRole('button', { name: 'Alla home' }).click()
    await home(page)
    expect([await urls(page), await page.locator('.modal-view').count()]).toEqual(['home.html', 0])
  })

  test('a page that leads to another hands on its record', async ({ open, addPage }) => {
    const page = await open(kind)
    // The page leads on as soon as it is shown. The next one gets the record of the first opener,
    // without isReturning, and its own request from the new address.
    await addPage('first', pageSource('First', 'onShown() { return app.redirect("second.html?a=1") }'))
    await addPage(
      'second',
      pageSource('Second', 'onShown() { document.title = JSON.stringify([this.request.a, this.requestObject]) }'),
    )
    await inApp(page, ({ apri }) => apri('first.html', 'First', { requestObject: { id: 7 } }))
    await heading(page, 'Second')
    expect(await page.title()).toBe('["1",{"id":7}]')
  })

  test('a double tap opens a view once, and the page below is there when the views have gone', async ({
    open,
    addPage,
  }) => {
    const page = await open(kind)
    // Building takes 300 ms, so the second tap comes while the first view is still on its way.
    await addPage('eventi', viewSource('Coupons', 'onBuilding() { return new Promise(done => setTimeout(done, 300)) }'))
    await addPage('detail', viewSource('Detail'))
    await page.getByRole('button', { name: 'Eventi', exact: true }).dblclick()
    await heading(page, 'Coupons')
    // The address leads to a view, so the stack shows it as one and not as a page.
    expect(await urls(page)).toBe('home.html view')
    await inApp(page, ({ apri }) => apri('detail.html', 'Detail'))
    await heading(page, 'Detail')
    expect(await urls(page)).toBe('home.html view view')
    // A real tap, which fails when a view lies over the header.
    for (let views = 2; views; views--) {
      // A view that is still sliding away could lie over the button and catch the tap.
      await settled(page)
      await page.locator('#history_back').click({ timeout: 2_000 })
    }
    await home(page)
    expect(await page.locator('#briciola').isVisible()).toBe(false)
  })

  test('back leads out of a page that is broken or still on its way', async ({ open, addPage, backend }) => {
    const page = await open(kind)
    await addPage('first', pageSource('First'))
    // Reading length of a missing value throws while the page is being created, before it can show
    // anything.
    await addPage('broken', pageSource('Broken', 'field = this.request.missing.length'))
    backend.file('morvik/slow.js', pageSource('Slow'))
    backend.fault('morvik/slow.js', { delay: 1_000 })
    await inApp(page, ({ apri }) => apri('first.html', 'First'))
    await inApp(page, ({ apri }) => apri('broken.html', 'Broken'))
    await back(page)
    await heading(page, 'First')
    await settled(page)
    // The promise is kept without waiting, so that back is pressed while the page is still
    // loading; it is awaited afterwards to be sure that the late arrival changes nothing.
    const slow = inApp(page, ({ apri_remoto }) => apri_remoto('slow.html', 'Slow'))
    await back(page)
    await slow
    await heading(page, 'First')
    expect([await label(page), await urls(page)]).toEqual(['First', 'home.html first.html'])
  })

  test('what was asked for last stays, whatever comes late', async ({ open, addPage, backend }) => {
    const page = await open(kind)
    for (const name of ['fast', 'faster']) await addPage(name, pageSource(name))
    for (const name of ['slow', 'slower', 'slowest']) backend.file(`morvik/${name}.js`, pageSource(name))
    // The pattern matches slow, slower and slowest, so these three come 600 ms late.
    backend.fault(/slow/, { delay: 600 })
    // The screen that is leaving may still be in the document, so the last one counts.
    const shown = () => page.locator('#content .screen').last().innerText()
    // The slow page is asked for first and awaited last: by the time of the check it has come, and
    // must have been dropped in favour of the fast one.
    await inApp(page, async ({ apri, apri_remoto }) => {
      const slow = apri_remoto('slow.html', 'Slow')
      await apri('fast.html', 'Fast')
      await slow
    })
    expect([await shown(), await label(page), await urls(page)]).toEqual(['fast', 'Fast', 'home.html fast.html'])
    // The same holds for redirects, which replace the page.
    await inApp(page, async ({ redirect, redirect_remoto }) => {
      const slow = redirect_remoto('slower.html')
      await redirect('faster.html')
      await slow
    })
    expect(await shown()).toBe('faster')
    // An error text counts as the latest wish as well, and a page that comes after it must not
    // cover it.
    await inApp(page, ({ apri_remoto, error_text }) => {
      const slow = apri_remoto('slowest.html')
      error_text('Siamo chiusi')
      return slow
    })
    expect(await shown()).toBe('Siamo chiusi')
  })

  test('what is only read can be left, and says nothing when it comes late', async ({ open, backend }) => {
    const page = await open(kind)
    // The readers below need a cart, and its single dish is counted again at the end.
    await fillCart(page, { id: 201, format: 1 })
    // Each entry pairs the address that is read with the call that reads it. These functions run
    // inside the page, so they can use nothing but the app they are given.
    const readers: [service: string, open: (app: typeof import('../src/app')) => unknown][] = [
      ['out/selforder/showcases/1', app => app.apri('selforder_catalog.html?catalogId=1', 'Ordina')],
      [
        'out/selforder/products/201',
        app => app.NavigationService.push(app.SelforderProductDetailModal, 'Dish', { productId: 201 }),
      ],
      ['out/selforder/orders', app => app.NavigationService.push(app.SelforderOrdersListModal, 'Orders')],
      ['out/selforder/checkout', app => app.run({ do: 'checkout' })],
      ['notifiche.php', app => app.apri('notifiche.html', 'News')],
    ]
    for (const [service, read] of readers) {
      // The backend holds its answer until give() is called.
      const { until, give } = signal()
      // The cart has expired: whoever waited for it would be led away.
      backend.fault(service, { until, status: 400, body: '{"status":49,"message":"late"}', times: 1 })
      await inApp(page, read)
      // The request has to be at the backend and the loader on screen before the reader is left;
      // otherwise there would be no late answer to ignore.
      await backend.waitFor(service)
      await page.locator('#main #main_loader').waitFor()
      await press(page)
      await settled(page)
      // Listening starts before the answer is released, or it could pass unnoticed. Waiting for
      // finished() makes sure that its body has arrived too.
      const answer = page.waitForResponse(response => response.url().includes(service))
      give()
      await (await answer).finished()
      await settled(page)
      // The service is part of the comparison so that a failure tells which reader caused it.
      expect([service, await urls(page), await page.locator('dialog, .modal-view').count()]).toEqual([
        service,
        'home.html',
        0,
      ])
    }
    // The late message about the cart must not have emptied it.
    expect(await inApp(page, ({ cartRecord }) => cartRecord.cart?.totalQuantity)).toBe(1)
  })

  test('a missing page offers the update, and back leads home', async ({ open }) => {
    const page = await open(kind)
    await inApp(page, ({ apri }) => apri('missing.html', 'Missing'))
    await page.getByText("Per accedere a quest'area è necessario effettuare un aggiornamento").waitFor()
    await back(page)
    await home(page)
    expect(await urls(page)).toBe('home.html')
  })

  test('a page that lacks only the network offers no update, and comes when it is back', async ({ open, backend }) => {
    const page = await open(kind)
    backend.file('morvik/offer.js', pageSource('Offer'))
    // The button is recognised by its refresh icon, which the offer of an update does not carry.
    const retry = page.locator('.result-icon:has(.fa-refresh)')
    expect(await urls(page)).toBe('home.html')
    // First the browser itself is offline, then it is online with an unreachable server; both must
    // end at the same button for trying again.
    await page.context().setOffline(true)
    await inApp(page, ({ apri_remoto }) => apri_remoto('offer.html', 'Offer'))
    await retry.waitFor()
    await page.context().setOffline(false)
    // The network is there, and the server is not.
    backend.gone(true)
    await retry.click()
    await settled(page)
    await retry.waitFor()
    expect(await page.locator('#div_aggiornamento_new').count()).toBe(0)
    backend.gone(false)
    await retry.click()
    await heading(page, 'Offer')
    // A slip of the network is no reason to do anything.
    backend.file('morvik/news.js', pageSource('News'))
    // Just the first request fails. The page must then appear without a tap, so the app has to ask
    // again by itself.
    backend.fault(/news\.js/, { status: 502, body: '', times: 1 })
    await inApp(page, ({ apri_remoto }) => apri_remoto('news.html', 'News'))
    await heading(page, 'News')
  })

  test('a page of the server shares the running app; other addresses open nothing', async ({ open, backend }) => {
    const page = await open(kind)
    // The page writes into the state that it imports. The test reads the same value from the
    // running app, which it could not if the page had brought a second copy along.
    backend.file('morvik/offer.js', pageSource('Offer', 'onShown() { app.state.HOME_TITLE = "seen" }'))
    // This script can really be loaded from the backend, so opening it by mistake would change the
    // title.
    backend.file('evil.js', pageSource('Evil', 'onShown() { document.title = "evil" }'))
    await inApp(page, ({ apri_remoto }) => apri_remoto('offer.html', 'Offer'))
    await heading(page, 'Offer')
    expect(await inApp(page, ({ state }) => state.HOME_TITLE)).toBe('seen')
    const root = await inApp(page, ({ env }) => env.ROOT_APP_REMOTA)
    // The addresses climb out of the folder of the app, name a host or carry a script; each has to
    // end at the message about the update.
    for (const address of [
      `${root}../evil.html`,
      `${backend.url}/evil.html`,
      '//evil.html',
      '../evil.html',
      'javascript:alert(1)',
    ]) {
      await inApp(page, ({ apri }, address) => apri(address, 'x'), address)
      // Messages of earlier addresses may still be in the document, so the last one is awaited.
      await page.getByText("Per accedere a quest'area").last().waitFor()
    }
    expect(await page.title()).not.toBe('evil')
  })
})

test.concurrent('taps are held back above the thousandth view of a run, too', async ({ open }) => {
  const page = await open('web')
  const top = await inApp(page, async ({ ModalView, NavigationService, state }) => {
    class View extends ModalView {
      content() {
        return 'a view'
      }
    }
    // The views are created but not opened. Creating more than a thousand is enough to bring the
    // next one into the range that this test is about.
    for (let views = 1_100; views; views--) new View({})
    await NavigationService.push(View, 'View')
    state.blockingLoader = 1
    // The state is drawn with the next frame, so the layer is looked for after that.
    await new Promise(requestAnimationFrame)
    // Asks the browser which element lies on top at this point, which is what a tap there would
    // hit.
    return document.elementFromPoint(200, 400)?.id
  })
  expect(top).toBe('blockingMainLoaderLayer')
})

describe.concurrent('the back button of the device', () => {
  /** In one call: on a busy machine, a second one comes when the first step has ended. */
  const pressTwice = (page: Page) =>
    page.evaluate(() => {
      for (let presses = 2; presses; presses--) window.device?.fire('back')
    })

  test('twice quickly goes one step; a popup or a dialog goes first', async ({ open, addPage }) => {
    const page = await open('app')
    for (const name of ['one', 'two', 'three']) {
      await addPage(name, pageSource(name))
      await inApp(page, ({ apri }, name) => apri(`${name}.html`, name), name)
      await settled(page)
    }
    // From the third page two presses lead to the second and not to the first.
    await pressTwice(page)
    await settled(page)
    expect(await urls(page)).toBe('home.html one.html two.html')

    await inApp(page, ({ PopupModalView, state }) => {
      class Popup extends PopupModalView {
        content() {
          return 'a popup'
        }
      }
      // The answer is stored in the state so that a later call into the page can read it.
      const popup = new Popup(undefined, { confirmCallback: result => Object.assign(state, { result }) })
      return popup.showPopup()
    })
    // The first press closes the popup with false; the second must not reach the pages below.
    await pressTwice(page)
    await page.getByText('a popup').waitFor({ state: 'detached' })
    expect(await inApp(page, ({ state }) => (state as unknown as { result: unknown }).result)).toBe(false)
    expect(await urls(page)).toBe('home.html one.html two.html')
  })

  test('a page that leads back by itself does so while a view slides away; what a push opens lies under nothing', async ({
    open,
    addPage,
  }) => {
    const page = await open('app')
    for (const name of ['one', 'two']) {
      await addPage(name, pageSource(name))
      await inApp(page, ({ apri }, name) => apri(`${name}.html`, name), name)
    }
    await inApp(page, async ({ apri_briciola, ModalView, NavigationService }) => {
      class View extends ModalView {
        content() {
          return 'a view'
        }
      }
      await NavigationService.push(View, 'View')
      // The step back follows pop directly, when the view has left the stack but may still be
      // moving.
      await NavigationService.pop()
      await apri_briciola()
    })
    expect(await urls(page)).toBe('home.html one.html')
    await inApp(page, async ({ OptionsPopupModal, run }) => {
      // The popup is still open when the action opens a page, so the action has to clear it away.
      await new OptionsPopupModal({ rows: [{ description: 'a row' }] }).showPopup()
      await run({ do: 'page', url: 'two.html' })
    })
    await heading(page, 'two')
    await page.locator('.popup-shade').waitFor({ state: 'detached' })
  })

  test('on the home page asks before it closes the app', async ({ open }) => {
    const page = await open('app')
    // Counts how often the app has asked the device to close it; saying No must leave this at 0.
    const exits = () => page.evaluate(() => window.device?.calls.filter(call => call.name === 'exit').length)
    await press(page)
    await page.getByRole('button', { name: 'No', exact: true }).click()
    expect(await exits()).toBe(0)
    await press(page)
    await page.getByRole('button', { name: 'Chiudi', exact: true }).click()
    expect(await exits()).toBe(1)
  })
})
