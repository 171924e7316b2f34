/*
 * Tests getting, paying for and using coupons over HTTP, with a backend started anew for each test
 * and closed after it. ask posts a form and json parses the answer. The tests also reach into the
 * backend's accounts, offers and copies, to set up a state or to check what a request has left
 * behind. Since each test has its own backend, they can change credit and prices freely.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { type Backend, createBackend } from '../index'

let backend: Backend
beforeEach(async () => {
  backend = await createBackend()
})
afterEach(() => backend.close())

type Who = { token: string }

async function ask(service: string, { token }: Who, fields: Record<string, string> = {}) {
  // token and uuid come after the fields and win over them. All requests name the same device, so
  // only the token tells the customers apart.
  const body = new URLSearchParams({ ...fields, token, uuid: 'phone' })
  const answer = await fetch(`${backend.url}/app/webservice/${service}`, { method: 'POST', body })
  return answer.text()
}
const json = async (...asked: Parameters<typeof ask>) => JSON.parse(await ask(...asked))

test('nobody finds an operator’s code by trying', async () => {
  const [giulia, marco] = backend.accounts
  const check = async (who: Who, codice: string) => (await json('check_codice_operatore.php', who, { codice })).message
  for (let n = 1000; n < 1005; n++) expect(await check(giulia, String(n))).toBe('ko')
  // The right code must look as wrong to her as the five before it, while marco gets "ok" for the
  // same one.
  expect([await check(giulia, '7391'), await check(marco, '7391')]).toEqual(['ko', 'ok'])
})

test('a coupon is got once, however often it is asked for, and used once by an operator’s code', async () => {
  const [giulia, marco] = backend.accounts
  const wanted = { couponUuid: 'offerta-102' }
  const left = () => backend.coupons.offers.find(({ id }) => id === '102')?.left
  expect(await json('coupon_new_ottieni.php', { token: '' }, wanted)).toEqual({ message: 'no_cliente' })
  const { coupon, message } = await json('coupon_new_ottieni.php', giulia, wanted)
  expect(message).toBe('ok')
  expect(await json('coupon_new_ottieni.php', giulia, wanted)).toEqual({ message, coupon })
  // The stock is read after both requests, so a second copy taken for the repeated one would show
  // here.
  expect(left()).toBe(17)

  const use = (who: Who, codice: string) => json('coupon_new_usa.php', who, { coupon, codice })
  expect(await use(marco, '7391')).toEqual({ message: 'no_coupon' })
  // The wrong code has to be tried before the right one. Once the coupon is used, even the right
  // code is answered with "non_usabile".
  expect(await use(giulia, '0000')).toEqual({ message: 'non_usabile' })
  expect(await use(giulia, '7391')).toEqual({ message: 'ok' })
  expect(await use(giulia, '7391')).toEqual({ message: 'non_usabile' })
  const { coupon: used } = await json('coupon_new.php', giulia, { tipo: 'assegnati_usati', paginazione: '1' })
  expect(used[0]).toMatchObject({ id: coupon, usato: expect.stringMatching(/^\d\d\/\d\d\/\d{4}$/) })
})

test('who pays in two windows, or with her credit meanwhile, pays once', async () => {
  const [giulia] = backend.accounts
  giulia.saldo_credito = '50'
  const wanted = { couponUuid: 'offerta-104' }
  const begin = async () => new URL((await json('coupon_new_ottieni_paypal.php', giulia, wanted)).url)
  // Both pages are opened before anything is paid, so each must find out for itself whether there
  // is still something to pay.
  const [first, second] = [await begin(), await begin()]
  const pay = (page = first) => ask('paga.php', giulia, Object.fromEntries(page.searchParams))
  // The credit pays 49 of the 50, which leaves 1.00. The page that is still open must then charge
  // nothing.
  const { coupon } = await json('coupon_acquista_prepagato.php', giulia, wanted)
  expect(giulia.saldo_credito).toBe('1.00')
  expect(await pay()).toContain('Non ti abbiamo addebitato nulla')

  const copies = backend.coupons.copies.filter(({ offer }) => offer.id === '104')
  expect(copies.map(({ id }) => id)).toEqual([coupon])
  // Without the copy bought by credit, the first page can be paid. Paying it again leads to the
  // same closing page, but the last line of the test allows only one copy. The second page is
  // refused, and a new request is answered with a coupon.
  backend.coupons.copies = []
  expect(await pay()).toMatch(/chiudi\.html\?coupon=\d+/)
  expect(await pay()).toMatch(/chiudi\.html\?coupon=\d+/)
  expect(await pay(second)).toContain('Non ti abbiamo addebitato nulla')
  expect(await json('coupon_new_ottieni_paypal.php', giulia, wanted)).toMatchObject({ coupon: expect.any(String) })
  expect(backend.coupons.copies).toHaveLength(1)
})

test('who asks how a payment has ended hears of the coupon, and without a payment there will be none', async () => {
  const [giulia] = backend.accounts
  const begin = async (richiesta: string) => {
    const { url } = await json('coupon_new_ottieni_paypal.php', giulia, { couponUuid: 'offerta-104', richiesta })
    return () => ask('paga.php', giulia, Object.fromEntries(new URL(url).searchParams))
  }
  const endOf = (nome: string) => json('esito_richiesta.php', giulia, { nome })
  const late = await begin('one')
  // Asking for the outcome of an unpaid request settles it as "mai": paying its page afterwards
  // must charge nothing.
  expect(await endOf('one')).toEqual({ esito: 'mai' })
  expect(await late()).toContain('Non ti abbiamo addebitato nulla')
  const pay = await begin('two')
  await pay()
  const [{ id: coupon }] = backend.coupons.copies
  // The outcome is asked for twice, because reading it must not use it up.
  for (let i = 0; i < 2; i++)
    expect(await endOf('two')).toEqual({ esito: 'risposto', risposta: { message: 'ok', coupon } })
})

test('nobody pays a price that she has not seen', async () => {
  const [giulia] = backend.accounts
  giulia.saldo_credito = '90'
  const wanted = { couponUuid: 'offerta-104', prezzo: '49' }
  const { url } = await json('coupon_new_ottieni_paypal.php', giulia, wanted)
  // The price changes after the page was opened. The page goes on naming 49,00, while new requests
  // that still carry 49 are turned down by both ways of paying, and the credit stays untouched.
  Object.assign(backend.coupons.offers.find(({ id }) => id === '104') ?? {}, { reduced: 5900 })
  expect(await (await fetch(url)).text()).toContain('Paga 49,00')
  for (const service of ['coupon_new_ottieni_paypal.php', 'coupon_acquista_prepagato.php'])
    expect((await json(service, giulia, wanted)).message_alert).toContain('Il prezzo è appena cambiato')
  expect(giulia.saldo_credito).toBe('90')
})
