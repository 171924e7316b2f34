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

export class Faults {
  private all: { name: string | RegExp; fault: Fault; left: number }[] = []

  add(name: string | RegExp, fault: Fault) {
    const entry = { name, fault, left: fault.times ?? Number.POSITIVE_INFINITY }
    this.all.unshift(entry)
    return () => {
      entry.left = 0
    }
  }

  /** The newest one for this name. */
  next(name: string): Fault {
    const hit = this.all.find(
      entry => entry.left > 0 && (typeof entry.name === 'string' ? entry.name === name : name.search(entry.name) >= 0),
    )
    if (!hit) return {}
    hit.left--
    return hit.fault
  }
}
