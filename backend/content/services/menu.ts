/*
 * Serves the menu to be read, the details of each dish and the dish of the day, all from MENU and
 * DISHES. The routes of the dishes are registered one by one while the module loads, so a dish put
 * into DISHES afterwards would have none.
 */
import { api } from '../../service'
import { DISHES, type Dish, MENU } from '../../shop/menu'

const picture = (url: string, kind: string, id: number) => `${url}/shop/${kind}/${id}.webp`

const ingredientsOf = (dish: Dish, url: string) =>
  dish.ingredients.map(({ id, name, description }) => ({
    id,
    nome: name[0].toUpperCase() + name.slice(1),
    description,
    imageUrl: picture(url, 'ingredients', id),
  }))

/**
 * Without allergens this is an empty text, so it can be added to a description as it is.
 */
const allergensOf = ({ allergens }: Dish) =>
  allergens.length
    ? `<p><small><b>Allergeni:</b> ${allergens.map(({ content }) => content.toLowerCase()).join(', ')}</small></p>`
    : ''

/** The menu of every store, to be read. */
api('GET', 'out/menu-showcases/1', 'anybody', (_, { url }) => ({
  data: {
    id: 1,
    nome: 'Il menù',
    categorie: MENU.map(({ id, nome, dishes }) => ({
      id,
      nome,
      image: picture(url, 'dishes', dishes[0].id),
      products: dishes.map(dish => ({
        id: dish.id,
        nome: dish.nome,
        descrizione: dish.descrizione,
        normalPrice: dish.price,
        imageUrl: picture(url, 'dishes', dish.id),
        miniatureImageUrl: picture(url, 'dishes', dish.id),
        allergens: dish.allergens.map(({ id }) => id),
      })),
    })),
  },
}))

// The id is part of the registered path, so the handler takes id and dish from the loop and reads
// nothing from the request.
for (const [id, dish] of DISHES)
  api('GET', `out/menu-products/${id}`, 'anybody', (_, { url }) => ({
    data: {
      id,
      nome: dish.nome,
      descrizione: dish.descrizione + allergensOf(dish),
      image: picture(url, 'dishes', id),
      price: dish.price,
      showIngredients: dish.ingredients.length > 1,
      variations: { ingredients: ingredientsOf(dish, url) },
    },
  }))

/** From Sunday on. Each comes with the glass that the house pours to it. */
const OF_THE_DAY = [
  [403, 806],
  [406, 806],
  [402, 807],
  [408, 804],
  [407, 807],
  [405, 807],
  [501, 806],
]

api('GET', 'out/shop/dish-of-the-day', 'anybody', (_, { url }) => {
  const today = new Date()
  // getDay counts from 0 for Sunday, so a Wednesday, 3, takes the pair 408 and 804. The cast holds
  // only while every id in OF_THE_DAY is also in DISHES.
  const [dish, glass] = OF_THE_DAY[today.getDay()].map(id => DISHES.get(id) as Dish)
  const ingredients = ingredientsOf(dish, url)
  // The second ingredient gets a picture of its own, so a dish of the day needs at least two.
  // Their order in the dish decides which one is shown.
  const best = ingredients[1]
  return {
    data: {
      giorno: today.toLocaleDateString('it', { weekday: 'long' }),
      nome: dish.nome,
      descrizione: dish.descrizione,
      price: dish.price,
      pictures: [
        { src: picture(url, 'dishes', dish.id), descrizione: dish.nome },
        { src: best.imageUrl, descrizione: `${best.nome}: ${best.description}` },
        { src: picture(url, 'dishes', glass.id), descrizione: `Con un calice di ${glass.nome}` },
      ],
      ingredients,
      allergens: dish.allergens,
    },
  }
})
