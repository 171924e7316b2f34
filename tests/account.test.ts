import type { Page } from 'playwright-core'
import { describe, expect } from 'vitest'
import type { Account } from '../backend/accounts'
import texts from '../public/lingua/it.lang.json'
import type { Azione } from '../src/kernel/actions'
import { button, inApp, KINDS, pageSource, restart, said, soon, test } from './app'
import { customers, enter, everythingKept, record, signIn, signOut, waitForCustomer, who } from './customers'

type App = typeof import('../src/app')

const FOLDER = '.tarvello/cards/card_0'
const write = (page: Page, path: string, text: string) =>
  page.evaluate(([path, text]) => window.host?.files.write(path, text as string), [path, text] as const)

describe.concurrent.for(KINDS)('a customer of the %s', kind => {
  const WAYS: [string, (app: App, giulia: Account) => unknown][] = [
    ['e-mail address', ({ login }, { email, password }) => login({ email, password })],
    ['card number', ({ login_card }, { codice_chiaro: ncard, password }) => login_card({ ncard, password })],
    ['card and PIN in a link', ({ run }, { codice_chiaro: user, pin }) => run({ do: 'signIn', user, password: pin })],
    ['e-mail address in a link', ({ run }, { email: user, password }) => run({ do: 'signIn', user, password })],
  ]
  test.for(WAYS)('signs in by %s, and stays so', async ([, work], { open, backend, context }) => {
    const [giulia] = customers(backend)
    giulia.password = ` & 100% +=" 'è' `
    // Four digits alone could stand in any picture or date that the device keeps.
    giulia.pin = 'pin 4821'
    const said: string[] = []
    const page = await open(kind)
    page.on('console', message => said.push(message.text()))
    await enter(page, kind, work, giulia)
    expect(await who(page)).toBe('Giulia')

    giulia.saldo_punti = '777'
    await restart(page)
    expect(await who(page)).toBe('Giulia')
    await soon(async () => expect(await inApp(page, ({ state }) => state.DATI?.saldo_punti)).toBe('777'))

    if (kind === 'app') {
      await context.setOffline(true)
      await restart(page)
      expect(await who(page)).toBe('Giulia')
    }
    const all = (await everythingKept(page)) + said.join()
    for (const secret of [giulia.token, giulia.password, giulia.pin]) expect(all).not.toContain(secret)
  })

  test('signs out, and is not there after a restart', async ({ open, backend }) => {
    const page = await open(kind)
    await signIn(page, customers(backend)[0], kind)
    await signOut(page, kind)
    expect(await who(page)).toBe(false)
    await restart(page)
    expect(await who(page)).toBe(false)
    if (kind === 'app') return
    expect(await page.evaluate(() => document.referrer)).not.toContain('numerocarta')
    await page.goBack()
    expect(page.url()).not.toContain('numerocarta')
  })
})

test.concurrent('a refused sign-in says why', async ({ open, backend }) => {
  const page = await open('web')
  const refused = async (email: string, password: string) => {
    await signIn(page, { email, password })
    return [await said(page), await inApp(page, ({ state }) => decodeURIComponent(state.ultima_area))]
  }
  const [giulia, , , luca, elena, paolo] = customers(backend)
  const resend = (way: string, { email }: Partial<Account> = {}) => `reinoltra_${way}_registrazione.html?email=${email}`
  const cases = [
    ['nobody@example.com', 'x', 'email_non_registrata', 'home.html'],
    [giulia.email, 'Margherita', 'err_password', 'home.html'],
    [luca?.email, luca?.password, 'login_clicca_sul_link', resend('email', luca)],
    [elena?.email, elena?.password, 'login_clicca_sul_link_sms', resend('sms', elena)],
    [
      paolo?.email,
      paolo?.password,
      'email_non_confermata',
      `conferma_email.html?email=no_conferma:${paolo?.email}:1006`,
    ],
  ]
  for (const [email = '', password = '', key = '', address] of cases)
    expect(await refused(email, password)).toEqual([texts[key as keyof typeof texts], address])

  const failures = [{ gone: true }, { status: 500 }, { body: '<style>p{margin:0}</style>' }, { body: '{"error":"x"}' }]
  for (const fault of failures) {
    const undo = backend.fault('login.php', fault as { gone: true })
    expect((await refused(giulia.email, giulia.password))[0]).toBe(texts.err_login)
    undo()
  }
  expect(await who(page)).toBe(false)
})

describe.concurrent('the installed app', () => {
  test('reads the QR code of a card', async ({ open, backend }) => {
    const [{ codice_chiaro, pin }] = customers(backend)
    const page = await open('app')
    const link = (card: string, pin: string) => inApp(page, ({ cardLink }, [a, b]) => cardLink(a, b), [card, pin])
    const scan = async (text: string, format = 'QR_CODE') => {
      const scanned = inApp(page, ({ login_card_barcode }, scan) => login_card_barcode(scan), { text, format })
      const dialog = page.locator('.dialog')
      await Promise.race([scanned, dialog.waitFor()])
      const answer = (await dialog.count()) ? await said(page) : ''
      await scanned
      return answer || inApp(page, ({ state }) => decodeURIComponent(state.ultima_area))
    }
    const own = await link(codice_chiaro, pin)
    expect(own).toMatch(/^http:\/\/card\.localhost:\d+\/\?27_2700010010014_4821$/)
    expect(await scan(own, 'EAN_13')).toBe('home.html')
    expect(await scan('http://elsewhere.example/?27_1_2')).toBe('home.html')
    expect(await scan('2700010010014')).toBe('Il QRcode letto non è di una nostra card')
    expect(await scan(await link(codice_chiaro, '0000'))).toBe('QRcode card non valido')
    expect(await scan(await link('99', '1'))).toBe('Il QRcode letto non corrisponde a nessuna delle nostre card')
    const inactive = await link('2700010010076', '7350')
    expect(await scan(inactive)).toBe('attiva_card.html')
    await page.getByText('2700010010076').waitFor()
    expect(await scan(own)).toBe('card.html')
    expect(await who(page)).toBe('Giulia')

    const numbers = [own, `${own}_1`, '2700010010014', own.replace('card.', 'other.')]
    expect(
      await inApp(page, ({ estraiCodiceCardDaQrcode }, all) => all.map(estraiCodiceCardDaQrcode), numbers),
    ).toEqual(['2700010010014', ...numbers.slice(1)])
  })

  test('keeps nothing of a customer for the next', async ({ open, backend }) => {
    const [giulia, marco] = customers(backend)
    // The shop's own pages tell of nobody with this name.
    giulia.nome = 'Ginevra'
    const page = await open('app')
    const leaves = async (next: () => Promise<unknown>) => {
      await signIn(page, giulia)
      await soon(async () => expect(await everythingKept(page)).toContain('foto_cliente.dlog ok'))
      await write(page, `${FOLDER}/chat/chat_7.txt`, 'Ciao Ginevra')
      await write(page, `${FOLDER}/downloads/notifiche.php`, '[{"titolo":"Per Ginevra"}]')
      await next()
      await soon(async () => expect((await everythingKept(page)).match(/Ginevra|foto_cliente/g)).toBeNull())
    }
    await leaves(() => inApp(page, ({ logout }) => logout()))
    await leaves(() => signIn(page, marco))
    expect(await who(page)).toBe('Marco')
  })

  test.for(KINDS)('without a connection signs nobody out: %s', async (kind, { open, backend, context }) => {
    const page = await open(kind)
    await signIn(page, customers(backend)[0], kind)
    await write(page, `${FOLDER}/chat/chat_7.txt`, 'Ciao')
    await context.setOffline(true)
    const asked = inApp(page, ({ logout }) => logout())
    await page.getByText('Non riusciamo a collegarci').waitFor()
    await button(page, 'OK').click()
    await asked
    expect(await who(page)).toBe('Giulia')
    if (kind === 'app') expect(await everythingKept(page)).toContain('Ciao')
  })

  test('keeps the photo of who is there, however late another one comes', async ({ open, backend }) => {
    const [giulia, marco] = customers(backend)
    marco.foto = `${backend.url}/shop/logo.svg`
    const page = await open('app')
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
    await page.waitForTimeout(1_500)
    expect(await kept()).toBe(photo)
  })

  test('a late answer brings back nobody who has gone', async ({ open, backend }) => {
    const [giulia, marco] = customers(backend)
    const page = await open('app')
    const refreshWhile = async (next: () => Promise<unknown>) => {
      await signIn(page, giulia)
      const undo = backend.fault('login.php', { delay: 1_500 })
      const come = backend.waitFor('login.php', backend.called('login.php').length + 1)
      const refreshed = inApp(page, ({ dati_cliente_online }) => dati_cliente_online())
      await come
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
    await refreshWhile(() => inApp(page, ({ updateLocalLoginData }) => updateLocalLoginData({ cellulare: 'new' })))
    expect(await inApp(page, ({ state }) => state.DATI?.cellulare)).toBe('new')
  })

  test('signs in whom a link names, whoever was about to sign in or out', async ({ open, backend }) => {
    const [giulia, { codice_chiaro: user, pin: password }] = customers(backend)
    const page = await open('app')
    const link = () => inApp(page, ({ run }, link) => run(link as Azione), { do: 'signIn', user, password })
    backend.fault('login.php', { delay: 1_000, times: 1 })
    const first = signIn(page, giulia)
    await backend.waitFor('login.php')
    await link()
    await first
    expect(await who(page)).toBe('Marco')
    backend.fault('logout.php', { delay: 1_000 })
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
    backend.fault('logout.php', { status: 401 })
    for (const customer of [giulia, withoutCard as Account]) {
      await signIn(page, customer)
      const { password } = customer
      const replaced = [{ password: 'changed elsewhere' }, { codice_chiaro: `9${customer.id}` }, { password }]
      for (const [points, change] of replaced.entries()) {
        Object.assign(customer, change, { saldo_punti: `${points}` })
        await (points ? inApp(page, app => app.updateCustomerDataIfPossible()) : refresh())
        expect(await record(page)).toMatchObject({ nome: customer.nome, saldo_punti: `${points}` })
      }
      customer.stato = 'eliminato'
      await refresh()
      expect(await who(page)).toBe(false)
    }
  })

  test('without its customer file finds its customer by her card, and says when it cannot', async ({
    open,
    backend,
    context,
  }) => {
    const page = await open('app')
    await signIn(page, customers(backend)[0])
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

  test('starts with the customer of a link in place of the saved one', async ({ open, backend }) => {
    const [giulia, { codice_chiaro, pin }] = customers(backend)
    const page = await open('app')
    await signIn(page, giulia)
    const link = JSON.stringify({ do: 'signIn', user: codice_chiaro, password: pin })
    await write(page, '.tarvello/morvik/morvik/js/start.js', `import { state } from 'app'; state.JS_INIT = ${link}`)
    const undo = backend.fault('login.php', { silent: true })
    await restart(page)
    expect(await who(page)).toBe(false)
    undo()
    await restart(page)
    expect(await who(page)).toBe('Marco')
  })

  test('keeps the customer of a link who comes while the saved one is restored', async ({ open, backend }) => {
    const [giulia, { codice_chiaro, pin }] = customers(backend)
    const page = await open('app')
    await signIn(page, giulia)
    const link = JSON.stringify({ do: 'signIn', user: codice_chiaro, password: pin })
    const start = `
      import { on, run, state } from 'app'
      on('configured', () => {
        const { reveal } = host.secrets
        host.secrets.reveal = async text => {
          while (!state.LOGIN) await new Promise(resolve => setTimeout(resolve, 20))
          return reveal(text)
        }
        run(${link})
      })`
    await write(page, '.tarvello/morvik/morvik/js/start.js', start)
    await restart(page)
    await page.waitForTimeout(500)
    expect(await who(page)).toBe('Marco')
  })

  test('takes over the card of an older app, once', async ({ open, backend }) => {
    const [{ codice_chiaro, pin }] = customers(backend)
    const page = await open('app')
    const imported = () =>
      page.evaluate(() => window.host?.files.read('.tarvello/card_ex_importata.log').catch(() => ''))
    const url = `http://www.tarvello.example/card.php?numerocarta=${codice_chiaro}|${pin}`
    await write(page, 'lumenpass/dati.txt', JSON.stringify({ url }))
    const undo = backend.fault('login.php', { body: '<h1>Manutenzione</h1>' })
    await restart(page)
    await backend.waitFor('login.php')
    undo()
    await restart(page)
    await soon(async () => expect([await who(page), await imported()]).toEqual(['Giulia', 'ok']))
    await inApp(page, ({ logout }) => logout())
    const asked = backend.called('login.php').length
    await restart(page)
    await page.waitForTimeout(3_000)
    expect([await who(page), backend.called('login.php').length]).toEqual([false, asked])
  })

  test('finishes a sign-in with Google when it is opened again', async ({ open, backend }) => {
    const [giulia] = customers(backend)
    const page = await open('app')
    giulia.consenso_privacy = 1
    const comeBack = async (code: string, minutes: number) => {
      const state = encodeURIComponent(`customerUuid=${code}&pid=27`)
      await fetch(`${backend.url}/app/webservice/postGoogleCustomer.php?code=${code}&state=${state}`)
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
    await comeBack(giulia.email, 5.1)
    expect(backend.called('getGoogleCustomer.php')).toEqual([])
    await comeBack(giulia.email, 4.9)
    await waitForCustomer(page, 'Giulia')
    await comeBack('new@example.com', 1)
    const address = () => inApp(page, ({ state }) => state.ultima_area)
    await soon(async () => expect(await address()).toBe('complete_unlogged_dynamic_customer_data.html'))
  })
})

test.concurrent('a first sign-in greets once, and an expired card offers its renewal', async ({
  open,
  backend,
  addPage,
}) => {
  const [giulia] = customers(backend)
  const once = { primo_login_bool: true, primo_login_mess: '10 punti per te' }
  Object.assign(backend.shop.opzioni, { rinnovo_card_scelta: 'manuale', mostra_credito: '0' })
  Object.assign(giulia, once, {
    custom_primo_mess: '<p>Benvenuta!</p><a class="pulsante">Avanti</a>',
    giorni_scadenza: '-1',
    rinnovabile: '1',
  })
  const page = await open('app')
  await addPage('card', pageSource('Card').replace('h(\'h2\', "Card")', 'h(app.CustomerSummary)'))
  await signIn(page, giulia)
  await page.getByText('10 punti per te').waitFor()
  await button(page, 'OK').click()
  await page.getByText('Avanti').click()
  Object.assign(giulia, { primo_login_mess: '', custom_primo_mess: '', saldo_punti: '1315' })
  const renewal = button(page, texts.marquee_rinnovo)
  await renewal.waitFor()
  await restart(page)
  expect(await page.locator('dialog').count()).toBe(0)

  giulia.giorni_scadenza = '10'
  await inApp(page, async ({ apri, updateCustomerDataIfPossible }) => {
    await apri('card.html')
    await updateCustomerDataIfPossible()
  })
  expect(await page.locator('#dati_cliente').innerText()).toMatch(
    /Ferri Giulia\s+card n\. 2700010010014\s+Tarvello Card\s+Scadenza: 31\/12\/2028\s+Saldo punti\s+1\.315$/,
  )
  expect(await renewal.count()).toBe(0)
})
