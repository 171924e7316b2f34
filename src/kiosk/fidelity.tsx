/*
 * Identifies a customer by card number, and lets her log out again. The view has two faces, picked
 * by who was set when it opened: a form with keys for nobody, a greeting with logout and coupons
 * for a known customer. A login searches the server, stores whom it found in the kiosk's shared
 * state and then tells the opener. A failure is shown, and the form is unlocked for another try.
 */
import { handleException, ialert } from '../kernel/dialogs'
import { whileBlocked } from '../kernel/guard'
import { zeltoServerGet } from '../kernel/jsonApi'
import { list, record } from '../kernel/records'
import { l } from '../kernel/texts'
import type { ExceptionRecord } from '../kernel/types'
import { exception } from '../kernel/util'
import { ModalView } from '../nav/modal'
import { focusField } from '../widgets/form'
import { TotemModal } from './frame'
import { KeyboardField } from './keyboard'
import { readTotemCustomer, setTotemCustomer, type TotemCustomer, totemCustomer } from './runtime'
import { ScanBanner } from './scan'

/** Until a scanner has sent the whole of a second code. */
const REST_MS = 200

/** Whom a search has found. */
const readFound = record({ list: list(readTotemCustomer) })

/**
 * The first serves the coupon button of the greeting; the second is awaited after a login, not
 * after a logout.
 */
type Params = { openCouponsCallback(): unknown; callbackSuccess(): unknown }

/** Finds the customer by her card: her points, and her offers, are hers from then on. */
export class TotemFidelityModal extends TotemModal(ModalView<Params>) {
  override isTextureOnly = true
  /** Who was here when it opened. */
  customer = totemCustomer()
  cardNumber = ''
  /**
   * Locks the field and further logins. Only a failure lifts it, so after a success the form takes
   * nothing more.
   */
  loading = false

  async login() {
    if (this.loading) return
    // Trimmed for this test only: the search sends the number as it was typed.
    if (!this.cardNumber.trim()) return ialert(l.no_code_entered)
    this.loading = true
    try {
      // An unknown card makes find throw, so the next two steps run only with a customer at hand.
      const customer = await this.live(whileBlocked(this.find()))
      // Comes before the callback, so that what the opener does next already finds her set.
      setTotemCustomer(customer)
      await this.params.callbackSuccess()
    } catch (failure) {
      // Also gets what callbackSuccess throws; by then the customer has been set and stays so.
      await this.live(handleException(failure as ExceptionRecord))
      this.after(REST_MS, () => {
        this.loading = false
        // The next code takes its place.
        void focusField('cardNumber', true)
      })
    }
  }

  private async find(): Promise<TotemCustomer> {
    // The server takes a number with a blank before it for a whole one.
    const search = encodeURIComponent(` ${this.cardNumber}`)
    // A typed 123 goes out as %20123. Without the encoding, a & or # in the number would cut the
    // search short.
    const { data } = await zeltoServerGet(`pos/clienti?search=${search}`)
    // Of several matches the first counts; an empty list leaves customer undefined.
    const [customer] = readFound(data).list
    if (!customer) throw exception(l.totem_customer_not_found)
    return customer
  }

  logout() {
    // The view's own customer field dates from its opening and is not cleared here, so the view
    // closes instead of turning into the form.
    setTotemCustomer()
    return this.goBack()
  }

  content() {
    return (
      <div class="totem-form">
        {this.customer ? this.welcome(this.customer) : this.form()}
        <ScanBanner question={l.do_you_have_a_fidelity_card} />
      </div>
    )
  }

  private form() {
    return (
      <>
        <h2>{l.totem_fidelity_card_title}</h2>
        <p>{l.totem_fidelity_card_body}</p>
        <KeyboardField
          view={this}
          name="cardNumber"
          label={l.totem_fidelity_card_title}
          confirm={this.login}
          readonly={this.loading}
        />
        {this.formSteps(this.login)}
      </>
    )
  }

  private welcome({ nome = '', cognome = '', codiceChiaro }: TotemCustomer) {
    return (
      <>
        <h2>Fidelity card</h2>
        <p>
          Benvenuto, {nome} {cognome}
        </p>
        <p>
          Grazie alla tua fidelity card stai accumulando punti per ogni acquisto che efettui, in store, da totem o da
          app.
        </p>
        <p>Potrai spendere questi punti per riscattare fantastici premi!</p>
        <p class="scheda totem-number">Card nr. {codiceChiaro}</p>
        <div class="totem-steps">
          <button type="button" class="pulsante secondario" onClick={this.logout}>
            Logout
          </button>
          <button type="button" class="pulsante" onClick={this.params.openCouponsCallback}>
            Coupon
          </button>
        </div>
      </>
    )
  }

  override footer() {
    // Leaves out the mixin's back button, which the form already has among its steps.
    return undefined
  }
}
