import {
  apri_briciola,
  CART_TYPE,
  type ExceptionRecord,
  exception,
  handleSelforderAction,
  handOver,
  ialert,
  l,
  listsOf,
  type OrderAddress,
  openStoreChoice,
  option,
  Page,
  readStores,
  run,
  SelforderGetDeliveryAddressController,
  type StoreList,
  whileBlocked,
  zeltoServerGet,
} from 'app'

type Handed = {
  address?: OrderAddress
  /** The customer has chosen where to meet us: nobody warns her of that. */
  isPickupPoint?: boolean
  /** She comes from the checkout, and goes back there. */
  isChange?: boolean
}

function skipAlerts(listed: StoreList['list']) {
  for (const { matchedZoneObject: zone, stores = [], children = [] } of listed) {
    if (zone) zone.skipAlert = true
    skipAlerts([...stores, ...(children as typeof listed)])
  }
}

/** Finds the stores that deliver to an address. There is nothing to see here: the address is asked for over it. */
export default class SelectDeliveryAddress extends Page<never, Handed> {
  override async onShown() {
    const { address, isChange } = this.requestObject
    if (address) {
      const open = async () => (await this.getStores(address)) && isChange && run({ do: 'checkout' })
      await this.live(handOver(open))
      return apri_briciola()
    }
    const controller = new SelforderGetDeliveryAddressController(place =>
      this.getStores(place as OrderAddress, () => controller.close()),
    )
    await this.live(controller.getAddress())
    await apri_briciola({ skipAnimation: true })
  }

  /** Answers whether a store, or the choice between some, has been opened. If not, she knows why. */
  private async getStores(address: OrderAddress, beforeOpening = async () => {}): Promise<boolean> {
    const type = CART_TYPE.delivery
    let isOpened = false
    const open = () => {
      isOpened = true
      return beforeOpening()
    }
    try {
      const { lat, lon } = address
      const asked = zeltoServerGet('out/stores/delivery', { lat, lon })
      // The address can still be read over this page, and must not change any more.
      const data = readStores(listsOf(await this.load(whileBlocked(asked))))
      const { list, enableStoreGroupsInSelforder } = data
      if (!list.length) throw exception(l.selforder_no_delivery_available_at_your_address)
      if (this.requestObject.isPickupPoint) skipAlerts(list)
      if (list.length === 1 && !enableStoreGroupsInSelforder && !option('alwaysShowStoreList'))
        await handleSelforderAction(list[0], type, address, undefined, open)
      else {
        await open()
        await openStoreChoice(data, type, address)
      }
    } catch (reason) {
      const { message, data } = Object(reason) as ExceptionRecord
      const { messageTitle, errorMessageTitle } = Object(data)
      await ialert(message || l.servizio_non_disponibile, { title: messageTitle ?? errorMessageTitle })
    }
    return isOpened
  }

  content() {
    return undefined
  }
}
