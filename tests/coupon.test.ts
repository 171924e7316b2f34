import type { Page } from 'playwright-core'
import { describe, expect } from 'vitest'
import type { Backend } from '../backend/index'
import { button, choice, fill, KINDS, onward, restart, said, show, test } from './app'
import { customers, signIn } from './customers'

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
    await button(page, 'annulla').click()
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
