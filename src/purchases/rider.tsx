/*
 * Shows how long an order will still take and where its rider is. Once mounted, RiderBox follows
 * the order; what comes in passes through `show` into refs, and the render function draws the box
 * from them. The box stays empty until the latest position has `esito` set. arrivalOf turns the
 * delivery's figures into a text, minutes and a part from 0 to 1, which Countdown draws as a ring.
 */
import { defineComponent, onBeforeUnmount, onMounted, type PropType, ref, shallowRef, type VNode } from 'vue'
import { data_ita } from '../kernel/format'
import { getComposedString, l, option } from '../kernel/texts'
import { type Arrival, followRider, type RiderPosition } from '../orders/rider'
import { wayMarkers } from '../orders/riderMap'
import { type Colour, readable } from '../shop/contrast'
import { daIndirizzo_aCoordinate, type Point, toPoint } from '../widgets/geo'
import { StreetMap } from '../widgets/map'
import type { Purchase } from './purchase'

const EVERY_MS = 5_000

/** What is said of the time until an order comes. Nobody knows it any more when there is no `minutes`. */
export function arrivalOf({ ritardo, mancante, passato, totale }: Arrival) {
  // Being late is not enough: with `mancante` 5 the minutes still stand beside the apology. Below
  // 0 they go, and at 0 they are raised to 1.
  const isOverdue = ritardo && mancante < 0
  return {
    text: [ritardo && l.sorry_late, isOverdue ? l.arrives_soon : l.arrives_in].filter(Boolean).join('\n'),
    minutes: isOverdue ? undefined : Math.max(1, mancante),
    part: totale > 0 ? Math.min(1, Math.max(0, passato / totale)) : 0,
  }
}

const RADIUS = 43
const LINE = 4
/**
 * Half of the line lies outside the radius, so the centre is at 45 and a view box of 90 holds the
 * ring uncut.
 */
const MIDDLE = RADIUS + LINE / 2
/**
 * About 270, the whole way round. A part of 0.25 draws a dash of about 67.5, and the gap is a full
 * round long, so no second dash shows.
 */
const AROUND = 2 * Math.PI * RADIUS

/**
 * Needs the rgb form: "rgba(10, 20, 30, 0.5)" gives 10, 20, 30, and the slice drops the opacity.
 */
const partsOf = (colour: string) => (colour.match(/[\d.]+/g) ?? []).slice(0, 3).map(Number) as Colour

/** The shop has a colour of its own for it, which may have been meant for another ground than that of a card. */
function paint({ el }: VNode) {
  const { style } = el as SVGElement
  // Set first so that the browser resolves the hex value to the rgb form partsOf can read.
  style.color = `#${option('colore_app_titolo')}`
  const card = getComputedStyle(el?.closest('.scheda')).backgroundColor
  style.color = `rgb(${readable(partsOf(getComputedStyle(el as Element).color), [partsOf(card)])})`
}

const Countdown = ({ minutes, part }: { minutes: number; part: number }) => (
  <svg
    viewBox={`0 0 ${2 * MIDDLE} ${2 * MIDDLE}`}
    fill="none"
    stroke="currentcolor"
    stroke-width={LINE}
    {...{ onVnodeMounted: paint }}
  >
    <circle cx={MIDDLE} cy={MIDDLE} r={RADIUS} opacity={0.25} />
    {/* A full one says nothing more. */}
    {part < 1 && (
      <circle
        cx={MIDDLE}
        cy={MIDDLE}
        r={RADIUS}
        stroke-dasharray={`${AROUND * part} ${AROUND}`}
        transform={`rotate(-90 ${MIDDLE} ${MIDDLE})`}
      />
    )}
    <text x={MIDDLE} y={MIDDLE + 6} text-anchor="middle" fill="currentcolor" stroke="none">
      {minutes} min
    </text>
  </svg>
)

/** Where the order is, for as long as somebody is on the way with it. */
export const RiderBox = defineComponent({
  props: {
    id: { type: String, required: true },
    purchase: { type: Object as PropType<Purchase>, required: true },
    onState: { type: Function as PropType<(state: string) => void>, required: true },
  },
  setup(props) {
    const latest = shallowRef<RiderPosition>()
    const rider = shallowRef<Point & { ultimoAggiornamento?: string }>()
    const door = ref<Point>()
    const { indirizzoCliente: address } = props.purchase

    function show(position: RiderPosition) {
      // Replaced even when `esito` is not set, which takes the box away, while `rider` keeps the
      // last place for when it returns.
      latest.value = position
      // While he is hidden he stays where he was last seen.
      if (position.esito && !position.nascondiMarkerFattorino) rider.value = position.posizione ?? rider.value
      if (position.stato) props.onState(position.stato)
    }

    let stop = () => {}
    onMounted(async () => {
      // Started before the address is awaited, so that `stop` is already the real one if the box
      // goes during the look-up.
      stop = followRider(props.id, show, EVERY_MS)
      if (address) door.value = toPoint(await daIndirizzo_aCoordinate(address).catch(console.warn))
    })
    onBeforeUnmount(() => stop())

    return () => {
      const { esito, consegna, posizione, nascondiMarkerFattorino: isRiderHidden } = latest.value ?? {}
      if (!esito) return null
      const arrival = consegna && option('mostraStimaTempoConsegna') ? arrivalOf(consegna) : undefined
      // Without an update time the split yields one empty string, so `day` is falsy and the line
      // under the map is left out.
      const [day, time = ''] = (posizione?.ultimoAggiornamento ?? '').split(' ')
      const { negozioNome: store, posizioneNegozio: from } = props.purchase
      return (
        <section id="mappaContainer" class="scheda">
          {arrival && (
            <div class="purchases-arrival">
              <p id="didascaliaOrarioArrivoOrdine">{arrival.text}</p>
              {arrival.minutes && <Countdown minutes={arrival.minutes} part={arrival.part} />}
            </div>
          )}
          <p>{l.follow_rider}</p>
          <div id="map-canvas_x">
            <StreetMap
              markers={wayMarkers({ store, from, address, to: door.value, rider: rider.value, isRiderHidden })}
              pad={0.3}
              fixed
            />
          </div>
          {day && (
            <small id="ultimoAggiornamentoPosizione">{getComposedString(l.last_update, data_ita(day), time)}</small>
          )}
        </section>
      )
    }
  },
})
