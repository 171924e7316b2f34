import type { VNodeChild } from 'vue'
import { CartType, VariationStatus } from '../kernel/enums'
import { plainText } from '../kernel/markup'
import { currency } from '../kernel/texts'
import { getVariationFinalPrice, getVariationPrefix } from './lines'
import type { Cart, CartDetail, CartItem, CartVariation } from './types'

/** What was added to a dish or left out of it. */
const VariationView = ({ variation }: { variation: CartVariation }) => (
  <small class={{ 'left-out': variation.operator === VariationStatus.removed }}>
    {getVariationPrefix(variation)}
    <span>{variation.description}</span>
    {!!variation.price && ` (${currency(getVariationFinalPrice(variation))})`}
  </small>
)

/** One dish, with what was added to it and left out. */
export const DetailView = ({ detail, prefix = '' }: { detail: CartDetail; prefix?: string }) => (
  <span class="line-dish">
    <b>
      {prefix}
      {detail.description}
    </b>
    {detail.variations.map(variation => (
      <VariationView variation={variation} />
    ))}
  </span>
)

const getItemFullPrice = ({ amount, discount = 0, quantity }: CartItem) => amount + discount * quantity

const isMenu = ({ menuId, isCategoriesMenuMainItem }: CartItem) => !!menuId || !!isCategoriesMenuMainItem

type Props = {
  item: CartItem
  /** A menu always says how many. */
  showQuantity?: boolean
  /** How many of a dish a menu has, where the shop shows it. */
  menuItemPrefix?(item: { quantity?: number }): string
}

/** One line of a cart or of an order: how many, of what, and for how much. */
export const CartLineView = ({ item, showQuantity = true, menuItemPrefix = () => '' }: Props) => (
  <span class="cart-line">
    <span class="line-quantity">{isMenu(item) || showQuantity ? `${item.quantity}x` : ''}</span>
    <span class="line-dishes">
      {isMenu(item) ? (
        <>
          <b>{item.description}</b>
          {item.menuItems?.flatMap(part =>
            part.details.map(detail => <DetailView detail={detail} prefix={menuItemPrefix(part)} />),
          )}
        </>
      ) : (
        item.details.map(detail => <DetailView detail={detail} />)
      )}
    </span>
    <span class="line-amount">
      {!!item.discount && <s>{currency(getItemFullPrice(item))}</s>}
      <b>{currency(item.amount)}</b>
    </span>
  </span>
)

/** All lines of a cart, under the names of the stores where it has dishes of several, or of those who share a table. */
export const cartLines = ({ type, groupedItems, showStoreGroupHeader }: Cart, draw: (item: CartItem) => VNodeChild) =>
  groupedItems?.map(({ name, icon, items }) => (
    <>
      {showStoreGroupHeader && (
        <h3>
          <i class={icon} /> {type === CartType.table ? name : plainText(name)}
        </h3>
      )}
      {items.map(item => draw(item))}
    </>
  ))
