/*
 * Lists the weekly offers by joining `OFFERS` to the menu in `DISHES` through the dish number.
 */
import { legacy } from '../registry'
import { DISHES } from '../shop/menu'

/** This week's dishes on offer: what each costs everybody, and who holds out her card. */
const OFFERS = [
  { dish: 210, name: 'La pizza della settimana', price: 9.9, withCard: 8.9 },
  { dish: 401, name: 'Martedì al mattarello', price: 10, withCard: 9 },
  { dish: 303, name: 'Il bosco in teglia', price: 9.5, withCard: 8 },
  { dish: 701, name: 'Dolce finale', price: 4.5, withCard: 4.5 },
]

// Prices go out as text with two decimals, so 9.9 becomes "9.90". A number that `DISHES` lacks
// still yields an offer, with its name and full price undefined.
legacy('prodotti_in_offerta.php', (_, { url }) =>
  OFFERS.map(({ dish, name, price, withCard }) => ({
    maga_id: String(dish),
    maga_nome: DISHES.get(dish)?.nome,
    off_nome: name,
    maga_foto_path: `${url}/shop/dishes/${dish}.webp`,
    prezzo_pieno: DISHES.get(dish)?.price.toFixed(2),
    mo_prezzo: price.toFixed(2),
    mo_prezzo_card: withCard.toFixed(2),
    maga_cataloghi: '|1|',
  })),
)
