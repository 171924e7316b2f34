/*
 * Walks a customer through whole visits to shops that are configured in many ways: she signs in,
 * shows her card and buys something. Each table lists, for one aspect of a shop, named functions
 * that change the back end. `shopsOf` has `inPairs` mix them, so that two settings that clash are
 * found without trying every combination. A mix is settled before the page is opened, because the
 * app reads the shop from there on.
 */
import { describe } from 'vitest'
import type { Backend } from '../backend/index'
import { CASH } from '../backend/shop/orderable'
import { test as appTest } from './app'
import { customers } from './customers'
import { buyGoods, orderDinner, showCard, signInByForm, type Way } from './errands'
import { noon } from './ordering'
import { inPairs, type Mix } from './pairs'

type Setting = (backend: Backend) => unknown
const asItIs: Setting = () => {}
/**
 * Takes the values now and returns the function that writes them later, once a test has its back
 * end. The other fields of `opzioni` stay as they are.
 */
const options =
  (values: Record<string, unknown>): Setting =>
  ({ shop }) =>
    Object.assign(shop.opzioni, values)
const checkout =
  (values: object): Setting =>
  ({ kitchen }) =>
    Object.assign(kitchen.checkout, values)
/**
 * The fault has no limit, so this style sheet is served for the whole test, an empty one included.
 */
const theme =
  (body: string): Setting =>
  backend =>
    backend.fault('app_tema.css.php', { body })
const takes =
  (kind: string): Setting =>
  ({ kitchen }) => {
    // Replaces the whole object instead of adding to it, so this one way of ordering is all that
    // the restaurant offers.
    kitchen.kinds = { [kind]: 1 }
  }

/** What every shop chooses for itself. */
const EVERY = {
  theme: {
    own: asItIs,
    classes: theme(
      `.colore, body { background: #20262e; color: #fff } .colore2 { background: #fff; color: #fff }
      .colore_pulsante { background: #ffd54a; color: #fff } .colore_titolo_articolo { color: #20262e }`,
    ),
    none: theme(''),
  },
  texts: {
    own: asItIs,
    none({ shop }: Backend) {
      // `Object.keys` is a finished list, so deleting in the loop skips no name.
      for (const name of Object.keys(shop)) if (name.startsWith('mess_')) Reflect.deleteProperty(shop, name)
    },
  },
  languages: { own: asItIs, none: options({ localizationUrl: undefined }) },
  currency: { sign: asItIs, entity: options({ valuta: '&euro;' }), none: options({ valuta: '', valuta_html: '' }) },
  form: { fixed: asItIs, own: options({ useDynamicCustomerForm: '1' }) },
  home: {
    tiles: asItIs,
    classic: options({ stile_home: 'classico', num_colonne_home: '3', layout_centrali: '0' }),
    bare: options({ header: '', texture: '', lumenpass_icon: '', visualizza_banner: 'no', visualizza_sponsor: 'no' }),
  },
  listed: {
    all: asItIs,
    none({ shop }: Backend) {
      for (const store of shop.negozi ?? []) store.in_area_web = '0'
    },
  },
}

/**
 * The first entry of each aspect is the plain one, and `shopsOf` leaves it out of the titles. Keep
 * it first when adding others.
 */
const RESTAURANT = {
  ...EVERY,
  kinds: {
    all: asItIs,
    takeAway: takes('enableTakeAway'),
    delivery: takes('enableDelivery'),
    preorder: takes('enablePreorders'),
    tables: takes('enableTableOrders'),
  },
  payments: {
    several: asItIs,
    one: checkout({ needsToSkipPaymentSelection: 1, defaultCartPayment: { id: CASH } }),
  },
  stores: {
    several: asItIs,
    one({ kitchen }: Backend) {
      // Cuts the list in place, so that everything holding this array sees the single store.
      kitchen.stores.length = 1
    },
    groups({ kitchen }: Backend) {
      kitchen.hasStoreGroups = true
    },
  },
  times: {
    chosen: asItIs,
    soonest: checkout({ pickFirstTimeslot: 1 }),
    none: checkout({ requireTimeslots: 0, showDaysPicker: 0 }),
  },
  question: { own: asItIs, none: checkout({ confirmOrderText: '' }) },
  orders: { new: asItIs, old: options({ useNewSelforderUx: '' }) },
}

/**
 * Has the aspects of every shop, but its own ways, times, payments and stores, all set through
 * `opzioni`.
 */
const DELICATESSEN = {
  ...EVERY,
  ways: {
    both: asItIs,
    corriere: options({ consegna_ritiro: '0' }),
    ritiro: options({ consegna_corriere: '0' }),
  },
  times: { chosen: asItIs, none: options({ consegna_corriere_orario: '0', consegna_ritiro_orario: '0' }) },
  zones: {
    own: asItIs,
    none: options({ kml: '0' }),
    'no address details': options({ consegna_corriere_opzioni: '0' }),
  },
  payments: {
    several: asItIs,
    cash: options({ pagamento_paypal: '0', pagamento_prepagata: '0', pagamento_default: '' }),
    'no account': options({ pagamento_consegna: '0', pagamento_prepagata: '0', id_paypal: '' }),
    none: options({ pagamento: '0' }),
  },
  stores: { hers: asItIs, fixed: options({ scelta_negozio: 'default', scelta_negozio_default: '1' }) },
  minimum: { some: asItIs, none: options({ spesa_minima: '' }) },
}

type Settings = Record<string, Record<string, Setting>>
/** Shops in which each two settings meet at least once. */
function shopsOf<S extends Settings>(settings: S) {
  // Reduces the table to the names of its settings, as `{ theme: ['own', 'classes', 'none'] }`,
  // since the mixing needs no functions.
  const factors = Object.fromEntries(Object.entries(settings).map(([name, values]) => [name, Object.keys(values)]))
  // The title names what differs from the plain shop: own texts, no theme and delivery only give
  // "theme none, kinds delivery". A mix of plain settings has an empty title.
  return inPairs(factors).map(mix => ({
    name: Object.entries(mix)
      .filter(([name, value]) => value !== factors[name][0])
      .map(pair => pair.join(' '))
      .join(', '),
    mix: mix as Mix<{ [K in keyof S]: (keyof S[K] & string)[] }>,
    settle(backend: Backend) {
      // The clock of the kitchen is set first, then each setting is looked up by its name in the
      // mix and applied to this test's back end.
      backend.kitchen.now = noon
      for (const [name, value] of Object.entries(mix)) settings[name][value](backend)
    },
  }))
}

describe.concurrent('a restaurant', () => {
  appTest.for(shopsOf(RESTAURANT))('with $name', async ({ mix, settle }, { open, backend }) => {
    settle(backend)
    const [giulia] = customers(backend)
    const page = await open('app')
    await signInByForm(page, giulia)
    await showCard(page, giulia)
    // Where the mix offers all ways or tables, she takes her dinner away. In the others the name
    // of the setting is itself the way.
    await orderDinner(page, backend, ['all', 'tables'].includes(mix.kinds) ? 'takeAway' : (mix.kinds as Way))
  })
})

describe.concurrent('a delicatessen', () => {
  // Overrides the shop for the tests in this block only; the restaurant above keeps the default.
  const test = appTest.extend({ shop: 'lorvani' })
  test.for(shopsOf(DELICATESSEN))('with $name', async ({ mix, settle }, { open, backend }) => {
    settle(backend)
    const [giulia] = customers(backend)
    const page = await open('app')
    await signInByForm(page, giulia)
    await showCard(page, giulia)
    // A shop that offers both ways is tested with `corriere`, so `ritiro` is used only where it is
    // the one left.
    await buyGoods(page, backend, mix.ways === 'ritiro' ? 'ritiro' : 'corriere')
  })
})
