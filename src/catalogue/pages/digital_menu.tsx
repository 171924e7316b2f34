import {
  capitalize,
  currency,
  deepClone,
  isYes,
  l,
  Markup,
  ModalView,
  maxLength,
  modalPage,
  NavigationService,
  nocache,
  plainText,
  recordOf,
  zeltoServerGet,
  zoom_image,
} from 'app'

type MenuProduct = {
  id: number
  nome: string
  descrizione?: string
  normalPrice: number
  imageUrl?: string
  /** Whether the picture is shown. */
  miniatureImageUrl?: string
}
type Category = { nome: string; image: string; products: MenuProduct[] }
type Ingredient = { nome: string; imageUrl?: string; description?: string }
type Product = {
  nome: string
  descrizione?: string
  image?: string
  price: number
  showIngredients?: boolean
  variations?: { ingredients?: Ingredient[] }
}

class DigitalMenuProductDetailModal extends ModalView<{ storeId?: string; productId: number }> {
  product: Product | null = null
  showIngredients = false

  override async onShown() {
    const { storeId, productId } = this.params
    const asked = zeltoServerGet<Product>(`out/menu-products/${encodeURIComponent(productId)}`, { storeId })
    const product = recordOf(await this.load(asked))
    this.product = { ...product, image: nocache(product.image ?? '') }
    this.showIngredients = isYes(product.showIngredients) && !!product.variations?.ingredients?.length
  }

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
    const { nome, descrizione, image, price, variations } = this.product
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
        {this.showIngredients && (
          <>
            <h3>{capitalize(l.ingredients)}</h3>
            <ul class="menu-ingredients">{variations?.ingredients?.map(this.ingredient)}</ul>
          </>
        )}
      </article>
    )
  }
}

/** Markup that is cut could lose its end: a long description comes as plain text. */
function shortDescription(descrizione: string) {
  const text = plainText(descrizione)
  const short = maxLength(text, 110)
  return short === text ? <Markup tag="span" text={descrizione} /> : <span>{short}</span>
}

class DigitalMenuCategoryModal extends ModalView<{ storeId?: string; products: MenuProduct[] }> {
  products = this.params.products.map(product => ({
    ...product,
    picture: product.miniatureImageUrl && nocache(product.imageUrl ?? ''),
  }))

  open({ id, nome }: MenuProduct) {
    const { storeId } = this.params
    return NavigationService.push(DigitalMenuProductDetailModal, maxLength(nome, 25), { storeId, productId: id })
  }

  content() {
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
  categories: Category[] = []

  override async onShown() {
    const { storeId, catalogId = '' } = this.params
    const address = `out/menu-showcases/${encodeURIComponent(catalogId)}`
    const { categorie } = recordOf(await this.load(zeltoServerGet<{ categorie: Category[] }>(address, { storeId })))
    this.categories = categorie.map(category => ({ ...category, image: nocache(category.image) }))
  }

  open({ nome, products }: Category) {
    const { storeId } = this.params
    return NavigationService.push(DigitalMenuCategoryModal, nome, { storeId, products: deepClone(products) })
  }

  content() {
    return (
      <div class="menu-categories">
        {this.categories.map(category => (
          <button type="button" class="scheda" onClick={() => this.open(category)}>
            <img src={category.image} alt="" />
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
