import {
  apri,
  CustomerSummary,
  controlla_connessione,
  downloadTransactions,
  isForCustomer,
  isOn,
  l,
  Markup,
  type Movement,
  MovementRow,
  movementKind,
  movementsOf,
  option,
  Page,
  Pages,
  redirect,
  scrollToTop,
  state,
  TabTitles,
  updateCustomerDataIfPossible,
} from 'app'

/** What has happened on the signed-in customer's card. */
export default class Transazioni extends Page {
  movements?: Movement[]
  shown = { alternative: true, money: true }
  page = 1

  override async onShown() {
    if (!isForCustomer()) return
    if (!controlla_connessione(1)) return
    if (state.DATI?.codice_chiaro?.startsWith('temp'))
      return redirect('richiedi_card.html?richiedi_card_tipo=autorizzazione', l.richiedi_card)
    this.movements = await this.load(updateCustomerDataIfPossible(true).then(downloadTransactions))
  }

  content() {
    if (!this.movements) return
    const movements = movementsOf(this.movements, this.shown)
    return (
      <>
        {isOn('community') && this.tabs()}
        <div id="transazioni_dati_cliente">
          <CustomerSummary />
        </div>
        {option('valuta_alt_abilitata') && this.filter()}
        <Pages
          items={movements}
          page={this.page}
          onTurn={this.turn}
          list={shown => <div class="scheda card-movements">{shown.map(this.row)}</div>}
          empty={l.no_movements}
        />
      </>
    )
  }

  tabs() {
    return (
      <div id="porta_un_amico">
        <TabTitles
          titles={[l.i_miei_movimenti, l.la_mia_community]}
          active={0}
          onPick={index => index && apri('transazioni_amico.html', l.movimenti)}
        />
      </div>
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

  toggle(currency: keyof Transazioni['shown'], label: string) {
    const isOn = this.shown[currency]
    const press = () => {
      this.shown[currency] = !isOn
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

  row(movement: Movement) {
    const { sign = '', group } = movementKind(movement)
    return (
      <MovementRow
        movement={movement}
        currency={` ${option(group === 'alternative' ? 'valuta_alt_html' : 'valuta_html')}`}
        sign={`${sign} `}
        showNote={isOn('showTransactionNotes')}
      />
    )
  }
}
