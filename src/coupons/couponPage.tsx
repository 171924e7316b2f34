import type { FunctionalComponent, VNodeChild } from 'vue'
import { sameCustomer } from '../customer/record'
import { ialert } from '../kernel/dialogs'
import { capitalize } from '../kernel/format'
import { nocache } from '../kernel/http'
import { Markup } from '../kernel/markup'
import { on } from '../kernel/signals'
import { state } from '../kernel/state'
import { l } from '../kernel/texts'
import { Page } from '../nav/page'
import { apri_briciola } from '../nav/pages'
import { Nothing } from '../nav/results'
import { checkIfAppCanUseAndShowMessage } from '../shop/areas'
import { Countdown } from './countdown'
import './coupon.css'
import { CouponPrice, Ribbon, usedText } from './offer'
import { type AnyCoupon, askForCoupon, type CouponDetail, readCouponDetail } from './types'

/** Without a network there is none. What is said of the offer across its corner stays. */
const hidePicture = ({ target }: Event) => (target as Element).closest('.coupon-picture')?.classList.add('missing')

/** What a coupon is and costs, its state across the picture, and how many are left. */
export const CouponFront: FunctionalComponent<{ coupon: AnyCoupon; stato?: string; left?: string }> = props => {
  const { nome, img, sconto, descrizione, condizioni } = props.coupon
  return (
    <article class="coupon-front scheda">
      {img.src && (
        <div class="coupon-picture">
          <img src={nocache(img.src, 1)} alt="" onError={hidePicture} />
          <Ribbon stato={props.stato} />
        </div>
      )}
      <Markup tag="h2" class="titoli" text={nome} />
      <div class="coupon-terms">
        <div>
          <CouponPrice coupon={props.coupon} />
          {sconto && <Markup class="coupon-discount" text={`${capitalize(l.sconto)} ${sconto}`} />}
        </div>
        {props.left && <Markup tag="span" class="coupon-left" text={props.left} />}
      </div>
      {descrizione && <Markup class="coupon-text" text={descrizione} />}
      {condizioni && <Markup class="coupon-text conditions" text={condizioni} />}
    </article>
  )
}
CouponFront.props = ['coupon', 'stato', 'left']

/** One coupon, and at the bottom, always in reach, what can be done with it. */
export abstract class CouponPage<C extends AnyCoupon, K extends string = never> extends Page<K | 'id'> {
  /** Null when there is none. */
  coupon: C | null | undefined = undefined
  private reads = 0

  constructor(...given: ConstructorParameters<typeof Page<K | 'id'>>) {
    super(...given)
    this.atEnd(on('isOrdering', () => this.isAtWork))
    this.atEnd(on('settled', this.customOnResumeHandler))
  }

  protected abstract ask(): Promise<C | null>
  protected abstract drawCoupon(coupon: C): VNodeChild
  protected abstract panel(coupon: C): VNodeChild

  override async onShown() {
    if (checkIfAppCanUseAndShowMessage('coupons_area', apri_briciola)) await this.open()
  }

  /** Nothing from outside comes between a tap and what she is told of it. */
  private isAtWork = false
  protected action(work: () => unknown) {
    return async () => {
      this.isAtWork = true
      try {
        await work()
      } finally {
        this.isAtWork = false
      }
    }
  }

  protected open(): Promise<void> {
    return this.load(this.read())
  }

  /** Only what was asked last counts: a late answer may be from before a change. */
  protected async read() {
    const own = ++this.reads
    const isStill = sameCustomer()
    const coupon = await this.ask()
    if (own === this.reads && isStill()) await this.take(coupon)
  }

  protected take(coupon: C | null): void | Promise<void> {
    this.coupon = coupon
  }

  override customOnResumeHandler() {
    if (!this.isAtWork && !state.blockingLoader) void this.refresh()
  }

  content() {
    const { coupon } = this
    return coupon === null ? <Nothing text={l.coupon_gone} /> : coupon && this.drawCoupon(coupon)
  }

  override external_content() {
    const panel = this.coupon && this.panel(this.coupon)
    return panel && <div class="coupon-panel">{panel}</div>
  }

  /** Why it can no longer be used. */
  protected endText({ bruciato, scaduto }: C): string {
    if (bruciato) return usedText(bruciato)
    return scaduto ? `${capitalize(l.scaduto)} ${scaduto}` : ''
  }

  protected status(text: string) {
    return text && <Markup {...{ role: 'status' }} class="coupon-status" text={text} />
  }

  /** The time to a moment, under its caption. */
  protected countdown(
    to: number | undefined,
    { caption = l.tempo_rimasto, days = 'giorni', over = l.scaduto, end = () => {} } = {},
  ) {
    return (
      <p class="coupon-time">
        {!!to && [<small>{capitalize(caption)}</small>, <Countdown key={to} {...{ to, days, over }} onEnd={end} />]}
      </p>
    )
  }

  /** Says so when the time of the coupon is up. */
  protected isInTime({ timestamp_scadenza: end }: C): boolean {
    const isOver = !!end && end <= Date.now() / 1000
    if (isOver) void ialert(l.coupon_scaduto, { title: 'Tempo scaduto' })
    return !isOver
  }
}

/** An offer of the shop, or of another one. */
export abstract class OfferPage<K extends string = never> extends CouponPage<CouponDetail, K> {
  protected service = 'coupon_new.php'

  protected ask() {
    return askForCoupon(this.service, { tipo: 'coupon', coupon: this.request.id }, readCouponDetail)
  }
}
