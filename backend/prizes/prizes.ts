/*
 * Keeps a prize catalogue and the prizes ordered by each customer, separately for each shop
 * instance. orderPrize runs all its checks first and answers with a word or message for the app;
 * only then does it lower the stock, take the points, record the prize and, if the shop wants so,
 * give a coupon. Stock lives in the catalogue entries themselves, so an order is seen by whoever
 * reads the catalogue next.
 */
import { takePoints } from '../card/movements'
import { newCode } from '../common/ids'
import { give } from '../coupons/coupons'
import type { Account } from '../people/accounts'
import { type Instance, perInstance } from '../server/registry'
import { ORDERED, PRIZES } from '../shop/prizes'

type Ordered = { nome: string; img: string; pdf: string; data_ritiro: string; codice_ritiro: string }

const date = new Intl.DateTimeFormat('it-IT', { day: '2-digit', month: '2-digit', year: '2-digit' })
/**
 * Negative days lie in the past: inDays(-90) is the date ninety days ago.
 */
const inDays = (days: number) => date.format(Date.now() + days * 86_400_000)

/** The catalogue, which shops and tests may change. */
export const prizes = perInstance(to =>
  PRIZES.map(({ img, left, ...prize }) => ({
    ...prize,
    foto: `${img}.webp`,
    img: `${to.url}/shop/${img}.webp`,
    quantita: left === undefined ? 'infinita' : String(left),
    valido_dal: inDays(-90),
    valido_al: inDays(275),
  })),
)
type Prize = ReturnType<typeof prizes>[number]

const orderedPrize = (to: Instance, { nome, img, pdf }: Prize, codice_ritiro: string, data_ritiro = ''): Ordered => ({
  nome,
  img,
  pdf: pdf ? `${to.url}/shop/${pdf}.pdf` : '',
  data_ritiro,
  codice_ritiro,
})

/** By the ids of their customers, the latest first. */
const ordered = perInstance(
  to =>
    new Map(
      Object.entries(ORDERED).map(([id, entries]) => [
        id,
        entries.flatMap(({ prize, code, pickedUp }) =>
          prizes(to)
            .filter(one => one.id === prize)
            .map(one => orderedPrize(to, one, code, pickedUp === undefined ? '00/00/00' : inDays(-pickedUp))),
        ),
      ]),
    ),
)

export const orderedPrizesOf = (who: Account | undefined, to: Instance) => ordered(to).get(String(who?.id)) ?? []

function storeChoice({ shop }: Instance, ids: string[]) {
  const stores = (shop.negozi ?? []).filter(({ id }) => ids.includes(id))
  // Colons part the fields and bars part the stores, so either one inside a text becomes a space.
  const lines = stores.map(({ id, nome, indirizzo, citta, telefono }) =>
    [id, nome, `${indirizzo}, ${citta}`, telefono].map(text => String(text ?? '').replace(/[:|]/g, ' ')).join(':'),
  )
  return `scelta_negozio_${lines.join('|')}`
}

/** With fewer points, she pays the rest when she picks it up. */
function priceFor({ saldo_punti }: Account, { punti, punti2 }: Prize) {
  const balance = Number(saldo_punti)
  // The full price is tried first. With 190 points, a prize at 260 or 140 costs 140; when neither
  // fits, the result is undefined and the order ends as no_punti.
  return [punti, punti2].find(price => price && price <= balance)
}

type Order = {
  premio?: string
  negid?: string
  /** The price in points that she has seen. */
  punti?: string
}

/** Answers the word of the service, or why there is no prize. */
export function orderPrize({ premio, negid = '', punti }: Order, to: Instance, who: Account): string {
  const prize = prizes(to).find(({ id }) => id === premio)
  if (!prize) return 'Questo premio non c’è più: guarda gli altri.'
  if (prize.quantita === '0') return 'Ci dispiace, qualcuno ha appena preso l’ultimo.'
  const price = priceFor(who, prize)
  if (!price) return 'no_punti'
  // Her balance may have changed which price applies since she looked, so a different one is sent
  // back before anything is taken.
  if (punti && Number(punti) !== price)
    return `prezzo_${price}|${price === prize.punti ? '' : (prize.punti2_descri ?? '')}`
  // A store counts only if the prize lists it. A prize without a list needs no store, and then
  // negid has no effect.
  const store = (to.shop.negozi ?? []).find(({ id }) => id === negid && prize.stores?.includes(id))
  if (prize.stores && !store) return storeChoice(to, prize.stores)

  // From here on things change, so a new check belongs above this line.
  if (prize.quantita !== 'infinita') prize.quantita = String(Number(prize.quantita) - 1)
  takePoints(to, who, price, { note: prize.nome, ...(store && { negozio: store.nome }) })
  const id = String(who.id)
  ordered(to).set(id, [orderedPrize(to, prize, newCode()), ...(ordered(to).get(id) ?? [])])
  const { nome, descrizione, foto } = prize
  if (to.shop.opzioni.handlePrizesAsCoupons)
    give({ id: `premio-${premio}`, nome, descrizione, foto }, { who, device: '' }, to)
  return 'ok'
}
