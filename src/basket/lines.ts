import { randomUuid } from '../kernel/identity'
import { plainText } from '../kernel/markup'
import { amount, list, optional, record, text } from '../kernel/records'
import { cents, sameId } from '../kernel/util'

/** Something that can be added to a product or left out of it, and what the customer has made of it. */
export type Attribute = {
  id: number
  nome: string
  /** What it costs when it is added, and takes off when it is left out. */
  prezzo: number
  prezzo_meno: number
  action?: 'add' | 'rem'
}

type Chosen = Record<number, string | null>

/** A product in the cart. Services get these names; all amounts are in euros. */
export type Line = {
  id: string
  /** Markup. */
  nome: string
  /** Of one, with its offer. */
  prezzo: number
  img: string
  qnt: number
  /** Which set of attributes it has; "" or "0" for none. */
  attributi: string
  /** Where an attribute's id points: "+ " and its name when it was added, "- " and its name when it was left out. */
  attributi_elenco: Chosen
  /** Of one, for all that is added and left out. */
  prezzo_attributi: number
  /** The only store that has it, if there is one. */
  negozio?: string
  /** Its own name: the cart may be read anew while somebody changes it. */
  riga?: string
}

export type Cart = {
  totale: number
  /** Lines, and pieces. */
  battute: number
  articoli: number
  note: string
  indirizzo: string
  /** Who gets the order, once that is chosen. */
  negozio: string
  prodotti: Line[]
  /** Whose products these are: no other store has them. */
  negozio_forzato?: string
  coupon?: string
  sconto_card?: number
  sconto_card_nome?: string
  spedizione?: Record<string, string>
  pagamento?: Record<string, string>
}

export const emptyCart = (): Cart => ({
  totale: 0,
  battute: 0,
  articoli: 0,
  note: '',
  indirizzo: '',
  negozio: '',
  prodotti: [],
})

const readFields = record<Line>({
  id: text,
  nome: text,
  prezzo: amount,
  img: text,
  qnt: amount,
  attributi: text,
  attributi_elenco: value => Object(value ?? []),
  prezzo_attributi: amount,
  negozio: optional(text),
  riga: value => text(value) || randomUuid(),
})
/** In the order that its fields have: by that a cart is known to be the same. */
const readLine = (kept: unknown): Line => ({ ...Object(kept), ...readFields(kept) })
const isLine = ({ id, nome, prezzo, qnt }: Line) => !!id && !!nome && prezzo >= 0 && qnt >= 0

/** What storage has kept. Whatever is no cart is an empty one. */
export function readCart(kept: unknown): Cart {
  const { prodotti, ...others } = Object(kept) as Partial<Cart>
  if (!Array.isArray(prodotti)) return emptyCart()
  return recounted({ ...emptyCart(), ...others, prodotti: list(readLine)(prodotti).filter(isLine) })
}

export const hasAttributes = ({ attributi }: Pick<Line, 'attributi'>) => !['', '0'].includes(attributi)

/** Of one piece, and of the whole line, in cents. */
export const unitPrice = ({ prezzo, prezzo_attributi }: Pick<Line, 'prezzo' | 'prezzo_attributi'>) =>
  cents(prezzo) + cents(prezzo_attributi)
export const linePrice = (line: Line) => unitPrice(line) * line.qnt
export const goodsOf = ({ prodotti }: Pick<Cart, 'prodotti'>) =>
  prodotti.reduce((sum, line) => sum + linePrice(line), 0)

/** The totals are always those of the lines. */
export function recounted(cart: Cart): Cart {
  cart.totale = goodsOf(cart) / 100
  cart.battute = cart.prodotti.length
  cart.articoli = cart.prodotti.reduce((sum, { qnt }) => sum + qnt, 0)
  return cart
}

/** A cart as the server gets it. */
export const toSend = (cart: Cart): Cart => ({
  ...cart,
  prodotti: cart.prodotti.map(({ negozio, riga, ...line }) => line),
})

/** What is left when so many pieces of some lines have been ordered. Whatever has come into the cart since then stays. */
export function withoutOrdered(cart: Cart, ordered: Record<string, number>): Cart {
  const isOrdered = ({ riga = '' }: Line) => riga in ordered
  if (!cart.prodotti.some(isOrdered)) return cart
  const prodotti = cart.prodotti.flatMap(line => {
    if (!isOrdered(line)) return [line]
    const qnt = line.qnt - ordered[line.riga as string]
    // By another name: who is told once more, after a kill, loses no more of it.
    return qnt > 0 ? [{ ...line, qnt, riga: randomUuid() }] : []
  })
  const negozio_forzato = prodotti.findLast(({ negozio }) => negozio)?.negozio
  return recounted({
    ...emptyCart(),
    prodotti,
    ...(prodotti.length && { negozio: cart.negozio, negozio_forzato }),
  })
}

export const linesOf = ({ prodotti }: Cart, productId: unknown) => prodotti.filter(({ id }) => sameId(id, productId))

/** What has been added and left out, in words. */
export const chosenIn = ({ attributi_elenco = [] }: Partial<Line>) =>
  plainText(Object.values(attributi_elenco).filter(Boolean).join(' '))

/** A list is as long as the highest id in it. Where that would be too long, a record with the same keys is read alike. */
const LONGEST = 100_000

/** The form that a choice has in a line. */
export function attributesOf(attributes: Attribute[]): Pick<Line, 'attributi_elenco' | 'prezzo_attributi'> {
  const chosen = attributes.filter(({ action }) => action)
  const length = Math.max(-1, ...chosen.map(({ id }) => id)) + 1
  const attributi_elenco: Chosen = length > LONGEST ? {} : Array(length).fill(null)
  let sum = 0
  for (const { id, nome, action, prezzo, prezzo_meno } of chosen) {
    attributi_elenco[id] = `${action === 'add' ? '+' : '-'} ${nome}`
    sum += action === 'add' ? cents(prezzo) : -cents(prezzo_meno)
  }
  return { attributi_elenco, prezzo_attributi: sum / 100 }
}

/** What a line says of an attribute. */
export function actionIn({ attributi_elenco = [] }: Partial<Line>, id: number): Attribute['action'] {
  const sign = attributi_elenco[id]?.[0]
  return sign === '+' ? 'add' : sign === '-' ? 'rem' : undefined
}
