import { openTotemStart, Page } from 'app'

/** On which every order of a kiosk begins. */
export default class TotemStart extends Page<'storeId'> {
  override async onShown() {
    await openTotemStart(this.request.storeId)
  }
  content() {
    return undefined
  }
}
