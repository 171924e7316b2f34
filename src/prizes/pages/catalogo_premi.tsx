/*
 * Lists the prizes to be had for points and, in a second tab, those that the customer has ordered.
 * The lists live in the shared state; this page holds only which tab and pages are shown, whether
 * the catalogue has come, and what went wrong. Opening it first recalls the ordered prizes already
 * kept, then loads customer, catalogue and ordered prizes in turn. Whatever could be had is drawn,
 * and a missing list gives way to its failure. Shops that hand out prizes as coupons get a button
 * in place of the second tab.
 */
import {
  apri,
  CustomerSummary,
  capitalize,
  device_platform,
  Failure,
  isOn,
  kept,
  l,
  loadOrderedPrizes,
  loadPrizes,
  Markup,
  nocache,
  type OrderedPrize,
  Page,
  Pages,
  type Prize,
  PrizeDocument,
  PrizePrices,
  plainText,
  recallOrderedPrizes,
  SimpleTabs,
  scrollToTop,
  state,
  updateCustomerDataIfPossible,
} from 'app'
import type { VNodeChild } from 'vue'

/** On a page of either list. */
const SIZE = 3

/** Leads to the page of one prize, where the shop has such pages. */
const Opener = ({ url }: { url: string }, { slots }: { slots: { default?(): VNodeChild } }) =>
  isOn('disablePrizesDetail') ? (
    <div>{slots.default?.()}</div>
  ) : (
    <button type="button" onClick={() => apri(url)}>
      {slots.default?.()}
    </button>
  )

/** What the shop gives for points, and what the customer has got for hers. */
export default class CatalogoPremi extends Page {
  shown = kept('shown', () => ({ tab: 1, prizes: 1, ordered: 1 }))
  /**
   * Once true it stays so: when a later load fails, the catalogue that came before is still drawn.
   */
  hasCatalogue = false
  /** Why one of the lists is missing. */
  problem: { reason: unknown } | null = null

  /**
   * Such a customer gets no summary of her data, and her data is not refreshed before the prizes
   * load.
   */
  readonly isProvisional = !!state.DATI?.codice_chiaro?.startsWith('temp')
  /** Where prizes are handed out as coupons, hers are among those. */
  readonly hasOwnList = state.LOGIN && !isOn('handlePrizesAsCoupons')

  /** The codes of what she has ordered are needed at the till, with a network or without. */
  get hasCodes() {
    return this.hasOwnList && state.DATI_ORDINATI.length > 0
  }

  override async onShown() {
    this.problem = null
    // Comes before the network is tried, so that a failed load still finds her codes and does not
    // cost her the whole page.
    if (this.hasOwnList) await this.live(recallOrderedPrizes())
    try {
      await this.load(this.read())
    } catch (reason) {
      // With nothing to draw the failure is thrown on for the whole page; otherwise it is kept, to
      // be shown where the missing list would be.
      if (!this.hasCatalogue && !this.hasCodes) throw reason
      this.problem = { reason }
    }
  }

  async read() {
    if (state.LOGIN && !this.isProvisional) await this.live(updateCustomerDataIfPossible(true))
    await this.live(loadPrizes())
    // Set between the two loads: if only the ordered prizes fail, the catalogue still shows.
    this.hasCatalogue = true
    // The catalogue may have shrunk since the page was chosen. With 7 prizes there are 3 pages, so
    // page 5 becomes 3; an empty catalogue would give 0, and page 1 is taken instead.
    this.shown.prizes = Math.min(this.shown.prizes, Math.ceil(state.DATI_PREMI.length / SIZE) || 1)
    if (state.LOGIN) await this.live(loadOrderedPrizes())
  }

  content() {
    // Either list is enough to draw the page; until one is there it stays empty.
    if (!this.hasCatalogue && !this.hasCodes) return
    return (
      <div class="prizes-page">
        {!this.isProvisional && (
          <div id="catalogo_dati_cliente">
            <CustomerSummary />
          </div>
        )}
        {this.heading()}
        {this.hasOwnList ? this.tabs() : [state.LOGIN && this.couponsButton(), this.prizes()]}
      </div>
    )
  }

  heading() {
    const text = state.GRUPPO?.mess_area_premi
    return (
      <div id="intestazione_catalogo">
        {text && [<Markup text={text} />, <hr />]}
        {device_platform() === 'iOS' && <small>{l.apple_premi}</small>}
      </div>
    )
  }

  tabs() {
    // The tabs are given the methods themselves, not what they draw.
    const tabs = [
      { title: l.elenco_premi, content: this.prizes },
      { title: l.premi_ordinati, content: this.ordered },
    ]
    return <SimpleTabs tabs={tabs} start={this.shown.tab} onPick={this.pick} />
  }

  pick(tab: number) {
    this.shown.tab = tab
  }

  couponsButton() {
    return (
      <button
        type="button"
        class="pulsante secondario"
        onClick={() => apri('coupon_new_assegnati_redirect.html', l.coupon)}
      >
        {capitalize(l.premi_ordinati)}
      </button>
    )
  }

  prizes() {
    // Happens when her codes are known but the catalogue could not be had.
    if (!this.hasCatalogue) return this.missing()
    return (
      <Pages
        items={state.DATI_PREMI}
        size={SIZE}
        page={this.shown.prizes}
        onTurn={step => {
          // The step is added to the current page; it is not a page number.
          this.shown.prizes += step
        }}
        list={shown => shown.map(this.prize)}
      />
    )
  }

  ordered() {
    // Known codes are drawn even during a load or after a failure. Without them, the words for an
    // empty list must wait until a load has ended well, or she would be told that she has none
    // before anybody knows.
    if (!this.hasCodes && (this.loads || this.problem)) return this.missing()
    return (
      <Pages
        items={state.DATI_ORDINATI}
        empty={l.no_ordered_prizes}
        size={SIZE}
        page={this.shown.ordered}
        onTurn={step => {
          this.shown.ordered += step
          void scrollToTop(1000)
        }}
        list={shown => shown.map(this.orderedPrize)}
      />
    )
  }

  missing() {
    // Draws nothing while there is no problem, as during a load. Trying again runs the whole of
    // onShown, not just the list that failed.
    return this.problem && <Failure reason={this.problem.reason} retry={this.onShown} />
  }

  prize(prize: Prize) {
    // The link needs the place in the whole catalogue, not on the page shown: the third prize of
    // page 2 has index 5. It is found by identity, so the prize must be the very object from that
    // list.
    const at = state.DATI_PREMI.indexOf(prize)
    return (
      <Opener url={`premi_dettaglio.html?premio=${at}`}>
        <span class="scheda prize-row">
          <span>
            <img src={nocache(prize.img, 1)} alt="" />
          </span>
          <span class="prize-about">
            <Markup tag="b" text={prize.nome} />
            <PrizePrices prize={prize} />
          </span>
        </span>
      </Opener>
    )
  }

  orderedPrize(prize: OrderedPrize) {
    const { nome, img, pdf } = prize
    // Again an index into the full list, here that of the ordered prizes.
    const at = state.DATI_ORDINATI.indexOf(prize)
    // The button holds only a picture without alternative text, so the name is put in as plain
    // text beside it. The document stays outside the button, to be opened on its own.
    return (
      <div class="scheda prize-row">
        <Opener url={`premi_ordinati_dettaglio.html?premio=${at}`}>
          <span class="spoken">{plainText(nome)}</span>
          <img src={img} alt="" />
        </Opener>
        <span class="prize-about">
          <Markup tag="b" text={nome} />
          {pdf && <PrizeDocument address={pdf} />}
        </span>
      </div>
    )
  }
}
