/*
 * Draws a customer's movements page by page below her summary, with switches that hide a currency
 * and tabs that lead to her friends' cards. A subclass says where movements come from and how a
 * row looks. After its checks onShown fills movements; content filters them by shown and hands
 * them to Pages. The switches and the page turns change only shown and page, so nothing is loaded
 * again.
 */
import type { VNodeChild } from 'vue'
import { Markup } from '../kernel/markup'
import { state } from '../kernel/state'
import { isOn, l, option } from '../kernel/texts'
import { Page } from '../nav/page'
import { apri, controlla_connessione, redirect } from '../nav/pages'
import { scrollToTop } from '../nav/scroll'
import { isForCustomer } from '../profile/customerData'
import { Pages } from '../widgets/pages'
import { TabTitles } from '../widgets/titles'
import { type Currency, type Movement, movementKind, movementsOf } from './movements'
import { CustomerSummary } from './summary'

/**
 * The index is both the active tab and the place of a custom title, so the order must hold.
 */
const COMMUNITY = [
  { title: () => l.i_miei_movimenti, url: 'transazioni.html' },
  { title: () => l.la_mia_community, url: 'transazioni_amico.html' },
]

/** Leads to and fro between one's own movements and the cards of one's friends. */
export const CommunityTabs = ({ active, titles = COMMUNITY.map(({ title }) => title()) }: CommunityTabsProps) => (
  <div id="porta_un_amico">
    <TabTitles
      titles={titles}
      active={active}
      onPick={index => index !== active && apri(COMMUNITY[index].url, l.movimenti)}
    />
  </div>
)
type CommunityTabsProps = { active: 0 | 1; titles?: string[] }

/** A list of movements, ten by ten, which can leave out a currency. */
export abstract class MovementsPage extends Page {
  movements?: Movement[]
  shown: Record<Currency, boolean> = { alternative: true, money: true }
  page = 1

  /** The latest first. */
  abstract read(): Promise<Movement[]>
  abstract row(movement: Movement): VNodeChild

  /**
   * Decides both what a switch hides and which currency currencyOf names, so an override changes
   * the two together.
   */
  kindOf(movement: Movement) {
    return movementKind(movement)
  }

  override async onShown() {
    if (!isForCustomer() || !controlla_connessione(1)) return
    // Leaves before read is called: for a card number that starts with temp, no movements are
    // asked for.
    if (state.DATI?.codice_chiaro?.startsWith('temp'))
      return redirect('richiedi_card.html?richiedi_card_tipo=autorizzazione', l.richiedi_card)
    this.movements = await this.load(this.read())
  }

  /** Said where there are none. */
  none() {
    return l.no_movements
  }

  /** What stands between whose movements they are and the list. */
  intro(): VNodeChild {
    return undefined
  }

  /**
   * An empty result has two texts: movements_hidden when the switches hide all there are, none()
   * when there were none to begin with.
   */
  content() {
    if (!this.movements) return
    return (
      <>
        {isOn('community') && <CommunityTabs active={0} />}
        <div id="transazioni_dati_cliente">
          <CustomerSummary />
        </div>
        {this.intro()}
        {option('valuta_alt_abilitata') && this.filter()}
        <Pages
          items={movementsOf(this.movements, this.shown, this.kindOf)}
          page={this.page}
          onTurn={this.turn}
          list={shown => <div class="scheda card-movements">{shown.map(this.row)}</div>}
          empty={this.movements.length ? l.movements_hidden : this.none()}
        />
      </>
    )
  }

  filter() {
    return (
      <div class="currency-filter">
        {this.toggle('alternative', option('valuta_alt_html'))}
        {this.toggle('money', 'Euro')}
      </div>
    )
  }

  toggle(currency: Currency, label: string) {
    const isOn = this.shown[currency]
    const press = () => {
      this.shown[currency] = !isOn
      // The shorter list may lack the present page: from page 3 of 25 movements, hiding all but 8
      // leaves page 1 alone.
      this.page = 1
    }
    return (
      <button
        type="button"
        class={['pulsanteToggle', isOn ? 'pulsanteToggle_on' : 'pulsanteToggle_off']}
        aria-pressed={isOn}
        onClick={press}
      >
        <i class={`fa ${isOn ? 'fa-check' : 'fa-eye-slash'}`} />
        <Markup tag="span" text={label} />
      </button>
    )
  }

  turn(step: 1 | -1) {
    this.page += step
    void scrollToTop(1000)
  }

  /** The currency of an amount, as markup. */
  currencyOf(movement: Movement) {
    // The leading blank is needed, as MovementRow joins this straight to its label. Movements
    // without a group get valuta_html.
    return ` ${option(this.kindOf(movement).group === 'alternative' ? 'valuta_alt_html' : 'valuta_html')}`
  }
}
