import type { VNodeChild } from 'vue'
import { CardIntro } from '../access/cardSignIn'
import { type CardHolder, CustomerSummary } from '../card/summary'
import { ialert } from '../kernel/dialogs'
import { l } from '../kernel/texts'
import { setLabel } from '../nav/bar'
import { Page } from '../nav/page'
import { isForCustomer } from '../profile/customerData'
import { focusField } from '../widgets/form'
import { effettuaTransazione } from './changes'
import { CustomerCard, dati_cliente_da_cod_carta } from './customerCard'
import { type Parameters, refuseText } from './operation'

/** Something that an operator does with the card that the address names. */
export abstract class DeskPage<K extends string = never> extends Page<K | 'codice_chiaro' | 'importo' | 'tipo'> {
  /** In the breadcrumb. */
  abstract readonly title: string
  /** Whose card stands above the form: all about the customer's or her name alone, or the operator's own. */
  readonly shows: 'card' | 'name' | 'own' | 'nothing' = 'card'
  /** Whether it begins with what the shop says about its card. */
  readonly hasIntro: boolean = false
  /** Where writing begins: whoever stands at the counter has one hand free. */
  readonly firstField: string = 'importo'
  holder?: CardHolder
  isReady = false

  abstract form(): VNodeChild

  override async onShown() {
    if (!isForCustomer()) return
    setLabel(this.title)
    const { codice_chiaro = '' } = this.request
    if (!codice_chiaro) void ialert("Errore nell'aggancio della card")
    await this.load(this.read(codice_chiaro))
    this.isReady = true
    // Who has come back to correct it types it anew.
    void focusField(this.firstField, true)
  }

  focus() {
    return focusField(this.firstField)
  }

  async read(codice_chiaro: string) {
    if (!codice_chiaro || this.shows === 'nothing') return
    const holder = await this.live(dati_cliente_da_cod_carta(codice_chiaro))
    // Nothing can be put onto a card that is still to come.
    if (holder.codice_chiaro.startsWith('temp')) refuseText(l.customer_without_card)
    else this.holder = holder
  }

  /** Has it done with the card of the address, and leaves the page when it has ended. */
  carryOut(parameters: Parameters, mayBegin?: () => Promise<boolean>) {
    return effettuaTransazione({ codice_chiaro: this.request.codice_chiaro, ...parameters }, mayBegin)
  }

  private whose(holder: CardHolder) {
    if (this.shows !== 'own') return <CustomerCard of={holder} isShort={this.shows === 'name'} onClosed={this.focus} />
    // Her own stands below the customer's: who gets something must be seen first.
    return (
      <>
        <section class="scheda desk-holder">
          <strong>
            {holder.cognome} {holder.nome}
          </strong>
          card n. {holder.codice_chiaro}
        </section>
        <CustomerSummary />
      </>
    )
  }

  content() {
    if (!this.isReady) return undefined
    return (
      <div class="desk">
        {this.hasIntro && <CardIntro />}
        {this.holder && this.whose(this.holder)}
        {this.form()}
      </div>
    )
  }
}
