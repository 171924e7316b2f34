import {
  CustomerSummary,
  dati_cliente,
  l,
  larghezza_app,
  Markup,
  Page,
  PrizeDocument,
  QrCode,
  reloadOrderedPrizes,
  state,
} from 'app'

/** What tells the shop's scanner that a code is that of a prize. */
const PICKUP = '1reg1'

/** A prize that the customer has got, with the code that she shows when she picks it up. */
export default class PremiOrdinatiDettaglio extends Page<'premio', { isNew: boolean }> {
  isThere = !this.requestObject.isNew

  override async onShown() {
    if (!this.isThere) await this.load(reloadOrderedPrizes())
    this.isThere = true
    await this.live(dati_cliente())
  }

  content() {
    const prize = this.isThere && state.DATI_ORDINATI[Number(this.request.premio)]
    if (!prize) return <CustomerSummary />
    const { nome, img, pdf, data_ritiro, codice_ritiro } = prize
    const isPickedUp = !!data_ritiro && data_ritiro !== '00/00/00'
    return (
      <div class="prize-page">
        <CustomerSummary />
        <article class="scheda">
          <div class="prize-head">
            <img src={img} alt="" />
            <Markup tag="h2" text={nome} />
          </div>
          <strong class={['pickup-state', { done: isPickedUp }]}>{isPickedUp ? l.ritirato : l.da_ritirare}</strong>
          {codice_ritiro && (
            <figure class="pickup-code">
              <QrCode text={PICKUP + codice_ritiro} size={larghezza_app() / 2.5} bare />
              <figcaption>{PICKUP + codice_ritiro}</figcaption>
            </figure>
          )}
          {pdf && <PrizeDocument address={pdf} />}
        </article>
      </div>
    )
  }
}
