import type { Page } from 'playwright-core'
import { describe, expect } from 'vitest'
import type { Backend } from '../backend/index'
import texts from '../public/lingua/it.lang.json'
import { button, choice, fill, KINDS, onward, restart, said, show, soon, test } from './app'
import { customers, everythingKept, record, signIn, signOut } from './customers'

const offer = (page: Page, id: string) => show(page, `coupon_new_dettaglio.html?id=${id}`, 'Dettaglio')
const panel = (page: Page) => page.locator('.coupon-panel')

/** What was sent as a code, each time. */
const codes = (backend: Backend, service: string) =>
  backend.called(service).map(({ fields }) => Object.fromEntries(fields).codice)

async function type(page: Page, code: string) {
  await page.locator('.dialog input').fill(code)
  await choice(page, 'OK').click()
}

/** Signs in with the form on screen; the web version then starts anew. */
async function signInHere(page: Page, { email = '', password = '' }) {
  await button(page, /e-mail/i).click()
  await fill(page, { email, password })
  await button(page, 'LOGIN').click()
}

describe.concurrent.for(KINDS)('in the %s', kind => {
  test('a customer signs in for a coupon, gets it by its code, and has it used once', async ({ open, backend }) => {
    const [giulia] = customers(backend)
    const page = await open(kind)
    await offer(page, '103')
    await button(page, 'Lo voglio').click()
    expect(await said(page)).toContain('è necessario effettuare il login')
    await signInHere(page, giulia)

    await button(page, 'Lo voglio').click()
    await type(page, 'gerani & co')
    expect(await said(page)).toContain('Questo codice non va bene')
    expect(codes(backend, 'coupon_new_check_codice.php')).toEqual(['gerani & co'])
    await button(page, 'Lo voglio').click()
    await type(page, 'GLICINE')
    await onward(page).click()

    const [{ id, code }] = backend.coupons.copies
    await page.locator('.till-code').getByText(code).waitFor()
    expect(await page.locator('.till-code .bars').boundingBox()).toMatchObject({ height: 130 })
    await button(page, 'Usa adesso').click()
    await choice(page, 'No').click()
    await button(page, 'Usa adesso').click()
    await choice(page, 'Sì').click()
    await type(page, '0000')
    await said(page)
    expect(backend.called('coupon_new_usa.php')).toEqual([])
    await button(page, 'Usa adesso').click()
    await choice(page, 'Sì').click()
    await type(page, '7391')
    await onward(page).click()
    await page.getByText('La parola della settimana').waitFor()
    expect(codes(backend, 'coupon_new_usa.php')).toEqual(['7391'])

    await show(page, `coupon_new_assegnati_dettaglio.html?id=${id}`)
    await panel(page)
      .getByText(/^Usato il \d\d\//)
      .waitFor()
    expect(await panel(page).getByRole('button').count()).toBe(0)
  })

  test('a payment counts, though its window was closed by hand', async ({ open, backend }) => {
    const [giulia] = customers(backend)
    const page = await open(kind)
    await signIn(page, giulia, kind)
    await offer(page, '104')
    await button(page, 'ACQUISTA').click()
    const pay = async () => {
      const popup = page.waitForEvent('popup')
      await button(page, 'Carta o PayPal').click()
      if (kind === 'web') await button(page, 'Prosegui').click()
      const bank = await popup
      await button(bank, /Paga/).waitFor()
      return bank
    }
    await (await pay()).close()
    const bank = await pay()
    await bank.evaluate(url => fetch(url, { method: 'POST', body: new URL(url).searchParams }), bank.url())
    await bank.close()
    await onward(page).click()
    await page.getByText('Cena per due, in due').waitFor()
    expect(backend.coupons.copies.filter(({ offer }) => offer.id === '104')).toHaveLength(1)
  })

  test('credit that is spent on a coupon is gone from every screen', async ({ open, backend }) => {
    const [giulia] = customers(backend)
    const page = await open(kind)
    await signIn(page, giulia, kind)
    await offer(page, '104')
    await button(page, 'ACQUISTA').click()
    await button(page, 'Prepagato').click()
    expect(await said(page)).toContain('Il credito della tua card non basta')
    giulia.saldo_credito = '60'
    await button(page, 'Prepagato').dblclick()
    await onward(page).click()
    await page.locator('.till-code').waitFor()
    await soon(async () => expect((await record(page))?.saldo_credito).toBe('11.00'))
  })

  test('a friend’s code waits for the sign-in, and brings something to both', async ({ open, backend }) => {
    const [giulia, marco] = customers(backend)
    const page = await open(kind)
    await offer(page, '105')
    await button(page, 'Lo voglio').click()
    await type(page, 'MARCO-1002')
    await said(page)
    await signInHere(page, giulia)
    await button(page, 'Lo voglio').click()
    await onward(page).click()
    await page.locator('.till-code').waitFor()
    expect(marco.saldo_punti).toBe('1335')
    expect(codes(backend, 'coupon_new_check_codice.php')).toEqual(['MARCO-1002'])
    expect(await page.evaluate(() => localStorage.coupon_autenticati)).toBe('[]')
  })
})

describe.concurrent('a coupon', () => {
  test('comes with the registration that it was the reason for', async ({ open, backend }) => {
    const [, marco] = customers(backend)
    backend.shop.opzioni.paginarichiedi = '1'
    const page = await open('app')
    await offer(page, '105')
    await button(page, 'Lo voglio').click()
    await type(page, 'marco-1002')
    await said(page)
    await button(page, 'Accedi con la tua card').click()
    await page.locator('#amico').waitFor()
    const [nuova_password, email] = ['lasagne', 'nadia.serra@example.com']
    await fill(page, { nome: 'Nadia', cognome: 'Serra', telefono: '3331234567', email, nuova_password })
    await fill(page, { ripeti_password: nuova_password })
    for (const box of await page.getByRole('checkbox').all()) await box.check()
    await page.locator('button[type=submit]:visible').click()
    await onward(page).waitFor()
    const hers = () => backend.coupons.copies.filter(({ offer }) => offer.id === '105')
    expect(hers()).toEqual([])
    await fetch(backend.letters[0]?.link ?? '')
    expect(hers()).toHaveLength(1)
    expect(marco.saldo_punti).toBe('1335')
  })

  test('that she cannot have says why, and leaves the button to her', async ({ open, backend }) => {
    const [giulia] = customers(backend)
    const page = await open('app')
    await signIn(page, giulia)
    await offer(page, '101')
    const answers: [answer: object | string, text: string][] = [
      [{ message: 'no_cliente' }, texts.servizio_non_disponibile],
      [{ message: 'no_qnt' }, texts.coupon_esaurito],
      [{ message: 'no_sesso_f' }, 'Questo coupon è per le signore.'],
      [{ message: 'no_sesso_m' }, 'Questo coupon è per i signori.'],
      [{ message: 'err_paypal', message_alert: 'Paga alla cassa.' }, 'Paga alla cassa.'],
      [{ message: 'err_paypal' }, texts.servizio_non_disponibile],
      [{ message: 'chissà' }, texts.servizio_non_disponibile],
      ['<h1>Manutenzione</h1>', texts.coupon_err4],
    ]
    for (const [answer, text] of answers) {
      const body = typeof answer === 'string' ? answer : JSON.stringify(answer)
      backend.fault('coupon_new_ottieni.php', { body, times: 1 })
      await button(page, 'Lo voglio').click()
      expect(await said(page)).toBe(text)
    }
    Object.assign(backend.coupons.offers[0], { left: 0 })
    await button(page, 'Lo voglio').click()
    expect(await said(page)).toBe(texts.coupon_esaurito)
    await page.locator('.coupon-ribbon.esaurito').waitFor()
    expect(await panel(page).count()).toBe(0)
  })

  test('leaves nothing on the device of who signs out', async ({ open, backend }) => {
    const [giulia] = customers(backend)
    const page = await open('app')
    await offer(page, '105')
    await button(page, 'Lo voglio').click()
    await type(page, 'MARCO-1002')
    await said(page)
    await signIn(page, giulia)
    await page.locator('.coupon-front').waitFor()
    const { id, code } = backend.coupons.copies[0]
    await show(page, `coupon_new_assegnati_dettaglio.html?id=${id}`)
    await soon(async () => expect(await everythingKept(page)).toContain(code))
    expect(await everythingKept(page)).toContain('MARCO-1002')
    await signOut(page)
    expect(await everythingKept(page)).not.toMatch(new RegExp(`${code}|MARCO-1002`))
  })

  test('that is to come can be had from its moment on', async ({ open, backend }) => {
    const [giulia] = customers(backend)
    const page = await open('app')
    await signIn(page, giulia)
    const coming = backend.coupons.offers.find(({ id }) => id === '107')
    Object.assign(coming ?? {}, { arrives: Date.now() - backend.coupons.opened + 600_000 })
    await page.clock.install()
    await offer(page, '107')
    await panel(page)
      .getByText(/^00:09:\d\d$/)
      .waitFor()
    expect(await panel(page).getByRole('button').count()).toBe(0)
    backend.coupons.now = () => Date.now() + 600_000
    await page.clock.runFor(600_000)
    await button(page, 'Lo voglio').click()
    await onward(page).waitFor()
  })
})

describe.concurrent('a lost answer', () => {
  test('is asked for before anything is bought again', async ({ open, backend }) => {
    const [giulia] = customers(backend)
    giulia.saldo_credito = '60'
    const page = await open('app')
    await signIn(page, giulia)
    await offer(page, '104')
    await button(page, 'ACQUISTA').click()
    backend.fault('coupon_acquista_prepagato.php', { cut: 0 })
    const mended = backend.fault('coupon_new.php', { gone: true })
    await button(page, 'Prepagato').click()
    await said(page)
    await panel(page).getByText('forse il coupon è già tuo').waitFor()
    mended()
    await button(page, 'Riprova').click()
    await onward(page).waitFor()
    expect(giulia.saldo_credito).toBe('11.00')
    expect(backend.called('coupon_acquista_prepagato.php')).toHaveLength(1)
  })

  test('leaves no coupon that could be used twice, also after a restart', async ({ open, backend }) => {
    const [giulia] = customers(backend)
    const page = await open('app')
    await signIn(page, giulia)
    const { id, code } = backend.coupons.copies[0]
    const own = `coupon_new_assegnati_dettaglio.html?id=${id}`
    await show(page, own)
    await button(page, 'Usa adesso').click()
    await choice(page, 'Sì').click()
    backend.fault('coupon_new_usa.php', { cut: 0 })
    const mended = backend.fault('coupon_new.php', { gone: true })
    await type(page, '2846')
    await said(page)
    await restart(page)
    await show(page, own)
    await page.locator('.till-code').getByText(code).waitFor()
    await panel(page).getByText('forse questo coupon è già stato usato').waitFor()
    expect(await button(page, 'Usa adesso').count()).toBe(0)
    mended()
    await button(page, 'Riprova').click()
    await onward(page).waitFor()
  })
})
