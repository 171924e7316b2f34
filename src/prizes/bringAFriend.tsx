/*
 * Shows a signed-in customer the code that she can give to friends, and lets her enter the code of
 * whoever brought her. Opening it loads the settings from the server into `config`, from which
 * content() draws. A visitor who is not signed in is sent to the login page instead, with the way
 * back noted in the shared state.
 */
import { InsertFriendReferralCodeModal } from '../coupons/codes'
import { ialert } from '../kernel/dialogs'
import { htmlEntities } from '../kernel/format'
import { host } from '../kernel/host'
import { recordOf, zeltoServerGet } from '../kernel/jsonApi'
import { Markup } from '../kernel/markup'
import { flag, record, text, words } from '../kernel/records'
import { state } from '../kernel/state'
import { l } from '../kernel/texts'
import { ModalView } from '../nav/modal'
import { apri, success_text } from '../nav/pages'
import { NavigationService } from '../nav/stack'
import { Pulsante } from '../widgets/pulsante'
import './prizes.css'

export const readReferral = record({
  /** Whether she takes part. */
  canSeeArea: flag,
  introMessage: text,
  referralCode: text,
  /** Nobody has brought her yet, as far as the shop knows. */
  canBeBringed: flag,
  shareMessage: words,
})

/** The signed-in customer's own code for her friends, and the way to tell whose friend she is. */
export class BringAFriendModal extends ModalView {
  /**
   * An empty answer, read in the same way as a real one, gives content() something to take apart
   * before the server has replied.
   */
  config = readReferral({})

  override async onShown() {
    if (!state.LOGIN) return this.signIn()
    this.config = readReferral(recordOf(await this.load(zeltoServerGet('out/customer/bring-a-friend'))))
  }

  private async signIn() {
    // The way back is noted first; then the open modals are cleared, and only after that does the
    // login page open.
    state.JS_REDIRECT = { do: 'page', url: 'bring_a_friend.html', title: state.ultimo_titolo }
    await NavigationService.clearAll()
    await apri('login.html?nomsg=1', 'Login', { transition_direction: 'no' })
  }

  content() {
    const { canSeeArea, introMessage, referralCode, canBeBringed } = this.config
    // Who does not take part sees the introduction alone, without code or buttons.
    if (!canSeeArea) return <Markup class="ask" text={introMessage} />
    // The type of the code shrinks with its length: 10 characters may take up to 10vw, 20 only
    // 5vw, and neither more than 1.6em.
    return (
      <div class="ask">
        <Markup tag="h2" text={introMessage} />
        <label for="referral-code">{l.you_referral_code}:</label>
        <input
          id="referral-code"
          class="code"
          readonly
          value={referralCode}
          // All of it can be read, however large the type.
          style={{ fontSize: `min(1.6em, ${100 / referralCode.length}vw)` }}
        />
        {host()?.share && (
          <Pulsante azione={this.shareCode}>
            <i class="fa fa-share-alt" /> {l.share}
          </Pulsante>
        )}
        {canBeBringed && (
          <button type="button" class="brought-by" onClick={this.insertReferral}>
            <i class="fa fa-tag" /> {l.did_somebody_brought_you_click_here}
          </button>
        )}
      </div>
    )
  }

  insertReferral() {
    return NavigationService.push(InsertFriendReferralCodeModal, l.insert_code, {
      confirmCallback: async ({ message = '' }) => {
        // Two modals are closed, one after the other: first the input pushed here, then this one
        // beneath it. The message comes after both.
        await NavigationService.pop()
        await NavigationService.pop()
        success_text(message)
      },
    })
  }

  async shareCode() {
    const message = this.config.shareMessage
    const subject = state.GRUPPO?.nome_gruppo ?? ''
    // The browser's own sharing goes first, then the host's. With neither, `sharing` stays
    // undefined and the message is shown in a dialog. A share that fails is only logged and brings
    // up no dialog.
    const sharing = navigator.share
      ? navigator.share({ title: subject, text: message })
      : host()?.share?.({ message, subject })
    // Who closes the list of apps has changed her mind.
    await (sharing?.catch(console.warn) ?? ialert(htmlEntities(message)))
  }
}
