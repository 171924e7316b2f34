import type { Locator, Page } from 'playwright-core'
import { expect } from 'vitest'
import type { Backend } from '../backend/index'
import type { Account } from '../backend/people/accounts'
import { totalsOf } from '../backend/restaurant/prices'
import { button, fill, inApp, settled, show, soon, textOf } from './app'
import { waitForCustomer } from './customers'

/** What can be on screen, and what somebody does there who has never seen this shop. What stands first counts first. */
type Steps = [place: string, act: (at: Locator, page: Page) => Promise<unknown>][]

const top = '.modal-view:not([inert])'
const tap = (at: Locator) => at.click()

/** She does what the screen asks for next, until she is there. What no customer should read ends the errand. */
async function follow(page: Page, steps: Steps, end: string) {
  const read: string[] = []
  const taken: string[] = []
  const giveUp = async () => {
    throw new Error(`She gives up after ${taken.join(' → ')}: ${await page.locator('body').innerText()}`)
  }
  const places = page.locator([end, ...steps.map(([place]) => place)].join(', ')).filter({ visible: true })
  // What has been covered in the meantime is looked at anew.
  page.setDefaultTimeout(3_000)
  while (taken.length < 40) {
    await places.first().waitFor({ timeout: 15_000 }).catch(giveUp)
    await settled(page)
    const dialog = page.locator('.dialog-text')
    if (await dialog.isVisible()) read.push(await textOf(dialog))
    expect(read.join('\n')).not.toMatch(/non ha funzionato|connessione|undefined|NaN|null|&\w+;|non disponibile/)
    if (await page.locator(end).first().isVisible()) {
      expect(await page.locator('.result .descrizione').allInnerTexts()).not.toContain('')
      page.setDefaultTimeout(30_000)
      return read
    }
    for (const [place, act] of steps) {
      // The steps of a checkout stand side by side, and one is in view.
      const inView = page.locator(place).and(page.locator(':not([inert] *)'))
      const at = inView.filter({ visible: true }).first()
      if (!(await at.count())) continue
      taken.push(place)
      // Something else may have come over it meanwhile.
      await act(at, page).catch(failure => {
        if (failure.name !== 'TimeoutError') throw failure
      })
      break
    }
  }
  return giveUp()
}

const DIALOGS: Steps = [
  ['.dialog button:text-is("Sì")', tap],
  ['.dialog button:text-is("OK")', tap],
  ['#htmlAlertButton', tap],
  [
    '.dialog',
    async at => {
      throw new Error(`She cannot go on: ${await textOf(at)}`)
    },
  ],
]

/** By the form that every shop has that lets her in by her address. */
export async function signInByForm(page: Page, { email, password, nome }: Account) {
  await show(page, 'login.html')
  const steps: Steps = [
    [
      '#password',
      async at => {
        await fill(page, { email, password })
        await at.press('Enter')
      },
    ],
    ['button:has-text("e-mail")', tap],
  ]
  await follow(page, steps, '#home_container, .desktop-home, .result')
  await waitForCustomer(page, nome ?? '')
}

export type Way = 'takeAway' | 'delivery' | 'preorder'
const WAYS: Record<Way, string> = {
  takeAway: '#takeAwayButton',
  delivery: '#deliveryButton',
  preorder: '#preorderButton',
}

/** A dish, from the choice of how she wants it to the thanks of the shop. */
export async function orderDinner(page: Page, { kitchen }: Backend, way: Way) {
  const before = kitchen.orders.length
  await inApp(page, ({ apri }) => apri('selforder_select_order_type.html'))
  const steps: Steps = [
    ...DIALOGS,
    // What the shop has to know of a delivery.
    [
      `${top} .address-form`,
      async () => {
        const results = page.locator('.address-results button')
        if (!(await page.locator('#doorbell').isVisible())) {
          await page.getByRole('searchbox').fill('via zamboni 10')
          await page.getByRole('searchbox').press('Enter')
          await results.first().click()
        }
        for (const id of ['doorbell', 'floor', 'apartment'])
          if (await page.locator(`#${id}`).isVisible()) await page.locator(`#${id}`).fill('2')
        await button(page, 'Conferma').last().click()
      },
    ],
    [`${top} .checkout #placeholder:placeholder-shown`, at => at.fill('Anna')],
    [`${top} .checkout .timeslots:not(:has([aria-pressed=true])) button:enabled`, tap],
    [`${top} .checkout [role=radiogroup]:not(:has([aria-checked=true])) [role=radio]:not([aria-disabled=true])`, tap],
    [`${top}:has(.checkout) .confirm`, tap],
    // What she pays with, and whoever lays the table.
    [
      `${top} .number-form`,
      async (at, page) => {
        const exactly = at.locator('[type=checkbox]:not(:checked)')
        if (await exactly.count()) await exactly.check()
        await button(page, 'Conferma').last().click()
      },
    ],
    [`${top} .confirm`, tap],
    ['#checkoutButtonContainer:not(.empty)', tap],
    ['.product102 button', tap],
    ['.order-store', tap],
    ['.order-groups button', tap],
    ['.catalogue-choice button:last-child', tap],
    [WAYS[way], tap],
  ]
  // What is paid at the till is shown there by its code, if it has one.
  await follow(page, steps, '.result, .qr-code, .order-detail')
  await soon(() => expect(kitchen.orders.length).toBe(before + 1))
  const order = kitchen.orders.at(-1)
  expect(order && totalsOf(order.cart).dishes).toBeGreaterThan(0)
}

const euros = (text: string) => Number(/(\d+,\d\d) €/.exec(text)?.[1].replace(',', '.'))

/** Something from a shop window, up to the thanks of the shop. */
export async function buyGoods(page: Page, { purchases }: Backend, way: 'corriere' | 'ritiro') {
  const before = purchases.list.length
  await show(page, 'vetrina.html?id=1')
  let total = 0
  const steps: Steps = [
    ...DIALOGS,
    [
      '.purchase-summary',
      async (_, page) => {
        total = euros(await textOf(page.locator('#carrello_totale')))
        await page.locator('#pulsante_continua_ordine').click()
      },
    ],
    [`#radioconsegna${way}[aria-checked=false]`, tap],
    ['.delivery [role=radiogroup]:not(:has([aria-checked=true])) [role=radio]', tap],
    ['#scelta_pdv:has(option[value=""]:checked)', at => at.selectOption({ index: 1 })],
    ['#indirizzo_strada:placeholder-shown', at => at.fill('Via delle Acacie 8')],
    ['#indirizzo_citta:placeholder-shown', at => at.fill('Bologna')],
    ['#indirizzo_cap:placeholder-shown', at => at.fill('40138')],
    ['#indirizzo_campanello:placeholder-shown', at => at.fill('Ferri')],
    ['#indirizzo_piano:placeholder-shown', at => at.fill('2')],
    ['.purchase-payment [role=radiogroup]:not(:has([aria-checked=true])) [role=radio]', tap],
    ['#pulsante_continua_ordine', tap],
    ['#icona_carrello:not(.empty):has-text("2")', tap],
    ['.ware-tile .pulsante', tap],
  ]
  await follow(page, steps, '.result')
  await soon(() => expect(purchases.list.length).toBe(before + 1))
  expect(purchases.list.at(-1)?.total).toBe(Math.round(total * 100))
}

/** Holds out her card: its number, and what is on it. */
export async function showCard(page: Page, { codice_chiaro, saldo_punti }: Account) {
  await show(page, 'card.html')
  await soon(async () => expect(await textOf(page.locator('#main'))).toContain(codice_chiaro))
  expect(await textOf(page.locator('#main'))).toMatch(new RegExp(`\\b${saldo_punti}\\b`))
}

/** Takes a coupon that everybody may have. */
export async function takeCoupon(page: Page, { coupons }: Backend) {
  const before = coupons.copies.length
  await show(page, 'coupon_new_dettaglio.html?id=101')
  await follow(page, [...DIALOGS, ['.coupon-panel .pulsante', tap]], '.result')
  expect(coupons.copies.length).toBe(before + 1)
}

/** Has a prize for her points. */
export async function takePrize(page: Page, account: Account) {
  const before = Number(account.saldo_punti)
  await show(page, 'catalogo_premi.html')
  await follow(page, [...DIALOGS, ['.prize-page .pulsante:enabled', tap], ['.prize-row:visible', tap]], '.result')
  expect(Number(account.saldo_punti)).toBeLessThan(before)
}

/** An operator finds a card by its holder's name, and charges it. */
export async function charge(page: Page, { accounts }: Backend, { nome, cognome, pin }: Account) {
  const account = accounts.find(one => one.nome === nome) as Account
  const before = Number(account.saldo_credito)
  await inApp(page, ({ apri_remoto }) =>
    apri_remoto('cerca_card_per_nome_cognome.html?pagSuccessiva=pagamento_importo.html'),
  )
  const steps: Steps = [
    ...DIALOGS,
    [
      '#pin',
      async at => {
        await at.fill(pin)
        await at.press('Enter')
      },
    ],
    ['#euro_da_card[aria-disabled=false]', tap],
    [
      '#importo',
      async at => {
        await at.pressSequentially('1,50')
        await at.press('Enter')
      },
    ],
    [`.desk-name:has-text("${cognome}")`, tap],
    ['#cerca:placeholder-shown', at => at.fill(`${nome} ${cognome}`)],
  ]
  await follow(page, steps, '.result')
  expect(Math.round(100 * (before - Number(account.saldo_credito)))).toBe(150)
}
