import type { Id } from '../cart/types'
import { webserviceAsync } from '../kernel/legacy'
import { flag, number, record } from '../kernel/records'
import type { Point } from '../widgets/geo'

const EVERY_MS = 10_000

/** `esito` says whether a position is known, `nascondiMarkerFattorino` that it is not for the customer yet. */
export type RiderPosition = { esito: boolean; nascondiMarkerFattorino?: boolean; posizione?: Point }
const readPosition = record<RiderPosition>({
  esito: flag,
  nascondiMarkerFattorino: flag,
  posizione: record<Point>({ lat: number, lon: number }),
})

let stopLast = () => {}

/** Asks again and again where the rider is. One is followed at a time: the one who was asked for last. */
export function followRider(ordine: Id, show: (position: RiderPosition) => void) {
  stopLast()
  let isLeft = false
  const ask = async () => {
    const { responseJSON } = await webserviceAsync('ordine_recupera_posizione.php', { ordine }, { json: true })
    if (!isLeft) show(readPosition(responseJSON))
  }
  const askQuietly = () => void ask().catch(console.warn)
  const timer = setInterval(askQuietly, EVERY_MS)
  const stop = () => {
    isLeft = true
    clearInterval(timer)
  }
  stopLast = stop
  askQuietly()
  return stop
}
