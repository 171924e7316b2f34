/*
 * Runs a menu whose groups may hold many dishes each, from loading to confirmation. The controller
 * owns one reactive menu and keeps the chosen dishes in the items of its groups. The dishes list
 * asks it for counts through callbacks, while the summary receives the same menu object and so
 * sees each change. Adding and replacing go through handleDishConfirmed, which checks the limits
 * first; the summary changes no dish itself but calls back. Without those callbacks the summary
 * shows a line that is already in the cart.
 */
import { reactive } from 'vue'
import { DetailView } from '../cart/lineView'
import { cartRecord } from '../cart/record'
import { CartService } from '../cart/service'
import type { CartDetail, Id, ItemDetails, Menu, MenuDish, MenuGroup, Product } from '../cart/types'
import { SelforderCategoryDishesList } from '../catalogue/dishesList'
import { SelforderProductDetailModal } from '../catalogue/productDetail'
import { handleException, ialert, iconfirmPromise } from '../kernel/dialogs'
import { capitalize, htmlEntities } from '../kernel/format'
import { getComposedString, l } from '../kernel/texts'
import type { ExceptionRecord } from '../kernel/types'
import { deepClone, sameId } from '../kernel/util'
import { Flow } from '../nav/flow'
import { NavigationService } from '../nav/stack'
import { Composer, type ComposerParams } from './composer'
import { getMenu, menuDish } from './menuComposer'

/**
 * Counts pieces, not entries: two entries with quantities 2 and 3 make 5. A group whose items are
 * undefined counts as 0.
 */
const piecesOf = ({ items = [] }: MenuGroup) => items.reduce((sum, { quantity }) => sum + quantity, 0)

type Options = {
  menuId: Id
  /** The menu is in the cart, and the views are closed. */
  confirmCallback?(): unknown
}

/** A menu of any number of dishes, within its limits: they are chosen in a list, and looked over in a summary. */
export class SelforderMultipleChoicesMenuController {
  protected flow = new Flow()
  menu?: Menu
  /** Nothing is lost once the menu is in the cart. */
  private canLeaveDishesList = false

  constructor(readonly options: Options) {
    // Not awaited, so getData has to catch a failed load by itself.
    void this.getData()
  }

  private async getData() {
    try {
      // Views follow the choices only if changes go through this proxy, so the plain object is not
      // kept.
      this.menu = reactive(await this.flow.load(getMenu(this.options.menuId)))
    } catch (failure) {
      return handleException(failure as ExceptionRecord)
    }
    // Has to happen before the list opens: handleDishConfirmed pushes with "?.", which would
    // silently drop a dish if its group had no array.
    for (const group of this.groups) group.items = []
    await this.showDishes(this.menu)
  }

  protected get groups(): MenuGroup[] {
    return this.menu?.groups ?? []
  }

  protected showDishes({ description = '', groups }: Menu) {
    // The products are copied, so the mark of their group does not end up in the menu itself.
    const categorie = groups.map(({ id, description: nome, products = [] }) => ({
      ...{ id, nome },
      products: products.map(product => ({ ...product, menuGroupId: id })),
    }))
    return this.flow.push(SelforderCategoryDishesList, capitalize(description), {
      catalog: { categorie },
      ...{ format: { id: -1 }, composition: { id: -1 }, hidePrices: true, showQuantityInDetail: true },
      useCategoryIdAsMenuGroupId: true,
      detailConfirmText: l.aggiungi_al_carrello,
      needsToShowFooterButton: true,
      footerConfirmText: l.go_to_summary,
      footerButtonClickedCallback: () => this.showSummary(),
      // Functions rather than values, because the counts change while the list is open.
      canConfirmCallback: () => this.getCurrentDishesNumber() > 0,
      getTotalQuantityCallback: () => this.getCurrentDishesNumber(),
      getProductQuantityCallback: id => this.getProductQuantity(id),
      confirmCallback: (detail, details, product) => this.handleDishConfirmed(detail, details, product),
      beforeLeavingCallback: () => this.mayLeave(),
    })
  }

  private async mayLeave() {
    // Leaving needs no question after confirmation, with nothing chosen, or without a cart.
    if (this.canLeaveDishesList || !this.getCurrentDishesNumber() || !cartRecord.cart) return
    // A refusal is told by throwing; returning normally means that she may go.
    if (!(await iconfirmPromise(l.leave_menu))) throw new Error('she stays')
  }

  getCurrentDishesNumber() {
    return this.groups.reduce((sum, group) => sum + piecesOf(group), 0)
  }
  getProductQuantity(id: Id) {
    // The first detail identifies the product, as menuDish gives each dish just one. Entries of
    // the same product are added up over all groups: 1 and 2 pieces give 3.
    return this.groups
      .flatMap(({ items = [] }) => items)
      .filter(({ details }) => sameId(details[0].productId, id))
      .reduce((sum, { quantity }) => sum + quantity, 0)
  }

  /** A dish that stands in several groups belongs to the last of them. */
  private groupOf(id: Id) {
    return this.groups.findLast(({ products = [] }) => products.some(product => sameId(product.id, id)))
  }

  /** Whether so many pieces more still fit. If not, she is told. */
  private hasRoom(group: MenuGroup, more: number): boolean {
    const { maxDishesNumber } = this.menu ?? {}
    // A limit of 0 or undefined means no limit. With a limit of 5 and 4 pieces chosen, 1 more fits
    // and 2 more do not.
    const isTooMuch = (limit: number | undefined, now: number) => !!limit && now + more > limit
    // The limit of the whole menu is tested before that of the group, so she gets one message even
    // when both are exceeded.
    if (isTooMuch(maxDishesNumber, this.getCurrentDishesNumber()))
      void ialert(getComposedString(l.selfoder_menu_maximum_dishes_number_limit_reached, maxDishesNumber))
    else if (isTooMuch(group.maxDishesNumber, piecesOf(group))) {
      const text = l.selfoder_menu_group_maximum_dishes_number_limit_reached
      void ialert(getComposedString(text, group.maxDishesNumber, htmlEntities(group.description)))
    } else return true
    return false
  }

  /** `before` is the dish that this one takes the place of. */
  async handleDishConfirmed(detail: CartDetail, details: ItemDetails, product: Product, before?: MenuDish) {
    const group = this.groupOf(product.id)
    // For a replacement only the difference counts: going from 2 pieces to 3 asks room for 1, and
    // going down gives a negative number. The test comes before anything is taken out, so a
    // refusal keeps the old dish and leaves the view open.
    if (!group || !this.hasRoom(group, details.quantity - (before?.quantity ?? 0))) return
    if (before) this.take(before)
    // Each entry gets a fresh appIndex, because the same dish may be chosen twice and take must
    // find just one of them. A replaced dish moves to the end of its group.
    group.items?.push({ ...menuDish(detail, details, product), appIndex: crypto.randomUUID() })
    await NavigationService.pop({ restoreBreadcrumb: true })
  }

  private take({ appIndex }: MenuDish) {
    for (const group of this.groups) group.items = group.items?.filter(item => item.appIndex !== appIndex)
  }

  async removeItem(item: MenuDish) {
    if (await iconfirmPromise(l.selforder_are_you_sure_to_delete_item)) this.take(item)
  }

  async showSummary() {
    const { menu } = this
    // An empty summary is not opened.
    if (!menu || !this.getCurrentDishesNumber()) return
    await this.flow.push(SelforderMenuSummaryModal, l.dettagli, {
      menu,
      saveEditedItemCallback: (item, detail, details, product) =>
        this.handleDishConfirmed(detail, details, product, item),
      removeItemCallback: item => this.removeItem(item),
      confirmCallback: async () => {
        // Must be set before the flow closes, or mayLeave would still ask about giving up a menu
        // that is already in the cart. The caller's callback runs only after the closing has
        // finished.
        this.canLeaveDishesList = true
        await this.flow.close()
        await this.options.confirmCallback?.()
      },
    })
  }
}

type SummaryParams = ComposerParams & {
  /** With the dishes that were chosen in each group. */
  menu: Menu
  /** Of the line of the cart that is being changed. */
  menuCartItemUuid?: string
  saveEditedItemCallback?(item: MenuDish, detail: CartDetail, details: ItemDetails, product: Product): unknown
  removeItemCallback?(item: MenuDish): unknown
}

/** What a menu has become. From the cart, only how many of it can still be changed. */
export class SelforderMenuSummaryModal extends Composer<SummaryParams> {
  /**
   * Not reckoned again here: the controller opens the summary only with a dish in it, and removing
   * the last one leads back.
   */
  override canConfirm = true

  override onBuilt() {
    this.calculateFinalPrice()
  }
  override onReShowing() {
    // A dish may have been exchanged while another view lay on top, and the stored sums would
    // still be those of the old one.
    this.calculateFinalPrice()
  }

  private get editMode() {
    // The callback for saving decides the mode. Without it the dishes are plain text, with no
    // buttons to edit, remove or add.
    return !!this.params.saveEditedItemCallback
  }
  protected chosen() {
    return this.params.menu.groups.flatMap(({ items = [] }) => items)
  }

  editItem(item: MenuDish) {
    const { saveEditedItemCallback, removeItemCallback } = this.params
    // The detail view works on a deep copy, so nothing changes here until she confirms. The
    // original is then handed back, since its appIndex tells which entry to replace.
    return NavigationService.push(SelforderProductDetailModal, l.dettagli, {
      productId: item.details[0].productId,
      item: deepClone(item) as never,
      menuGroupId: this.params.menu.groups.find(({ items }) => items?.includes(item))?.id,
      hidePrices: true,
      confirmText: l.selforder_update_cart,
      confirmCallback: (details: ItemDetails, product: Product) =>
        saveEditedItemCallback?.(item, CartService.buildCartItemDetailFromDetails(details, product), details, product),
      removeCallback: async () => {
        // The detail view goes first, so that the question and a possible goBack in remove concern
        // the summary.
        await NavigationService.pop({ restoreBreadcrumb: true })
        await this.remove(item, removeItemCallback)
      },
    })
  }

  async remove(item: MenuDish, removeItemCallback = this.params.removeItemCallback) {
    // May end without removing anything, if she says no. The sums then come out the same and the
    // view stays.
    await removeItemCallback?.(item)
    this.calculateFinalPrice()
    // Without a dish there is nothing to look over.
    if (!this.chosen().length) await this.goBack()
  }

  protected push() {
    // Brings the sums up to date right before they are copied into the line. Dishes of 3.50 and
    // 4.00 with a quantity of 2 give an amount of 15.00.
    this.calculateFinalPrice()
    const { menu, menuCartItemUuid: uuid, customCheckoutParams } = this.params
    return CartService.pushMenuItem({ ...this.cartItem, uuid }, menu, customCheckoutParams)
  }

  content() {
    return (
      <div class="composed-dish">
        {this.params.menu.description && <h2>{this.params.menu.description}</h2>}
        <p>{l.check_menu_and_continue}</p>
        {this.editMode && (
          <button type="button" class="text-button" onClick={this.goBack}>
            {l.selforder_add_products}
          </button>
        )}
        {this.params.menu.groups.map(
          ({ id, description, items = [] }) =>
            items.length > 0 && (
              <section key={id}>
                <h3>{description}</h3>
                <div class="composed-lines scheda">{items.map(this.line)}</div>
              </section>
            ),
        )}
        {this.stepper()}
      </div>
    )
  }

  private line(item: MenuDish) {
    const dish = item.details.map(detail => <DetailView detail={detail} prefix={`${item.quantity}x `} />)
    if (!this.editMode) return <p>{dish}</p>
    // The appIndex as key ties each row to its dish when another row disappears.
    return (
      <div key={item.appIndex}>
        <button type="button" class="composed-line" onClick={() => this.editItem(item)}>
          <span>{dish}</span>
          <i class="fa fa-angle-right" />
        </button>
        <button
          type="button"
          class="text-button"
          aria-label={`${capitalize(l.rimuovi)} ${item.details[0].description}`}
          onClick={() => this.remove(item)}
        >
          {capitalize(l.rimuovi)}
        </button>
      </div>
    )
  }
}
