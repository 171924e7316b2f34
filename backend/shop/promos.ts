import { CartType, OtoPromoType, OtoQuantityAddToCartType } from '../../src/kernel/enums'

/** What the checkout offers once with an order. All money is in cents. */
export type Promo = {
  id: number
  promoType: number
  quantityAddToCartType: number
  /** In all. */
  availableQuantity: number
  /** From when she has first seen it; none where it does not end. */
  minutes?: number
  /** Which orders it comes with, and from which amount on. */
  types: number[]
  from: number
  text: string
  reopenText: string
  products: { id: number; price: number }[]
}

export const PROMOS: Promo[] = [
  {
    id: 71,
    promoType: OtoPromoType.chooseProduct,
    quantityAddToCartType: OtoQuantityAddToCartType.fixNumber,
    availableQuantity: 2,
    minutes: 15,
    types: [CartType.delivery],
    from: 2000,
    text: '<h2>Il dolce a metà prezzo</h2><p>Già che veniamo da te: scegline due, quelli che vuoi.</p>',
    reopenText: 'Il dolce a metà prezzo: ancora <b>[tempo_residuo]</b>',
    products: [
      { id: 701, price: 300 },
      { id: 702, price: 275 },
      { id: 705, price: 300 },
    ],
  },
  {
    id: 72,
    promoType: OtoPromoType.simpleCrossSell,
    quantityAddToCartType: OtoQuantityAddToCartType.unlimitedQuantity,
    availableQuantity: 0,
    types: [CartType.table],
    from: 1500,
    text: '<h2>Un calice in più?</h2><p>Con quello che avete scelto ci sta benissimo.</p>',
    reopenText: 'Un calice con il tavolo: 4 euro',
    products: [
      { id: 806, price: 400 },
      { id: 807, price: 400 },
    ],
  },
]
