import { nextTick } from 'vue'
import { fullAddress } from '../cart/address'
import { addressFields } from '../cart/answers'
import type { Address, Cart, Id } from '../cart/types'
import { handleException, ialert, iprompt } from '../kernel/dialogs'
import { keepText, keptText } from '../kernel/files'
import { capitalize } from '../kernel/format'
import { whileBlocked } from '../kernel/guard'
import { zeltoServerGet } from '../kernel/jsonApi'
import { flag, idOrNone, list, optional, record, text } from '../kernel/records'
import { state } from '../kernel/state'
import { isOn, l, option } from '../kernel/texts'
import type { ExceptionRecord } from '../kernel/types'
import { exception, isYes, storedJson } from '../kernel/util'
import { Flow } from '../nav/flow'
import { ModalView } from '../nav/modal'
import { noteTyped } from '../nav/view'
import { checkFields, Form, TextField } from '../widgets/form'
import { type GeocodedAddress, geocodeFromParamsUsingServer, getCurrentPosition, type Point } from '../widgets/geo'
import type { PlacePrediction } from '../widgets/mapsKit'
import { Pulsante } from '../widgets/pulsante'
import { SelforderPickPointOnMapModal } from './mapPicker'
import type { DeliveryAddress, Position } from './records'
import { DestinationService, MapsService, mayMeet } from './services'

type Zone = Address & { isPickupPoint: boolean; pickupPointWarningMessage: string }
/** The stores that deliver to an address, or to a meeting point near it. */
export const readFound = record({
  list: list(
    record({
      matchedZone: idOrNone,
      matchedZoneObject: optional(
        record<Zone>({ ...addressFields, isPickupPoint: flag, pickupPointWarningMessage: text }),
      ),
    }),
  ),
})

type Detail = 'floor' | 'apartment' | 'doorbell'
const DETAILS: Detail[] = ['floor', 'apartment', 'doorbell']
const labels = (): Record<Detail, string> => ({
  floor: l.piano_riferimento,
  apartment: l.apartment,
  doorbell: l.campanello_citofono,
})

export type AddressParams = {
  hideDestinationName?: boolean
  /** Its address is the one to begin with. */
  cart?: Cart
  /** Only this store has to deliver there. */
  forcedStoreId?: Id
  /** Of the settings that say what is asked. */
  deliveryFormSettingsSuffix?: string
  askForFloor?: boolean
  askForApartment?: boolean
  askForDoorbell?: boolean
  enablePickCoordinatesFromMap?: boolean
  /** "address" asks for a position and nothing else. */
  retreiveMethod?: 'address'
  /** One that is known, and only has to be looked at. */
  address?: GeocodedAddress
}
type Params = AddressParams & {
  /** While it works, so does the button. Whoever asked closes the view, or leaves it for another try. */
  callbackSuccess(address: DeliveryAddress | Position): unknown
}

const SHORTEST = 3
const keyupMinimumThreshold = 1000

/** What was typed last, until somebody delivers there. */
const LAST = 'lastDeliveryAddress'
type Last = { placeId?: string; address?: string; geocodedAddress?: GeocodedAddress }

/** The customer knows why it goes no further. */
const silent = () => exception('', undefined, undefined, { shown: true })

/** Finds an address as the customer types it, shows it on a map, or stands there, and asks what the rider has to know. */
export class SelforderInsertAddressModal extends ModalView<Params> {
  address = this.params.cart ? fullAddress(this.params.cart) : ''
  description = ''
  floor = ''
  apartment = ''
  doorbell = ''
  canConfirm = !!this.params.cart
  /** The map may not know the house that she means. */
  private typedNumber = ''
  private placeId?: string
  private geocodedAddress: GeocodedAddress | null = null
  private placePredictions: PlacePrediction[] = []
  private nonePredictionResult = false
  private isSearching = false
  /** The last time that something was typed. */
  private typed = 0
  private picker = new Flow()
  private form = `address${this.currentModalCount}`

  override async onShown() {
    const { cart, address } = this.params
    void DestinationService.loadUserPositionIfNeeded()
    if (cart) this.takeCart(cart)
    else if (!address) await this.restoreLast()
    if (!address) return
    this.geocodedAddress = address
    await this.live(this.selectAddress(false).catch(console.warn))
  }

  private takeCart(cart: Cart) {
    for (const name of DETAILS) this[name] = cart[name] ?? ''
    const { road, houseNumber, city, province, nation, postalCode, lat, lon } = cart
    // The pin stays where she has put it, as long as she types no other address.
    if (lat && lon)
      this.geocodedAddress = {
        ...{ road, houseNumber, city, province, nation, postalCode, lat, lon },
        formattedAddress: this.address,
      }
  }

  private async restoreLast() {
    const last = storedJson<Last>(await this.live(keptText(LAST)))
    const { formattedAddress } = last?.geocodedAddress ?? {}
    if (!formattedAddress || this.address) return
    this.placeId = last?.placeId
    this.address = formattedAddress
    this.geocodedAddress = last?.geocodedAddress ?? null
    this.canConfirm = true
  }

  /** What whoever opened the form wants of a detail, or else the shop. */
  private setting(kind: 'askFor' | 'mandatory', name: Detail, usual: string): boolean {
    const key = capitalize(name)
    const { deliveryFormSettingsSuffix: suffix = usual, ...params } = this.params
    const asked = params[`askFor${key}` as 'askForFloor']
    return asked ?? isYes(Object(state.GRUPPO?.opzioni.deliveryFormSettings)[`${kind}${key}${suffix}`])
  }
  private isMandatory(name: Detail) {
    return this.setting('mandatory', name, 'OnNewAddressCreation')
  }
  /** What is mandatory she has to be able to give. */
  private asks(name: Detail) {
    return this.isMandatory(name) || this.setting('askFor', name, '')
  }

  /** For answers that come late: whether she has written or chosen nothing else since. */
  private follow() {
    const { typed } = this
    return () => typed === this.typed
  }

  private onInput(event: Event) {
    const input = event.target as HTMLInputElement
    this.address = input.value
    this.typedNumber = input.value.match(/\b\d{1,4}[a-z]?\b/gi)?.at(-1) ?? ''
    noteTyped(this, 'address', input)
    this.queuePlacesPredictions()
  }

  private onKeydown(event: KeyboardEvent) {
    if (event.key !== 'Enter') return
    // Else the key would also close what is said to that.
    event.preventDefault()
    void this.getPlacesPredictions()
  }

  private queuePlacesPredictions() {
    this.canConfirm = false
    this.isSearching = this.address.trim().length >= SHORTEST
    const typed = ++this.typed
    this.after(keyupMinimumThreshold, () => typed === this.typed && void this.getPlacesPredictions())
  }

  private async getPlacesPredictions() {
    const typed = ++this.typed
    const text = this.address.trim()
    this.nonePredictionResult = false
    this.isSearching = text.length >= SHORTEST
    if (!this.isSearching) {
      this.placePredictions = []
      return
    }
    try {
      const found = await this.live(MapsService.getPlacesPredictions(text))
      if (typed !== this.typed) return
      this.isSearching = false
      this.placePredictions = found
      this.nonePredictionResult = !found.length
    } catch (failure) {
      this.isSearching = false
      // The map's own program could not be had.
      void handleException(failure instanceof Error ? exception(l.controlla_connessione) : (failure as ExceptionRecord))
    }
  }

  /** Takes an address that was found. What is not asked for here belonged to the one before. */
  private take(address: string, found: { placeId?: string; geocodedAddress?: GeocodedAddress }) {
    this.typed++
    this.address = address
    this.placeId = found.placeId
    this.geocodedAddress = found.geocodedAddress ?? null
    this.placePredictions = []
    this.nonePredictionResult = false
    this.isSearching = false
    this.canConfirm = true
    for (const name of DETAILS) if (!this.asks(name)) this[name] = ''
  }

  /** By keys she goes on to what the rider has to know; a finger does not want the keyboard up. */
  private async pick(prediction: PlacePrediction, { detail: taps }: MouseEvent) {
    this.take(prediction.description, { placeId: prediction.place_id })
    await nextTick()
    if (!taps) document.getElementById(this.form)?.querySelector('input')?.focus()
  }

  /** Asks the device where it is. She then says which of the addresses there is hers. */
  async getCurrentPosition() {
    const isMeant = this.follow()
    try {
      const { coords } = await this.live(getCurrentPosition())
      const { latitude: lat, longitude: lon } = coords
      const { formattedAddress } = await this.live(geocodeFromParamsUsingServer({ lat, lon }))
      if (!isMeant()) return
      this.address = formattedAddress
      this.canConfirm = false
      await this.getPlacesPredictions()
    } catch {
      void ialert(l.selforder_cant_retreive_location)
    }
  }

  /** Begins at the address that she has chosen, to find its very door. */
  async pickPointFromMap() {
    const { geocodedAddress, placeId, canConfirm } = this
    const asked = geocodedAddress ?? (placeId && geocodeFromParamsUsingServer({ placeId }).catch(() => undefined))
    const { lat, lon } = (canConfirm && (await this.live(asked))) || {}
    await this.picker.push(SelforderPickPointOnMapModal, l.select_a_position, {
      ...(lat && lon && { defaultPosition: { lat, lon } }),
      callbackSuccess: async point => {
        try {
          const found = await this.live(whileBlocked(geocodeFromParamsUsingServer(point)))
          this.take(found.formattedAddress, { geocodedAddress: found })
          await this.picker.close()
        } catch {
          void ialert(l.unable_to_confirm_position)
        }
      },
    })
  }

  async execute() {
    // Only the addresses that were found can be had.
    if (!this.canConfirm) return this.getPlacesPredictions()
    let unknown = l.selforder_cant_find_address
    const isMeant = this.follow()
    try {
      const found = this.geocodedAddress ?? (await this.locate(isMeant))
      this.geocodedAddress = found
      unknown = l.servizio_non_disponibile
      if (this.params.retreiveMethod === 'address')
        await this.params.callbackSuccess({ geocodedAddress: this.geocodedAddress })
      else await this.selectAddress()
    } catch (reason) {
      const { message, data, shown } = Object(reason) as ExceptionRecord
      // The button is free again while it is read.
      if (!shown) void ialert(message || unknown, { title: Object(data).errorMessageTitle })
    }
  }

  /** Finds out where the address is. A house number that the map does not know is asked for. */
  private async locate(isMeant: () => boolean): Promise<GeocodedAddress> {
    const { address, placeId } = this
    const isTaken = !!option('skipHouseNumberCheck')
    let found: GeocodedAddress & Pick<DeliveryAddress, 'forcedHouseNumber'> = await this.live(
      geocodeFromParamsUsingServer(placeId ? { placeId } : { address }),
    )
    const checkMeant = () => {
      if (!isMeant()) throw silent()
    }
    checkMeant()
    if (!found.houseNumber && !isTaken) found = await this.handleHouseNumber(found)
    checkMeant()
    if (found.forcedHouseNumber && isOn('confirmPositionByPickerOnUnexistingHouseNumber'))
      found = { ...found, ...(await this.handlePositionConfirmationByPicker(found)) }
    checkMeant()
    if (isTaken) return { ...found, formattedAddress: address, road: found.road || address }
    this.address = found.formattedAddress
    return found
  }

  private async handleHouseNumber({ road = '', formattedAddress }: GeocodedAddress) {
    const text = road.includes(this.typedNumber) ? '' : this.typedNumber
    const { buttonIndex, input1: houseNumber = '' } = await this.live(iprompt(l.insert_house_number, { text }))
    if (buttonIndex !== 1 || !houseNumber.trim()) throw silent()
    const address = road ? formattedAddress.replace(road, () => `${road} ${houseNumber}`) : formattedAddress
    const found = await this.live(geocodeFromParamsUsingServer({ address }))
    const isKnown = !!found.houseNumber
    return { ...found, houseNumber, formattedAddress: address, ...(!isKnown && { forcedHouseNumber: true as const }) }
  }

  private async handlePositionConfirmationByPicker(defaultPosition: Point): Promise<Point> {
    void ialert(l.unable_to_find_house_number_pick_from_map)
    const point = await new Promise<Point>((callbackSuccess, reject) => {
      void this.picker
        .push(SelforderPickPointOnMapModal, l.select_a_position, { defaultPosition, callbackSuccess })
        .then(view => view.atEnd(() => reject(silent())))
    })
    await this.picker.close()
    return point
  }

  /** Whether somebody delivers there. Then the address goes to whoever asked for it. */
  private async selectAddress(needsDetails = true) {
    const { forcedStoreId: storeId, cart } = this.params
    const isThere = (name: Detail) => [name, !this.isMandatory(name) || !!this[name].trim()]
    if (needsDetails && !checkFields(Object.fromEntries(DETAILS.map(isThere))))
      throw exception(l.important_delivery_info_missing)
    const found = { ...(this.geocodedAddress as GeocodedAddress) }
    const last: Last = { placeId: this.placeId, address: this.address, geocodedAddress: found }
    if (!cart) void keepText(LAST, JSON.stringify(last)).catch(console.warn)
    const asked = zeltoServerGet('out/stores/delivery', { ...found, storeId })
    const isMeant = this.follow()
    const [store] = readFound((await this.live(asked)).data).list
    if (!isMeant()) return
    if (!store) throw exception(l.selforder_no_delivery_available_at_your_address)
    const { floor, apartment, doorbell, description } = this
    const { matchedZone: deliveryZone, matchedZoneObject: zone } = store
    const details = { floor, apartment, doorbell, description }
    // An order that was to come to her door may now only get as far as a meeting point.
    const isPoint = !!storeId && !!zone?.isPickupPoint
    if (isPoint && !(await this.live(mayMeet(zone.pickupPointWarningMessage)))) throw silent()
    const there = isPoint ? { ...zone, floor: '', apartment: '', doorbell: '' } : details
    await this.params.callbackSuccess({ ...found, description, ...there, deliveryZone, changed: true })
  }

  content() {
    const { enablePickCoordinatesFromMap = true } = this.params
    return (
      <div class="address-form">
        <div class="address-search">
          <input
            type="search"
            autocomplete="off"
            spellcheck={false}
            autofocus={!this.canConfirm}
            enterkeyhint="search"
            placeholder={l.insert_address}
            aria-label={l.insert_address}
            value={this.address}
            onFocus={event => (event.target as HTMLInputElement).select()}
            onInput={this.onInput}
            onKeydown={this.onKeydown}
          />
          {isOn('enableGeocodingInInsertAddressModal') && (
            <Pulsante class="address-here" azione={this.getCurrentPosition}>
              <i class="fa fa-location-arrow" role="img" aria-label={l.my_position} />
            </Pulsante>
          )}
        </div>
        {this.results()}
        {isOn('enablePickCoordinatesFromMap') && enablePickCoordinatesFromMap && (
          <button type="button" class="text-button" onClick={this.pickPointFromMap}>
            <i class="fa fa-map-marker" />
            <span>{l.or_define_position_on_map}</span>
          </button>
        )}
        {this.canConfirm && this.details()}
      </div>
    )
  }

  private results() {
    const { placePredictions: found, nonePredictionResult, isSearching } = this
    return (
      <div class="address-results" role="status">
        {isSearching && <div class="preloader" role="img" aria-label={l.caricamento_in_corso} />}
        {nonePredictionResult && <p>{capitalize(l.no_addresses_found)}</p>}
        {found.length > 0 && <p>{l.select_an_address}</p>}
        {found.map(prediction => (
          <button type="button" key={prediction.place_id} onClick={event => this.pick(prediction, event)}>
            {prediction.description}
          </button>
        ))}
      </div>
    )
  }

  private details() {
    const { hideDestinationName, retreiveMethod } = this.params
    if (retreiveMethod) return undefined
    return (
      <Form id={this.form}>
        {!hideDestinationName && (
          <TextField view={this} name="description" label={l.give_name_to_address} autocomplete="off" />
        )}
        {DETAILS.filter(this.asks).map(name => (
          <TextField
            key={name}
            view={this}
            name={name}
            label={labels()[name]}
            required={this.isMandatory(name)}
            maxlength={20}
            autocomplete="off"
          />
        ))}
      </Form>
    )
  }

  override footer() {
    return (
      <Pulsante type="submit" {...{ form: this.form }} class={{ dimmed: !this.canConfirm }} azione={this.execute}>
        {capitalize(l.conferma)}
      </Pulsante>
    )
  }
}

/** Somebody delivers there, and has been told. */
export const forgetLastAddress = () => keepText(LAST, '').catch(console.warn)
