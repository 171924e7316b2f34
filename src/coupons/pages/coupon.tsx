/*
 * Loads the shop's coupons when the page is shown and draws them as a grid of tiles under two
 * tabs. Both tabs come from the one list that onShown stores: the second only filters it, so it
 * needs no request of its own. A tap on a tile opens the detail page for its id.
 */
import {
  apri,
  capitalize,
  entriesOf,
  kept,
  l,
  Markup,
  Nothing,
  nocache,
  type OldCoupon,
  oldPrice,
  Page,
  readOldCoupons,
  SimpleTabs,
  webserviceAsync,
} from 'app'

/** All coupons of the shop in one list, and again those that the customer has used. */
export default class CouponPage extends Page {
  /**
   * Undefined while the answer is awaited, which draws the loading line; an empty array draws the
   * notice that there are none.
   */
  coupons?: OldCoupon[]
  /**
   * The tab picked last: pick writes it, and content hands it back as the start.
   */
  place = kept('place', () => ({ tab: 1 }))

  override async onShown() {
    const answer = await this.load(webserviceAsync('coupon.php'))
    // An empty answer has to become an empty list, or the page would stay at its loading line.
    this.coupons = answer.responseText ? readOldCoupons(entriesOf(answer)) : []
  }

  tile(coupon: OldCoupon, isOwn = false) {
    const { id, nome, foto, stato, manca } = coupon
    // With prezzo 10, a sconto of "20%" gives the old price of 10 and "- 20 %", while "3" gives 10
    // and 7. Without a discount, before is missing and nothing is struck through.
    const { before, now } = oldPrice(coupon)
    const badges: Record<string, string> = {
      nuovo: l.disponibile,
      usato: l.coupon_used,
      esaurito: l.esaurito,
      scaduto: l.scaduto,
    }
    // A stato that is not among these keys gives undefined, and the tile goes without a ribbon.
    const badge = badges[stato]
    return (
      <button
        type="button"
        class="coupon-tile"
        onClick={() => apri(`coupon_new_dettaglio.html?id=${encodeURIComponent(id)}`, l.dettaglio)}
      >
        <img src={nocache(foto, 1)} alt="" loading="lazy" />
        {badge && <Markup tag="span" class={['coupon-ribbon', stato]} text={capitalize(badge)} />}
        <span class="coupon-band">
          <span>
            {manca && !isOwn && stato !== 'esaurito' && (
              <small>
                <i class="fa fa-clock-o" /> {l.restano} {manca}
              </small>
            )}
            <Markup tag="b" text={nome} />
          </span>
          <span class="coupon-price">
            {before && <s>{before}</s>}
            <strong>{now}</strong>
          </span>
        </span>
      </button>
    )
  }

  list(coupons: OldCoupon[], isOwn?: boolean) {
    if (!coupons.length) return <Nothing text={l.nessun_coupon} />
    return <div class="coupon-grid">{coupons.map(coupon => this.tile(coupon, isOwn))}</div>
  }

  pick(tab: number) {
    this.place.tab = tab
  }

  content() {
    const { coupons } = this
    if (!coupons) return <p class="coupon-coming">{l.caricamento_coupon_in_corso}</p>
    const used = coupons.filter(({ stato }) => stato === 'usato')
    const tabs = [
      { title: l.elenco, content: () => this.list(coupons) },
      { title: l.imieicoupon, content: () => this.list(used, true) },
    ]
    return <SimpleTabs tabs={tabs} start={this.place.tab} onPick={this.pick} />
  }
}
