import { webserviceAsync } from '../kernel/legacy'
import { amount, idOrNone, list, record, text, words } from '../kernel/records'
import { state } from '../kernel/state'
import { l } from '../kernel/texts'
import type { RequestRecord } from '../kernel/types'
import { cents, exception } from '../kernel/util'

/** A product as lists tell of it. Its amounts are in euros. */
export type Product = {
  id: string
  /** Markup. */
  nome: string
  prezzo: number
  /** 0 where there is no offer; the other one is for customers with a card. */
  offerta_prezzo: number
  offerta_prezzo_card: number
  offerta_nome: string
  /** Markup. */
  descrizione: string
  stagione: string
  miniatura: string
  /** Which set of attributes it has; "" or "0" for none. */
  attributi: string
}

export const productFields = {
  id: text,
  nome: text,
  prezzo: amount,
  offerta_prezzo: amount,
  offerta_prezzo_card: amount,
  offerta_nome: words,
  descrizione: text,
  stagione: words,
  miniatura: text,
  attributi: text,
}
export const readProduct = record<Product>(productFields)

/** A card that is still to come gets no offers. */
const hasCard = () => state.LOGIN && !/^temp/.test(state.DATI?.codice_chiaro ?? '')

type Offered = Pick<Product, 'prezzo' | 'offerta_prezzo' | 'offerta_prezzo_card'>

/**
 * What a product costs, in cents, and before its offer. A better one for card holders counts on top of the general one:
 * lists then show that one as the price before, and the product's own page its list price.
 */
export function offerOf(product: Offered, isOwnPage = false) {
  const listed = cents(product.prezzo)
  const general = cents(product.offerta_prezzo)
  const ofCard = cents(product.offerta_prezzo_card)
  const isOffer = general > 0 && general < listed
  const price = isOffer ? general : listed
  if (ofCard > 0 && ofCard < price && hasCard())
    return { price: ofCard, before: isOwnPage ? listed : price, isForCard: true }
  return { price, before: isOffer ? listed : undefined, isForCard: false }
}

export type ShopWindow = {
  id: string
  pagine: { id: string; titolo: string }[]
  /** The store that it sells for; nothing for all. */
  negozio: string
  /** Whether products can be added from the list. */
  inlinecart: boolean
  /** What stands in the empty search field, and on the button of a product's document. */
  cerca: string
  anteprima: string
}

export const readWindow = record<ShopWindow>({
  id: text,
  pagine: list(record({ id: text, titolo: words })),
  negozio: value => text(idOrNone(value)),
  // Anything else says no.
  inlinecart: value => value === true || text(value) === '1',
  cerca: words,
  anteprima: words,
})

/** The shop windows by their ids, each as it first came in this run. */
const VETRINE = new Map<string, ShopWindow>()

export async function shopWindow(id: string): Promise<ShopWindow> {
  const known = VETRINE.get(id)
  if (known) return known
  const asked = webserviceAsync('vetrina.php', { tipo: 'vetrina', vetrina: id }, { json: true })
  const { responseJSON } = await asked.catch((failure: RequestRecord) => {
    // A link may be older than the shop's shelves.
    throw failure.status === 200 && !failure.responseText ? exception(l.nothing_here, 200) : failure
  })
  const found = readWindow(responseJSON)
  if (!found.id) throw new Error(`no shop window: ${id}`)
  VETRINE.set(id, found)
  return found
}
