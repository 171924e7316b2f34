import { lineOf } from '../common/markup'
import { stamp } from '../server/pictures'
import { type Instance, Refusal } from '../server/registry'
import { kitchen } from './kitchen'

/** Stands on the device, too: anybody may call hers as the shop would call its own. */
export const signOf = (device: string) => stamp(device).slice(0, 8).toUpperCase()

const waits = (name: string, device: string) =>
  `${name} aspetta che il negozio lo ammetta. Il suo codice è ${signOf(device)}.`

/** Answers what whoever sets it up is told. */
export function register(device: unknown, name: unknown, to: Instance) {
  const { kiosks, waitingKiosks } = kitchen(to)
  const [uuid, called] = [String(device ?? ''), lineOf(name).trim()]
  if (!called || !uuid) throw new Refusal('Manca il nome del totem.')
  const isAdmitted = kiosks.has(uuid)
  ;(isAdmitted ? kiosks : waitingKiosks).set(uuid, called)
  return isAdmitted ? `${called} è ora un totem del negozio` : waits(called, uuid)
}

export function admit(device: string, to: Instance) {
  const { kiosks, waitingKiosks } = kitchen(to)
  const name = waitingKiosks.get(device)
  if (name) kiosks.set(device, name)
  waitingKiosks.delete(device)
}

/** The name of a kiosk of the shop. One that will be one is told that it has to wait. */
export function kioskOf(device: unknown, to: Instance) {
  const { kiosks, waitingKiosks } = kitchen(to)
  const uuid = String(device ?? '')
  const waiting = waitingKiosks.get(uuid)
  if (waiting) throw new Refusal(waits(waiting, uuid), 403, { isWaiting: true }, 403)
  return kiosks.get(uuid)
}
