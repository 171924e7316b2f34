/*
 * Shows a closing message over the whole kiosk and resets the order after six seconds, on a tap,
 * or when somebody tries to go back. All three ways end in one method, which acts once per view.
 */
import { Markup } from '../kernel/markup'
import { state } from '../kernel/state'
import { option } from '../kernel/texts'
import { ModalView } from '../nav/modal'
import { TotemModal } from './frame'
import { resetTotemOrder } from './idle'

const READING_MS = 6_000
const CLOSING_MS = 2_000

/** Says good-bye, and makes room for the next customer. */
export class TotemFullScreenMessageModal extends TotemModal(ModalView<{ message: string }>) {
  override skipCloseButton = true
  dismissed = false

  override async onShown() {
    this.after(READING_MS, this.dismiss)
  }

  /** Under it lies what she has ordered. */
  override inPlaceOfBack() {
    this.dismiss()
  }

  dismiss() {
    if (this.dismissed) return
    this.dismissed = true
    // The reset adds its own 500 ms to these 2000 before it opens the first screen.
    void resetTotemOrder(CLOSING_MS)
  }

  content() {
    return (
      <div class="totem-message" role="status" onClick={this.dismiss}>
        <img class="totem-logo" src={option('lumenpass_icon') || state.GRUPPO?.logo} alt="" />
        <Markup text={this.params.message} />
      </div>
    )
  }
}
