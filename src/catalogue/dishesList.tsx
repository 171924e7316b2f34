/*
 * Lets a dish be picked as part of something larger, from categories that are handed over or read
 * from the server. Once shown, it rewrites the dishes for display and builds tabs and search over
 * them. A tap leads past the stock check and the variation groups to the detail view, whose result
 * comes back through `handleItemDetails` and goes to the caller's `confirmCallback`. Which dishes
 * are chosen, how many, and whether that is enough is known to the caller alone, and is asked for
 * by callbacks on each drawing.
 */
import { markRaw } from 'vue'
import { buildCartItemDetailFromDetails } from '../cart/lines'
import { cartRecord } from '../cart/record'
import type {
  CartDetail,
  CatalogueCategory,
  CatalogueProduct,
  Id,
  ItemDetails,
  MandatoryVariation,
  Product,
} from '../cart/types'
import { ialert } from '../kernel/dialogs'
import { capitalize } from '../kernel/format'
import { recordOf, zeltoServerGet } from '../kernel/jsonApi'
import { l } from '../kernel/texts'
import { ModalView } from '../nav/modal'
import { NavigationService } from '../nav/stack'
import { type AnchorTabs, setupAnchorTabs } from '../widgets/anchorTabs'
import { Pulsante } from '../widgets/pulsante'
import { openAllergenFilter } from './allergens'
import { readCategory } from './answers'
import { isSoldOut } from './dishCard'
import { DishSection, isFound } from './dishSection'
import { SelforderProductDetailModal } from './productDetail'
import { VariationGroupController } from './variationGroups'

/**
 * `catalog` goes before `category`, and the server is asked only if both are missing.
 */
export type DishesListParams = {
  /** The dishes to choose from: of several categories, of one, or of one that is still to be read. */
  catalog?: { categorie: CatalogueCategory[] }
  category?: CatalogueCategory
  categoryId?: Id
  pluId?: Id
  format?: { id: Id }
  /**
   * `basePortionId` ends up as the `portion` of the confirmed detail, which is 0 without it.
   */
  composition?: { id: Id; basePortionId?: Id }
  onlyMenuCategoriesMainDishes?: 1
  mainProductId?: Id
  /** Gets each dish as it was put together. Whoever asked closes the views. */
  confirmCallback?(detail: CartDetail, details: ItemDetails, product: Product): unknown
  detailConfirmText?: string
  menuGroupId?: Id
  /**
   * Counts only where `menuGroupId` is missing; what is then passed on is the dish's own
   * `menuGroupId`.
   */
  useCategoryIdAsMenuGroupId?: boolean
  hidePrices?: boolean
  showQuantityInDetail?: boolean
  needsToShowFooterButton?: boolean
  footerConfirmText?: string
  /** Decides by itself whether it can be done. */
  footerButtonClickedCallback?(): unknown
  canConfirmCallback?(): boolean
  getProductQuantityCallback?(productId: Id): number
  getTotalQuantityCallback?(): number
  /** A rejection keeps the list open. */
  beforeLeavingCallback?(): void | Promise<void>
}

/** Reads the dishes that one part of something larger can be. */
export async function loadChoices(params: DishesListParams): Promise<CatalogueCategory> {
  // The category goes into the path, encoded so that it stays one segment; the rest travels as
  // fields.
  const { categoryId = '', pluId, format, composition, onlyMenuCategoriesMainDishes, mainProductId } = params
  const fields = {
    pluId,
    formatId: format?.id,
    compositionId: composition?.id,
    onlyMenuCategoriesMainDishes,
    mainProductId,
  }
  const path = `out/selforder/web-categories/${encodeURIComponent(categoryId)}`
  return readCategory(recordOf(await zeltoServerGet(path, fields)))
}

/** One dish is chosen here for something larger, or several are. Puts nothing into the cart by itself. */
export class SelforderCategoryDishesList extends ModalView<DishesListParams> {
  override needsCart = true
  categories: CatalogueCategory[] = []
  /**
   * Null until the categories are there. Header and content draw nothing until then.
   */
  tabs: AnchorTabs | null = null
  searched = ''

  override async onShown() {
    const { catalog, category } = this.params
    this.initContent(catalog?.categorie ?? [category ?? (await this.load(loadChoices(this.params)))])
  }

  protected initContent(categories: CatalogueCategory[]) {
    const { hidePrices } = this.params
    // A dish costs here what it costs as a part: with `normalPrice` 9 and `compositionPrice` 2 the
    // card shows 2. Hidden prices become 0, which the card leaves out. The new style replaces the
    // dish's own, so the text is not cut and no price is put at its end.
    const card = (dish: CatalogueProduct): CatalogueProduct => ({
      ...dish,
      normalPrice: hidePrices ? 0 : (dish.compositionPrice ?? 0),
      style: { properties: { cut_long_description: false } },
    })
    // The copies leave the handed categories as they were, and `markRaw` spares Vue from watching
    // every dish.
    this.categories = markRaw(categories.map(category => ({ ...category, products: category.products.map(card) })))
    // Tabs and sections must use the same id: category 7 in a modal with count 2 is "2-7" in both.
    this.tabs = setupAnchorTabs(
      categories.map(({ nome, id }) => ({ title: nome, id: this.sectionId(id) })),
      {
        searchCallback: this.executeSearch,
        // Looks at the text alone: dishes that the allergen filter hides still count as found, and
        // the section explains them.
        noResults: () => !this.categories.some(({ products }) => products.some(dish => isFound(dish, this.searched))),
      },
    )
  }

  /** The page under it may show the same category. */
  private sectionId = (id: Id) => `${this.currentModalCount}-${id}`

  executeSearch(text: string) {
    this.searched = text.toLowerCase()
  }

  override async apriFilter() {
    await this.live(this.tabs?.onModalOpen())
    await openAllergenFilter()
  }

  override beforeLeaving() {
    // Without a cart there is nothing left to lose.
    return cartRecord.cart ? this.params.beforeLeavingCallback?.() : undefined
  }

  /**
   * Each step can end the way: a sold-out dish gives an alert, and without an answer from the
   * variation groups no detail opens. An empty list of variations is an answer and goes on.
   */
  async openProductDetail(dish: CatalogueProduct) {
    if (isSoldOut(dish)) return ialert(l.product_sold_out_error_message)
    await this.live(this.tabs?.onModalOpen())
    const variations = await this.live(new VariationGroupController(dish).run())
    if (variations) await this.executeProductDetailOpen(dish, variations)
  }

  /**
   * The dish's own format goes before the one in the params: with neither, -1 is passed. The dish
   * is handed along as `known`, as rewritten for this list.
   */
  executeProductDetailOpen(dish: CatalogueProduct, variationsToAdd: MandatoryVariation[]) {
    const { format, composition, detailConfirmText, menuGroupId, hidePrices, showQuantityInDetail } = this.params
    return NavigationService.push(SelforderProductDetailModal, undefined, {
      productId: dish.id,
      known: dish,
      variationsToAdd,
      confirmText: detailConfirmText || 'Scegli gusto',
      forcedFormatId: dish.forcedFormatId ?? format?.id ?? -1,
      forcedCompositionId: composition?.id ?? -1,
      menuGroupId: menuGroupId ?? (this.params.useCategoryIdAsMenuGroupId ? dish.menuGroupId : undefined),
      hidePrices,
      showQuantity: !!showQuantityInDetail,
      confirmCallback: this.handleItemDetails,
    })
  }

  /**
   * `portion` is written last, so it wins over one that the built detail may bring. The callback's
   * result is returned to the detail view.
   */
  handleItemDetails(details: ItemDetails, product: Product) {
    const portion = this.params.composition?.basePortionId ?? 0
    const detail = { ...buildCartItemDetailFromDetails(details, product), portion }
    return this.params.confirmCallback?.(detail, details, product)
  }

  override briciola_extension() {
    return this.tabs?.header()
  }

  content() {
    return this.tabs?.content(() =>
      this.categories.map(({ id, nome, products }) => (
        <DishSection
          key={id}
          id={this.sectionId(id)}
          title={nome}
          products={products}
          searched={this.searched}
          onOpen={this.openProductDetail}
          countOf={this.params.getProductQuantityCallback ?? nothingChosen}
        />
      )),
    )
  }

  /**
   * The button is only dimmed while the choice is incomplete; a tap still reaches the callback.
   * Without `canConfirmCallback` it counts as complete, and a count of 0 is not shown.
   */
  override footer() {
    const { needsToShowFooterButton, footerConfirmText, footerButtonClickedCallback = () => {} } = this.params
    if (!needsToShowFooterButton) return undefined
    const count = this.params.getTotalQuantityCallback?.() ?? 0
    const canConfirm = this.params.canConfirmCallback?.() ?? true
    return (
      <Pulsante class={['confirm', { dimmed: !canConfirm }]} azione={footerButtonClickedCallback}>
        {count > 0 && <span class="count">{count}</span>}
        <span>{capitalize(footerConfirmText)}</span>
        {count > 0 && <span />}
      </Pulsante>
    )
  }
}

/**
 * Needed because an undefined `countOf` would make the card fall back to counting pieces in the
 * cart, which say nothing about the choice made here.
 */
const nothingChosen = () => 0
