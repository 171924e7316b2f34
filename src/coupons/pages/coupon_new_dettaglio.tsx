/*
 * Shows an offer and the way to get it: free ones go straight from the button to obtain, while
 * those for sale go through buy and its payment sheet, whose buttons call obtain with a way to
 * pay. The fields isSheetOpen, paying and goOn tie these together. During a payment leadOn can
 * hold obtain until the sheet answers, and buy ends only when the sheet has closed and the payment
 * begun there has settled.
 */
import {
  type CouponDetail,
  CouponFront,
  CouponPrice,
  capitalize,
  codeFor,
  formatCurrency,
  getCoupon,
  getCurrencyHtml,
  hideSelfOrderCart,
  host,
  ialert,
  l,
  Markup,
  mayPush,
  needsSignIn,
  OfferPage,
  openOwn,
  overlayHide,
  overlayShow,
  Pulsante,
  paypalConfigurato,
  signInFirst,
  state,
  type Way,
} from 'app'
import type { VNode } from 'vue'

/**
 * Must stay in rising order, as left takes the first limit that qnt does not exceed: 7 gives
 * meno_di_10, and 5 still gives meno_di_5.
 */
const LEFT = [
  [5, 'meno_di_5'],
  [10, 'meno_di_10'],
  [20, 'meno_di_20'],
  [30, 'meno_di_30'],
  [50, 'meno_di_50'],
] as const

/** An offer of the shop: what it is, and the way to have it. */
export default class CouponNewDettaglio extends OfferPage<'categoria' | 'single_item_mode' | 'login_redirect'> {
  /**
   * Set by arrive, which panel gives to the countdown as its end; from then on the button is
   * drawn.
   */
  hasArrived = false
  isSheetOpen = false
  /** She has begun to pay in one way: the others wait for the end of that. */
  paying?: Promise<unknown>
  /** In a browser only a tap opens the payment window: this one does. */
  goOn: ((wants: boolean) => void) | null = null

  protected override async open() {
    hideSelfOrderCart()
    // Not awaited, so the offer loads while the message is open. Once a coupon is there, the
    // message is not repeated.
    if (this.request.login_redirect === '1' && !state.LOGIN && !this.coupon)
      void ialert(state.GRUPPO?.mess_ottieni_coupon_completa_registrazione, { title: 'Avviso' })
    await super.open()
  }

  /** Whether it can be had, now or soon. */
  private isOpen = ({ stato }: CouponDetail) => ['disponibile', 'in arrivo'].includes(stato)

  protected override take(coupon: CouponDetail | null) {
    // An offer that has gone, or can no longer be had, takes the sheet with it. Its unmounting
    // calls closed, which lets buy go on.
    if (this.isSheetOpen && !(coupon && this.isOpen(coupon))) void overlayHide()
    return super.take(coupon)
  }

  async obtain(coupon: CouponDetail, way: Way) {
    const { uuid: couponUuid, codice_amico, notifiche_push } = coupon
    if (!this.isInTime(coupon)) return
    // With codice_amico the sign-in is left to codeFor, which needs the friend's code first.
    if (!codice_amico && needsSignIn(coupon)) return signInFirst()
    if (notifiche_push && !(await this.live(mayPush()))) return
    // An empty code means that none is needed and goes on; undefined means that she cannot go on,
    // and ends here. Offers with notifiche_push ask for no code.
    const codice = notifiche_push ? '' : await this.live(codeFor(coupon, { couponUuid }, this.live))
    if (codice === undefined || (way === 'online' && !paypalConfigurato())) return
    const got = await getCoupon({ coupon, codice, way, page: this, mayPay: this.leadOn, open: this.openHers })
    if (!got) await this.refresh()
  }

  /** Answers whether she still wants it. */
  private async leadOn(): Promise<boolean> {
    // Inside a host, or without an open sheet, there is no button to wait for.
    if (host() || !this.isSheetOpen) return true
    // While goOn is set, the sheet shows "Prosegui" in place of the online button. A tap there
    // resolves this with true; buy resolves it with false when the sheet has closed first.
    const wants = await new Promise<boolean>(resolve => {
      this.goOn = resolve
    })
    this.goOn = null
    return wants
  }

  private openHers(id?: string) {
    const { single_item_mode, categoria } = this.request
    // Only the presence of single_item_mode counts, not its value. With it and category 7 this
    // gives "&davetrina=1&categoria=7", from which the page of her coupon finds the list to go
    // back to.
    const from = `${single_item_mode === undefined ? '' : '&davetrina=1'}${categoria === undefined ? '' : `&categoria=${encodeURIComponent(categoria)}`}`
    return openOwn(id, from)
  }

  /** The button stays taken until the sheet has gone, and with it what was begun there. */
  private async buy(coupon: CouponDetail) {
    // Settles when the sheet is unmounted, however that came about, since closed hangs on the
    // unmounting and not on a button.
    await new Promise<void>(closed => {
      this.isSheetOpen = true
      void overlayShow({ html: () => this.paymentSheet(this.coupon ?? coupon, closed), offset_top: 200 })
    })
    this.isSheetOpen = false
    // This has to come before the wait for paying: obtain may still be held in leadOn, and without
    // an answer paying would not settle and the button would stay taken.
    this.goOn?.(false)
    await this.paying
  }

  /** The shop may have changed its offer since the sheet was opened. */
  private paymentSheet(coupon: CouponDetail, closed: () => void) {
    const pay = (way: Way) => () => {
      // A second tap, or the other way to pay, gets the promise that is already running and starts
      // nothing new. It is cleared after a failure as well, so that she can try again.
      this.paying ??= this.obtain(coupon, way).finally(() => {
        this.paying = undefined
      })
      return this.paying
    }
    const credit = `Disponibile : ${formatCurrency(state.DATI?.saldo_credito ?? 0)} ${getCurrencyHtml()}`
    return (
      <div class="coupon-payment" {...{ onVnodeBeforeUnmount: closed }}>
        <Markup tag="h2" text={state.GRUPPO?.mess_acquista_coupon_pagamento || l.selforder_pick_payment_method} />
        <CouponPrice coupon={coupon} />
        {this.goOn ? (
          <button
            type="button"
            class="pulsante"
            // Keys go on here: the button that they were on has gone.
            {...{ onVnodeMounted: ({ el }: VNode) => (el as HTMLElement).focus() }}
            onClick={() => this.goOn?.(true)}
          >
            Prosegui
          </button>
        ) : (
          <Pulsante class="secondario" disabled={!!this.paying} azione={pay('online')}>
            <img src="images/carte.svg" alt="Carta o PayPal" />
          </Pulsante>
        )}
        <p class="or-else">oppure</p>
        <Pulsante class="secondario" disabled={!!this.paying} azione={pay('credit')}>
          Prepagato
        </Pulsante>
        <Markup tag="p" text={credit} />
      </div>
    )
  }

  private left({ qnt }: CouponDetail) {
    if (qnt === '0') return l.esaurito
    // "infiniti" becomes NaN, which is within no limit, and ends with an empty text below. Numbers
    // above 50 get the general text for limited availability.
    const few = LEFT.find(([most]) => Number(qnt) <= most)?.[1]
    return qnt === 'infiniti' ? '' : l[few ?? 'disponibilita_limitata']
  }

  protected drawCoupon(coupon: CouponDetail) {
    return <CouponFront coupon={coupon} stato={coupon.stato} left={this.left(coupon)} />
  }

  protected panel(coupon: CouponDetail) {
    if (!this.isOpen(coupon)) return undefined
    const { qnt, timestamp_arrivo: arrival, timestamp_scadenza: end, acquistabile } = coupon
    const isTimed = qnt !== '0'
    // An offer with an arrival time shows its countdown without a button until arrive has run.
    // With a qnt of "0" neither arrival nor end is counted down.
    const isComing = isTimed && !!arrival && !this.hasArrived
    return [
      isTimed && arrival
        ? this.countdown(arrival, {
            caption: state.GRUPPO?.mess_text_in_arrivo || l.coupon_coming,
            days: l.giorni,
            end: this.arrive,
          })
        : this.countdown(isTimed ? end : undefined, { days: l.giorni }),
      !isComing &&
        (acquistabile ? (
          <Pulsante azione={this.action(() => this.buy(coupon))}>ACQUISTA</Pulsante>
        ) : (
          <Pulsante azione={this.action(() => this.obtain(coupon, 'free'))}>
            <Markup tag="span" text={state.GRUPPO?.mess_text_ottieni || capitalize(l.ottieni)} />
          </Pulsante>
        )),
    ]
  }

  private arrive() {
    this.hasArrived = true
  }
}
