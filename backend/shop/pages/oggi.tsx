/*
 * Fetches the dish of the day, checks it with a reader and draws its pictures, text and price.
 * Tapping a picture opens the zoom with that one in front, and the button opens an overlay with
 * allergens and ingredients. Both work on the dish that `onShown` has stored, so nothing can be
 * tapped before it is there.
 */
import {
  amount,
  capitalize,
  currency,
  type Known,
  list,
  Markup,
  overlayShow,
  Page,
  record,
  text,
  words,
  zeltoServerGet,
  zoom_image,
} from 'app'

const readDish = record({
  giorno: words,
  nome: words,
  descrizione: text,
  price: amount,
  pictures: list(record({ src: text, descrizione: words })),
  ingredients: list(record({ nome: words, description: words, imageUrl: text })),
  allergens: list(record({ icon: text, content: words })),
})
type Dish = Known<typeof readDish>

/** The dish of the day. */
export default class Oggi extends Page {
  /**
   * Undefined until `onShown` has read the answer; `content` draws nothing till then.
   */
  dish?: Dish

  override async onShown() {
    this.dish = readDish((await this.load(zeltoServerGet('out/shop/dish-of-the-day'))).data)
  }

  /** The picture that was tapped comes first. */
  look(index: number) {
    // The cast holds because `look` is called from the picture buttons, which `content` draws once
    // there is a dish.
    const { pictures } = this.dish as Dish
    // Turns the list round without losing a picture: with four of them and index 2, the order is
    // 2, 3, 0, 1. `slice` copies, so the order on the page stays as it was.
    return zoom_image([...pictures.slice(index), ...pictures.slice(0, index)])
  }

  /**
   * Takes the dish as an argument, so the overlay shows the one that was drawn when its button was
   * tapped.
   */
  about({ ingredients, allergens }: Dish) {
    return (
      <>
        <h2>Allergeni</h2>
        <ul class="today-allergens">
          {allergens.map(({ icon, content }) => (
            <li>
              <i class={`fa fa-${icon}`} /> {content}
            </li>
          ))}
        </ul>
        <h2>Ingredienti</h2>
        <ul class="menu-ingredients">
          {ingredients.map(({ nome, description, imageUrl }) => (
            <li>
              <img src={imageUrl} alt="" />
              <div>
                <b>{nome}</b>
                <p>{description}</p>
              </div>
            </li>
          ))}
        </ul>
      </>
    )
  }

  content() {
    const { dish } = this
    if (!dish) return undefined
    return (
      <article class="today">
        <div class="today-pictures">
          {dish.pictures.map(({ src, descrizione }, index) => (
            <button type="button" aria-label={descrizione} onClick={() => this.look(index)}>
              <img src={src} alt="" />
            </button>
          ))}
        </div>
        <small>{capitalize(dish.giorno)}, solo per oggi</small>
        <h2 class="colore_titolo_articolo">{dish.nome}</h2>
        <Markup text={dish.descrizione} />
        <p class="today-price">{currency(dish.price)}</p>
        <button
          type="button"
          class="pulsante"
          onClick={() => overlayShow({ html: () => this.about(dish), height: 620, cancel_text: 'chiudi' })}
        >
          Ingredienti e allergeni
        </button>
      </article>
    )
  }
}
