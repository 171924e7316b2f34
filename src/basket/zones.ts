import { isWithin, type Spot } from '../kernel/area'
import { ialert } from '../kernel/dialogs'
import { env } from '../kernel/env'
import { capitalize } from '../kernel/format'
import { asincrono } from '../kernel/http'
import { webserviceAsync } from '../kernel/legacy'
import { amount, list, record, text } from '../kernel/records'
import { isOn, l, option } from '../kernel/texts'
import { COURIER, choices } from './choices'
import { type Footer, setFooter, steps } from './steps'

const readCorner = record({ lat: amount, lng: amount })
export const readArea = (answer: unknown) => list(readCorner)(answer).map(({ lat, lng }): Spot => [lat, lng])
export const readAreas = record({ data: list(readArea) })

/** Where the shop's courier goes; everywhere without any corners. */
let courierArea = Promise.resolve<Spot[]>([])

export function loadCourierArea() {
  courierArea = webserviceAsync('ordine_web_zone.php', {}, { json: true }).then(
    ({ responseJSON }) => readArea(responseJSON),
    // A shop without such an area answers nothing.
    () => [],
  )
}

async function areasOf(zones: string[]): Promise<Spot[][]> {
  const fields = { zones: zones.join(',') }
  const { responseJSON } = await webserviceAsync('get_zones_kml.php', fields, { json: true })
  return readAreas(responseJSON).data
}

const readPlaces = record({
  status: text,
  results: list(record({ geometry: record({ location: readCorner }), formatted_address: text })),
})

/** What the geocoder answers when it knows no more than the country. */
const NOWHERE = '50122 Firenze, Italia'

async function geocodeFullAddress(address: string) {
  const query = new URLSearchParams({ key: option('googleApiKey'), address })
  const { responseJSON } = await asincrono(`${env.GEOCODE_URL}?${query}`, { method: 'GET', json: true })
  const { status, results } = readPlaces(responseJSON)
  const [first] = results
  if (status !== 'OK' || !first) return undefined
  const { lat, lng } = first.geometry.location
  return { spot: [lat, lng] as Spot, isNowhere: first.formatted_address === NOWHERE }
}

/** Why the address cannot be reached, if so. */
async function problemOf(address: string, getAreas: () => Promise<Spot[][]>, isCourier: boolean) {
  const found = await geocodeFullAddress(address)
  if (!found) return l.address_not_found
  const areas = (await getAreas()).filter(area => area.length)
  // Zones that are named may be gone: then they are nowhere.
  const isInside = (isCourier && !areas.length) || areas.some(area => isWithin(found.spot, area))
  return isInside && !(isCourier && found.isNowhere) ? '' : l.out_of_zone
}

let checks = 0
let checked = ''
let running = Promise.resolve()

/** Resolves when nothing more is to be found out about the address. */
export const zoneChecked = () => running

/**
 * Finds out whether the address lies where the chosen way of delivery reaches. The summary asks at every arrival: what was
 * found out for another address, or another way, does not count.
 */
export function checkZone(): Promise<void> {
  running = check()
  return running
}

async function check() {
  const own = ++checks
  const { delivery, method, address } = choices
  const parts = [address.strada, address.citta, address.cap].map(text => text.trim())
  const place = parts.join(' ')
  if (checked !== `${delivery} ${place}`) choices.isOutside = false
  checked = `${delivery} ${place}`

  const end = (footer: Footer) => setFooter('summary', footer)
  const isCourier = delivery === COURIER && isOn('consegna_corriere_opzioni') && !!option('kml')
  const isComplete = parts.every(Boolean)
  if (!method?.zones.length && !(isCourier && isComplete)) {
    choices.isOutside = false
    return end('buttons')
  }
  if (!isComplete) return end({ failed: l.delivery_data_missing })

  const zones = method?.zones
  // The server looks at a courier's order once more: nobody has to wait for it here.
  end(zones ? { checking: l.checking_data } : 'buttons')
  const getAreas = async () => (zones ? areasOf(zones) : [await courierArea])
  const problem = await problemOf(place, getAreas, !zones).catch(() => undefined)
  if (own !== checks || steps.now !== 'summary') return
  if (problem === undefined) return end(zones ? { failed: l.checking_failed } : 'buttons')
  choices.isOutside = !!problem
  end('buttons')
  if (problem) void ialert(problem, { title: `${capitalize(l.warning)}!` })
}
