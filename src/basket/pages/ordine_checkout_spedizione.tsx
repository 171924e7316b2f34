/*
 * Lets her choose how the order reaches her, and with it the store, the time and the address. A
 * new choice goes through choose(), which settles store and address and then asks the server for
 * an estimate and, where needed, for the times. These choices and the cart's store are shared with
 * the other steps; the page keeps the state of its requests. While times are awaited the footer's
 * buttons are hidden, and the newest answer brings them back or puts a problem in their place.
 */
import {
  amount,
  asksForTime,
  atStep,
  boxOf,
  CART_TYPE,
  COURIER,
  capitalize,
  cents,
  choices,
  courierCost,
  courierName,
  type DeliveryMethod,
  ecommerceCheckSpesaMinima,
  ecommerceShowSpesaMinimaAlert,
  euro,
  Failure,
  flag,
  forcedStore,
  getComposedString,
  getCurrentCartStores,
  goToStep,
  isOn,
  type KnownAddress,
  l,
  Markup,
  Nothing,
  option,
  Page,
  PICKUP,
  plainText,
  Radio,
  Radios,
  readSlots,
  record,
  rememberedStore,
  SelectField,
  sameId,
  setFooter,
  state,
  storeById,
  storeOptions,
  TextField,
  toSend,
  webserviceAsync,
} from 'app'

/**
 * A slot that can stand among the times. It is shown under a text of its own, and the estimate
 * appears only with it.
 */
const ASAP = 'appena_possibile'

const readEstimate = record({ stima: amount })

/**
 * An empty id in the cart means that no store is set, so entries without one are left out.
 */
const stores = () => getCurrentCartStores().filter(({ id }) => id)
const isListed = ({ neg_web }: ReturnType<typeof stores>[number]) => flag(neg_web)

/** How she gets her order: who brings it or where she fetches it, when, and her address. */
export default class OrdineCheckoutSpedizione extends Page {
  /**
   * The shop's default way is tried once. After that, an empty choice stays empty until she makes
   * one.
   */
  hasBegun = false
  /** The times for what is chosen now are on their way… */
  isWaiting = false
  /** …or have not come. */
  problem = ''
  /** In how many minutes an order of now would arrive. */
  estimate = 0
  /**
   * The number of the newest question about times, by which an older answer is known and dropped.
   */
  private asks = 0

  override onShown() {
    atStep(this, 'delivery', this.arrive)
    this.settleStore()
  }

  arrive() {
    // What is offered may have changed since she was here.
    if ([COURIER, PICKUP].includes(choices.delivery) && !this.isOffered(choices.delivery)) this.choose('')
    // The choice stays, but its times are asked for again. The time that she has set is kept if it
    // is still among them.
    if (choices.delivery) {
      void this.loadEstimate()
      return this.loadTimes()
    }
    if (this.hasBegun) return
    this.hasBegun = true
    // Any other value of the option gives undefined, and nothing is chosen for her.
    const preferred = { ritiro: PICKUP, corriere: COURIER }[option('consegna_default')]
    if (preferred && this.isOffered(preferred)) this.choose(preferred)
  }

  /**
   * Meant for COURIER and PICKUP alone: whatever is not a pick-up is looked up as the courier.
   */
  private isOffered(delivery: string) {
    return isOn(delivery === PICKUP ? 'consegna_ritiro' : 'consegna_corriere')
  }

  /** Only a courier comes for no less than the minimum. */
  tapCourier() {
    if (ecommerceCheckSpesaMinima(state.CARRELLO)) return this.choose(COURIER)
    // Below the minimum no way of delivery stays chosen, not even a pick-up from before, and she
    // is taken to the cart.
    this.choose('')
    void ecommerceShowSpesaMinimaAlert()
    goToStep('cart')
  }

  /**
   * An empty delivery takes the choice back. The same one again does nothing, so a second tap asks
   * for no new times. Changing to a further way keeps the time already set, unless times are still
   * awaited or have failed.
   */
  choose(delivery: string, method?: DeliveryMethod) {
    if (delivery === choices.delivery) return
    // Without a method this writes undefined over the former one. It has to come before the
    // settling, which reads the new delivery.
    Object.assign(choices, { delivery, method })
    this.settleStore()
    this.settleAddress()
    if (!delivery) return this.forgetTimes()
    void this.loadEstimate()
    // What else the shop has to offer has no times of its own.
    if (method && choices.time && !this.isWaiting && !this.problem) return
    // Emptied while the new times are on their way, but passed along as the one wanted, so that
    // 19:30 comes back if the new list has it.
    const { time } = choices
    choices.time = ''
    void this.loadTimes(time)
  }

  /** Those that she can choose among. One that is not listed has the order all the same when it is the first. */
  private listedStores() {
    const all = stores()
    // The store in the cart stays in the list even when it is not listed, so that the select has
    // an entry for its value.
    const listed = all.filter(one => isListed(one) || sameId(one.id, state.CARRELLO.negozio))
    return listed.length ? listed : all.slice(0, 1)
  }

  /** The first store gets the order, unless she is to say which, or has done so. */
  private settleStore() {
    const all = stores()
    // She is asked only when at least one store is listed; otherwise the first one gets the order.
    const isHers = option('scelta_negozio') === 'utente' && all.some(isListed)
    // A remembered store counts only while it is among those that fit the cart.
    const chosen = all.find(({ id }) => sameId(id, rememberedStore()))
    const preferred = chosen ?? (isHers ? undefined : all[0])
    // A forced store goes first, then the remembered one, then the first. When she is still to say
    // which, the id is empty.
    state.CARRELLO.negozio = forcedStore(state.CARRELLO) || (preferred?.id ?? '')
  }

  changeStore() {
    // Noted apart from the cart, where settleStore may write another id.
    choices.stores.pickup = state.CARRELLO.negozio
    // The store is part of the question for a pick-up, so a new one needs new times.
    if (choices.delivery) return this.loadTimes()
    // Where nothing else is offered, the store itself is the choice.
    this.choose(PICKUP)
  }

  /** Her own address, as far as it is known, until she has typed another one. */
  private settleAddress() {
    const { address, delivery } = choices
    // That of a locker is for nothing else.
    Object.assign(address, choices.ownAddress)
    // Forgotten once it is put back, or the next change of delivery would write it over what she
    // has typed since. When nothing was put aside, the assignment above changes nothing.
    choices.ownAddress = undefined
    // A single filled field is enough to keep her record out, so that typed and known parts do not
    // mix.
    if (!delivery || delivery === PICKUP || Object.values(address).some(text => text.trim())) return
    const { indirizzo = '', citta, cap, campanello, piano } = state.DATI ?? {}
    // What follows "cit." is cut off: "Via Roma 1 cit. 4" becomes "Via Roma 1".
    const own = { strada: indirizzo.split('cit.', 1)[0].trim(), citta, cap, campanello, piano }
    // Parts that are unknown or empty are left out. An undefined in the address would break the
    // calls of trim() on its fields.
    Object.assign(address, Object.fromEntries(Object.entries(own).filter(([, text]) => text)))
  }

  fillAddress({ indirizzo: strada, citta, cap, name: piano }: KnownAddress) {
    // Set aside only the first time: on a second tap the address already is that of a known place,
    // not her own.
    choices.ownAddress ??= { ...choices.address }
    // The name of the place goes into the floor field, and "-" fills the bell, which must not be
    // blank.
    Object.assign(choices.address, { strada, citta, cap, piano, campanello: '-' })
    document.getElementById('indirizzo_piano')?.scrollIntoView({ block: 'center' })
  }

  /**
   * Nothing waits for this. The view shows the estimate once it is above 0 and the earliest slot
   * is chosen.
   */
  async loadEstimate() {
    if (!isOn('mostraStimaTempoConsegna')) return
    const asked = webserviceAsync('ottieniStimaTempoConsegna.php', {}, { json: true })
    const answer = await this.live(asked).catch(() => undefined)
    this.estimate = readEstimate(answer?.responseJSON).stima
  }

  /**
   * For when no times are needed. Raising the number makes an answer still under way count as old,
   * so it cannot bring back a problem or a time.
   */
  private forgetTimes() {
    this.asks++
    this.isWaiting = false
    this.problem = ''
    setFooter('delivery', 'buttons')
  }

  /** The times at which she can have her order. Only the newest question counts. */
  async loadTimes(wanted = '') {
    // A further way that asks for no time is done here. Courier and pick-up ask the server even
    // then, because its answer can also refuse them.
    if (choices.method && !asksForTime()) return this.forgetTimes()
    const ask = ++this.asks
    this.isWaiting = true
    this.problem = ''
    setFooter('delivery', 'hidden')
    // Whatever is not a pick-up is asked for as a delivery, without a store.
    const isPickup = choices.delivery === PICKUP
    const fields = {
      cart_type: isPickup ? CART_TYPE.takeAway : CART_TYPE.delivery,
      store_id: isPickup ? state.CARRELLO.negozio : '',
      json_ordine: JSON.stringify(toSend(state.CARRELLO)),
    }
    const asked = webserviceAsync('get_delivery_timeslots.php', fields, { json: true })
    const answer = await this.live(asked).catch(() => undefined)
    // A newer question or forgetTimes has taken over, and the waiting flag and footer are theirs.
    if (ask !== this.asks) return
    this.isWaiting = false
    const { esito, errorMessage, timeslots } = readSlots(answer?.responseJSON)
    // Another way goes on while the courier is closed.
    if (!esito && !choices.method) {
      // The times from before stay in the choices, but time() shows the problem with a retry in
      // their place.
      this.problem = errorMessage || l.cannot_load
      setFooter('delivery', { failed: '' })
      return
    }
    // With no time set, the wanted one is taken if it is here, or else the first: 19:30 wanted
    // among 19:00 and 20:00 gives 19:00. An empty list gives an empty time.
    choices.times = timeslots
    // A time that is gone is for her to replace.
    if (!choices.time) choices.time = (choices.times.includes(wanted) ? wanted : choices.times[0]) ?? ''
    else if (!choices.times.includes(choices.time)) choices.time = ''
    setFooter('delivery', 'buttons')
  }

  private costNote(cost: number) {
    return `(${cost ? `${l.costo_aggiuntivo}: ${euro(cost)}` : l.consegna_gratuita})`
  }

  /**
   * The courier goes through tapCourier for the sake of the minimum, the others straight to
   * choose. A courier at no cost is noted as free, while a further way with a price of 0 gets no
   * note on cost.
   */
  methods() {
    const { delivery, methods } = choices
    return (
      <Radios title={l.metodo_di_consegna}>
        <h3>{l.metodo_di_consegna}</h3>
        {this.isOffered(COURIER) && (
          <Radio
            id={COURIER}
            isChosen={delivery === COURIER}
            choose={this.tapCourier}
            note={this.costNote(courierCost(state.CARRELLO))}
          >
            {plainText(courierName())}
          </Radio>
        )}
        {this.isOffered(PICKUP) && (
          <Radio id={PICKUP} isChosen={delivery === PICKUP} choose={() => this.choose(PICKUP)}>
            {l.ritiro_presso_punto_vendita}
          </Radio>
        )}
        {methods.map(method => (
          <Radio
            id={boxOf(method)}
            isChosen={delivery === boxOf(method)}
            choose={() => this.choose(boxOf(method), method)}
            note={[method.additionalInfo, method.price > 0 && this.costNote(cents(method.price))]
              .filter(Boolean)
              .join('\n')}
          >
            {plainText(method.name)}
          </Radio>
        ))}
      </Radios>
    )
  }

  store() {
    // With nothing chosen and no courier offered, the stores are shown at once, since picking one
    // there also chooses the pick-up.
    const isOnlyWay = !choices.delivery && this.isOffered(PICKUP) && !this.isOffered(COURIER)
    if (choices.delivery !== PICKUP && !isOnlyWay) return
    const listed = this.listedStores()
    const store = storeById(state.CARRELLO.negozio)
    const title = capitalize(l.scelta_punto_vendita)
    const isForced = !!forcedStore(state.CARRELLO)
    if (!isForced && !listed.length) return <Nothing text={l.no_pickup_point_available} />
    // The empty entry is needed because settleStore leaves the id empty when she is to choose. The
    // section hears the change of the select as it bubbles up.
    return (
      <section onChange={this.changeStore}>
        {isForced ? (
          <>
            <h3>{title}</h3>
            <b>{store?.nome}</b>
          </>
        ) : (
          <SelectField
            view={state.CARRELLO}
            name="negozio"
            id="scelta_pdv"
            label={title}
            options={[['', l.choose_store], ...storeOptions(listed)]}
          />
        )}
        {store?.indirizzo && (
          <p class="where">
            <i class="fa fa-globe" /> {store.indirizzo}
          </p>
        )}
      </section>
    )
  }

  time() {
    const { delivery, times, time } = choices
    // Whatever else she has come to change need not wait for it.
    if (this.isWaiting) return <div class="preloader" role="status" aria-label={l.caricamento_in_corso} />
    // A store may have closed, and another one, or the courier, still be there for her.
    if (this.problem) return <Failure reason={{ message: this.problem }} retry={() => this.loadTimes()} />
    if (!asksForTime() || !times.length) return
    const options = times.map(slot => [slot, slot === ASAP ? l.appena_possibile : slot] as const)
    // The empty entry is there only while no time is set, so she can change a time but not take it
    // back.
    return (
      <section>
        {this.estimate > 0 && time === ASAP && (
          <Markup class="estimate" text={getComposedString(l.delivery_estimate, `<b>${this.estimate}</b>`)} />
        )}
        <SelectField
          view={choices}
          name="time"
          id="orario_ritiro"
          label={delivery === PICKUP ? l.orario_ritiro : l.orario_di_consegna}
          options={time ? options : [['', l.selforder_pick_timeslot], ...options]}
        />
      </section>
    )
  }

  address() {
    // The fields write straight into the shared address, which is why the summary and the order
    // see it without a save.
    const { delivery, method, address: view } = choices
    if (!delivery || delivery === PICKUP) return
    // The ids are "indirizzo_" and the name of the field. lacksOf builds the same ones to point at
    // a blank field, so they must stay alike.
    return (
      <section>
        <h3>{l.indirizzo_di_consegna}</h3>
        <small>(*) {l.campi_obbligatori}</small>
        {!!method?.addresses.length && (
          <>
            <div class="known-addresses">
              {method.addresses.map(one => (
                <button type="button" class="pulsante secondario" onClick={() => this.fillAddress(one)}>
                  {one.name}
                </button>
              ))}
            </div>
            <p>{l.or_own_address}</p>
          </>
        )}
        <TextField
          {...{ view, name: 'strada', id: 'indirizzo_strada', required: true, autocomplete: 'street-address' }}
          label={l.via_strada_piazza}
          placeholder={l.placeholder_indirizzo_strada}
        />
        <TextField
          {...{ view, name: 'citta', id: 'indirizzo_citta', required: true, autocomplete: 'address-level2' }}
          label={l.citta}
          placeholder={l.placeholder_indirizzo_citta}
        />
        <TextField
          {...{ view, name: 'cap', id: 'indirizzo_cap', required: true, autocomplete: 'postal-code' }}
          label={l.cap}
          inputmode="numeric"
          placeholder={l.placeholder_indirizzo_cap}
        />
        {isOn('consegna_corriere_opzioni') && (
          <>
            <TextField
              {...{ view, name: 'campanello', id: 'indirizzo_campanello', required: true }}
              label={l.campanello_citofono}
              placeholder={l.placeholder_indirizzo_campanello}
            />
            <TextField
              {...{ view, name: 'piano', id: 'indirizzo_piano', required: true }}
              label={l.piano_riferimento}
              placeholder={l.placeholder_indirizzo_piano}
            />
          </>
        )}
      </section>
    )
  }

  content() {
    // Parts that do not apply to the present choice return nothing, so the order here is simply
    // that of the page.
    return (
      <div class="delivery" aria-busy={this.isWaiting}>
        {this.methods()}
        {this.store()}
        {this.time()}
        {this.address()}
      </div>
    )
  }
}
