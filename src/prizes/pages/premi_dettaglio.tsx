import {
  apri_ext,
  askWhatSheHas,
  CustomerSummary,
  dati_cliente,
  ialert,
  iconfirmPromise,
  isOn,
  l,
  Markup,
  nocache,
  number_format,
  openPage,
  option,
  orderPrize,
  overlayHide,
  overlayShow,
  Page,
  type PickupStore,
  PrizePrices,
  Pulsante,
  pickupStores,
  state,
  success_text,
  whileBlocked,
} from 'app'

/** One of the shop's prizes, which the signed-in customer can get for her points. */
export default class PremiDettaglio extends Page<'premio'> {
  readonly prize = state.DATI_PREMI[Number(this.request.premio)]
  /** What she had got when she came here. */
  readonly saw = state.LOGIN ? askWhatSheHas() : Promise.resolve(undefined)
  stores: PickupStore[] = []
  store = ''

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

  /** With too few points for the first price she pays more than points. */
  isAgreed() {
    const { punti, punti2, punti2_descri } = this.prize
    const balance = Number(state.DATI?.saldo_punti)
    if (punti <= balance || !punti2_descri || punti2 > balance) return true
    return iconfirmPromise(`${number_format(punti2, 0, ',', '.')} ${l.punti} ${punti2_descri}`)
  }

  async take() {
    if (await this.live(this.isAgreed())) await this.order('Default')
  }

  async order(store: string) {
    const answer = await whileBlocked(orderPrize(this.prize, store, this.saw))
    if (answer === 'ok') return this.ordered()
    if (answer?.includes('scelta_negozio')) return this.askForStore(answer)
    const refusal = answer === 'no_punti' ? l.attenzione4 : answer || l.err_ord_premio
    void ialert(answer === undefined ? l.controlla_connessione : refusal)
  }

  ordered() {
    void overlayHide()
    const next = isOn('handlePrizesAsCoupons')
      ? { url: 'coupon_new_assegnati_redirect.html', titolo: l.coupon }
      : { url: 'premi_ordinati_dettaglio.html?premio=0', requestObject: { isNew: true } }
    success_text(l.premio_ordinato, { onContinue: () => openPage({ ...next, redirectMode: true }) })
  }

  askForStore(answer: string) {
    this.stores = pickupStores(answer)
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
    return isChosen ? this.order(this.store) : ialert('Selezionare il Punto Vendita..')
  }
}
