import { randomBytes } from 'node:crypto'
import { lineOf } from '../common/markup'
import { type Instance, Refusal } from '../server/registry'
import { kitchen } from './kitchen'

/** Stands on the device, too: anybody may call hers as the shop would call its own. */
function newCode(to: Instance): string {
  const code = randomBytes(3).toString('hex').toUpperCase()
  const isUsed = [...kitchen(to).waitingKiosks.values()].some(one => one.code === code)
  return isUsed ? newCode(to) : code
}

const waits = ({ name, code }: { name: string; code: string }) =>
  `${name} aspetta che il negozio lo ammetta. Il suo codice è ${code}.`

/** Answers what whoever sets it up is told. */
export function register(device: unknown, name: unknown, to: Instance) {
  const { kiosks, waitingKiosks } = kitchen(to)
  const [uuid, called] = [String(device ?? ''), lineOf(name).trim()]
  if (!called || !uuid) throw new Refusal('Manca il nome del totem.')
  if (kiosks.has(uuid)) {
    kiosks.set(uuid, called)
    return `${called} è ora un totem del negozio`
  }
  const waiting = { name: called, code: waitingKiosks.get(uuid)?.code ?? newCode(to) }
  waitingKiosks.set(uuid, waiting)
  return waits(waiting)
}

export function admit(device: string, to: Instance) {
  const { kiosks, waitingKiosks } = kitchen(to)
  const waiting = waitingKiosks.get(device)
  if (waiting) kiosks.set(device, waiting.name)
  waitingKiosks.delete(device)
}

/** The name of a kiosk of the shop. One that will be one is told that it has to wait. */
export function kioskOf(device: unknown, to: Instance) {
  const { kiosks, waitingKiosks } = kitchen(to)
  const uuid = String(device ?? '')
  const waiting = waitingKiosks.get(uuid)
  if (waiting) throw new Refusal(waits(waiting), 403, { isWaiting: true }, 403)
  return kiosks.get(uuid)
}
