/*
 * Asks the customer for a code, posts it to the server and hands the answer to whoever opened the
 * view. The shared base draws the form and does the sending, while each concrete view supplies its
 * own request, label and field. Typed and scanned codes both go through the same send, so one
 * guard against double sending and one way of showing failures serve them all.
 */
import type { VNodeChild } from 'vue'
import { leggi_barcode } from '../kernel/device'
import { ialert, showErrorMessageFromServer } from '../kernel/dialogs'
import { zeltoServerPost } from '../kernel/jsonApi'
import { Markup } from '../kernel/markup'
import { state } from '../kernel/state'
import { l } from '../kernel/texts'
import type { ExceptionRecord } from '../kernel/types'
import { ModalView } from '../nav/modal'
import { field } from '../nav/view'
import { Pulsante } from './pulsante'

/** Asks for a code until the server takes one. */
abstract class CodeModal<R> extends ModalView<{ /** Closes the view, too. */ confirmCallback?(result: R): unknown }> {
  private isSending = false

  /**
   * Resolves to what confirmCallback receives; when it rejects, send shows the message and the
   * callback does not run.
   */
  protected abstract post(code: string): Promise<R>

  /**
   * The trim only tests for a blank entry: the code is posted with any spaces around it.
   */
  async send(code: string) {
    if (this.isSending) return
    // The button is free again while the message is read.
    if (!code.trim()) return void ialert(l.no_code_entered)
    this.isSending = true
    try {
      const result = await this.live(this.post(code))
      // Awaited inside the try, so the guard holds until the callback is done, and its failure is
      // shown like one of the server.
      await this.params.confirmCallback?.(result)
    } catch (failure) {
      void showErrorMessageFromServer(failure as ExceptionRecord)
    } finally {
      // Needed after a failure too, or one refused code would block every later try in this view.
      this.isSending = false
    }
  }

  /**
   * The entries of `input` are spread last and so win over the attributes before them. The submit
   * event is only stopped, to keep the browser from loading the page anew; `confirm` hangs on the
   * button.
   */
  form(label: VNodeChild, input: object, button: VNodeChild, confirm: () => unknown) {
    return (
      <form class="ask" onSubmit={event => event.preventDefault()}>
        <div id={`code-${this.currentModalCount}`}>{label}</div>
        <input
          type="text"
          class="code"
          autofocus
          autocomplete="off"
          autocapitalize="off"
          spellcheck={false}
          aria-labelledby={`code-${this.currentModalCount}`}
          {...input}
        />
        <Pulsante type="submit" azione={confirm}>
          {button}
        </Pulsante>
      </form>
    )
  }
}

/** Takes the code of the friend who has brought the customer here. */
export class InsertFriendReferralCodeModal extends CodeModal<{ message?: string }> {
  referralCode = ''

  protected async post(referralCode: string) {
    return (await zeltoServerPost<{ message?: string }>('out/customer/bring-a-friend/referral', { referralCode })).data
  }

  confirm() {
    return this.send(this.referralCode)
  }

  content() {
    return this.form(
      <Markup text={state.GRUPPO?.mess_inserisci_codice_amico_app_porta_un_amico} />,
      field(this, 'referralCode'),
      <>
        <i class="fa fa-tag" /> {l.apply}
      </>,
      this.confirm,
    )
  }
}

export type AvailableCoupon = { id: number | string; coupon: { nome: string }; creditoCaricato?: number | string }

/** Takes a coupon's code, typed or scanned, and hands over the coupons that the customer can use now. */
export class ReedemCouponViaCodeModal extends CodeModal<AvailableCoupon[]> {
  couponCode = ''

  protected async post(code: string) {
    return (await zeltoServerPost<{ availableCoupons: AvailableCoupon[] }>('out/coupons/redeem', { code })).data
      .availableCoupons
  }

  confirm() {
    return this.send(this.couponCode)
  }

  /**
   * A cancelled scan ends without a message. A scanned text goes straight to send and leaves what
   * was typed in couponCode as it is.
   */
  async scan() {
    const scanned = await leggi_barcode()
    if (scanned && !scanned.cancelled) await this.send(scanned.text)
  }

  content() {
    return (
      <>
        {this.form(
          <h2>{l.enter_coupon_code}</h2>,
          field(this, 'couponCode'),
          <>
            <i class="fa fa-tags" /> {l.redeem}
          </>,
          this.confirm,
        )}
        {!state.EMULATORE && (
          <div class="ask">
            <p>{l.oppure}</p>
            <Pulsante class="secondario" azione={this.scan}>
              <i class="fa fa-qrcode" /> {l.leggi_qrcode}
            </Pulsante>
          </div>
        )}
      </>
    )
  }
}
