import { computed, defineComponent, onBeforeUnmount, onMounted, type PropType, ref, shallowRef } from 'vue'
import { fullAddress } from '../cart/address'
import { nocache } from '../kernel/http'
import { l, option } from '../kernel/texts'
import { daIndirizzo_aCoordinate, type Point, toPoint } from '../widgets/geo'
import { type MapMarker, StreetMap } from '../widgets/map'
import type { Order } from './order'
import { followRider, type RiderPosition } from './rider'

const marker = (name: string, place: Point | undefined, icon: string): MapMarker[] =>
  place ? [{ ...place, name, icon: option(icon) && nocache(option(icon), 1) }] : []

/** The store, the customer's door, and the rider between them, as long as it is known where he is. */
export const RiderMap = defineComponent({
  props: { order: { type: Object as PropType<Order>, required: true } },
  setup(props) {
    const rider = shallowRef<RiderPosition>()
    const { cart, negozio, id } = props.order
    const door = ref(toPoint(`${cart.lat},${cart.lon}`))
    let stop = () => {}
    onMounted(async () => {
      stop = followRider(id, position => {
        rider.value = position
      })
      door.value ??= toPoint(await daIndirizzo_aCoordinate(fullAddress(cart)).catch(() => ''))
    })
    onBeforeUnmount(() => stop())

    const markers = computed(() => {
      const { nascondiMarkerFattorino: isHidden, posizione } = rider.value ?? {}
      return [
        ...marker(
          cart.store?.nome ?? l.select_store,
          toPoint(negozio?.coordinateGps),
          'tracciatura_fattorini_icona_negozio',
        ),
        ...marker(fullAddress(cart), door.value, 'tracciatura_fattorini_icona_cliente'),
        ...marker('Rider', isHidden ? undefined : posizione, 'tracciatura_fattorini_icona'),
      ]
    })
    return () =>
      rider.value?.esito ? (
        <div class="rider-map">
          <StreetMap markers={markers.value} center={door.value} pad={0.5} />
        </div>
      ) : null
  },
})
