import { l } from '../kernel/texts'
import { ModalView } from '../nav/modal'
import { getCurrentPosition, type Point } from '../widgets/geo'
import { MapsHelper, StreetMap } from '../widgets/map'
import { Pulsante } from '../widgets/pulsante'

type PickerParams = {
  /** Where the map begins; without it, at the shop, and then where the customer is. */
  defaultPosition?: Point
  /** Whoever asked closes the view. */
  callbackSuccess(point: Point): unknown
}

/** The customer moves the map until the pin in its middle stands on the place. */
export class SelforderPickPointOnMapModal extends ModalView<PickerParams> {
  private start: Point = this.params.defaultPosition ?? MapsHelper.getDefaultLocalization()
  private point: Point = this.start

  override async onShown() {
    if (this.params.defaultPosition) return
    const { coords } = (await this.live(getCurrentPosition().catch(() => undefined))) ?? {}
    // Who has found the place by herself meanwhile stays there.
    const isUntouched = this.point.lat === this.start.lat && this.point.lon === this.start.lon
    if (coords && isUntouched) this.start = { lat: coords.latitude, lon: coords.longitude }
  }

  private move(point: Point) {
    this.point = point
  }

  confirmPosition() {
    const { lat, lon } = this.point
    return this.params.callbackSuccess({ lat, lon })
  }

  content() {
    return (
      <div class="address-map">
        <StreetMap center={this.start} zoom={16} onMoved={this.move} />
        <svg class="map-pin" viewBox="0 0 32 42" aria-hidden="true">
          <path d="M16 41C11 32 2 26 2 16a14 14 0 0 1 28 0c0 10-9 16-14 25z" />
          <circle cx="16" cy="16" r="5" />
        </svg>
      </div>
    )
  }

  override footer() {
    return (
      <>
        <p class="address-hint">{l.move_the_map}</p>
        <Pulsante azione={this.confirmPosition}>{l.conferma}</Pulsante>
      </>
    )
  }
}
