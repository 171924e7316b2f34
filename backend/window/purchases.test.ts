/*
 * Runs the app's own cart code against a real backend over HTTP and checks that both come to the
 * same orders, totals and refusals. Before each test a fresh backend starts with its clock held at
 * noon, and the app's shared state and choices are set to match. A cart is filled from what the
 * server offers, turned into an order by the app's code and posted; the tests then look at the raw
 * answer and at the backend's list of purchases. Some change wares, options, customer or clock in
 * between, directly in the running backend.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { plainGroups } from '../../src/basket/attributes'
import { COURIER, choices, PICKUP, readCoupons, readSlots, resetChoices, totalsOf } from '../../src/basket/choices'
import { type Attribute, attributesOf, type Cart, emptyCart, recounted } from '../../src/basket/lines'
import { orderOf } from '../../src/basket/order'
import { state } from '../../src/kernel/state'
import { readPurchaseRecord } from '../../src/purchases/purchase'
import { chosenForm, readProductDetail } from '../../src/window/productDetail'
import { offerOf } from '../../src/window/products'
import { type Backend, createBackend } from '../index'
import type { Ware } from '../shop/wares/types'

/**
 * Local time, with months counted from 0: the 2nd of January. The day matters where an order falls
 * due on the next one.
 */
const NOON = new Date(2027, 0, 2, 12).getTime()
const MINUTE = 60_000

let backend: Backend
let who: Backend['accounts'][number]
beforeEach(async () => {
  backend = await createBackend({ shop: 'lorvani' })
  // Times offered, opening hours and due times are reckoned from this function, so a test moves
  // time by replacing it.
  backend.kitchen.now = () => NOON
  who = backend.accounts[0]
  // The choices belong to an app module and outlive a test; without this, a coupon or payment
  // chosen in one would reach the next.
  resetChoices()
  // The app gets the backend's own shop and account, not a second set of data that could differ
  // from them.
  Object.assign(state, { GRUPPO: backend.shop, LOGIN: true, DATI: who })
})
afterEach(() => backend.close())

type Fields = Record<string, string | number>

/**
 * The token is written after the fields and so wins over one among them. Only a token left out
 * becomes that of the customer: an empty string stays empty and asks without an account.
 */
async function ask(service: string, fields: Fields = {}, token = who.token) {
  const body = new URLSearchParams({ ...fields, token } as Record<string, string>)
  const answer = await fetch(`${backend.url}/app/webservice/${service}`, { method: 'POST', body })
  return answer.text()
}
const read = async (service: string, fields?: Fields) => JSON.parse(await ask(service, fields))
const coupons = async () => readCoupons(await read('carrello_coupon.php')).coupon
/**
 * The answer stays plain text, because it may be a bare word such as "ok", a refusal with a
 * prefix, or JSON that asks about changes.
 */
const order = (cart: object, more: Fields = {}) =>
  ask('ordine_web.php', { tipo: 'nuovo', json_ordine: JSON.stringify(cart), ...more })

/**
 * Gives the ware that the backend itself holds, so setting its price changes what the shop sells
 * from then on. The cast hides that an unknown id gives undefined.
 */
const ware = (id: number) =>
  backend.windows.flatMap(({ pages }) => pages.flatMap(({ wares }) => wares)).find(one => one.id === id) as Ware

type Item = [id: string, quantity: number, choice?: string]

/** Fills a cart as the app does: with the products as they come, and "+burrata −burro" for what is chosen. */
async function cartOf(...items: Item[]): Promise<Cart> {
  // Each product is asked for on its own and all at once; Promise.all below keeps them in the
  // order of the items.
  const prodotti = items.map(async ([id, qnt, choice = '']) => {
    const page = readProductDetail(await read('vetrina.php', { tipo: 'prodotto', prodotto: id }))
    // With the primary and secondary values that the page itself names, this is the form a
    // customer sees before choosing another.
    const { variant: product } = chosenForm(page, page.car_primaria?.val, page.car_secondaria?.val)
    const { nome, miniatura: img, attributi } = product
    const [{ attributes: offered }] = plainGroups(await read('attributi.php', { id: attributi }))
    // The sign for leaving out is a real minus, not a hyphen. "+burrata −formaggio" gives two
    // matches, and the first name still ends in a space, hence the trim.
    const chosen = [...choice.matchAll(/([+−])([^+−]+)/g)].map(([, sign, name]) => {
      const one = offered.find(one => one.nome === name.trim()) as Attribute
      return { ...one, action: sign === '+' ? ('add' as const) : ('rem' as const) }
    })
    // The offer is in cents but a cart holds euros: 980 becomes 9.8, which the server turns back
    // into cents to compare with its own price.
    return { id, nome, img, qnt, attributi, prezzo: offerOf(product).price / 100, ...attributesOf(chosen) }
  })
  return recounted({ ...emptyCart(), prodotti: await Promise.all(prodotti) })
}

const HOME = { strada: 'Via Zamboni 10', citta: 'Bologna', cap: '40126', campanello: 'Ferri', piano: '2' }
/**
 * Shared by courier and pickup, though only the courier makes cash cost extra: the server adds no
 * payment cost when the order is picked up.
 */
const cash = { payment: 'radiopagamentocontrassegno', address: HOME, time: 'appena_possibile' } as const
const courier = { ...cash, delivery: COURIER }
const pickup = { ...cash, delivery: PICKUP }

/**
 * The options are laid over those of the shop and the customer's fields over the account, before
 * the cart is filled. The total is in cents.
 */
type Case = {
  items: Item[]
  chosen: Partial<typeof choices>
  options?: object
  customer?: object
  coupon?: string
  total: number
}

// The phone and the server reckon by their own code: what was shown at the end is what the shop takes.
test.each<[string, Case]>([
  ['an offer, brought for cash', { items: [['1202', 4]], chosen: courier, total: 1810 }],
  ['the offer for cards', { items: [['1102', 2]], chosen: pickup, total: 1380 }],
  ['no card yet', { items: [['1102', 2]], chosen: pickup, customer: { codice_chiaro: 'temp1001' }, total: 1580 }],
  ['a variant', { items: [['1101-4', 1]], chosen: pickup, total: 2490 }],
  [
    'something added and left out',
    {
      items: [
        ['2101', 2, '+burrata −formaggio'],
        ['2101', 1],
      ],
      chosen: pickup,
      total: 2230,
    },
  ],
  [
    'a part of more than 1,000 € for the way',
    {
      items: [['1205', 1]],
      chosen: courier,
      options: { consegna_corriere_costo: '93.02', consegna_corriere_costo_tipo: 'perc' },
      total: 129_000 + 119_996 + 100,
    },
  ],
  ['a coupon', { items: [['1205', 1]], chosen: pickup, coupon: '3', total: 128_200 }],
  ['a coupon for a part', { items: [['1303', 6]], chosen: pickup, coupon: '2', total: 4104 }],
  [
    'what her card takes off, half a cent up',
    {
      items: [['1301', 1]],
      chosen: pickup,
      customer: { scontistica_nome: 'Amici', scontistica_perc: '12,5', scontistica_prep_nome: '' },
      total: 857,
    },
  ],
  [
    'what it takes off for who pays with it',
    {
      items: [['1301', 1]],
      chosen: { ...pickup, payment: 'radiopagamentoprepagata' },
      customer: {
        scontistica_nome: 'Amici',
        scontistica_perc: 5,
        scontistica_prep_nome: 'Card',
        scontistica_prep_perc: 10,
      },
      total: 882,
    },
  ],
])('the phone and the shop agree: %s', async (_, { items, chosen, options, customer, coupon = '', total }) => {
  // Changed in place, so that the app's state, which was given these objects, and the server start
  // from the same rules.
  Object.assign(backend.shop.opzioni, options)
  Object.assign(who, customer)
  // The coupons are read after the customer has been changed, and must be among the choices before
  // the app adds up its total.
  Object.assign(choices, chosen, { coupons: await coupons() })
  const cart = { ...(await cartOf(...items)), coupon, negozio: '1' }
  // First the phone's sum, then the server's, against one number. For a card of 12,5 % on 980 the
  // server takes (980 × 1250 + 5000) / 10000 = 123 off, which leaves 857.
  expect(totalsOf(choices, cart).total).toBe(total)
  // "ok" says more than that the order was taken: had the delivery, the payment or the card's
  // discount cost otherwise than the cart says, the answer would be a question instead.
  expect(await order(orderOf(cart))).toBe('ok')
  expect(backend.purchases.list.at(-1)?.total).toBe(total)
})

/** An order as the app would send it now. */
async function ready(items: Item[], chosen: Partial<typeof choices> = pickup, more: object = {}) {
  // Merges into the choices, so coupons put there earlier stay. It has to come before orderOf,
  // which is handed the cart alone.
  Object.assign(choices, chosen)
  return orderOf({ ...(await cartOf(...items)), negozio: '1', ...more })
}
/**
 * Orders made while the clock stands at noon. Past ones lie at least a week back; one made after a
 * test has moved the clock is not found here either.
 */
const taken = () => backend.purchases.list.filter(({ time }) => time === NOON)

test('an order is made once, however often it is sent, and pays with credit and coupon once', async () => {
  who.saldo_credito = '30'
  Object.assign(choices, { coupons: await coupons() })
  const cart = await ready([['1301', 2]], { ...pickup, payment: 'radiopagamentoprepagata' }, { coupon: '1' })
  const name = { richiesta: 'a1', invio: 'x' }
  // Three sendings at the same moment, the last with another "invio". The "richiesta" they share
  // is what makes them one order, and each is still told "ok".
  const answers = await Promise.all([order(cart, name), order(cart, name), order(cart, { ...name, invio: 'y' })])
  expect(answers).toEqual(['ok', 'ok', 'ok'])
  expect(taken().map(({ total }) => total)).toEqual([1660])
  // Taken off once: 30.00 − 16.60 = 13.40. The coupon that was used is gone from the list, too.
  expect(who.saldo_credito).toBe('13.40')
  expect((await coupons()).map(({ id }) => id)).toEqual(['2', '3'])

  const { elenco, paginazione } = await read('ordine_web.php', { tipo: 'elenco' })
  expect(elenco[0]).toMatchObject({ richiesta: 'a1', totale: '16.60', stato: 'Ricevuto' })
  const second = await read('ordine_web.php', { tipo: 'elenco', paginazione })
  // Fourteen in all: the new one and thirteen of the fifteen past orders, as those with index 5
  // and 11 belong to the second customer. The page mark from the first answer asks for the rest.
  expect([elenco.length, second.elenco.length, second.paginazione]).toEqual([10, 4, 'no'])
  // Nobody else sees it, by whatever number.
  const other = backend.accounts[2].token
  // The third account has no past orders, so whatever it were shown would be somebody else's.
  // Reading gives an empty answer, while writing a note gives "errore".
  for (const fields of [{ tipo: 'elenco' }, { tipo: 'dettaglio', dettaglio: elenco[0].id }] as Fields[])
    for (const token of [other, '']) expect(await ask('ordine_web.php', fields, token)).toBe('')
  expect(await ask('ordine_web.php', { tipo: 'nota', dettaglio: elenco[0].id, nota: 'mio' }, other)).toBe('errore')
  // Without a name of its own it is another one each time.
  const plain = await ready([['1301', 1]])
  // Paid in cash, as ready falls back to pickup, so the credit spent above does not matter. With
  // the first order that makes three.
  expect([await order(plain), await order(plain), taken().length]).toEqual(['ok', 'ok', 3])
})

test('what has changed since she saw it is said first, and taken when she sends it again', async () => {
  // The cart has to be filled before the shop changes, for it carries the prices she has seen.
  const cart = await ready([
    ['1303', 1],
    ['1302', 1, ''],
  ])
  ware(1303).price = 800
  const page = backend.windows[0].pages[2]
  page.wares = page.wares.filter(({ id }) => id !== 1302)
  // The second field holds what the app must send along to accept exactly these changes.
  const { message, queryStringAddition } = JSON.parse(await order(cart))
  // Amounts are written with a space that does not break; it is made a plain one so that the
  // pattern can be read.
  expect(message.replaceAll('\u00a0', ' ')).toMatch(
    /^Tortelloni di ricotta: il prezzo è ora 8,00 € \(prima 7,60 €\)\.<br>Tagliatelle all’uovo: non c’è più\.<br>Il totale è ora <b>8,00 €<\/b>/,
  )
  const accepted = Object.fromEntries(new URLSearchParams(queryStringAddition))
  expect(taken()).toEqual([])
  // Her consent is bound to the changes and the total she was shown. At 9,00 € both differ, so she
  // is asked again; back at 8,00 € the same consent fits and the order is taken.
  ware(1303).price = 900
  expect(await order(cart, accepted)).toContain('9,00')
  ware(1303).price = 800
  expect(await order(cart, accepted)).toBe('ok')
  // The product that is gone has dropped out, and only the other is sold, at the new price.
  expect(taken()).toMatchObject([{ total: 800, lines: [{ name: 'Tortelloni di ricotta' }] }])
})

/**
 * Doorbell and floor are kept from HOME. Without them the order would be refused for missing
 * fields before its address is looked up.
 */
const FAR = { ...HOME, strada: 'Via Rizzoli 3', citta: 'Firenze', cap: '50122' }

// Each case must pass the checks that come before the one it is about. The courier with too little
// has a good address, as reach is checked before the minimum, and one piece at 9,80 € stays just
// below 10,00 €. Cases without choices are picked up and paid in cash.
test.each<[string, RegExp, Item[], Partial<typeof choices>?, object?]>([
  ['nothing in it', /Non hai ordinato nessun prodotto/, [['1301', 0]]],
  ['an address out of reach', /fuori dalla zona/, [['1301', 2]], { ...courier, address: FAR }],
  ['no floor', /Mancano campi/, [['1301', 2]], { ...courier, address: { ...HOME, piano: '' } }],
  ['too little for the courier', /spesa minima di 10,00/, [['1301', 1]], courier],
  ['a coupon for more', /spesa minima di 40,00/, [['1301', 1]], pickup, { coupon: '2' }],
  ['more than her credit', /credito non basta/, [['1301', 9]], { ...pickup, payment: 'radiopagamentoprepagata' }],
  ['PayPal without its page', /PayPal/, [['1301', 1]], { ...pickup, payment: 'radiopagamentopaypal' }],
  ['a time that is over', /per le 11:00/, [['1301', 1]], { ...pickup, time: '11:00' }],
  ['what only the other store has', /soltanto Lorvani Bolognina/, [['5101', 1]]],
])('refuses %s', async (_, reason, items, chosen, more) => {
  choices.coupons = await coupons()
  const answer = await order(await ready(items, chosen, more))
  // The prefix marks a refusal, unlike the question about changes, which can be accepted by
  // sending again.
  expect(answer).toMatch(/^mess_errore:/)
  expect(answer).toMatch(reason)
  expect(taken()).toEqual([])
})

test('nobody orders out of hours or without an account', async () => {
  const cart = await ready([['1301', 1]])
  expect(await ask('ordine_web.php', { tipo: 'nuovo', json_ordine: JSON.stringify(cart) }, '')).toMatch(/login/)
  // These hours run past midnight, so closed means after 02:00 and before 18:00, and noon is both.
  // Read as hours of a single day, no time could lie within them.
  backend.shop.opzioni.orario_disponibile_ordini = { da: '18:00', a: '02:00' }
  expect(await order(cart)).toBe('no_orario')
})

test('the times of a store are those still to come, at night those of the next day', async () => {
  const times = async (hour: number, store_id: string) => {
    // Counted from NOON and not from the clock as it stands, so every call lands on the same day
    // at the full hour.
    backend.kitchen.now = () => new Date(NOON).setHours(hour)
    const { esito, timeslots } = readSlots(await read('get_delivery_timeslots.php', { cart_type: 4, store_id }))
    return [esito, timeslots[0], timeslots[1]]
  }
  expect(await times(12, '2')).toEqual([true, 'appena_possibile', '12:45'])
  // At 14:00 "as soon as possible" is not offered, and the first time is two hours away.
  expect(await times(14, '2')).toEqual([true, '16:00', '16:15'])
  expect(await times(23, '')).toEqual([true, '08:00', '08:15'])
  // The clock still stands at 23:00 from the call before. Today's 08:15 is over, so the order
  // falls due on the 3rd.
  expect(await order(await ready([['1301', 1]], { ...pickup, time: '08:15' }))).toBe('ok')
  expect(backend.purchases.list.at(-1)?.due).toBe(new Date(2027, 0, 3, 8, 15).getTime())
  const store = backend.shop.negozi?.find(({ id }) => id === '2')
  // With pickup switched off the store offers no times at all: the answer is false and the list
  // empty, even at an hour that had some.
  if (store) store.takeaway = '0'
  expect(await times(12, '2')).toEqual([false, undefined, undefined])
})

test('an order goes its way by the clock: its states, its rider, and what is written about it', async () => {
  expect(await order(await ready([['1301', 2]], { ...courier, notes: '<b>Piano</b>' }))).toBe('ok')
  // Sets the clock to so many minutes after the order and reads the order and its rider anew.
  // Nothing else happens in between, so what differs comes from the time alone.
  const at = async (minutes: number) => {
    backend.kitchen.now = () => NOON + minutes * MINUTE
    const fields = { tipo: 'dettaglio', dettaglio: 'ultimo_ordine' }
    const { stati, note } = readPurchaseRecord(await read('ordine_web.php', fields))
    const rider = await read('ordine_recupera_posizione.php', { ordine: 'ultimo_ordine' })
    return { stato: stati.at(-1)?.stato, note: note[0].note, rider }
  }
  const first = await at(0)
  expect(first).toMatchObject({ stato: 'Ricevuto', rider: { esito: true, nascondiMarkerFattorino: true } })
  // The markup comes back as it was written, as plain data of the note. A minute later a second
  // note from the other sender follows it.
  expect(first.note).toEqual([{ mittente: 0, nota: '<b>Piano</b>', ora: '12:00' }])
  expect((await at(1)).note).toMatchObject([{ mittente: 0 }, { mittente: 1 }])
  const { rider } = await at(40)
  expect(rider).toMatchObject({ stato: 'In consegna', nascondiMarkerFattorino: false })
  expect(rider.posizione.ultimoAggiornamento).toBe('2027-01-02 12:40')
  // 40 minutes gone and 5 to come make the 45 of the whole way; at 45 the order is delivered and
  // there is no rider left to follow.
  expect(rider.consegna).toEqual({ ritardo: false, mancante: 5, passato: 40, totale: 45 })
  expect(await at(45)).toMatchObject({ stato: 'Consegnato', rider: { esito: false, stato: 'Consegnato' } })
})

test('the payment page makes the order that it was given, once it is paid', async () => {
  const page = `${backend.url}/app/webservice/ordine_checkout_paypal_1.2.php`
  const carrello = JSON.stringify(await ready([['1301', 1]], { ...pickup, payment: 'radiopagamentopaypal' }))
  // Extra fields come last and replace the usual ones, which lets the first call name a wrong
  // account and be sent to the page for cancelling.
  const open = async (more: Record<string, string> = {}) => {
    const account = String(backend.shop.opzioni.id_paypal)
    const query = new URLSearchParams({ account, carrello, token: who.token, richiesta: 'p1', ...more })
    return (await fetch(`${page}?${query}`)).text()
  }
  expect(await open({ account: 'altri' })).toContain('annulla.html')
  const question = await open()
  expect(question).toContain('9,80')
  // Paying sends nothing but the key found in the page. The cart is not sent again, so what is
  // made is the order the page was opened with.
  const body = new URLSearchParams({ chiave: /name="chiave" value="([^"]+)"/.exec(question)?.[1] ?? '' })
  // Opening the page, even with a good cart, makes no order yet.
  expect(taken()).toEqual([])
  const pay = () => fetch(page, { method: 'POST', body }).then(answer => answer.text())
  // Paid twice at once, both answers lead to the closing page, but the list below holds a single
  // order.
  expect(await Promise.all([pay(), pay()])).toEqual([
    expect.stringContaining('chiudi.html'),
    expect.stringContaining('chiudi.html'),
  ])
  // Opened again under the same "richiesta", the page does not ask for the money a second time.
  expect(await open()).toContain('chiudi.html')
  expect(taken()).toMatchObject([{ richiesta: 'p1', total: 980 }])
})

test('a shop window comes in chunks, and is searched by words without their accents', async () => {
  const [first] = backend.windows[0].pages
  // 41 wares make two full chunks of 20 and a last one of 1. The numbered names let a search find
  // either all of them or just one.
  first.wares = Array.from({ length: 41 }, (_, i) => ({ ...ware(1103), id: 9000 + i, name: `Caffè ${i} tostato` }))
  const chunk = async (fields: Fields) => {
    const { id, prodotti, paginazione } = await read('vetrina.php', fields)
    return [id, prodotti.length, paginazione]
  }
  expect(await chunk({ tipo: 'pagina', pagina: 11 })).toEqual(['11', 20, '2'])
  // Chunks count from 1, so asking for the first gives the same as naming none. The mark returned
  // is the next chunk, or "no" after the last.
  expect(await chunk({ tipo: 'pagina', pagina: 11, paginazione: 1 })).toEqual(['11', 20, '2'])
  expect(await chunk({ tipo: 'pagina', pagina: 11, paginazione: 3 })).toEqual(['11', 1, 'no'])
  // Case, accents and the order of the words make no difference. A search answers with the id of
  // the window, not of a page.
  expect(await chunk({ tipo: 'cerca', vetrina: 1, cerca: 'TOSTATO caffe' })).toEqual(['1', 20, '2'])
  // All words must be found: "caffe" alone would match 41 wares, and "40" leaves only the last.
  expect(await chunk({ tipo: 'cerca', vetrina: 1, cerca: 'caffe 40' })).toEqual(['1', 1, 'no'])
})
