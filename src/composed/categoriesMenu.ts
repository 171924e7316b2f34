/*
 * Leads the customer through composing a menu: it loads the categories that belong to a main dish,
 * then opens one view after another in a shared flow. Each confirmed dish goes through `collect`,
 * which stores it and either opens the next category or sends the whole list to the cart in one
 * go. The position in the list of dishes drives the sequence.
 */
import { CartService, changeCart } from '../cart/service'
import type { CartDetail, CatalogueProduct, ItemDetails, Product } from '../cart/types'
import { SelforderCategoryDishesList } from '../catalogue/dishesList'
import { SelforderProductDetailModal } from '../catalogue/productDetail'
import { handleException } from '../kernel/dialogs'
import { listsOf, zeltoServerGet } from '../kernel/jsonApi'
import { id, type Known, list, record, words } from '../kernel/records'
import { l } from '../kernel/texts'
import type { ExceptionRecord } from '../kernel/types'
import { Flow } from '../nav/flow'
import { NavigationService } from '../nav/stack'

const readSteps = record({ categoriesMap: list(record({ id, description: words })) })
type Step = Known<typeof readSteps>['categoriesMap'][number]
type Chosen = [ItemDetails, Product]

type Options = {
  mainDish: CatalogueProduct
  /** The menu is in the cart, and the views are closed. */
  onComplete?(): unknown
}

/** A main dish, and then one dish of every category that goes with it. Nothing is sent before the last one is chosen. */
export class SelforderCategoriesMenuComposer {
  protected flow = new Flow()
  protected categoriesMap: Step[] = []
  /** The main dish first. */
  protected collectedDishes: Chosen[] = []

  /**
   * Building the object starts the whole sequence without waiting for it, so callers learn of the
   * end only through `onComplete`.
   */
  constructor(readonly options: Options) {
    void this.startParamsCollection()
  }

  private async startParamsCollection() {
    const { id: productId } = this.options.mainDish
    try {
      const asked = zeltoServerGet('out/selforder/categories-menu-map', { productId })
      this.categoriesMap = readSteps(listsOf(await this.flow.load(asked))).categoriesMap
    } catch (failure) {
      // If the categories cannot be loaded, the failure is handled here and no view is opened.
      return handleException(failure as ExceptionRecord)
    }
    await this.startDishCollection()
  }

  protected startDishCollection() {
    const { mainDish } = this.options
    return this.flow.push(SelforderProductDetailModal, l.dettagli, {
      ...{ productId: mainDish.id, known: mainDish, confirmText: 'Scegli', showQuantity: false, hidePrices: false },
      ...{ forcedFormatId: -1, forcedCompositionId: -1 },
      // The main dish takes place 0 and is marked as such before it joins the others.
      confirmCallback: (details: ItemDetails, product: Product) =>
        this.collect(0, [{ ...details, isCategoriesMenuMainItem: 1 }, product]),
    })
  }

  /** Whoever has gone back and chooses again replaces that dish, and all that came after it. */
  private collect(place: number, dish: Chosen): Promise<unknown> {
    // With main, A and B collected, choosing C at place 1 leaves main and C.
    this.collectedDishes = [...this.collectedDishes.slice(0, place), dish]
    // The dish at place 0 is followed by category 0. With two categories, the dish at place 2
    // finds no further step and the menu is sent; with none, the main dish is sent at once.
    const step = this.categoriesMap[place]
    return step ? this.collectCurrentStepDish(step, place + 1) : this.bulkPushItems()
  }

  protected collectCurrentStepDish({ id, description }: Step, place: number) {
    // Relies on the main dish having been collected first; with an empty list this would throw.
    const [[, { id: mainProductId }]] = this.collectedDishes
    return this.flow.push(SelforderCategoryDishesList, description, {
      ...{
        categoryId: id,
        format: { id: -1 },
        composition: { id: -1 },
        onlyMenuCategoriesMainDishes: 1,
        mainProductId,
      },
      ...{ hidePrices: false, detailConfirmText: 'Scegli' },
      confirmCallback: async (_: CartDetail, details: ItemDetails, product: Product) => {
        // Awaited before `collect`, so that the pop does not hit the view that `collect` opens
        // next.
        await NavigationService.pop({ restoreBreadcrumb: true })
        await this.collect(place, [details, product])
      },
    })
  }

  protected async bulkPushItems() {
    const sent = CartService.bulkBuildAndPushItems(this.collectedDishes, { generateGroupKey: 1 })
    // If the cart was not changed, the views stay open with the dishes still collected, and
    // `onComplete` is not called.
    if (!(await changeCart(sent))) return
    await this.flow.close()
    await this.options.onComplete?.()
  }
}
