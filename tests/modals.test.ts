/*
 * Opens the views and popups that ask the customer something, and checks what reaches their
 * confirmCallback. The answers are kept on the window of the page, where ask() starts a new list
 * for each view and answers() reads it back. Codes and gifts also go to the backend, whose
 * recorded requests show that repeated taps, keys and lost answers lead to a single order or
 * redemption.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { back, inApp, KINDS, said, settled, soon, test } from './app'
import { customers, signIn } from './customers'
import { happensOnce } from './once'

/**
 * A string has to match the whole name, case included; with a pattern, exact has no effect.
 */
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true })
/**
 * The window type declares no such property, hence Reflect.get. What comes back is a serialized
 * copy of the list in the page.
 */
const answers = (page: Page) => page.evaluate(() => Reflect.get(window, 'answers') as unknown[])

type Names =
  'InputModal' | 'PromptModal' | 'OptionsListModal' | 'ReedemCouponViaCodeModal' | 'InsertFriendReferralCodeModal'

/** Opens a view whose answers are kept in the page. */
async function ask(page: Page, view: Names, params: object = {}) {
  // A class cannot be passed into the page, so the view travels as its name and is looked up among
  // the exports of the app there.
  await inApp(
    page,
    async (app, { view, params }) => {
      const answers: unknown[] = []
      Object.assign(window, { answers })
      // The arguments are spread into the list: a callback called with two of them adds two
      // entries, which the test of the options counts on.
      const confirmCallback = (...answer: unknown[]) => answers.push(...answer)
      const modal = app[view] as typeof app.InputModal
      // The callback comes after the spread, so params cannot replace it.
      await app.NavigationService.push(modal, 'Una domanda', { ...params, confirmCallback })
    },
    { view, params },
  )
  await settled(page)
}

test('a text is handed over as it was typed, an empty one too, by key or by button', async ({ open }) => {
  const page = await open('web')
  await ask(page, 'InputModal', { message: 'Come <b>ti</b> chiami?', text: 'Ad', maxlength: 4 })
  // The message appears with its tags as plain text, unlike that of the options list below.
  await page.getByText('Come <b>ti</b> chiami?').waitFor()
  await page.keyboard.press('End')
  // 'Ad' and the typed text would make 'Ada <3'; at four characters the field stops at 'Ada ', and
  // the space at the end is handed over too.
  await page.keyboard.type('a <3')
  await page.keyboard.press('Enter')
  await page.locator('.ask input').fill('')
  await button(page, 'Conferma').click()
  expect(await answers(page)).toEqual(['Ada ', ''])

  await ask(page, 'PromptModal')
  // The line break is typed as Enter, which in this view starts a new line instead of confirming.
  await page.keyboard.type('Due\nrighe')
  // The input view from before may still hold a button of the same name, so the last one is taken.
  await button(page, 'Conferma').last().click()
  expect(await answers(page)).toEqual(['Due\nrighe'])
})

test('back asks before it gives up what has been written, and only then', async ({ open }) => {
  const page = await open('web')
  const views = () => inApp(page, ({ NavigationService }) => NavigationService.stack.length)
  // The text was given by the opener and has not been touched, so back closes the view without a
  // question.
  await ask(page, 'PromptModal', { text: 'Suonare piano' })
  await back(page)
  await soon(async () => expect(await views()).toBe(0))

  await ask(page, 'PromptModal')
  await page.keyboard.type('Allergica alle noci')
  // Three ways out lead to the same question: the app's back, the history of the browser and the
  // label in the header. After each No the text must still be there for the next round.
  for (const leave of [() => back(page), () => page.goBack(), () => page.locator('#header-label').click()]) {
    await leave()
    expect(await said(page, 'No')).toMatch(/non è ancora salvato/)
    expect(await page.locator('textarea').inputValue()).toBe('Allergica alle noci')
  }
  await back(page)
  await said(page, 'Sì')
  await soon(async () => expect(await views()).toBe(0))
})

test('options show their label, or their value, and come back as they were given', async ({ open }) => {
  const page = await open('web')
  // The cases are an option without a label, one whose value is null, and one whose label holds
  // markup that must show as text.
  const options = [
    { value: 'small' },
    { value: null, label: 'Nessuno' },
    { value: 3, label: '<i>Tre</i>', class: 'mine' },
  ]
  await ask(page, 'OptionsListModal', { message: 'Che <b>formato</b>?', options })
  expect(await page.locator('.ask b').textContent()).toBe('formato')
  for (const name of ['small', 'Nessuno', '<i>Tre</i>']) await button(page, name).click()
  // Each tap hands over the value and then the option, so three taps give six entries.
  expect(await answers(page)).toEqual(options.flatMap(option => [option.value, option]))
  expect(await page.locator('.ask .mine').count()).toBe(1)
})

test('a popup hands over a copy of what was chosen, once, or false', async ({ open }) => {
  const page = await open('app')
  const variations = [
    { nome: 'Sottile', addPrice: 0 },
    { nome: 'Alta', addPrice: 1.5 },
    { nome: 'Senza <b>', addPrice: -2 },
    { nome: 'Bufala', addPrice: 3, isIngredient: true },
  ]
  // The popup is built inside the page, since neither its class nor a callback can be passed from
  // the test.
  const show = (kind: 'rows' | 'variations') =>
    inApp(
      page,
      (app, { kind, variations }) => {
        const confirmCallback = (answer: unknown) => Object.assign(window, { answers: [answer] })
        const rows = [
          { description: 'Pranzo', id: 1 },
          { description: 'Cena', id: 2 },
        ]
        const popup =
          kind === 'rows'
            ? new app.OptionsPopupModal({ rows }, { title: 'Quale menù?', confirmCallback })
            : new app.MandatoryVariationPopupModal(
                { variationGroup: { description: 'Impasto', variations } },
                { confirmCallback },
              )
        return popup.showPopup()
      },
      { kind, variations },
    )
  await show('rows')
  // The second click falls on a popup that has already been answered.
  await button(page, 'Cena').dblclick()
  await soon(async () => expect(await answers(page)).toEqual([{ description: 'Cena', id: 2 }]))

  await show('variations')
  const rows = page.locator('.popup-rows button')
  // A surcharge of 0 adds no second line, 1.5 reads +1,50 and -2 reads -2,00; an ingredient shows
  // no price even though its addPrice is 3.
  expect(await rows.allInnerTexts()).toEqual(['Sottile', 'Alta\n+1,50', 'Senza <b>\n-2,00', 'Bufala'])
  await rows.nth(1).click()
  await soon(async () => expect(await answers(page)).toEqual([variations[1]]))
  // The close button and the back button of the device both answer false.
  for (const close of [() => button(page, 'Chiudi').click(), () => page.evaluate(() => window.device?.fire('back'))]) {
    await show('variations')
    await close()
    await soon(async () => expect(await answers(page)).toEqual([false]))
  }
})

test('a code is sent once however often it is tapped, typed or scanned, until one is taken', async ({
  open,
  backend,
}) => {
  const page = await open('app')
  await ask(page, 'ReedemCouponViaCodeModal')
  const redeem = button(page, 'Riscatta')
  // Enter closes the dialog, and waiting until it is gone keeps it from covering the next click.
  const refused = async (text: string) => {
    await page.getByText(text).waitFor()
    await page.keyboard.press('Enter')
    await page.locator('dialog').waitFor({ state: 'detached' })
  }
  await redeem.click()
  await refused('Scrivi prima il codice')
  // An empty code is refused before any request is made.
  expect(backend.called('out/coupons/redeem')).toEqual([])
  for (const [code, reason] of [
    ['nessuno', 'Non conosciamo questo codice'],
    ['FERRAGOSTO', 'già stato usato'],
  ]) {
    await page.locator('.code').fill(code)
    await redeem.click()
    await refused(reason)
  }

  // The answer is held for 500 ms, so that the second click and Enter arrive while the first
  // request is still under way.
  backend.fault('out/coupons/redeem', { delay: 500, times: 1 })
  await page.locator('.code').fill(' glicine')
  await redeem.dblclick()
  await page.keyboard.press('Enter')
  await soon(async () => expect(await answers(page)).toMatchObject([[{ coupon: { nome: 'Un dolce a scelta' } }]]))
  const sent = backend.called('out/coupons/redeem').map(call => new Map(call.fields).get('code'))
  // Two refused codes and one accepted make three requests, and the space before the last code is
  // sent as it was typed.
  expect(sent).toEqual(['nessuno', 'FERRAGOSTO', ' glicine'])

  const scan = button(page, 'Inquadra il QR code')
  // The scanner of the device is replaced by a function that returns the given text at once.
  const scans = (text: string | null) =>
    page.evaluate(text => void Object.assign(window.device ?? {}, { scan: () => text }), text)
  // A scan without a result must send nothing. The next one brings the requests from three to four
  // and the answers from one to two.
  await scans(null)
  await scan.click()
  await scans('TARVELLO10')
  await scan.click()
  await soon(async () => expect((await answers(page)).length).toBe(2))
  expect(backend.called('out/coupons/redeem')).toHaveLength(4)

  await signIn(page, customers(backend)[1])
  await ask(page, 'InsertFriendReferralCodeModal')
  await page.getByText('un calice per te e uno per lui', { exact: true }).waitFor()
  await page.keyboard.type('INES-0003')
  await page.keyboard.press('Enter')
  await refused('tutti gli amici che poteva')
  // This code is written in small letters and is still accepted.
  await page.locator('.code').last().fill('giulia-1001')
  await button(page, 'Applica').click()
  await soon(async () => expect(await answers(page)).toEqual([{ message: expect.stringContaining('Giulia') }]))
})

happensOnce('a gift voucher', {
  service: 'out/shop/gifts',
  // Fills in name, wrapping and delivery and stops before ordering, so that ask and count deal
  // with the order alone.
  async enter(page) {
    await inApp(page, ({ apri_remoto }) => apri_remoto('regali.html', 'Regali e codici'))
    await button(page, 'Scrivi per chi è').click()
    await settled(page)
    await page.keyboard.type('Marta')
    await page.keyboard.press('Enter')
    await settled(page)
    await button(page, 'Scegli la confezione').click()
    await page.getByText('Scatola di latta').click()
    await button(page, 'Scegli la consegna').click()
    await settled(page)
    await button(page, 'A sorpresa, insieme al dolce').click()
    await settled(page)
  },
  ask: page => button(page, 'Ordina per 34,50 €').click(),
  // Requests to this address with another method are left out, because a POST is what places an
  // order.
  count: backend => backend.called('out/shop/gifts').filter(({ method }) => method === 'POST').length,
  told: 'Il regalo per Marta è in preparazione',
  isUnique: true,
})

test.for(KINDS)(
  'a gift from the %s: every answer shows on the card, and a lost one costs no second voucher',
  async (kind, { open, backend }) => {
    const page = await open(kind)
    await inApp(page, ({ apri_remoto }) => apri_remoto('regali.html', 'Regali e codici'))
    // A double tap here, and again on the delivery below, must not open a second view or skip one.
    await button(page, 'Scrivi per chi è').dblclick()
    await settled(page)
    await page.keyboard.type('Marta <b>B.</b>')
    await page.keyboard.press('Enter')
    await page.getByText('per Marta <b>B.</b>').waitFor()
    await settled(page)
    await button(page, 'Scegli la confezione').click()
    await page.getByText('Scatola di latta').click()
    await button(page, 'Scegli la consegna').click()
    await settled(page)
    await button(page, 'A sorpresa, insieme al dolce').dblclick()
    await settled(page)
    await page.getByLabel('Importo').click()
    // The digits are read as cents: 4250 becomes 42,50, and the remaining 4,50 makes up the total
    // of 47,00.
    await page.keyboard.type('4250')

    const order = button(page, 'Ordina per 47,00 €')
    // The first answer gets lost on the way, yet the gift must be reported as ordered with a
    // single POST.
    backend.fault('out/shop/gifts', { cut: 0, times: 1 })
    await order.dblclick()
    await page.getByText('Il regalo per Marta <b>B.</b> è in preparazione').waitFor()
    const orders = backend.called('out/shop/gifts').filter(call => call.method === 'POST')
    expect(orders).toHaveLength(1)

    // Whoever gets the voucher redeems its code.
    const code = await page.locator('.descrizione b').textContent()
    const paid = new URLSearchParams({ chiave: backend.key, buono: String(code) })
    // This request comes from the test and not from the page; it names the voucher by its code
    // before that code is redeemed.
    await fetch(`${backend.url}/app/webservice/negozio.php`, { method: 'POST', body: paid })
    await ask(page, 'ReedemCouponViaCodeModal')
    expect(await button(page, 'Inquadra il QR code').count()).toBe(kind === 'app' ? 1 : 0)
    await page.keyboard.type(String(code))
    await page.keyboard.press('Enter')
    // What is credited is the amount of 42.5, without the 4,50 that the order added.
    await soon(async () => expect(await answers(page)).toMatchObject([[{ creditoCaricato: 42.5 }]]))
  },
)
