import {
  apri,
  capitalize,
  cents,
  controllo_login,
  euro,
  homeTiles,
  kept,
  l,
  Nothing,
  Page,
  PagedRows,
  Pulsante,
  type PurchaseEntry,
  purchaseList,
  readEntry,
  run,
  state,
  url2Area,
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
    if (isComplete && !items.length) return this.nothing()
    return (
      <div class="purchases">
        <PagedRows list={this.list} row={this.card} />
      </div>
    )
  }

  private nothing() {
    if (!state.LOGIN)
      return (
        <Nothing text={l.sign_in_to_see_orders}>
          <Pulsante azione={this.signIn}>{l.log_con_em_pwd}</Pulsante>
        </Nothing>
      )
    const shop = homeTiles().find(({ url }) => url?.startsWith('vetrina'))
    return <Nothing>{shop && <Pulsante azione={() => run(url2Area(shop))}>{l.order_now}</Pulsante>}</Nothing>
  }

  private signIn() {
    state.JS_REDIRECT = { do: 'page', url: 'ordini.html', title: l.my_orders }
    controllo_login()
  }

  private card(entry: PurchaseEntry) {
    const { id, num_ordine, titolo, negozioNome, data, totale, stato, img } = readEntry(entry)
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
