/*
 * Shows one prize and lets a signed-in customer order it. The press works out the price for her
 * balance, asks for her consent where more than points is due, and hands the order to `orderPrize`
 * together with two callbacks. One of them opens a sheet of pickup stores, whose button starts the
 * order again with the chosen store. Between these steps the page itself keeps the price and the
 * store.
 */
import {
  apri_ext,
  CustomerSummary,
  dati_cliente,
  ialert,
  iconfirmPromise,
  l,
  Markup,
  nocache,
  option,
  orderPrize,
  overlayShow,
  Page,
  type PickupStore,
  type Price,
  PrizePrices,
  Pulsante,
  priceFor,
  priceInWords,
  state,
} from 'app'

/** One of the shop's prizes, which the signed-in customer can get for her points. */
export default class PremiDettaglio extends Page<'premio'> {
  /**
   * A position in the list, not an id of the prize, looked up once when the page is made. Where
   * nothing is found, `content` leaves the details out.
   */
  readonly prize = state.DATI_PREMI[Number(this.request.premio)]
  stores: PickupStore[] = []
  store = ''
  price: Price = { points: 0 }

  override async onShown() {
    await this.load(dati_cliente())
  }

  content() {
    return (
      <div class="prize-page">
        <CustomerSummary />
        {this.prize && this.about()}
      </div>
    )
  }

  about() {
    const { img, nome, codice, valido_dal, valido_al, descrizione } = this.prize
    return (
      <article class="scheda">
        <img src={nocache(img, 1)} alt="" />
        <Markup tag="h2" text={nome} />
        <p class="prize-facts">
          {codice && <span>{`${l.cod} ${codice}`}</span>}
          {valido_dal && <span>{`${l.valido_dal} ${valido_dal} ${l.al} ${valido_al}`}</span>}
        </p>
        <Markup text={descrizione} />
        <PrizePrices prize={this.prize} isDetail>
          {state.LOGIN && (
            <Pulsante class={{ unseen: option('ordinapremi') === 'no' }} azione={this.take}>
              {l.order_prize}
            </Pulsante>
          )}
        </PrizePrices>
      </article>
    )
  }

  async take() {
    // A balance of 100 against a price of 120, or of 80 with a text, gives 80 and the text, so she
    // has to agree first.
    const price = priceFor(this.prize, state.DATI?.saldo_punti ?? 0)
    // With too few points for the first price she pays more than points.
    if (price.more && !(await this.live(iconfirmPromise(priceInWords(price))))) return
    this.store = 'Default'
    await this.orderFor(price)
  }

  orderFor(price: Price) {
    // These methods are passed on without their object and yet use `this`, so they must stay bound
    // to the page.
    const { prize, store, chooseStore, orderFor } = this
    // `orderAt` orders later, from the sheet, and takes the price from here.
    this.price = price
    return orderPrize({ prize, balance: state.DATI?.saldo_punti ?? 0, price, store, chooseStore, orderFor })
  }

  chooseStore(stores: PickupStore[]) {
    this.stores = stores
    // Wipes 'Default', which `orderAt` would take for a chosen store.
    this.store = ''
    void overlayShow({ html: this.storeSheet, offset_top: 60, cancel_text: 'torna indietro' })
  }

  storeSheet() {
    return (
      <>
        <div class="pickup-stores">
          <h2>
            Scegli il Punto Vendita
            <br />
            dove ritirare il Premio:
          </h2>
          {this.stores.map(this.storeRow)}
        </div>
        <div id="carrello_footer">
          <Pulsante azione={this.orderAt}>completa ordine</Pulsante>
        </div>
      </>
    )
  }

  storeRow({ id, name, address, phone }: PickupStore) {
    return (
      <div class="pickup-store">
        <label>
          <input
            type="radio"
            name="pickup-store"
            value={id}
            checked={this.store === id}
            onChange={() => {
              this.store = id
            }}
          />
          <span>
            <b>{name}</b>
            {address}
          </span>
        </label>
        {phone && (
          <button type="button" aria-label={`tel.: ${phone}`} onClick={() => apri_ext(`tel:${phone}`)}>
            <i class="fa fa-phone" />
          </button>
        )}
      </div>
    )
  }

  orderAt() {
    const isChosen = !['', '0'].includes(this.store)
    return isChosen ? this.orderFor(this.price) : ialert('Selezionare il Punto Vendita..')
  }
}
