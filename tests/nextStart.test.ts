/*
 * Restarts the app with various things left on the device: a lost customer file, a record that a
 * faulty server tried to change, a link, the card of an older app or an unfinished sign-in with
 * Google. Files and answers are prepared first, then restart() or the resume event makes the app
 * read them, and who() or record() tells which customer it ended up with. The order matters, since
 * what one start saves is where the next begins.
 */
import { describe, expect } from 'vitest'
import { inApp, restart, said, soon, test } from './app'
import { customers, everythingKept, FOLDER, proofOf, record, signIn, waitForCustomer, who, write } from './customers'

describe.concurrent('the next start', () => {
  test('without its customer file finds its customer by her card, and says when it cannot', async ({
    open,
    backend,
    context,
  }) => {
    const page = await open('app')
    await signIn(page, customers(backend)[0])
    // The file is emptied after it has been written; emptied too early, it would be filled again
    // by the sign-in.
    const lose = async () => {
      await soon(async () => expect(await everythingKept(page)).toContain(`dati.json {`))
      await write(page, `${FOLDER}/dati.json`, '')
    }
    await lose()
    await restart(page)
    expect(await who(page)).toBe('Giulia')
    await lose()
    await context.setOffline(true)
    await restart(page)
    await page.getByText('Per collegare la propria card è necessario essere connessi').waitFor()
    expect(await who(page)).toBe(false)
  })

  test('finds what the device knew of its customer, whatever a server in trouble has said of her', async ({
    open,
    backend,
    context,
  }) => {
    const [giulia, marco] = customers(backend)
    const page = await open('app')
    await signIn(page, giulia)
    const known = await record(page)
    // Both addresses give the same body, and both ways to refresh are called. A rejection is
    // swallowed, because what counts is the record that remains.
    const renew = (body: object) => {
      for (const name of ['login.php', 'dati_cliente_full.php']) backend.fault(name, { body: JSON.stringify(body) })
      return inApp(page, async ({ dati_cliente_online, updateLocalLoginDataFromRemote }) => {
        await dati_cliente_online()
        await updateLocalLoginDataFromRemote().catch(() => {})
      })
    }
    const { id, nome, codice_chiaro } = marco
    // The first body carries another customer's identity and the second lacks nearly everything;
    // neither may change the record.
    await renew({ ...known, id, nome, codice_chiaro, saldo_credito: 900 })
    await renew({ id: known?.id, token: known?.token })
    expect(await record(page)).toEqual(known)
    // An empty card code does not erase the known one, while the balance of 7 from the same answer
    // is taken over and outlives an offline start.
    await renew({ ...known, codice_chiaro: '', saldo_credito: 7 })
    await context.setOffline(true)
    await restart(page)
    expect(await record(page)).toMatchObject({ nome: 'Giulia', codice_chiaro: giulia.codice_chiaro, saldo_credito: 7 })

    await context.setOffline(false)
    // Together with this tipo_card the empty code is believed, and the card is removed.
    await renew({ ...known, codice_chiaro: '', tipo_card: 'nessuna card..' })
    expect((await record(page))?.codice_chiaro).toBe('')
  })

  test('asks the saved customer whether the one of a link may take her place', async ({ open, backend }) => {
    const [giulia, { codice_chiaro, pin }] = customers(backend)
    const page = await open('app')
    await signIn(page, giulia)
    const link = JSON.stringify(`tarvello://loginprimo=27_${codice_chiaro}_${pin}`)
    // The link was turned into a quoted literal above, so it can stand inside this source; it is
    // opened once the app is configured.
    const follow = `import { on } from 'app'; on('configured', () => window.handleOpenURL(${link}))`
    await write(page, '.tarvello/morvik/morvik/js/start.js', follow)
    // No comes first, because after Sì the saved customer would already be Marco.
    for (const [answer, name] of [
      ['No', 'Giulia'],
      ['Sì', 'Marco'],
    ] as const) {
      await restart(page)
      expect(await said(page, answer)).toBe('Vuoi entrare come Marco Bellini?')
      await waitForCustomer(page, name)
    }
  })

  test('takes over the card of an older app, once', async ({ open, backend }) => {
    const [{ codice_chiaro, pin }] = customers(backend)
    const page = await open('app')
    const imported = () =>
      page.evaluate(() => window.host?.files.read('.tarvello/card_ex_importata.log').catch(() => ''))
    const url = `http://www.tarvello.example/card.php?numerocarta=${codice_chiaro}|${pin}`
    await write(page, 'lumenpass/dati.txt', JSON.stringify({ url }))
    // With the clock of the page under control, the seconds of waiting can be skipped.
    await page.clock.install()
    let starts = 1
    /** The old card has its turn some seconds after everything else. */
    const startAgain = async () => {
      // Waits for the end of the current start, then for one more request after the restart: with
      // starts at 1, first for one call and then for two.
      await backend.waitFor('data_aggiornamento.php', starts++)
      await restart(page)
      await backend.waitFor('data_aggiornamento.php', starts)
      await page.clock.runFor(3_000)
    }
    // The first attempt gets a page of HTML instead of a customer. It must not count as done, so
    // the next start tries again and succeeds.
    const undo = backend.fault('login.php', { body: '<h1>Manutenzione</h1>' })
    await startAgain()
    await backend.waitFor('login.php')
    undo()
    await startAgain()
    await soon(async () => expect([await who(page), await imported()]).toEqual(['Giulia', 'ok']))
    await inApp(page, ({ logout }) => logout())
    // After the logout another start must neither sign the customer in nor ask the server.
    const asked = backend.called('login.php').length
    await startAgain()
    expect([await who(page), backend.called('login.php').length]).toEqual([false, asked])
  })

  test('finishes a sign-in with Google when it is opened again', async ({ open, backend }) => {
    const [giulia] = customers(backend)
    const page = await open('app')
    giulia.consenso_privacy = 1
    // Leaves the proof at the backend, sets the start of the sign-in back by the given minutes and
    // wakes the app, then waits until the stored session has been cleared.
    const comeBack = async (code: string, minutes: number) => {
      const fields = {
        code: await proofOf(backend, 'google', { id: code, email: code }),
        state: `customerUuid=${code}`,
      }
      const body = new URLSearchParams(fields)
      await fetch(`${backend.url}/app/webservice/postGoogleCustomer.php`, { method: 'POST', body })
      await page.evaluate(
        ([uuid, time]) => {
          localStorage.setItem('GOOGLE_LOGIN_SESSION_UUID', uuid as string)
          localStorage.setItem('GOOGLE_LOGIN_TIMESTAMP', String(time))
          window.device?.fire('resume')
        },
        [code, Date.now() - minutes * 60_000] as const,
      )
      await soon(async () => expect(await everythingKept(page)).not.toContain('GOOGLE_LOGIN'))
    }
    // The limit lies between these two ages: after 5.1 minutes the session is dropped without a
    // request, after 4.9 it is still completed.
    await comeBack(giulia.email, 5.1)
    expect(backend.called('getGoogleCustomer.php')).toEqual([])
    await comeBack(giulia.email, 4.9)
    await waitForCustomer(page, 'Giulia')
    // This address belongs to no known customer, so the app leads to the page where the data are
    // completed.
    await comeBack('new@example.com', 1)
    const address = () => inApp(page, ({ state }) => state.ultima_area)
    await soon(async () => expect(await address()).toBe('complete_unlogged_dynamic_customer_data.html'))
  })
})
