/*
 * Runs the page on which a store's dishes are browsed and ordered. `onShown` takes a handed
 * catalogue or reads the showcase, then either redirects to the multi-page catalogue or builds the
 * tabs and draws the dishes in batches. A tap closes a running search and starts the detail view,
 * composer or menu that the dish calls for. Once a dish is in the cart, the page is left or
 * recommendations open under its card. `drawn`, `searched` and `recommending` decide what is on
 * screen, and dishes are told apart by object identity, so they stay unwrapped by Vue.
 */
import {
  type AnchorTabs,
  apri,
  apri_briciola,
  bringTo,
  CartService,
  type CatalogueCategory,
  type CatalogueProduct,
  cartRecord,
  changeCart,
  DishComposerController,
  DishSection,
  distanceIn,
  error_text,
  getComposedString,
  type Id,
  type ItemDetails,
  ialert,
  isFilteredOut,
  isFound,
  isSoldOut,
  kept,
  l,
  type MandatoryVariation,
  MenuType,
  NavigationService,
  OptionsPopupModal,
  offerAllergens,
  openAllergenFilter,
  openPage,
  option,
  Page,
  type Product,
  RecommendedDish,
  readShowcase,
  recordOf,
  redirect,
  SelforderCatalogStyle,
  SelforderCategoriesMenuComposer,
  SelforderMenuComposerModal,
  SelforderMultipleChoicesMenuController,
  SelforderProductDetailModal,
  type Showcase,
  sameId,
  scrollInTime,
  setupAnchorTabs,
  state,
  VariationGroupController,
  whileBlocked,
  zeltoServerGet,
} from 'app'
import { markRaw, nextTick, toRaw } from 'vue'

type Handed = {
  /** A catalogue that is ready; none is asked for then. */
  catalog?: { categorie: CatalogueCategory[] }
  /** Back to where the catalogue was opened from, once a dish is in the cart. */
  doublePop?: boolean
  /**
   * Goes before the showcase's own setting when a page of results is opened from here.
   */
  goBackOnProductAdd?: boolean
  /**
   * A page of results: it has no search of its own and may be empty.
   */
  isSearch?: boolean
}

/**
 * Holds for results on a page of their own; the search within the list has no minimum.
 */
const SHORTEST_SEARCH = 3
/** The room that the recommendations need under a dish. */
const crossSellingScrollThreshold = 180
const SCROLL_MS = 400
/** The first dishes are there at once, however long the menu; the others come so many at a time, and taps in between. */
const FIRST_DISHES = 30
const MORE_DISHES = 100

/**
 * The cast checks nothing: scrolling and measuring below need this element to be in the page.
 */
const pageScroller = () => document.getElementById('page-scroller') as HTMLElement

/** What a customer can order at a store, category by category. */
export default class SelfOrderSelectCatalog extends Page<'catalogId' | 'categoriesMenuMode', Handed> {
  override needsCart = true
  /**
   * Stays empty when a catalogue was handed over, hence the defaults wherever it is read.
   */
  showcase: Partial<Showcase> = {}
  categories: CatalogueCategory[] = []
  /** How many of their dishes are on screen. */
  drawn = FIRST_DISHES
  tabs: AnchorTabs | null = null
  /**
   * In lower case, as `isFound` expects. It stays empty while results open on their own page.
   */
  searched = ''
  /** The dish whose recommendations are shown. */
  recommending: CatalogueProduct | null = null
  /** What stood first on the screen, and how far from its top. Of all above it, the height is only known once it is drawn. */
  private place = kept('place', () => ({ first: '', distance: 0 }))

  override async onShown() {
    // `toRaw` gives the dishes themselves and not Vue's proxies of them, which would fail the
    // comparisons by identity further down.
    const { catalog } = toRaw(this.requestObject)
    if (catalog) return this.buildTabs(catalog.categorie)
    const { catalogId = '', categoriesMenuMode } = this.request
    const asked = zeltoServerGet(
      `out/selforder/showcases/${encodeURIComponent(catalogId)}`,
      categoriesMenuMode ? { onlyMenuCategoriesMainDishes: 1 } : {},
    )
    // Hundreds of dishes that never change need no watching.
    this.showcase = markRaw(readShowcase(recordOf(await this.load(asked))))
    const { style, categorie = [], filters, stockAvailability } = this.showcase
    // Allergens and stock are handed on before the branch, since the redirect to the multi-page
    // catalogue returns early and would skip them.
    offerAllergens(filters?.allergens)
    CartService.setStockAvailability(stockAvailability)
    if (style === SelforderCatalogStyle.multiPages) return this.openTree()
    return this.buildTabs(categorie)
  }

  /**
   * Hands over what has just been read, together with this page's address.
   */
  private openTree() {
    const { categorie: categories, showcases, id: showcaseId, goBackOnProductAdd } = this.showcase
    const { categoriesMenuMode } = this.request
    return redirect('selforder_multipage_catalog.html', state.ultimo_titolo, {
      ...{ categories, showcases, showcaseId, goBackOnProductAdd, categoriesMenuMode },
      isPoppable: false,
      showcasePageUrl: state.ultima_area,
    })
  }

  private async buildTabs(categories: CatalogueCategory[]) {
    const { isSearch } = this.requestObject
    // An empty catalogue ends here without tabs. An empty page of results goes on, so that
    // `noResults` can speak for it.
    if (!categories.length && !isSearch) return error_text('Nessun prodotto presente nel catalogo')
    this.categories = markRaw(categories)
    // When results open on a page of their own, every call of `executeSearch` can open one; the
    // search then waits for Enter.
    this.tabs = setupAnchorTabs(
      categories.map(({ nome, id }) => ({ title: nome, id })),
      {
        skipSearch: isSearch,
        submitOnlyOnEnter: !!option('showSearchResultsInModal'),
        searchCallback: this.executeSearch,
        noResults: () => !this.categories.some(({ products }) => products.some(dish => isFound(dish, this.searched))),
      },
    )
    // Comes before the loop, which it makes needless by setting `drawn` to infinity, and before
    // `rememberPlace` is set up, as it still reads the old place.
    if (this.place.first) await this.returnToPlace()
    this.atEnd(this.rememberPlace)
    const length = categories.reduce((sum, { products }) => sum + products.length, 0)
    // The timeout inside the animation frame lets the browser paint before the next batch. With
    // 250 dishes `drawn` goes 30, 130, 230, 330 and the loop ends after three waits.
    for (; this.drawn <= length; this.drawn += MORE_DISHES)
      await this.live(new Promise(painted => requestAnimationFrame(() => setTimeout(painted))))
  }

  /**
   * Everything is drawn at once here, because the position depends on the height of all that lies
   * above. If the dish is no longer in the menu, the page stays at its top.
   */
  private async returnToPlace() {
    this.drawn = Number.POSITIVE_INFINITY
    await this.live(nextTick())
    const first = document.querySelector(this.place.first)
    if (first) await this.live(bringTo(pageScroller(), first, this.place.distance))
  }

  /**
   * Looks for the first category that reaches below the scroller's top edge, and only then among
   * its dishes, which saves measuring every dish of a long menu.
   */
  private rememberPlace() {
    const scroller = pageScroller()
    const { top } = scroller.getBoundingClientRect()
    const isSeen = (element: Element) => element.getBoundingClientRect().bottom > top
    const category = [...document.querySelectorAll('.catalogue-category')].find(isSeen)
    const first = [...(category?.querySelectorAll('[class^=product]') ?? [])].find(isSeen)
    // The wrapper's class serves as selector: dish 12 is kept as ".product12". With the page at
    // its top nothing is kept, and the next visit draws in batches.
    this.place.first = scroller.scrollTop && first ? `.${CSS.escape(first.className)}` : ''
    this.place.distance = first ? distanceIn(scroller, first) : 0
  }

  override async apriFilter() {
    await this.closeSearch()
    // Joined to a string, so the comparison also holds if the array itself is changed in place.
    const before = state.ALLERGEN_FILTER.join()
    await this.live(openAllergenFilter())
    // The list has become another one: its reader stays in the category that she was in.
    if (state.ALLERGEN_FILTER.join() !== before && pageScroller().scrollTop)
      await this.tabs?.tabLoadPage(this.tabs.activeTab)
  }

  /** Nothing opens over a list that is searched. The dish that was tapped stays where it is while the others come back. */
  private async closeSearch(card?: HTMLElement) {
    if (!this.tabs?.isSearching) return
    const scroller = pageScroller()
    // Measured before the search closes, because the dishes that come back push the card away.
    const distance = card ? distanceIn(scroller, card) : 0
    // Not awaited yet: the list is redrawn by the next tick, and the card must be put back then
    // and not after the whole closing.
    const closed = whileBlocked(this.tabs.onModalOpen())
    await nextTick()
    if (card) await bringTo(scroller, card, distance)
    await this.live(closed)
  }

  executeSearch(text: string) {
    if (option('showSearchResultsInModal')) return this.executeSearchAsModal(text.toLowerCase())
    this.searched = text.toLowerCase()
  }

  /** Shows what is found on a page of its own. */
  private executeSearchAsModal(text: string) {
    // "pi" does nothing, "piz" searches.
    if (text.length < SHORTEST_SEARCH) return
    // Categories are copied and empty ones dropped, but the dishes in them remain the same
    // objects.
    const categorie = this.categories
      .map(category => ({ ...category, products: category.products.filter(product => isFound(product, text)) }))
      .filter(({ products }) => products.length)
    const { goBackOnProductAdd = this.showcase.goBackOnProductAdd } = this.requestObject
    // Kept in the address so that a tap on a result begins the same thing as a tap here.
    const mode = this.request.categoriesMenuMode ? '?categoriesMenuMode=1' : ''
    return apri(`selforder_catalog.html${mode}`, getComposedString(l.results_for_title, text), {
      force: true,
      requestObject: {
        catalog: markRaw({ categorie }),
        doublePop: !!goBackOnProductAdd,
        goBackOnProductAdd,
        isSearch: true,
      },
    })
  }

  /** What a tap begins depends on what it is: a dish by itself, one of several parts, or a menu. */
  async openDish(product: CatalogueProduct, card?: HTMLElement) {
    if (isSoldOut(product)) return ialert(l.product_sold_out_error_message)
    const { isComposition, isMenuActivator, menu, menuId = '' } = product
    // Whole-menu mode goes before everything that the dish itself says.
    const isWholeMenu = !!this.request.categoriesMenuMode
    // An ordinary dish leaves early, since `handleProductOpenDetail` closes the search itself.
    if (!isWholeMenu && !isComposition && !isMenuActivator) return this.handleProductOpenDetail(product, card)
    await this.closeSearch(card)
    if (isWholeMenu) this.startCategoriesMenu(product)
    else if (isComposition) this.startNewComposition(product)
    else if (menu?.type === MenuType.singleChoice) await this.startNewMenuComposition(menuId, product)
    else this.startNewMultipleChoiceMenuComposition(menuId, product)
  }

  /**
   * The dish's id goes along as `compositeProductId`, by which a card counts lines of several
   * dishes.
   */
  startNewComposition({ compositionCategory: category, formatId, compositionId, pluId, id }: CatalogueProduct) {
    return new DishComposerController({ category, formatId, compositionId, pluId, compositeProductId: id })
  }

  startNewMenuComposition(menuId: Id, product: CatalogueProduct) {
    return NavigationService.push(SelforderMenuComposerModal, l.dettagli, {
      menuId,
      // `false` overrides the default of `goOn`, so no entry of the history is dropped even on a
      // page of results.
      confirmCallback: () => this.goOn(product, false),
    })
  }

  /**
   * Here the recommendations follow directly; unlike with `goOn`, no view is popped.
   */
  startNewMultipleChoiceMenuComposition(menuId: Id, product: CatalogueProduct) {
    return new SelforderMultipleChoicesMenuController({ menuId, confirmCallback: () => this.recommend(product) })
  }

  /**
   * Ends by leaving the page, without recommendations.
   */
  startCategoriesMenu(mainDish: CatalogueProduct) {
    return new SelforderCategoriesMenuComposer({ mainDish, onComplete: () => apri_briciola() })
  }

  /** `base` is the dish that recommended this one. */
  async handleProductOpenDetail(product: CatalogueProduct, card?: HTMLElement, base?: CatalogueProduct) {
    // Asked again, because recommended dishes come here without passing through `openDish`.
    if (isSoldOut(product)) return ialert(l.product_sold_out_error_message)
    await this.closeSearch(card)
    // Without an answer from the variation groups nothing is opened.
    const variations = await this.live(new VariationGroupController(product).run())
    if (variations) await this.openProductDetail(product, variations, base?.id)
  }

  private openProductDetail(dish: CatalogueProduct, variationsToAdd: MandatoryVariation[], crossSellProductId?: Id) {
    return NavigationService.push(SelforderProductDetailModal, l.dettagli, {
      productId: dish.id,
      known: dish,
      variationsToAdd,
      // The view closes only if the change of the cart succeeded; otherwise it stays open with the
      // choices made. The line remembers which dish recommended it, if one did.
      confirmCallback: async (details: ItemDetails, product: Product) => {
        const line = { ...details, crossSellProductId }
        if (await this.live(changeCart(CartService.buildAndPushItem(line, product)))) await this.goOn(dish)
      },
    })
  }

  /** The dish is in the cart. */
  private async goOn(dish: CatalogueProduct, isSearch = this.requestObject.isSearch) {
    // The view has to be gone before `recommend` measures the page under it.
    await NavigationService.pop({ restoreBreadcrumb: true })
    if (!this.requestObject.doublePop) return this.recommend(dish)
    // Results lie on top of the catalogue they came from, so one entry more is dropped before
    // going back.
    if (isSearch) state.CRONOLOGIA.pop()
    return apri_briciola()
  }

  /**
   * Only the allergen filter sorts out here: a sold-out companion is still shown, marked as such.
   */
  private companions({ crossSellingProducts }: CatalogueProduct) {
    return crossSellingProducts.filter(({ allergens }) => !isFilteredOut(allergens))
  }

  /** Opens the recommendations under a dish, once there is room for them. */
  private async recommend(dish: CatalogueProduct) {
    // The old recommendations take up height, so they are removed and the redraw awaited before
    // anything is measured.
    this.recommending = null
    await this.live(nextTick())
    // A dish can stand in several categories. The very object that was tapped is preferred; a
    // recommended dish is an object of its own, so the first place with the same id serves. If
    // there is none, nothing opens.
    const places = this.categories.flatMap(({ id, products }) =>
      products.filter(one => sameId(one.id, dish.id)).map(own => ({ id, own })),
    )
    // What another dish has recommended has a place of its own.
    const { id, own } = places.find(({ own }) => own === dish) ?? places[0] ?? {}
    if (!own || !this.companions(own).length) return
    const card = document.querySelector(`#category-container${id} .product${own.id}`)
    if (!card) return
    const scroller = pageScroller()
    // With the scroller's bottom at 800 and the card's at 700 there is room for 100, less than
    // 180. At `scrollTop` 500 and a card 400 below the top it then scrolls to 890, which leaves
    // the card 10 under the edge.
    const room = scroller.getBoundingClientRect().bottom - card.getBoundingClientRect().bottom
    if (room < crossSellingScrollThreshold)
      await this.live(scrollInTime(scroller, { top: scroller.scrollTop + distanceIn(scroller, card) - 10 }, SCROLL_MS))
    // `markRaw` matters: `crossSelling` compares with `===`, and a proxy would not equal the dish
    // in the list.
    this.recommending = markRaw(own)
  }

  /** Opens another catalogue of the store in place of this one. */
  private async handleCatalogSwitcherClick() {
    await this.closeSearch()
    const { catalogId } = this.request
    const { showcases: rows = [] } = this.showcase
    const chosen = await this.live(new OptionsPopupModal({ rows }, { title: l.change_showcase }).ask())
    // The id from the address is text while the chosen one may be a number, hence `String`.
    // Choosing the open catalogue again does nothing.
    if (!chosen || String(chosen.id) === catalogId) return
    // Replaces the value alone and keeps the other parameters: "?catalogId=5&a=1" becomes
    // "?catalogId=8&a=1".
    const url = state.ultima_area.replace(/(?<=[?&]catalogId=)[^&]*/, () => encodeURIComponent(chosen.id))
    await openPage({ url, redirectMode: true, transition_direction: 'no' })
  }

  override briciola_extension() {
    return this.tabs?.header()
  }

  content() {
    // The heading is a component of its own, so a change of the cart, which it reads, does not
    // redraw the whole list.
    return this.tabs?.content(() => [<this.heading />, this.drawnCategories()])
  }

  private drawnCategories() {
    // The allowance is used up from category to category: with 30 to draw and categories of 20, 25
    // and 10 dishes, the first shows 20, the second 10 and the third is not there yet.
    let left = this.drawn
    return this.categories.map(({ id, nome, products }) => {
      const drawn = Math.min(left, products.length)
      const isDrawn = left > 0
      left -= drawn
      return (
        isDrawn && (
          <DishSection
            key={id}
            {...{ id, products, drawn, searched: this.searched }}
            title={this.categories.length > 1 && nome}
            onOpen={this.openDish}
            under={this.crossSelling}
          />
        )
      )
    })
  }

  /**
   * The store's name needs both the option and a cart, the switcher more than one showcase. With
   * neither, no empty header is left.
   */
  private heading() {
    const store = option('showStoreNameInOrders') && cartRecord.cart && CartService.getCurrentStoreName()
    const hasOthers = (this.showcase.showcases?.length ?? 0) > 1
    if (!store && !hasOthers) return null
    return (
      <header class="catalogue-heading">
        {store && <b>{store}</b>}
        {hasOthers && (
          <button type="button" id="catalogSwitcherLabel" onClick={this.handleCatalogSwitcherClick}>
            {this.showcase.nome} <i class="fa fa-angle-down" />
          </button>
        )}
      </header>
    )
  }

  /**
   * Asked for each dish on show, and answers for the recommending one alone. Opening a companion
   * passes this dish as `base`, which ends up in the cart line.
   */
  private crossSelling(dish: CatalogueProduct) {
    const companions = this.recommending === dish ? this.companions(dish) : []
    if (!companions.length) return undefined
    return (
      <aside key={`with ${dish.id}`} id={`selforderCatalogCrossSelling${dish.id}`} class="cross-selling">
        <h3>{l.we_recommend_you_to_try_also}</h3>
        <div>
          {companions.map(other => (
            <RecommendedDish product={other} open={() => this.handleProductOpenDetail(other, undefined, dish)} />
          ))}
        </div>
      </aside>
    )
  }
}
