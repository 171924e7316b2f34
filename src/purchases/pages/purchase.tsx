/*
 * Shows one order in panels that can be swiped: details, history and, unless `disableNotes` is
 * set, the conversation. `onShown` reads the order through `readPurchase`, which also fills the
 * talk that `Conversation` draws. Headings and carousel share the index in `tab`, so a move of
 * either one moves the other.
 */
import {
  apri,
  Carousel,
  Conversation,
  capitalize,
  cents,
  euro,
  kept,
  l,
  NoPurchases,
  option,
  Page,
  type Purchase,
  type PurchaseItem,
  RiderBox,
  readPurchase,
  TabTitles,
} from 'app'
import type { VNode } from 'vue'

/** What a customer can know of an order, and what she and the shop write to each other about it. */
export default class PurchasePage extends Page<'id'> {
  /**
   * Null while the order is being read and also when there is none; `hasNone` tells the two apart,
   * so that `NoPurchases` doesn't show too early.
   */
  purchase: Purchase | null = null
  hasNone = false
  /** What the rider's position tells of it. */
  state = ''
  /** Back from a product leads to where it was chosen. */
  private tab = kept('purchase', () => ({ index: 0, top: 0 }))

  private get id() {
    return this.request.id ?? ''
  }

  override async onShown() {
    const purchase = await this.load(readPurchase(this.id))
    this.hasNone = !purchase
    this.purchase = purchase ?? null
    // What the rider box said belongs to the earlier reading and would hide the newer state of the
    // order.
    this.state = ''
  }

  override customOnResumeHandler() {
    void this.refresh()
  }

  /**
   * The notes come last, so leaving them out does not shift 0 and 1, by which `panel` picks.
   */
  private titles() {
    return [l.dettaglio, l.stato, ...(option('disableNotes') ? [] : [l.note])]
  }

  private carica_pagina(index: number) {
    this.tab.index = index
  }

  override briciola_extension() {
    return (
      <TabTitles titles={this.titles()} active={this.tab.index} onPick={this.carica_pagina} titleId="ord-header_" />
    )
  }

  content() {
    if (this.hasNone) return <NoPurchases text={l.nothing_here} />
    if (!this.purchase) return undefined
    return (
      <div id="ordine" class="swipeTabs purchases-order">
        <Carousel
          {...{ id: 'ordine-scroller' }}
          count={this.titles().length}
          index={this.tab.index}
          panel={this.panel}
          onMoved={this.carica_pagina}
        />
      </div>
    )
  }

  private panel(index: number) {
    const { purchase } = this
    if (!purchase) return null
    // The prefix is the `titleId` given to `TabTitles`; change both together.
    const role = { role: 'tabpanel', 'aria-labelledby': `ord-header_${index}` }
    // The page may have been asked for `ultimo_ordine`. The order's own id goes first, so that a
    // note reaches the order on the screen even if a later one exists by then.
    if (index === 2)
      return (
        <div {...role}>
          <Conversation id={purchase.id || this.id} order={purchase.num_ordine} />
        </div>
      )
    if (index === 1)
      return (
        <div {...role} class="tabPanel momentum">
          {this.history(purchase)}
        </div>
      )
    // Only this panel keeps its scroll position. Left at 480 for a product, it is put back to 480
    // when it is mounted again.
    return (
      <div
        {...role}
        class="tabPanel momentum"
        {...{ onVnodeMounted: ({ el }: VNode) => el?.scrollTo(0, this.tab.top) }}
        onScroll={(event: Event) => {
          this.tab.top = (event.target as Element).scrollTop
        }}
      >
        {this.details(purchase)}
      </div>
    )
  }

  /**
   * An empty text brings back the last of `stati` in the details.
   */
  private setState(state: string) {
    this.state = state
  }

  /**
   * The key gives another order a rider box of its own. With no `stati` and no word from the
   * rider, the state stays blank.
   */
  private details(purchase: Purchase) {
    const { negozioNome, data, num_ordine, stati, totale, carrello } = purchase
    return (
      <>
        {!!option('abilita_tracciatura_fattorini') && (
          <RiderBox key={num_ordine} id={purchase.id || this.id} purchase={purchase} onState={this.setState} />
        )}
        <dl class="scheda">
          <dt>{capitalize(l.negozio)}</dt>
          <dd>{negozioNome}</dd>
          <dt>{capitalize(l.data)}</dt>
          <dd>{data}</dd>
          <dt>N° {l.ordine_min}</dt>
          <dd>{num_ordine}</dd>
          <dt>{capitalize(l.stato)}</dt>
          <dd id="stato-ordine" aria-live="polite">
            {this.state || stati.at(-1)?.stato}
          </dd>
          <dt>{l.totale}</dt>
          <dd class="purchases-total">{euro(cents(totale))}</dd>
        </dl>
        <h2>{l.articoli_ordinati}</h2>
        <ul class="scheda">{carrello.map(this.item)}</ul>
      </>
    )
  }

  private item({ id, nome, img, attributi, qnt, prezzo }: PurchaseItem) {
    // `prezzo` is for one piece: 3 at 4.50 make 13.50.
    const amount = <b>{euro(cents(prezzo) * qnt)}</b>
    // What it costs to bring it, for one, is nothing that could be ordered again.
    if (!id)
      return (
        <li class="purchases-more">
          {nome} {amount}
        </li>
      )
    return (
      <li>
        <button type="button" onClick={() => apri(`vetrina_prodotto.html?id=${encodeURIComponent(id)}`, nome)}>
          <span class="purchases-picture">{img && <img src={img} alt="" loading="lazy" decoding="async" />}</span>
          <span>
            <b>{nome}</b>
            {attributi && <small>{attributi}</small>}
            <small>{qnt}x</small>
          </span>
          {amount}
        </button>
      </li>
    )
  }

  /**
   * Drawn in the order of the answer, latest last, which `details` counts on when it takes the
   * last one.
   */
  private history({ stati }: Purchase) {
    return (
      <>
        <h2>{l.storico_dati}</h2>
        <ol class="scheda purchases-history">
          {stati.map(({ data, stato }) => (
            <li>
              <small>{data}</small>
              <b>{stato}</b>
            </li>
          ))}
        </ol>
      </>
    )
  }
}
