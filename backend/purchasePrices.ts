/** Of an amount, in cents; halves go up. */
export const partOf = (amount: number, percent: number) =>
  Math.floor((amount * Math.round(percent * 100) + 5000) / 10_000)

export type Bill = {
  lines: { quantity: number; price: number }[]
  delivery: number
  /** For who pays at the door. */
  payment: number
  voucher?: { amount?: number; percent?: number }
  /** Of her card. */
  cardPercent: number
}

/** What an order costs, all of it in cents. */
export function billOf({ lines, delivery, payment, voucher, cardPercent }: Bill) {
  const goods = lines.reduce((sum, { quantity, price }) => sum + quantity * price, 0)
  const card = partOf(goods, cardPercent)
  const off = card + (voucher?.amount ?? 0) + partOf(goods, voucher?.percent ?? 0)
  return { goods, card, total: goods - off + delivery + payment }
}
