/*
 * Shows goods, delivery, payment and notes once more, and the store where she is to choose it. On
 * arrival the store is settled first and then the zone is checked. The boxes read the shared
 * choices and cart at each render, so they follow a change made in another step, and a box can
 * lead back to its step. They show what is lacking but do not themselves stop the order.
 */
import {
  asksForTime,
  atStep,
  capitalize,
  cardDiscount,
  checkZone,
  choices,
  chosenCoupon,
  chosenIn,
  couponDiscount,
  courierName,
  deliveryCost,
  euro,
  field,
  forcedStore,
  getCurrentCartStores,
  goToStep,
  isAddressComplete,
  l,
  linePrice,
  Markup,
  option,
  Page,
  PICKUP,
  paymentCost,
  paymentName,
  plainText,
  rememberStore,
  SelectField,
  type Step,
  state,
  steps,
  storeById,
  storeOptions,
  totalsOf,
} from 'app'
import type { VNodeChild } from 'vue'

const BOXES: Partial<Record<Step, string>> = {
  cart: 'tab_riepilogo_carrello',
  delivery: 'tab_riepilogo_spedizione',
  payment: 'tab_riepilogo_pagamento',
}

/** Everything once more before the order is sent, and the way back to what she wants otherwise. */
export default class OrdineCheckoutRiepilogo extends Page {
  override onShown() {
    atStep(this, 'summary', this.arrive)
  }

  arrive() {
    if (this.choosesStore()) {
      const cart = state.CARRELLO
      // A store that the cart forces goes before the one it already holds; the first of the list
      // is taken only when there is neither.
      cart.negozio = forcedStore(cart) || cart.negozio || (this.stores()[0]?.id ?? '')
    }
    return checkZone()
  }

  /** Who prepares what is brought to her. For a pick-up she has said so already. */
  private choosesStore() {
    return option('scelta_negozio') === 'utente' && choices.delivery !== PICKUP
  }

  private stores() {
    // An empty id in the cart means that no store is set, so an entry without an id cannot be
    // offered.
    return getCurrentCartStores().filter(({ id }) => id)
  }

  /**
   * A box counts as lacking when it has a text for it. The flag can also be given by itself, for a
   * box whose message is already part of its content.
   */
  private box(step: Step, title: string, content: VNodeChild, lack = '', isLacking = !!lack) {
    return (
      <section id={BOXES[step]} class={['scheda', { lacking: isLacking }]}>
        <header>
          <h3>{capitalize(title)}</h3>
          <button type="button" class="edit" onClick={() => goToStep(step)}>
            <i class="fa fa-pencil" />
            <span class="spoken">
              {capitalize(l.modifica)} {title}
            </span>
          </button>
        </header>
        {content}
        {lack && <p class="lack">{lack}</p>}
      </section>
    )
  }

  cart() {
    const { CARRELLO: cart } = state
    // Lines with a quantity of 0 still stand in the cart step but are left out here. filter()
    // gives a new array, so reverse() does not touch the cart.
    const lines = cart.prodotti.filter(({ qnt }) => qnt > 0).reverse()
    const card = cardDiscount(choices, cart)
    const coupon = chosenCoupon(choices, cart)
    // The sum of this box is goods less off, for example 2400 - 400 = 2000. It is not the total
    // that news() compares.
    const { goods, off } = totalsOf(choices, cart)
    if (!lines.length) return this.box('cart', l.carrello, undefined, l.nessun_prodotto)
    return this.box(
      'cart',
      l.carrello,
      <dl>
        {lines.map(line => (
          <div>
            <dt>
              {line.qnt}x <Markup tag="span" text={line.nome} />
              <small>{chosenIn(line)}</small>
            </dt>
            <dd>{euro(linePrice(line))}</dd>
          </div>
        ))}
        {card && (
          <div class="off">
            <dt>
              {l.discount} {plainText(card.name)}: {card.percent}%
            </dt>
            <dd>- {euro(card.amount)}</dd>
          </div>
        )}
        {coupon && (
          <div class="off">
            <dt>{coupon.nome}</dt>
            <dd>- {euro(couponDiscount(coupon, cart))}</dd>
          </div>
        )}
        <div class="sum">
          <dt>{capitalize(l.totale)}:</dt>
          <dd>{euro(goods - off)}</dd>
        </div>
      </dl>,
    )
  }

  /**
   * A cost of 0 shows no amount at all.
   */
  private withCost(text: VNodeChild, cost: number) {
    return (
      <dl>
        <div>
          <dt>{text}</dt>
          {cost > 0 && <dd>{euro(cost)}</dd>}
        </div>
      </dl>
    )
  }

  delivery() {
    if (!steps.all.includes('delivery')) return
    const { delivery, method, time, isOutside } = choices
    const { strada, cap, citta, campanello, piano } = choices.address
    const isPickup = delivery === PICKUP
    if (!delivery) return this.box('delivery', l.consegna, undefined, l.choose_delivery)
    // A pick-up needs no address.
    const isComplete = isPickup || isAddressComplete()
    // While the address is incomplete, only the name of who brings it is shown. A "-" is what
    // fillAddress puts in for the bell of a known address, so it is dropped: "-" and "Locker 3"
    // give "Locker 3".
    const lines = isPickup
      ? [`${l.ritiro_presso}:`, storeById(state.CARRELLO.negozio)?.nome ?? '']
      : [
          plainText(method?.name || courierName()),
          ...(isComplete
            ? [`${strada}, ${cap} ${citta}`, [campanello, piano].filter(text => text !== '-').join(', ')]
            : []),
        ]
    // The time is kept as the value from the list of slots; the one for "as soon as possible"
    // needs a text in its place.
    if (asksForTime()) lines.push(`${capitalize(l.orario)}: ${time === 'appena_possibile' ? l.appena_possibile : time}`)
    // Blank lines go, such as the name of a store that is not found.
    const text = lines.filter(line => line.trim()).map(line => <div>{line}</div>)
    // Outside the zone the box is marked without a text of its own, since the message is in the
    // content. Its id is the field that lacksOf names, so the two must stay the same.
    return this.box(
      'delivery',
      l.consegna,
      [
        this.withCost(text, deliveryCost(choices, state.CARRELLO)),
        isOutside && (
          <p id="msgConsegnaFuoriZona" class="lack" role="alert">
            {l.out_of_zone}
          </p>
        ),
      ],
      isComplete ? '' : l.mancano_campi_obbligatori,
      isOutside || !isComplete,
    )
  }

  payment() {
    if (!steps.all.includes('payment')) return
    const { payment } = choices
    // Without a payment there is no name or cost to show, so the box carries the request to choose
    // one.
    if (!payment) return this.box('payment', l.pagamento, undefined, l.choose_payment)
    return this.box('payment', l.pagamento, this.withCost(paymentName(payment), paymentCost(choices)))
  }

  store() {
    const stores = this.stores()
    // There is nothing to choose when the cart forces its store or no store is left.
    if (!this.choosesStore() || forcedStore(state.CARRELLO) || !stores.length) return
    // The change event of the select bubbles up to the section, which is how rememberStore hears
    // of it.
    return (
      <section id="scelta_negozio" onChange={rememberStore}>
        <SelectField
          view={state.CARRELLO}
          name="negozio"
          id="scelta_pdv_utente"
          label={l.scelta_punto_vendita}
          options={storeOptions(stores)}
        />
        <p class="where">
          <i class="fa fa-globe" /> {storeById(state.CARRELLO.negozio)?.indirizzo}
        </p>
      </section>
    )
  }

  /** What the shop has said of the order as it stands. */
  news() {
    const { news } = choices
    // The news belongs to the total that it came with. If that was 2500 and a coupon makes it
    // 2100, the news is no longer shown. Without news the comparison fails too, and nothing
    // appears.
    if (news?.total !== totalsOf(choices, state.CARRELLO).total) return
    return <Markup {...{ id: 'order_news' }} class="news scheda" text={news.text} />
  }

  content() {
    return (
      <div class="purchase-summary">
        {this.news()}
        {this.cart()}
        {this.delivery()}
        {this.payment()}
        <section class="field">
          <label for="note_aggiuntive">{capitalize(l.note_aggiuntive)}</label>
          <textarea
            id="note_aggiuntive"
            rows={3}
            maxlength={200}
            placeholder={l.placeholder_note_aggiuntive}
            {...field(choices, 'notes')}
          />
        </section>
        {this.store()}
      </div>
    )
  }
}
