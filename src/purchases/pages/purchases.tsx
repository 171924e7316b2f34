/*
 * Lists the customer's orders as cards, each leading to the page of its order. The list is a kept
 * object that does its own loading; this page asks it to renew when shown or resumed, and draws
 * its rows.
 */
import {
  apri,
  capitalize,
  cents,
  euro,
  kept,
  l,
  NoPurchases,
  Page,
  PagedRows,
  type PurchaseEntry,
  purchaseList,
  state,
} from 'app'

/** What the customer has ordered from the shop windows. */
export default class Purchases extends Page {
  private list = kept('purchases', purchaseList)

  /** Who comes back sees at once what was there, and then what has become of it. */
  override async onShown() {
    await this.list.renew()
  }

  override customOnResumeHandler() {
    void this.list.renew()
  }

  content() {
    const { items, isComplete } = this.list
    // An empty list means no orders only once it is complete; before that, the first answer may
    // still be on its way. The shop's own message goes before the general one.
    if (isComplete && !items.length)
      return <NoPurchases text={state.GRUPPO?.mess_nessun_contenuto || l.selforder_no_orders_yet} />
    return (
      <div class="purchases">
        <PagedRows list={this.list} row={this.card} />
      </div>
    )
  }

  private card({ id, num_ordine, titolo, negozioNome, data, totale, stato, img }: PurchaseEntry) {
    // The id is encoded because it becomes part of an address; the number she knows, `num_ordine`,
    // goes into the title.
    const open = () =>
      apri(`ordini_dettaglio.html?id=${encodeURIComponent(id)}`, `${l.ordine.toUpperCase()} ${num_ordine}`)
    return (
      <button type="button" class="purchases-card scheda" onClick={open}>
        <span class="purchases-what">
          {img && <img src={img} alt="" loading="lazy" decoding="async" />}
          <span>
            <b>{titolo}</b>
            <span>{negozioNome}</span>
            <small>N° {num_ordine}</small>
            <small>
              {capitalize(l.ordine_del)} {data}
            </small>
          </span>
        </span>
        <span class="purchases-sum">
          <span class="purchases-state">{stato}</span>
          <b>{euro(cents(totale))}</b>
        </span>
      </button>
    )
  }
}
