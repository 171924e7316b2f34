/*
 * Answers the app's question for products on offer, with either the wares of the shop windows or a
 * fixed list of dishes. The shop's option prodotti_ordinabili picks the source at each request,
 * and both sources give records with the same fields, so the app need not know which one it got.
 */
import type { Instance } from '../../server/registry'
import { legacy } from '../../service'
import { DISHES } from '../../shop/menu'
import { amount, pictureOf, windows } from '../wares'

/** This week's dishes on offer: what each costs everybody, and who holds out her card. */
const OFFERS = [
  { dish: 210, name: 'La pizza della settimana', price: 9.9, withCard: 8.9 },
  { dish: 401, name: 'Martedì al mattarello', price: 10, withCard: 9 },
  { dish: 303, name: 'Il bosco in teglia', price: 9.5, withCard: 8 },
  { dish: 701, name: 'Dolce finale', price: 4.5, withCard: 4.5 },
]

/**
 * These prices are in euros already and skip amount, which expects cents: 9.9 goes out as "9.90".
 */
const dishes = ({ url }: Instance) =>
  OFFERS.map(({ dish, name, price, withCard }) => ({
    maga_id: String(dish),
    maga_nome: DISHES.get(dish)?.nome,
    off_nome: name,
    maga_foto_path: `${url}/shop/dishes/${dish}.webp`,
    prezzo_pieno: DISHES.get(dish)?.price.toFixed(2),
    mo_prezzo: price.toFixed(2),
    mo_prezzo_card: withCard.toFixed(2),
    maga_cataloghi: '|1|',
  }))

/** The first ones of the shop windows. */
const wares = (to: Instance) =>
  windows(to)
    .flatMap(({ id, pages }) => pages.flatMap(one => one.wares.map(ware => ({ ware, window: id }))))
    .filter(({ ware }) => ware.offer)
    .slice(0, 6)
    .map(({ ware: { id, name, picture, price, offer }, window }) => ({
      maga_id: String(id),
      maga_nome: name,
      off_nome: offer?.name,
      maga_foto_path: pictureOf(picture, to),
      prezzo_pieno: amount(price),
      mo_prezzo: offer?.price ? amount(offer.price) : '',
      mo_prezzo_card: offer?.card ? amount(offer.card) : '',
      maga_cataloghi: `|${window}|`,
    }))

// Only the option decides: windows without any offer give an empty list, not the dishes.
legacy('prodotti_in_offerta.php', 'anybody', (_, to) => (to.shop.opzioni.prodotti_ordinabili ? wares(to) : dishes(to)))
