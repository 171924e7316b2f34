/*
 * Checks what is left of a customer once she has signed out, been replaced by another or been
 * deleted, both on screen and in what the device keeps. Most tests follow one pattern: sign
 * somebody in, hold back or break an answer of the backend, let something else happen meanwhile,
 * and then ask `who` is there. A restart often follows, because memory and disk can disagree and a
 * new start shows what the disk says. The test that kills the browser brings its own profile and
 * device server, since its files must outlive the process.
 */
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { chromium, type Page } from 'playwright-core'
import { describe, expect } from 'vitest'
import type { Account } from '../backend/people/accounts'
import { createDevice } from '../host/server'
import texts from '../public/lingua/it.lang.json'
import type { Azione } from '../src/kernel/actions'
import { hiddenBrowser } from '../tools/browser.mjs'
import { button, home, inApp, KINDS, PHONE, restart, said, show, soon, test, urls } from './app'
import { setClock } from './clock'
import { customers, everythingKept, FOLDER, record, signIn, waitForCustomer, who, write } from './customers'
import { happensOnce } from './once'
import { fillCart } from './ordering'

happensOnce('a sign-out', {
  service: 'logout.php',
  by: 'Giulia',
  ask: page => inApp(page, ({ logout }) => logout()),
  count: backend => backend.called('logout.php').length,
  told: texts.signed_out,
  isUnique: true,
})

describe.concurrent('a customer who leaves', () => {
  test('keeps nothing of a customer for the next', async ({ open, backend }) => {
    const [giulia, marco] = customers(backend)
    // The shop's own pages tell of nobody with this name.
    giulia.nome = 'Ginevra'
    const page = await open('app')
    // Reads the cart in two places, the live state and the stored record, as clearing one of them
    // would not clear the other.
    const cart = () => inApp(page, ({ state, cartRecord }) => [state.cart.uuid, cartRecord.cart?.notes])
    // Leaves traces of her wherever the app keeps something: cart notes, allergen filter, photo,
    // chat and downloads. Then it lets `next` end her stay and looks for what remains. Her first
    // name is in every text, so one pattern finds them all.
    const leaves = async (next: () => Promise<unknown>) => {
      await signIn(page, giulia)
      await fillCart(page)
      await inApp(page, async ({ CartService, state }) => {
        await CartService.updateCheckoutCart({ notes: 'Ginevra è allergica alle noci' })
        state.ALLERGEN_FILTER = [8]
      })
      await show(page, 'anagrafica.html')
      // Leaving before the photo has been stored would make the check below pass without anything
      // having been removed.
      await soon(async () => expect(await everythingKept(page)).toContain('foto_cliente.dlog ok'))
      await write(page, `${FOLDER}/chat/chat_7.txt`, 'Ciao Ginevra')
      await write(page, `${FOLDER}/downloads/notifiche.php`, '[{"titolo":"Per Ginevra"}]')
      await next()
      // `match` gives null when neither her name nor the photo is found. The check is repeated
      // until that is so, since files may go a little after the screen has changed.
      await soon(async () => expect((await everythingKept(page)).match(/Ginevra|foto_cliente/g)).toBeNull())
      expect([...(await cart()), await inApp(page, ({ state }) => state.ALLERGEN_FILTER)]).toEqual(['', undefined, []])
    }
    // The first sign-out meets a fault of the service, and everything of hers must be gone from
    // the device all the same.
    backend.fault('logout.php', { cut: 0, times: 1 })
    await leaves(() => inApp(page, ({ logout }) => logout()))
    expect(await urls(page)).toBe('home.html')
    // Here nobody signs out: the sign-in of another customer has to clear away the first one by
    // itself.
    await leaves(() => signIn(page, marco))
    expect(await who(page)).toBe('Marco')
    // What somebody has chosen before she signs in is hers.
    await inApp(page, ({ logout }) => logout())
    await fillCart(page)
    const [uuid] = await cart()
    await signIn(page, marco)
    // The cart filled by nobody in particular keeps its uuid when Marco signs in, in contrast to
    // the cart of a customer who leaves.
    expect([await who(page), ...(await cart())]).toEqual(['Marco', uuid, ''])
  })

  test('has gone from the disk when the screen says so, also from a full one, and when another takes her place', async ({
    backend,
  }) => {
    // A folder of its own on disk, so that a second browser can start with exactly what the first
    // one had written when it died.
    const profile = await mkdtemp(join(tmpdir(), 'lumenpass-'))
    const device = await createDevice({ service: backend.url })
    // Called again after the kill with the same folder and the same server. It gets past the first
    // screen, if there is one, and returns once home is shown.
    const start = async () => {
      const context = await chromium.launchPersistentContext(profile, { ...hiddenBrowser(), ...PHONE })
      await setClock(context)
      const page = await context.newPage()
      await page.goto(device.url)
      // A kill may have taken away that this has been pressed.
      const begin = page.getByRole('button', { name: 'Continua' })
      await begin.or(page.locator('#home_container')).waitFor()
      if (await begin.isVisible()) await begin.click()
      await home(page)
      return { context, page }
    }
    const signInAndOrder = async (page: Page) => {
      await signIn(page, customers(backend)[0])
      await fillCart(page)
    }
    const isNobodys = async (page: Page) =>
      expect([await who(page), await inApp(page, ({ state }) => state.cart.uuid)]).toEqual([false, ''])
    let { context, page } = await start()
    try {
      await signInAndOrder(page)
      // Not awaited, because the browser is killed while this may still be running. The rejection
      // that follows is swallowed, or it would fail the run.
      void inApp(page, ({ logout }) => logout()).catch(() => {})
      await waitForCustomer(page, false)
      // Listening starts before the kill, as the event could otherwise have passed already.
      const closed = context.waitForEvent('close')
      // The process id is not offered by the context, so it is asked of the browser itself, which
      // lists its processes by type.
      const system = await context.browser()?.newBrowserCDPSession()
      const { processInfo = [] } = (await system?.send('SystemInfo.getProcessInfo')) ?? {}
      // SIGKILL cannot be caught, so nothing can be written on the way out. What the next start
      // finds was on disk when the screen changed.
      process.kill(processInfo.find(({ type }) => type === 'browser')?.id as number, 'SIGKILL')
      await closed
      ;({ context, page } = await start())
      await isNobodys(page)

      await signInAndOrder(page)
      const { origin } = new URL(page.url())
      const session = await context.newCDPSession(page)
      // Called without a number it lifts the limit again.
      const setRoom = (quotaSize?: number) => session.send('Storage.overrideQuotaForOrigin', { origin, quotaSize })
      // With room for a single byte new data cannot be stored, so signing out must not depend on
      // writing something first.
      await setRoom(1)
      await inApp(page, ({ logout }) => logout())
      expect(await everythingKept(page)).not.toContain(customers(backend)[0].codice_chiaro)
      await restart(page)
      await isNobodys(page)

      await setRoom()
      await signInAndOrder(page)
      // Giulia has to be on the disk before it is full, or there would be nothing of hers for the
      // next sign-in to remove.
      await soon(async () => expect(await everythingKept(page)).toContain('dati.json {'))
      await setRoom(1)
      await signIn(page, customers(backend)[1])
      await waitForCustomer(page, 'Marco')
      await restart(page)
      // Marco was on screen but could not be stored. After the restart nobody is there, which is
      // right for him and also shows that Giulia has not come back.
      await isNobodys(page)
    } finally {
      // `context` is assigned anew after the kill, so this closes the browser that is running now.
      // The folder goes last, when nothing uses it any more.
      await context.close()
      await device.close()
      await rm(profile, { recursive: true, force: true })
    }
  })

  test.for(KINDS)('without a connection signs nobody out: %s', async (kind, { open, backend, context }) => {
    const page = await open(kind)
    await signIn(page, customers(backend)[0], kind)
    await write(page, `${FOLDER}/chat/chat_7.txt`, 'Ciao')
    expect(await who(page)).toBe('Giulia')
    // The whole of `app`, which only this test needs, comes over the network.
    await inApp(page, () => {})
    await context.setOffline(true)
    // Kept as a promise, since it does not end before the message has been answered. Awaiting it
    // here would wait for ever.
    const asked = inApp(page, ({ logout }) => logout())
    await page.getByText('Non riusciamo a collegarci').waitFor()
    await button(page, 'OK').click()
    await asked
    expect(await who(page)).toBe('Giulia')
    if (kind === 'app') return expect(await everythingKept(page)).toContain('Ciao')
    // There a new start asks the server who she is.
    await context.setOffline(false)
    // The service fails during the restart and is mended while the message is open, before the
    // button is pressed. So it is the second attempt that brings her back.
    const mended = backend.fault('login.php', { gone: true })
    await restart(page)
    await page.locator('.dialog').waitFor()
    mended()
    expect(await said(page, 'Riprova')).toContain('Per collegare la propria card è necessario essere connessi')
    await waitForCustomer(page, 'Giulia')
  })

  test('keeps the photo of who is there, however late another one comes', async ({ open, backend }) => {
    const [giulia, marco] = customers(backend)
    marco.foto = `${backend.url}/shop/logo.webp`
    const page = await open('app')
    // Giulia's photo is held back long enough for Marco to sign in and get his own. It then
    // arrives for somebody who is no longer there.
    backend.fault('shop/giulia.jpg', { delay: 1_500 })
    await signIn(page, giulia)
    await backend.waitFor('shop/giulia.jpg')
    await signIn(page, marco)
    const photo = await (await fetch(marco.foto)).text()
    const kept = () =>
      page.evaluate(
        async path => window.host && (await fetch(window.host.files.url(path))).text(),
        `${FOLDER}/foto_cliente.jpg`,
      )
    await soon(async () => expect(await kept()).toBe(photo))
    // The right photo is there already, so this waits out the whole delay of the other one before
    // looking again.
    await page.waitForTimeout(1_500)
    expect(await kept()).toBe(photo)
  })

  test('a late answer brings back nobody who has gone', async ({ open, backend }) => {
    const [giulia, marco] = customers(backend)
    const page = await open('app')
    // Starts a refresh of Giulia's data, lets `next` happen while the answer is still out, and
    // then waits for that answer to come in.
    const refreshWhile = async (next: () => Promise<unknown>) => {
      await signIn(page, giulia)
      const undo = backend.fault('login.php', { delay: 1_500 })
      // Signing in has used the same service already, so the refresh is the call after those
      // counted so far.
      const come = backend.waitFor('login.php', backend.called('login.php').length + 1)
      const refreshed = inApp(page, ({ dati_cliente_online }) => dati_cliente_online())
      await come
      // Lifted as soon as the request has arrived, so that a sign-in made by `next` is not delayed
      // as well.
      undo()
      await next()
      await refreshed
    }
    await refreshWhile(() => inApp(page, ({ logout }) => logout()))
    expect(await who(page)).toBe(false)
    await restart(page)
    expect(await who(page)).toBe(false)
    await refreshWhile(() => signIn(page, marco))
    expect(await who(page)).toBe('Marco')
    await restart(page)
    expect(await who(page)).toBe('Marco')
    // Nobody leaves this time. A number changed on the device meanwhile must not be overwritten by
    // the older answer.
    await refreshWhile(() => inApp(page, ({ updateLocalLoginData }) => updateLocalLoginData({ cellulare: 'new' })))
    expect(await inApp(page, ({ state }) => state.DATI?.cellulare)).toBe('new')
  })

  test('signs in whom a link names, whoever was about to sign in or out', async ({ open, backend }) => {
    const [giulia, { codice_chiaro: user, pin: password }] = customers(backend)
    const page = await open('app')
    const link = () => inApp(page, ({ run }, link) => run(link as Azione), { do: 'signIn', user, password })
    backend.fault('login.php', { delay: 1_000, times: 1 })
    // Left running, so that the link is followed while this sign-in waits for its delayed answer.
    // By the time the link gets its turn Giulia is there, which is why it asks before replacing
    // her.
    const first = signIn(page, giulia)
    await backend.waitFor('login.php')
    const followed = link()
    await first
    expect(await said(page, 'Sì')).toBe('Vuoi entrare come Marco Bellini?')
    await followed
    expect(await who(page)).toBe('Marco')
    backend.fault('logout.php', { delay: 1_000 })
    // The reverse order: the link comes while a sign-out is under way, and whom it names must be
    // there at the end.
    const left = inApp(page, ({ logout }) => logout())
    await backend.waitFor('logout.php')
    await link()
    await left
    expect(await who(page)).toBe('Marco')
  })

  test('signs out a customer who no longer exists, and nobody else', async ({ open, backend }) => {
    const [giulia, , withoutCard] = customers(backend)
    const page = await open('app')
    const refresh = () => inApp(page, ({ dati_cliente_online }) => dati_cliente_online())
    for (const customer of [giulia, withoutCard as Account]) {
      await signIn(page, customer)
      const { password } = customer
      // Three changes made elsewhere, one after the other: another password, another card number,
      // and the first password again. None of them may sign her out.
      const replaced = [{ password: 'changed elsewhere' }, { codice_chiaro: `9${customer.id}` }, { password }]
      for (const [points, change] of replaced.entries()) {
        // The index doubles as the balance, so the rounds expect 0, 1 and 2 points. A record that
        // was merely kept, and not fetched anew, would show the number of the round before.
        Object.assign(customer, change, { saldo_punti: `${points}` })
        // Round 0 asks for the refresh directly, the other two go through
        // `updateCustomerDataIfPossible`.
        await (points ? inApp(page, app => app.updateCustomerDataIfPossible()) : refresh())
        expect(await record(page)).toMatchObject({ nome: customer.nome, saldo_punti: points })
      }
      customer.stato = 'eliminato'
      await refresh()
      expect(await who(page)).toBe(false)
    }
    // Nor is she held back by a server that has no answer for her.
    await signIn(page, customers(backend)[1])
    backend.fault('logout.php', { status: 401 })
    await inApp(page, ({ logout }) => logout())
    expect(await who(page)).toBe(false)
  })
})
