/*
 * Draws coupons as entries of a list, with no state of their own. Offers and the customer's own
 * coupons are buttons whose taps the parent handles, while a coupon that can only be looked at is
 * a plain block. All of them share Picture; the last two kinds also share Stub, which sets the
 * words beside the picture and takes further lines through its default slot.
 */
import type { FunctionalComponent } from 'vue'
import { capitalize } from '../kernel/format'
import { nocache } from '../kernel/http'
import { Markup } from '../kernel/markup'
import { getCurrencyHtml, l } from '../kernel/texts'
import { formatCurrency } from '../kernel/util'
import './cards.css'
import { CouponPrice, Ribbon, usedText } from './offer'
import type { Coupon, CouponPicture, OwnCoupon } from './types'

/**
 * Lets a parent pass onClick in typed JSX. The cards never emit it themselves: Vue hands the
 * listener on to the button at their root.
 */
type Tap = { click(): void }

/** Something stands there also until the picture has come, or without one. */
const Picture: FunctionalComponent<{ picture: Pick<CouponPicture, 'src'> }> = ({ picture }) => (
  <>
    <i class="fa fa-ticket" aria-hidden="true" />
    {picture.src && <img src={nocache(picture.src, 1)} alt="" loading="lazy" />}
  </>
)
// At run time Vue knows the props of a function component only from such a list, as the types are
// gone by then. A new prop must be added here as well.
Picture.props = ['picture']

/** What the shop offers, as it stands in a list. */
export const CouponCard: FunctionalComponent<{ coupon: Coupon }, Tap> = ({ coupon }) => {
  const { nome, img, tempo, stato } = coupon
  // An img with w 600 and h 300 gives its frame the ratio 2 before the lazy picture has loaded. If
  // either is missing or zero, no ratio is set, which also avoids a division by zero.
  return (
    <button type="button" class="coupon-card scheda">
      <span class="coupon-photo" style={{ aspectRatio: img.w && img.h ? img.w / img.h : undefined }}>
        <Picture picture={img} />
        <Ribbon stato={stato} />
      </span>
      <Markup tag="b" class="titoli" text={nome} />
      <span class="coupon-foot">
        {tempo && (
          <span class="coupon-clock">
            <i class="fa fa-clock-o" aria-hidden="true" /> {tempo}
          </span>
        )}
        <CouponPrice coupon={coupon} />
      </span>
    </button>
  )
}

/** What lies beside the picture of a coupon that somebody has. */
const Stub: FunctionalComponent<{ picture: Pick<CouponPicture, 'src'>; nome: string }> = (
  { picture, nome },
  { slots },
) => (
  <>
    <span class="coupon-photo">
      <Picture picture={picture} />
    </span>
    <span class="coupon-words">
      <Markup tag="b" class="titoli" text={nome} />
      {slots.default?.()}
    </span>
  </>
)
// Both names must stay in step with the type above; the lines below the name come as a slot and
// are not listed.
Stub.props = ['picture', 'nome']

/** A coupon that the customer has. */
export const OwnCouponCard: FunctionalComponent<{ coupon: OwnCoupon }, Tap> = ({ coupon }) => {
  const { nome, descrizione, miniatura, usato, credito_residuo } = coupon
  // The notes do not exclude each other: a used coupon with credit left shows both, and a credit
  // of 0 shows none. The value of usato serves twice, as the switch for the class and as the
  // source of the text.
  return (
    <button type="button" class={['coupon-stub scheda', { used: usato }]}>
      <Stub picture={miniatura} nome={nome}>
        {descrizione && <Markup tag="small" text={descrizione} />}
        {usato && <Markup tag="span" class="coupon-note" text={usedText(usato)} />}
        {credito_residuo > 0 && (
          <Markup
            tag="span"
            class="coupon-note"
            text={`${capitalize(l.residuo)} ${formatCurrency(credito_residuo)}${getCurrencyHtml()}`}
          />
        )}
      </Stub>
    </button>
  )
}

/** One that can only be looked at. */
export const OutsideCoupon: FunctionalComponent<{
  nome: string
  picture: Pick<CouponPicture, 'src'>
  /**
   * Text that is ready to show. It is printed as it is, while the name goes through Markup.
   */
  time: string
}> = ({ nome, picture, time }) => (
  <div class="coupon-stub scheda">
    <Stub picture={picture} nome={nome}>
      <small>{time}</small>
    </Stub>
  </div>
)
