import { type ActionRecord, apri_briciola, cartRecord, handOver, openActionPage, Page, parseJson } from 'app'

/** Back to the store of the open cart. */
export default class OpenLastSelforderAction extends Page {
  override async onShown() {
    const kept: unknown = cartRecord.localCartInfo.selforderAction
    const action = typeof kept === 'string' ? parseJson<ActionRecord>(kept) : (kept as ActionRecord | undefined)
    if (action?.azione) await this.live(handOver(() => openActionPage(action)))
    await apri_briciola()
  }

  content() {
    return undefined
  }
}
