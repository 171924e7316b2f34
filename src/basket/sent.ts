import { type Cart, emptyCart, recounted, type SentOrder } from './lines'

// What has left stands in the cart itself: so both are always of the same moment, whatever is killed or has no room.

/** A cart as the server gets it. */
export const toSend = ({ inviati: _, ...cart }: Cart): Cart => ({
  ...cart,
  prodotti: cart.prodotti.map(({ inviato, negozio, riga, ...line }) => line),
})

export const openOrders = ({ inviati = [] }: Cart, customer: string) =>
  inviati.filter(({ chi }) => chi === customer).map(({ richiesta }) => richiesta)

export const withSent = (cart: Cart, sent: SentOrder): Cart => ({
  ...cart,
  inviati: [...(cart.inviati ?? []), sent],
  prodotti: cart.prodotti.map(line => ({ ...line, inviato: { ...line.inviato, [sent.richiesta]: line.qnt } })),
})

/** Orders that have not arrived, and never will. */
export function withoutSent(cart: Cart, names: string[]): Cart {
  const inviati = cart.inviati?.filter(({ richiesta }) => !names.includes(richiesta))
  return {
    ...cart,
    // On a full disk there is room for no more than there was before.
    inviati: inviati?.length ? inviati : undefined,
    prodotti: cart.prodotti.map(line => {
      const left = Object.entries(line.inviato ?? {}).filter(([name]) => !names.includes(name))
      return { ...line, inviato: left.length ? Object.fromEntries(left) : undefined }
    }),
  }
}

/** Orders that have arrived: what has left with them leaves the cart. What has come into it since then stays. */
export function withoutArrived(cart: Cart, names: string[]): Cart {
  if (!names.length) return cart
  const hasLeft = (name: string) => names.includes(name)
  const left = cart.prodotti.flatMap(line => {
    const sent = Object.entries(line.inviato ?? {}).filter(([name]) => hasLeft(name))
    const qnt = line.qnt - sent.reduce((sum, [, pieces]) => sum + pieces, 0)
    return sent.length && qnt <= 0 ? [] : [{ ...line, qnt }]
  })
  const { inviati, prodotti } = withoutSent({ ...cart, prodotti: left }, names)
  const negozio_forzato = left.findLast(({ negozio }) => negozio)?.negozio
  return recounted({
    ...emptyCart(),
    inviati,
    prodotti,
    ...(left.length && { negozio: cart.negozio, negozio_forzato }),
  })
}
