/*
 * Two views that ask for a code and pass it to the server. The base class draws the form and sends
 * the code; each subclass brings its own field, its words and the change that does the request.
 * Control runs from confirm, or from a scan, through send to that change, which hands its result
 * to the caller's confirmCallback.
 */
import type { VNodeChild } from 'vue'
import { leggi_barcode } from '../kernel/device'
import { ialert } from '../kernel/dialogs'
import { Markup } from '../kernel/markup'
import { state } from '../kernel/state'
import { l } from '../kernel/texts'
import { ModalView } from '../nav/modal'
import { field } from '../nav/view'
import { Pulsante } from '../widgets/pulsante'
import { type AvailableCoupon, redeemCode, thankFriend } from './changes'

/** Asks for a code until the server takes one. */
abstract class CodeModal<R> extends ModalView<{ /** Closes the view, too. */ confirmCallback?(result: R): unknown }> {
  /**
   * Subclasses set this as a field, so it is not there yet while the constructor of the base class
   * runs.
   */
  protected abstract change(asked: { code: string; take?(result: R): unknown }): unknown

  /**
   * Typed and scanned codes both pass here. The trim serves only the test for blanks: the code
   * itself goes out as it was given.
   */
  send(code: string) {
    // The button is free again while the message is read.
    if (!code.trim()) return void ialert(l.no_code_entered)
    // The change calls take with its result as long as it still has this request at hand;
    // otherwise it tells the result in a dialog.
    return this.change({ code, take: this.params.confirmCallback })
  }

  /**
   * The label may hold whole elements, such as a heading, so it is a block tied to the input by
   * its id. The input's own attributes come last and win over the ones set here. The form's
   * default is stopped because a submit would load the page anew.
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
  /**
   * Its result is the server's message; an answer with an empty one does not count as a success.
   */
  protected change = thankFriend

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

/** Takes a coupon's code, typed or scanned, and hands over the coupons that the customer can use now. */
export class ReedemCouponViaCodeModal extends CodeModal<AvailableCoupon[]> {
  couponCode = ''
  /**
   * An empty list still counts as a success, since only an answer without the list is taken as
   * none.
   */
  protected change = redeemCode

  confirm() {
    return this.send(this.couponCode)
  }

  /**
   * The scanned text skips couponCode, so whatever was typed stays in the field. A cancelled scan
   * sends nothing.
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
