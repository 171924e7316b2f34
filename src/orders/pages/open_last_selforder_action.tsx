/*
 * Reopens the page of the action kept with the local cart, then goes back a step; without a
 * readable action it only goes back.
 */
import { apri_briciola, cartRecord, handOver, openActionPage, Page, parseJson, readAction } from 'app'

/** Back to the store of the open cart. */
export default class OpenLastSelforderAction extends Page {
  override async onShown() {
    const kept: unknown = cartRecord.localCartInfo.selforderAction
    // The action may be kept as JSON text or as an object.
    const action = readAction(typeof kept === 'string' ? parseJson(kept) : kept)
    if (action) await this.live(handOver(() => openActionPage(action)))
    await apri_briciola()
  }

  content() {
    return undefined
  }
}
