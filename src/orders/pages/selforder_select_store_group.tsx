/*
 * Draws one level of a shop's tree of store groups as a grid of buttons. The groups arrive in the
 * request object. Picking one that has stores opens the store selector; picking one without opens
 * this same page again with its children as the new groups. Whatever else was handed in goes along
 * from level to level, so that it still reaches the selector at the end.
 */
import {
  CART_TYPE,
  getInnerW,
  hideSelfOrderCart,
  isMobile,
  Nothing,
  nocache,
  type OrderAddress,
  openPage,
  openStoreSelector,
  option,
  Page,
  type StoreGroup,
  StoreGroupsStyle,
} from 'app'

type Handed = {
  groups: StoreGroup[]
  columns?: number
  type?: number
  address?: OrderAddress
  enableFindNearest?: boolean
}

const ON_DESKTOP = 3

/** One level of the groups in which a shop sorts its stores. */
export default class SelforderSelectStoreGroup extends Page<never, Handed> {
  override onShown() {
    hideSelfOrderCart()
  }

  private selectGroup({ description, stores = [], children = [] }: StoreGroup) {
    // Stores go before children: a group with both leads straight to its stores.
    const { type = CART_TYPE.delivery, address, enableFindNearest } = this.requestObject
    if (stores.length) return openStoreSelector({ stores, type, address, enableFindNearest })
    return openPage({
      url: 'selforder_select_store_group.html',
      force: true,
      titolo: description,
      requestObject: { ...this.requestObject, groups: children },
    })
  }

  content() {
    const style = Number(option('storeGroupsStyle'))
    // The option must match one of the known styles; otherwise nothing is drawn, even where there
    // are groups.
    if (!Object.values<number>(StoreGroupsStyle).includes(style)) return undefined
    const { groups = [], columns = 1 } = this.requestObject
    if (!groups.length) return <Nothing />
    const columnNumber = isMobile() ? columns : ON_DESKTOP
    // Each column bears its share of the 10px gaps. With 400px and 2 columns that is 200 - 5 =
    // 195, and the picture gets 65% of it, rounded to 127px.
    const width = getInnerW() / columnNumber - (10 * (columnNumber - 1)) / columnNumber
    const isBare = style === StoreGroupsStyle.noBorder
    return (
      <div
        class={['order-groups', { bare: isBare }]}
        style={{ '--columns': columnNumber, '--picture': `${Math.round(width * 0.65)}px` }}
      >
        {groups.map(group => (
          <button type="button" class={!isBare && 'scheda'} onClick={() => this.selectGroup(group)}>
            {group.imageUrl && <img src={nocache(group.imageUrl, 1)} alt="" />}
            <b>{group.description}</b>
          </button>
        ))}
      </div>
    )
  }
}
