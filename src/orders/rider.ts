import type { Id } from '../cart/types'
import { webserviceAsync } from '../kernel/legacy'
import { amount, flag, number, optional, record, text } from '../kernel/records'
import type { Point } from '../widgets/geo'

const EVERY_MS = 10_000

/** `mancante` is in minutes; `passato` and `totale` tell how much of the time has passed. */
export type Arrival = { ritardo: boolean; mancante: number; passato: number; totale: number }

/** `esito` says whether a position is known, `nascondiMarkerFattorino` that it is not for the customer yet. */
export type RiderPosition = {
  esito: boolean
  nascondiMarkerFattorino?: boolean
  /** `ultimoAggiornamento` is "2026-12-20 14:05". */
  posizione?: Point & { ultimoAggiornamento?: string }
  consegna?: Arrival
  /** What has become of the order meanwhile. */
  stato?: string
}
const readPlace = record({ lat: number, lon: number, ultimoAggiornamento: text })
export const readPosition = record<RiderPosition>({
  esito: flag,
  nascondiMarkerFattorino: flag,
  posizione(value) {
    const { lat, lon, ultimoAggiornamento } = readPlace(value)
    return lat === undefined || lon === undefined ? undefined : { lat, lon, ultimoAggiornamento }
  },
  consegna: optional(record<Arrival>({ ritardo: flag, mancante: amount, passato: amount, totale: amount })),
  stato: text,
})

let stopLast = () => {}

/** Asks again and again where the rider is. One is followed at a time: the one who was asked for last. */
export function followRider(ordine: Id, show: (position: RiderPosition) => void, everyMs = EVERY_MS) {
  stopLast()
  let asked = 0
  let shown = 0
  let isLeft = false
  const ask = async () => {
    const turn = ++asked
    const { responseJSON } = await webserviceAsync('ordine_recupera_posizione.php', { ordine }, { json: true })
    // A slow answer tells where he was before.
    if (isLeft || turn < shown) return
    shown = turn
    show(readPosition(responseJSON))
  }
  const askQuietly = () => void ask().catch(console.warn)
  const timer = setInterval(askQuietly, everyMs)
  const stop = () => {
    isLeft = true
    clearInterval(timer)
  }
  stopLast = stop
  askQuietly()
  return stop
}
