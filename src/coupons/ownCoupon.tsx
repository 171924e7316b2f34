import type { FunctionalComponent } from 'vue'
import { capitalize } from '../kernel/format'
import { Markup } from '../kernel/markup'
import { larghezza_app } from '../kernel/metrics'
import { getCurrencyHtml, l } from '../kernel/texts'
import { formatCurrency } from '../kernel/util'
import { Barcode, QrCode } from '../widgets/cardCodes'
import { CouponPage } from './couponPage'
import { keepSeen, seenCoupon } from './kept'
import { askForCoupon, type OwnCouponDetail, readOwnCouponDetail } from './types'

/** What the till wants to see: dark on white, whatever the colours of the shop are. */
export const TillCode: FunctionalComponent<{ coupon: OwnCouponDetail; kind?: string; isOver: boolean }> = props => {
  const { barcode, tipo_barcode, pin_prenotazione, pin_bruciatura } = props.coupon
  const { credito_disponibile, credito_caricato } = props.coupon
  const credit = `${formatCurrency(credito_disponibile ?? 0)} ${getCurrencyHtml()}`
  const lines = [
    pin_prenotazione && [l.pin_prenotazione, pin_prenotazione],
    pin_bruciatura && [l.pin_utilizzo, pin_bruciatura],
    credito_disponibile !== undefined && credito_caricato > 0 && [capitalize(l.residuo), credit],
  ]
  return (
    <section class={['till-code', { over: props.isOver }]}>
      <h3>COUPON CODE</h3>
      {barcode && tipo_barcode && props.kind === 'barcode' && <Barcode text={barcode} symbology={tipo_barcode} />}
      {barcode && tipo_barcode && props.kind === 'qrcode' && <QrCode text={barcode} size={larghezza_app() / 2.5} />}
      <strong class="code" style={{ '--length': Math.max(1, barcode.length) }}>
        {barcode}
      </strong>
      {lines.map(
        line =>
          line && (
            <p>
              {line[0]} <Markup tag="strong" text={line[1]} />
            </p>
          ),
      )}
    </section>
  )
}
TillCode.props = ['coupon', 'kind', 'isOver']

const isPast = ({ timestamp_scadenza: end }: OwnCouponDetail) => !!end && end <= Date.now() / 1000

/** A coupon that the customer has. What she has seen of it before is there without a network, too. */
export abstract class OwnCouponPage<K extends string = never> extends CouponPage<OwnCouponDetail, K> {
  protected abstract service: string

  private name() {
    return `${this.service} ${this.request.id}`
  }

  protected ask() {
    return askForCoupon(this.service, { tipo: 'coupon_assegnato', coupon: this.request.id }, readOwnCouponDetail)
  }

  protected override async open() {
    this.coupon ??= await this.live(seenCoupon(this.name()))
    // At the till nobody waits for a server.
    await (this.coupon ? this.live(this.read()).catch(console.warn) : super.open())
  }

  protected override async take(coupon: OwnCouponDetail | null) {
    // Servers in trouble say nothing, too: what she has seen stays, and the till has the last word.
    if (!coupon && this.coupon) return
    // A phone whose clock is wrong must not call over what the server has just called usable.
    const isClockWrong = coupon && !coupon.scaduto && isPast(coupon)
    await super.take(isClockWrong ? { ...coupon, timestamp_scadenza: undefined } : coupon)
    await this.live(keepSeen(this.name(), coupon))
  }

  protected isOver(coupon: OwnCouponDetail) {
    return !!this.endText(coupon) || isPast(coupon)
  }
}
