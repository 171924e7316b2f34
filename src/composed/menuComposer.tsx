/*
 * Fills each group of a menu with at most one dish and sends the whole as one line of the cart.
 * The menu object carries the choices: they are written to the item of their group, and canConfirm
 * and the sums are reckoned from the groups after each change. Dishes come from an existing cart
 * line when the view is shown, or from a dishes list opened for one group. The loading of a menu
 * and the building of a dish also serve the menu with multiple choices.
 */
import { buildCartItemFromDetails, getCartItemAmount } from '../cart/lines'
import { DetailView } from '../cart/lineView'
import { CartService } from '../cart/service'
import type { CartDetail, Id, ItemDetails, Menu, MenuDish, MenuGroup, MenuItem, Product } from '../cart/types'
import { readMenu } from '../catalogue/answers'
import { SelforderCategoryDishesList } from '../catalogue/dishesList'
import { capitalize } from '../kernel/format'
import { recordOf, zeltoServerGet } from '../kernel/jsonApi'
import { optional, record } from '../kernel/records'
import { l } from '../kernel/texts'
import { exception, sameId } from '../kernel/util'
import { Flow } from '../nav/flow'
import { Composer, type ComposerParams } from './composer'

const readAnswer = record({ menu: optional(readMenu) })

/**
 * An answer without a menu counts as a failure and throws, so callers need not test for null.
 */
export async function getMenu(menuId: Id): Promise<Menu> {
  const { menu } = readAnswer(recordOf(await zeltoServerGet(`out/selforder/menus/${encodeURIComponent(menuId)}`)))
  if (!menu) throw exception()
  return menu
}

/** A chosen dish, as a line of its own within the menu. */
export function menuDish(detail: CartDetail, details: ItemDetails, product: Product): MenuDish {
  // Amount and price are written twice: on the dish, where calculateFinalPrice adds them up, and
  // on its single detail, where they replace what the detail brought along.
  const { amount, price } = details
  return { ...buildCartItemFromDetails(details, product), amount, price, details: [{ ...detail, amount, price }] }
}

/**
 * How much of a group's description a title keeps. One of 26 characters stays whole; one of 30 is
 * cut to 26 and gets two dots.
 */
const LONGEST = 26

type MenuParams = ComposerParams & {
  menuId: Id
  /** Where it is known already. */
  menu?: Menu
  /** Of the line of the cart that is being changed, with its dishes. */
  menuCartItemUuid?: string
  items?: MenuItem[]
}

/** A menu with one dish of every group. */
export class SelforderMenuComposerModal extends Composer<MenuParams> {
  menu: Menu | null = null

  override async onShown() {
    const { menuId, menu, items } = this.params
    this.menu = menu ?? (await this.load(getMenu(menuId)))
    // The menu has to be set before this, because takeItems ends in updateCanConfirm and
    // calculateFinalPrice, which reach the groups through it.
    if (items) this.takeItems(this.menu, items)
    this.afterShowing()
  }

  /** For a kiosk, which shows the menu in its own way. */
  afterShowing() {}

  private takeItems({ groups }: Menu, items: MenuItem[]) {
    for (const group of groups) {
      // If several items name the same group, the last one wins. Items without a menuGroupId are
      // passed over, and a group that no item names is left as it is.
      const own = items.findLast(({ menuGroupId }) => menuGroupId && sameId(menuGroupId, group.id))
      // Quantity 1 and price 0 only stand in for properties that the item lacks, as they come
      // before the spread. The amount comes after it and replaces the item's own.
      if (own) group.item = { quantity: 1, price: 0, ...own, amount: getCartItemAmount(own) }
    }
    this.updateCanConfirm()
    this.calculateFinalPrice()
  }

  protected get groups(): MenuGroup[] {
    return this.menu?.groups ?? []
  }
  protected chosen() {
    // Groups without a dish add nothing, so the sums also work on a half-filled menu.
    return this.groups.flatMap(({ item }) => item ?? [])
  }

  addTaste(group: MenuGroup) {
    const title = this.getDetailConfirmText(group)
    const { id, description, products = [] } = group
    const nome = capitalize(description)
    const flow = new Flow()
    return flow.push(SelforderCategoryDishesList, title, {
      ...{ category: { id, nome, products }, hidePrices: true, menuGroupId: id, detailConfirmText: title },
      confirmCallback: (detail: CartDetail, details: ItemDetails, product: Product) => {
        this.handleBuiltCartItemDetail(group, detail, details, product)
        return flow.close()
      },
    })
  }

  /** "Scegli il primo", where the group does not say that by itself. */
  getDetailConfirmText({ description }: MenuGroup): string {
    const name = description.length > LONGEST ? `${description.slice(0, LONGEST)}..` : description
    const choose = l.selforder_menu_choose
    // The search runs on the shortened name and ignores case, so a word lost in the cut is put in
    // front again.
    return name.toLowerCase().includes(choose.toLowerCase()) ? name : `${capitalize(choose)} ${name}`
  }

  handleBuiltCartItemDetail(group: MenuGroup, detail: CartDetail, details: ItemDetails, product: Product) {
    group.item = menuDish(detail, details, product)
    // canConfirm and the sums are stored, not derived when read, so whatever changes a group's
    // item has to make both of these calls.
    this.updateCanConfirm()
    this.calculateFinalPrice()
  }

  removeGroupItem(group: MenuGroup) {
    group.item = null
    this.updateCanConfirm()
    this.calculateFinalPrice()
  }

  updateCanConfirm() {
    // An optional group does not hold up the confirmation: a filled mandatory group beside an
    // empty optional one gives true, an empty mandatory one gives false.
    this.canConfirm = this.groups.every(({ mandatory, item }) => !mandatory || item)
  }

  protected override chooseMissing(): unknown {
    // The footer button leads here while canConfirm is false. Groups are taken in their order, and
    // if no mandatory one is empty nothing opens.
    const missing = this.groups.find(({ mandatory, item }) => mandatory && !item)
    return missing && this.addTaste(missing)
  }

  protected push() {
    const { menuCartItemUuid: uuid, customCheckoutParams } = this.params
    // The uuid names the line being changed and is undefined for a new one. The cast relies on
    // canConfirm, which starts false and is set in this class only when the menu is there.
    return CartService.pushMenuItem({ ...this.cartItem, uuid }, this.menu as Menu, customCheckoutParams)
  }

  content() {
    return (
      this.menu && (
        <div class="composed-dish">
          {this.menu.description && <h2>{this.menu.description}</h2>}
          <p>Componi il tuo menu e continua</p>
          {this.groups.map(this.place)}
          {this.stepper()}
        </div>
      )
    )
  }

  private place(group: MenuGroup) {
    // A mandatory group offers no removal: its dish can only be exchanged by choosing again.
    const { id, description, mandatory, item } = group
    return (
      <div key={id} class={{ scheda: item }}>
        <button type="button" class={['composed-place', { empty: !item }]} onClick={() => this.addTaste(group)}>
          <span>
            <span>{capitalize(description)}</span>
            {item?.details.map(detail => (
              <DetailView detail={detail} />
            ))}
          </span>
          <i class={`fa fa-${item ? 'angle-right' : 'plus'}`} />
        </button>
        {item && !mandatory && (
          <button type="button" class="text-button" onClick={() => this.removeGroupItem(group)}>
            {l.elimina}
          </button>
        )}
      </div>
    )
  }
}
