import {
  apri_briciola,
  CART_TYPE,
  cartRecord,
  type ExceptionRecord,
  handleCanaryOverride,
  handleException,
  handleSelforderAction,
  ialert,
  initOnBeforeUnload,
  isWebPlatform,
  Page,
  readStores,
  type StoreList,
  zeltoServerGet,
} from 'app'

/** Begins an order at a given store at once, for links and tiles. */
export default class QuickStart extends Page<'type' | 'storeId' | 'placeholder'> {
  override async onShown() {
    // Back from the dishes leads home, and they stay in the cart.
    if (this.requestObject.isReturning && cartRecord.cart?.items.length) return apri_briciola()
    const { storeId, placeholder = '' } = this.request
    const isTakeAway = Number.parseInt(this.request.type ?? '', 10) === CART_TYPE.takeAway
    const path = `out/stores/${isTakeAway ? 'takeaway' : 'preorder'}`
    const answer = await this.load(zeltoServerGet<StoreList & { overrideZeltoServerUrl?: string }>(path, { storeId }))
    handleCanaryOverride(answer.data?.overrideZeltoServerUrl)
    const [store] = readStores(answer.data).list ?? []
    if (!store) return ialert('Nessun negozio disponibile al momento')
    if (isWebPlatform()) initOnBeforeUnload()
    try {
      await handleSelforderAction(store, isTakeAway ? CART_TYPE.takeAway : CART_TYPE.normal, undefined, placeholder)
    } catch (failure) {
      void handleException(failure as ExceptionRecord)
    }
  }

  content() {
    return undefined
  }
}
