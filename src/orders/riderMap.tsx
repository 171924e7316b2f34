/*
 * Shows an order's store, door and rider on a street map. Once mounted, the component starts
 * followRider, whose answers land in `rider`; the markers are computed anew from that and from the
 * door. The door comes from the cart's coordinates or, failing these, from a lookup of the
 * address. Unmounting ends the asking.
 */
import { computed, defineComponent, onBeforeUnmount, onMounted, type PropType, ref, shallowRef } from 'vue'
import { fullAddress } from '../cart/address'
import { nocache } from '../kernel/http'
import { l, option } from '../kernel/texts'
import { daIndirizzo_aCoordinate, type Point, toPoint } from '../widgets/geo'
import { type MapMarker, StreetMap } from '../widgets/map'
import type { Order } from './order'
import { followRider, type RiderPosition } from './rider'

type Way = { store?: string; from?: Point; address: string; to?: Point; rider?: Point; isRiderHidden?: boolean }

/** The store, the customer's door, and the rider between them, each where it is known. */
export function wayMarkers({ store = l.select_store, from, address, to, rider, isRiderHidden }: Way): MapMarker[] {
  // Gives a list of one or none, so that a place without two finite coordinates simply drops out
  // when the lists are spread together.
  const marker = (name: string, place: Point | undefined, icon: string, hidden?: boolean): MapMarker[] =>
    Number.isFinite(place?.lat) && Number.isFinite(place?.lon)
      ? [{ ...(place as Point), name, hidden, icon: option(icon) && nocache(option(icon), 1) }]
      : []
  return [
    ...marker(store, from, 'tracciatura_fattorini_icona_negozio'),
    ...marker(address, to, 'tracciatura_fattorini_icona_cliente'),
    ...marker('Rider', rider, 'tracciatura_fattorini_icona', isRiderHidden),
  ]
}

/** The way of an order, as long as it is known where the rider is. */
export const RiderMap = defineComponent({
  props: { order: { type: Object as PropType<Order>, required: true } },
  setup(props) {
    const rider = shallowRef<RiderPosition>()
    const { cart, negozio, id } = props.order
    const door = ref(toPoint(`${cart.lat},${cart.lon}`))
    let stop = () => {}
    onMounted(async () => {
      // followRider hands back its stop function at once, before any answer. It has to be stored
      // before the lookup below is awaited, or leaving during the lookup would not end the timer.
      stop = followRider(id, position => {
        rider.value = position
      })
      // The address is looked up only when the cart gave no point. A failed lookup is swallowed,
      // and the map can still show the others.
      door.value ??= toPoint(await daIndirizzo_aCoordinate(fullAddress(cart)).catch(() => ''))
    })
    onBeforeUnmount(() => stop())

    const markers = computed(() => {
      const { nascondiMarkerFattorino: isHidden, posizione } = rider.value ?? {}
      return wayMarkers({
        store: cart.store?.nome,
        from: toPoint(negozio.coordinateGps),
        address: fullAddress(cart),
        to: door.value,
        rider: isHidden ? undefined : posizione,
      })
    })
    // The latest answer decides: without `esito` there is no map, and one already drawn goes away
    // again.
    return () =>
      rider.value?.esito ? (
        <div class="rider-map">
          <StreetMap markers={markers.value} center={door.value} pad={0.5} />
        </div>
      ) : null
  },
})
