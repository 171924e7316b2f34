import {
  apri_briciola,
  CART_TYPE,
  handleCanaryOverride,
  handleException,
  handleSelforderAction,
  ialert,
  initOnBeforeUnload,
  isWebPlatform,
  listsOf,
  openActionPage,
  openCart,
  Page,
  readStores,
  sameId,
  zeltoServerGet,
} from 'app'

/** Begins an order at a given store at once, for links and tiles. */
export default class QuickStart extends Page<'type' | 'storeId' | 'placeholder'> {
  override async onShown() {
    // Back from the dishes leads on, and what was chosen stays in the cart.
    if (this.requestObject.isReturning) return apri_briciola()
    const { storeId, placeholder = '' } = this.request
    const isTakeAway = Number.parseInt(this.request.type ?? '', 10) === CART_TYPE.takeAway
    const path = `out/stores/${isTakeAway ? 'takeaway' : 'preorder'}`
    const { list, overrideZeltoServerUrl } = readStores(listsOf(await this.load(zeltoServerGet(path, { storeId }))))
    handleCanaryOverride(overrideZeltoServerUrl)
    const [store] = list
    if (store) {
      if (isWebPlatform()) initOnBeforeUnload()
      const kind = isTakeAway ? CART_TYPE.takeAway : CART_TYPE.normal
      const cart = await this.live(openCart())
      const isOpen = cart?.items.length && cart.type === kind && sameId(cart.storeId, store.id)
      // Browsers load a page anew that was in the background for long. She goes on where she was.
      const began =
        isOpen && (cart.placeholder ?? '') === placeholder && store.selforderAction
          ? openActionPage(store.selforderAction)
          : handleSelforderAction(store, kind, undefined, placeholder)
      await this.live(began.catch(handleException))
    } else await this.live(ialert('Nessun negozio disponibile al momento'))
    // No order has begun, and there is nothing to see here.
    await apri_briciola()
  }

  content() {
    return undefined
  }
}
