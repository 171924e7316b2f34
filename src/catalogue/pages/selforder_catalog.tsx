import {
  type AnchorTabs,
  apri,
  apri_briciola,
  CartService,
  type CatalogueCategory,
  type CatalogueProduct,
  cartRecord,
  changeCart,
  DishCard,
  type ExceptionRecord,
  error_text,
  getComposedString,
  type Id,
  type ItemDetails,
  ialert,
  isFilteredOut,
  l,
  type MandatoryVariation,
  NavigationService,
  OptionsPopupModal,
  openAllergenFilter,
  option,
  Page,
  type Product,
  redirect,
  ricarica,
  SelforderCatalogStyle,
  SelforderProductDetailModal,
  type Showcase,
  scrollInTime,
  setupAnchorTabs,
  state,
  VariationGroupController,
  whileBlocked,
  zeltoServerGet,
} from 'app'

type Handed = {
  /** A catalogue that is ready; none is asked for then. */
  catalog?: { categorie: CatalogueCategory[] }
  /** Back to where the catalogue was opened from, once a dish is in the cart. */
  doublePop?: boolean
  goBackOnProductAdd?: number
  isSearch?: boolean
}

const SHORTEST_SEARCH = 3
/** The room that the recommendations need under a dish. */
const crossSellingScrollThreshold = 180

/** What a customer can order at a store, category by category. */
export default class SelfOrderSelectCatalog extends Page<'catalogId' | 'categoriesMenuMode', Handed> {
  showcase: Partial<Showcase> = {}
  categories: CatalogueCategory[] = []
  tabs: AnchorTabs | null = null
  searched = ''
  /** The dish whose recommendations are shown. */
  recommending: Id | null = null

  override async onShown() {
    const { catalog } = this.requestObject
    if (catalog) return this.buildTabs(catalog.categorie)
    const { catalogId = '', categoriesMenuMode } = this.request
    const asked = zeltoServerGet<Showcase>(
      `out/selforder/showcases/${encodeURIComponent(catalogId)}`,
      categoriesMenuMode ? { onlyMenuCategoriesMainDishes: 1 } : {},
    )
    try {
      this.showcase = (await this.live(whileBlocked(asked))).data
    } catch (failure) {
      return error_text((failure as ExceptionRecord).message || l.servizio_non_disponibile)
    }
    const { style, categorie = [], filters, stockAvailability } = this.showcase
    if (filters?.allergens) state.ALLERGEN_FILTERS = filters.allergens
    CartService.setStockAvailability(stockAvailability)
    if (style === SelforderCatalogStyle.multiPages) return this.openTree()
    this.buildTabs(categorie)
  }

  private openTree() {
    const { categorie: categories, showcases, id: showcaseId, goBackOnProductAdd } = this.showcase
    const { categoriesMenuMode } = this.request
    return redirect('selforder_multipage_catalog.html', state.ultimo_titolo, {
      ...{ categories, showcases, showcaseId, goBackOnProductAdd, categoriesMenuMode },
      isPoppable: false,
      showcasePageUrl: state.ultima_area,
    })
  }

  private buildTabs(categories: CatalogueCategory[]) {
    const { isSearch } = this.requestObject
    if (!categories.length && !isSearch) return error_text('Nessun prodotto presente nel catalogo')
    this.categories = categories
    this.tabs = setupAnchorTabs(
      categories.map(({ nome, id }) => ({ title: nome, id })),
      {
        skipSearch: isSearch,
        submitOnlyOnEnter: !!option('showSearchResultsInModal'),
        searchCallback: this.executeSearch,
        noResults: () => !this.categories.some(({ products }) => products.some(this.isFound)),
      },
    )
  }

  override async apriFilter() {
    await this.tabs?.onModalOpen()
    await openAllergenFilter()
  }

  private matches({ nome = '', descrizione = '' }: CatalogueProduct, text: string) {
    return nome.toLowerCase().includes(text) || descrizione.toLowerCase().includes(text)
  }
  private isFound(product: CatalogueProduct) {
    return this.matches(product, this.searched)
  }

  executeSearch(text: string) {
    if (option('showSearchResultsInModal')) return this.executeSearchAsModal(text.toLowerCase())
    this.searched = text.toLowerCase()
  }

  /** Shows what is found on a page of its own. */
  private executeSearchAsModal(text: string) {
    if (text.length < SHORTEST_SEARCH) return
    const categorie = this.categories
      .map(category => ({ ...category, products: category.products.filter(product => this.matches(product, text)) }))
      .filter(({ products }) => products.length)
    const { goBackOnProductAdd = this.showcase.goBackOnProductAdd } = this.requestObject
    return apri('selforder_catalog.html', getComposedString(l.results_for_title, text), {
      force: true,
      requestObject: {
        catalog: { categorie },
        doublePop: Number(goBackOnProductAdd) === 1,
        goBackOnProductAdd,
        isSearch: true,
      },
    })
  }

  /** `baseProductId` is the dish that recommended this one. */
  async handleProductOpenDetail(product: CatalogueProduct, baseProductId?: Id) {
    if (CartService.getProductStockStatus(product) === 1) return ialert(l.product_sold_out_error_message)
    await this.tabs?.onModalOpen()
    const variations = await this.live(new VariationGroupController(product).run())
    if (variations) await this.openProductDetail(product.id, variations, baseProductId)
  }

  private openProductDetail(productId: Id, variationsToAdd: MandatoryVariation[], baseProductId?: Id) {
    return NavigationService.push(SelforderProductDetailModal, l.dettagli, {
      productId,
      variationsToAdd,
      confirmCallback: (details: ItemDetails, product: Product) =>
        this.add({ ...details, crossSellProductId: baseProductId }, product),
    })
  }

  private async add(details: ItemDetails, product: Product) {
    if (!(await this.live(changeCart(CartService.buildAndPushItem(details, product))))) return
    await NavigationService.pop({ restoreBreadcrumb: true })
    if (this.requestObject.doublePop) {
      if (this.requestObject.isSearch) state.CRONOLOGIA.pop()
      return apri_briciola()
    }
    this.recommend(product.id)
  }

  /** Opens the recommendations of a dish, and brings them into view. */
  private recommend(id: Id) {
    this.recommending = id
    this.after(0, () => {
      const box = document.getElementById(`selforderCatalogCrossSelling${id}`)
      const card = box?.previousElementSibling
      const scroller = document.getElementById('page-scroller')
      if (!card || !scroller) return
      const { top, bottom } = card.getBoundingClientRect()
      const view = scroller.getBoundingClientRect()
      if (view.bottom - bottom < crossSellingScrollThreshold)
        void scrollInTime(scroller, { top: scroller.scrollTop + top - view.top - 10 }, 400)
    })
  }

  /** Opens the same page with another catalogue of the store. */
  private async handleCatalogSwitcherClick() {
    const { catalogId } = this.request
    const { showcases: rows = [] } = this.showcase
    const chosen = await new OptionsPopupModal({ rows }, { title: l.change_showcase }).ask()
    if (!chosen || String(chosen.id) === catalogId) return
    state.ultima_area = state.ultima_area.replace(`catalogId=${catalogId}`, () => `catalogId=${chosen.id}`)
    await ricarica({ salva_cronologia: 'no', transition_direction: 'no' })
  }

  override briciola_extension() {
    return this.tabs?.header()
  }

  content() {
    return this.tabs?.content(() => {
      const ordered = this.orderedProducts()
      return [this.heading(), this.categories.map(category => this.category(category, ordered))]
    })
  }

  private heading() {
    const store = option('showStoreNameInOrders') && cartRecord.cart?.store?.nome
    const hasOthers = (this.showcase.showcases?.length ?? 0) > 1
    return (
      (store || hasOthers) && (
        <header class="catalogue-heading">
          {store && <b>{store}</b>}
          {hasOthers && (
            <button type="button" id="catalogSwitcherLabel" onClick={this.handleCatalogSwitcherClick}>
              {this.showcase.nome} <i class="fa fa-angle-down" />
            </button>
          )}
        </header>
      )
    )
  }

  private category({ id, nome, products }: CatalogueCategory, ordered: Map<string, number>) {
    const isShown = products.some(this.isFound)
    return (
      <section key={id} id={`category-container${id}`} class="catalogue-category" hidden={!isShown}>
        {this.categories.length > 1 && <h2>{nome}</h2>}
        <div class="dishes">
          {products.map(product => (
            <div key={product.id} hidden={!this.isFound(product) || isFilteredOut(product.allergens)}>
              <DishCard
                product={product}
                ordered={ordered.get(String(product.id))}
                onOpen={() => this.handleProductOpenDetail(product)}
              />
              {this.crossSelling(product)}
            </div>
          ))}
        </div>
      </section>
    )
  }

  /** How many pieces of each dish are in the cart; composed ones count for none. */
  private orderedProducts() {
    const counts = new Map<string, number>()
    for (const { productId, details, quantity } of cartRecord.cart?.items ?? [])
      if (details.length === 1) counts.set(String(productId), (counts.get(String(productId)) ?? 0) + quantity)
    return counts
  }

  private crossSelling({ id, crossSellingProducts = [] }: CatalogueProduct) {
    const others = crossSellingProducts.filter(({ allergens }) => !isFilteredOut(allergens))
    if (this.recommending !== id || !others.length) return undefined
    return (
      <aside id={`selforderCatalogCrossSelling${id}`} class="cross-selling">
        <h3>{l.we_recommend_you_to_try_also}</h3>
        <div>
          {others.map(other => (
            <DishCard product={{ ...other, descrizione: '' }} onOpen={() => this.handleProductOpenDetail(other, id)} />
          ))}
        </div>
      </aside>
    )
  }
}
