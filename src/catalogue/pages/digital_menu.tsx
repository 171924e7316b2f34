/*
 * Shows a store's menu for reading, in three modals on top of each other: the categories, the
 * dishes of one, and a single dish. The first reads the whole showcase and hands a category's
 * dishes to the second, which asks the server for nothing; the third fetches its dish by id.
 * `storeId` is passed down all the way, since it goes with both requests. Answers pass through the
 * readers, from which the types are derived as well.
 */
import {
  amount,
  capitalize,
  currency,
  deepClone,
  flag,
  type Id,
  id,
  type Known,
  l,
  list,
  Markup,
  ModalView,
  maxLength,
  modalPage,
  NavigationService,
  Nothing,
  nocache,
  plainText,
  record,
  recordOf,
  text,
  words,
  zeltoServerGet,
  zoom_image,
} from 'app'

const readCategories = record({
  categorie: list(
    record({
      nome: words,
      image: text,
      products: list(
        record({
          id,
          nome: words,
          descrizione: text,
          normalPrice: amount,
          imageUrl: text,
          /** Whether the picture is shown. */
          miniatureImageUrl: text,
        }),
      ),
    }),
  ),
})
/**
 * Derived from the reader, so a field added or dropped there changes the type with it.
 */
type Category = Known<typeof readCategories>['categorie'][number]
type MenuProduct = Category['products'][number]

/**
 * The single dish names its fields differently from the list: `price` and `image` here,
 * `normalPrice` and `imageUrl` there.
 */
const readProduct = record({
  nome: words,
  descrizione: text,
  image: text,
  price: amount,
  showIngredients: flag,
  variations: record({ ingredients: list(record({ nome: words, imageUrl: text, description: words })) }),
})
type Product = Known<typeof readProduct>
type Ingredient = Product['variations']['ingredients'][number]

class DigitalMenuProductDetailModal extends ModalView<{ storeId?: string; productId: Id }> {
  /**
   * Null until the answer has come; `content` draws nothing so long.
   */
  product: Product | null = null

  override async onShown() {
    const { storeId, productId } = this.params
    const asked = zeltoServerGet(`out/menu-products/${encodeURIComponent(productId)}`, { storeId })
    const product = readProduct(recordOf(await this.load(asked)))
    // `nocache` is applied once on arrival, not while drawing, so a redraw and the enlarged
    // picture use the same address.
    this.product = { ...product, image: nocache(product.image) }
  }

  /**
   * Uses nothing of `this`, which lets `content` hand it to `map` as it is.
   */
  ingredient({ nome, imageUrl, description }: Ingredient) {
    return (
      <li>
        {imageUrl && (
          <button type="button" aria-label={nome} onClick={() => zoom_image(imageUrl, nome)}>
            <img src={imageUrl} alt="" loading="lazy" />
          </button>
        )}
        <div>
          <b>{nome}</b>
          <p>{description}</p>
        </div>
      </li>
    )
  }

  content() {
    if (!this.product) return undefined
    const { nome, descrizione, image, price, showIngredients, variations } = this.product
    return (
      <article class="menu-product">
        {image && (
          <button type="button" class="menu-picture" aria-label={nome} onClick={() => zoom_image(image, nome)}>
            <img src={image} alt="" />
          </button>
        )}
        <h2 class="colore_titolo_articolo">{nome}</h2>
        {descrizione && <Markup text={descrizione} />}
        <p class="menu-price">{currency(price)}</p>
        {showIngredients && variations.ingredients.length > 0 && (
          <>
            <h3>{capitalize(l.ingredients)}</h3>
            <ul class="menu-ingredients">{variations.ingredients.map(this.ingredient)}</ul>
          </>
        )}
      </article>
    )
  }
}

/** Markup that is cut could lose its end: a long description comes as plain text. */
function shortDescription(descrizione: string) {
  // If cutting changes nothing, nothing can be lost and the markup is kept: a text of 80
  // characters keeps it, one of 200 comes cut and plain.
  const text = plainText(descrizione)
  const short = maxLength(text, 110)
  return short === text ? <Markup tag="span" text={descrizione} /> : <span>{short}</span>
}

class DigitalMenuCategoryModal extends ModalView<{ storeId?: string; products: MenuProduct[] }> {
  /**
   * Worked out once when the modal is made, so `params` must be set by the base constructor.
   * `miniatureImageUrl` only decides whether there is a picture; the one shown is `imageUrl`.
   */
  products = this.params.products.map(product => ({
    ...product,
    picture: product.miniatureImageUrl && nocache(product.imageUrl),
  }))

  /**
   * Only the id goes along, because the detail reads the dish anew. The title is cut to 25
   * characters.
   */
  open({ id, nome }: MenuProduct) {
    const { storeId } = this.params
    return NavigationService.push(DigitalMenuProductDetailModal, maxLength(nome, 25), { storeId, productId: id })
  }

  content() {
    if (!this.products.length) return <Nothing />
    return (
      <div class="menu-cards">
        {this.products.map(product => (
          <button type="button" class="menu-card scheda" onClick={() => this.open(product)}>
            {product.picture && <img src={product.picture} alt="" loading="lazy" />}
            <span class="menu-card-text">
              <b>{product.nome}</b>
              <span class="menu-price">{currency(product.normalPrice)}</span>
              {product.descrizione && shortDescription(product.descrizione)}
            </span>
          </button>
        ))}
      </div>
    )
  }
}

class DigitalMenuModal extends ModalView<{ storeId?: string; catalogId?: string }> {
  /**
   * Empty until the showcase has been read, which draws an empty list.
   */
  categories: Category[] = []

  override async onShown() {
    const { storeId, catalogId = '' } = this.params
    const address = `out/menu-showcases/${encodeURIComponent(catalogId)}`
    const { categorie } = readCategories(recordOf(await this.load(zeltoServerGet(address, { storeId }))))
    this.categories = categorie.map(category => ({ ...category, image: nocache(category.image) }))
  }

  open({ nome, products }: Category) {
    const { storeId } = this.params
    // The next modal gets copies, so nothing done to them there reaches the categories kept here.
    return NavigationService.push(DigitalMenuCategoryModal, nome, { storeId, products: deepClone(products) })
  }

  content() {
    return (
      <div class="menu-categories">
        {this.categories.map(category => (
          <button type="button" class="scheda" onClick={() => this.open(category)}>
            {category.image && <img src={category.image} alt="" />}
            <b>{category.nome}</b>
            <i class="fa fa-angle-right" />
          </button>
        ))}
      </div>
    )
  }
}

/** A store's menu, to be read. */
export default modalPage(DigitalMenuModal, ({ catalogId, storeId }) => ({ catalogId, storeId }))
