import { SALVA_CARD, updateLocalLoginData } from '../customer/record'
import { dati_cliente } from '../customer/refresh'
import { ialert, iconfirmPromise } from '../kernel/dialogs'
import { capitalize } from '../kernel/format'
import { state } from '../kernel/state'
import { getComposedString, isOn, l } from '../kernel/texts'
import { openPage, success_text } from '../nav/pages'
import { defineChange } from '../once/change'
import { withAbout } from '../once/telling'
import { overlayHide } from '../widgets/sheet'
import { type Price, type Prize, priceInWords } from './prices'
import { askForOrdered } from './prizes'

type Order = {
  prize: Prize
  /** The points that she had, and the price that she has seen. */
  balance: number
  price: Price
  /** Where she picks it up. */
  store: string
  /** She has to choose a store, or to agree to another price, and then orders anew. */
  chooseStore(stores: PickupStore[]): unknown
  orderFor(price: Price): unknown
}

export type PickupStore = { id: string; name: string; address: string; phone: string }

/** "scelta_negozio_1:Centro:Via Roma 1:051123|2:…" */
const storesIn = (answer: string): PickupStore[] =>
  answer
    .replace('scelta_negozio_', '')
    .split('|')
    .filter(Boolean)
    .map(entry => {
      const [id, name = '', address = '', phone = ''] = entry.split(':')
      return { id, name, address, phone }
    })

/** "prezzo_140|e 3 € alla cassa" */
function priceIn(answer: string): Price | undefined {
  const [, points, more] = /^prezzo_(\d+)\|?(.*)/s.exec(answer) ?? []
  return points ? { points: Number(points), more } : undefined
}

function whyNot(answer: string): string {
  const price = priceIn(answer)
  if (price) return getComposedString(l.prize_price_changed, priceInWords(price))
  if (answer.includes('scelta_negozio')) return l.prize_needs_store
  return answer === 'no_punti' ? l.attenzione4 : answer
}

/** The next answer of the server tells better, but she may close the app before it comes. */
async function setBalance(saldo_punti: number) {
  state.CARD.cliente = { ...state.CARD.cliente, saldo_punti }
  await Promise.all([updateLocalLoginData({ saldo_punti }), SALVA_CARD()]).catch(console.warn)
}

const openOrdered = () =>
  openPage({
    ...(isOn('handlePrizesAsCoupons')
      ? { url: 'coupon_new_assegnati_redirect.html', titolo: l.coupon }
      : { url: 'premi_ordinati_dettaglio.html?premio=0', requestObject: { isNew: true } }),
    redirectMode: true,
  })

const PATIENCE_MS = 8_000

/** How many of this prize she has got; nothing where the server does not say. */
async function countOf(nome: string) {
  const ordered = await askForOrdered(PATIENCE_MS)
  return ordered?.filter(one => one.nome === nome).length
}

const title = () => capitalize(l.premi_ordinati)

type Mark = { nome: string; had?: number }

/** Orders a prize for her points. */
export const orderPrize = defineChange<Order>({
  kind: 'prizes.order',
  title,
  service: 'ordina_premio.php',
  fields: ({ prize, store, price }) => ({ premio: prize.id, negid: store, punti: price.points }),
  same: ({ prize }) => [prize.id],
  read(answer: unknown) {
    if (typeof answer !== 'string') return undefined
    if (answer === 'ok') return { yes: l.premio_ordinato }
    const text = whyNot(answer)
    return { no: { text, answer, isGuess: text === answer } }
  },
  about: ({ prize }) => prize.nome,
  page: () => ({ url: 'transazioni.html', title: l.movimenti }),
  mark: async ({ prize: { nome } }): Promise<Mark> => ({ nome, had: await countOf(nome).catch(() => undefined) }),
  async look({ mark }) {
    const { nome, had } = mark as Mark
    const has = await countOf(nome)
    if (has === undefined || had === undefined) return undefined
    return has > had && { yes: l.premio_ordinato }
  },
  async show(text, order, entry) {
    if (!order) {
      void dati_cliente()
      return ialert(withAbout(text, entry), { title: title() })
    }
    await setBalance(order.balance - order.price.points)
    void dati_cliente()
    void overlayHide()
    success_text(text, { onContinue: openOrdered })
  },
  // She answers when this order has ended.
  refuse({ text, answer }, { chooseStore, orderFor }) {
    // She may have fewer points than the screen says.
    void dati_cliente()
    const word = String(answer)
    const price = priceIn(word)
    if (price)
      void iconfirmPromise(String(text), undefined, [l.order_prize, l.annulla]).then(is => is && orderFor(price))
    else if (word.includes('scelta_negozio')) void chooseStore(storesIn(word))
    else void ialert(text || l.err_ord_premio)
  },
})
