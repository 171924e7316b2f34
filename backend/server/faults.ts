import type { Call } from './registry'

export interface Fault {
  /** Milliseconds before anything else happens. */
  delay?: number
  /** The service runs at once, but its answer leaves only when this resolves: by then it may be out of date. */
  until?: Promise<unknown>
  /** The request is taken and never answered. */
  silent?: true
  /** This status and text in place of the service, which does not run. */
  status?: number
  body?: string
  /** The connection is destroyed, and the service does not run. */
  gone?: true
  /** The service runs, but only so many bytes of its answer arrive: 0 is a lost answer. */
  cut?: number
  noLength?: true
  /** How many calls it hits; without it, all until undone. */
  times?: number
}

/** "login.php", or "ordine_web.php?tipo=nuovo" for the calls that say so. */
export function isCall({ name, fields }: Call, wanted: string | RegExp): boolean {
  if (typeof wanted !== 'string') return name.search(wanted) >= 0
  const [service, query] = wanted.split('?')
  const said = [...new URLSearchParams(query)]
  return name === service && said.every(([key, value]) => fields.some(one => one[0] === key && one[1] === value))
}

export class Faults {
  private all: { name: string | RegExp; fault: Fault; left: number }[] = []

  add(name: string | RegExp, fault: Fault) {
    const entry = { name, fault, left: fault.times ?? Number.POSITIVE_INFINITY }
    this.all.unshift(entry)
    return () => {
      entry.left = 0
    }
  }

  /** The newest one for this call. */
  next(call: Call): Fault {
    const hit = this.all.find(({ name, left }) => left > 0 && isCall(call, name))
    if (!hit) return {}
    hit.left--
    return hit.fault
  }
}
