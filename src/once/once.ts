/**
 * Whatever moves money or goods happens once, and is told. It gets a name, which is on the device before anything leaves,
 * and stays there until its result has been on the screen. No clock takes part, and no screen: those come in from outside.
 */

/**
 * What has become of it. `no` is final: under this name it is never done. Nothing when nobody can tell yet, and null when
 * nobody ever will.
 */
export type Outcome<Yes, No = string> = { yes: Yes } | { no: No } | undefined | null

/** On the device. It names nobody, since it outlives her visit. */
export type Entry = {
  name: string
  kind: string
  /** Hashes of who asks, and of what makes it the same when it is asked for again. */
  who: string
  sign: string
  /** How often it has left. */
  sent: number
  /** By what else it can be recognised, where a server knows no names. */
  mark?: unknown
  /** Gone when she has signed out: both may name her. */
  done?: { yes: unknown }
  about?: string
  /** She knows that nobody can tell. */
  isUnsure?: true
  /** It signs her in, and the app begins anew for that. */
  isEntering?: true
}

/** What a guest has asked for is told to whoever is there: she may have signed in since. */
const NOBODY = ''

export type Kind<Asked, Yes, No = string> = {
  kind: string
  /** What makes it the same when it is asked for again. */
  same(asked: Asked): unknown[]
  mark?(asked: Asked): unknown
  /** In her words, for when she hears of it later. */
  about?(asked: Asked): string
  /** Asked before it leaves for the first time. Whoever says no has told why. */
  mayBegin?(asked: Asked): Promise<boolean>
  /** The server does it once, however often it comes, and has the last word. */
  isSafe?: boolean
  /** Neither of these rejects: a failure is nothing that anybody can tell. `asked` is missing when she hears of it later. */
  send(asked: Asked, entry: Entry): Promise<Outcome<Yes, No>>
  evidence(entry: Entry, asked?: Asked): Promise<Outcome<Yes, No>>
  /** What the device may know of a result, where it holds a secret. */
  kept?(result: Yes): Yes
  /** It only sets what it says: to repeat it harms nothing, and what was asked for last counts. */
  isValue?: boolean
  /** Whoever has asked for it is signed in no more when it is done. */
  isNobodys?: boolean
  /** Resolves when she can be told something that she does not wait for. */
  ready?(entry: Entry): unknown
  /** Calls `goOn` once it is on the screen, and resolves when she has had the time to read it. */
  show(result: Yes, asked: Asked | undefined, entry: Entry, goOn: () => void): unknown
  /** It has not happened, and why; without a reason nobody knows. */
  excuse(why: No | undefined, asked: Asked | undefined, entry: Entry): unknown
  /** The same has been done before, and she has not heard of it: does she want it once more? Missing where that cannot be. */
  another?(before: Yes, asked: Asked): Promise<boolean>
  /** Nobody knows whether it has been done: does she want to try again? */
  again(asked: Asked): Promise<boolean>
  /** The same for what somebody else has asked for on this device. Missing where that is another thing. */
  alsoAgain?(asked: Asked): Promise<boolean>
  /** One at a time, whatever it is: while nobody knows of one, no other begins. */
  isSingle?: boolean
}

export type Device = {
  read(): Promise<Entry[]>
  /** Resolves when no kill can take it away. */
  write(change: (all: Entry[]) => Entry[]): Promise<void>
  /** One at a time, of all windows: gives nothing while somebody else asks for the same. */
  alone<T>(sign: string, work: () => Promise<T>): Promise<{ end: T } | undefined>
  /** The same for what she has not asked for now: it gives way, and whoever asks meanwhile waits for its end. */
  aside<T>(sign: string, work: () => Promise<T>): Promise<T | undefined | null>
  newName(): string
  hash(...what: unknown[]): Promise<string>
  /** Who is signed in. */
  who(): unknown
}

export type Settings = {
  /** Another window is at it. */
  busy(): unknown
  /** The server does a thing once however often it comes. */
  isSafe(): boolean
}

/** What can never be settled ends when so many newer ones are there. */
const MOST = 20

export function createOnce(device: Device, { busy, isSafe }: Settings) {
  const kinds = new Map<string, Kind<never, unknown, unknown>>()

  /** On the screen of this window. They stay on the device until she has read them. */
  const shown = new Set<string>()
  const open = async () => (await device.read()).filter(({ name }) => !shown.has(name))

  const drop = ({ name }: Entry) => device.write(all => all.filter(one => one.name !== name))
  const keep = (entry: Entry) =>
    device.write(all => [...all.filter(one => one.name !== entry.name), entry].slice(-MOST))
  const noteUnsure = ({ name }: Entry) =>
    device.write(all => all.map(one => (one.name === name ? { ...one, isUnsure: true } : one)))

  const isFor = async (who: string) => who === (await device.hash(device.who())) || who === (await device.hash(NOBODY))

  /** Tells how it has ended, in one window, and forgets it then. Without `asked` she hears of what she asked for before. */
  async function tell<Asked, Yes, No>(
    kind: Kind<Asked, Yes, No>,
    entry: Entry,
    outcome: Outcome<Yes, No>,
    asked?: Asked,
    isWaiting = asked !== undefined,
  ): Promise<Yes | undefined> {
    if (!isWaiting) await kind.ready?.(entry)
    const ending = await new Promise<{ yes?: Yes } | undefined>((resolve, reject) => {
      const telling = device.aside(`tell ${entry.name}`, async () => {
        const isThere = (await open()).some(({ name }) => name === entry.name)
        // Told by now; or somebody else has come meanwhile, and she hears of it when she is back.
        const isNobodys = kind.isNobodys && outcome && 'yes' in outcome
        if (!isThere || !(isNobodys || (await isFor(entry.who)))) return {}
        if (outcome && 'yes' in outcome) {
          const goOn = () => {
            shown.add(entry.name)
            resolve(outcome)
          }
          await kind.show(outcome.yes, asked, entry, goOn)
        } else await kind.excuse(outcome?.no, asked, entry)
        await (outcome ? drop(entry) : noteUnsure(entry))
        return outcome && 'yes' in outcome ? outcome : {}
      })
      telling.then(ending => resolve(ending ?? undefined), reject)
    })
    // It stands in another window, where she has still to read it.
    if (!ending && isWaiting) await busy()
    return ending?.yes
  }

  /** Writes down what is known by now. No answer and no piece of evidence changes anything elsewhere. */
  async function heed<Asked, Yes, No>(kind: Kind<Asked, Yes, No>, entry: Entry, outcome: Outcome<Yes, No>) {
    if (outcome && 'yes' in outcome && !entry.done)
      await keep({ ...entry, done: { yes: kind.kept ? kind.kept(outcome.yes) : outcome.yes } })
  }

  async function end<Asked, Yes, No>(
    kind: Kind<Asked, Yes, No>,
    entry: Entry,
    outcome: Outcome<Yes, No>,
    asked?: Asked,
  ) {
    await heed(kind, entry, outcome)
    return tell(kind, entry, outcome, asked, true)
  }

  /** What she has asked for before, and not heard of: its result, its entry to go on with, or nothing when it is past. */
  async function goOn<Asked, Yes, No>(kind: Kind<Asked, Yes, No>, before: Entry, asked: Asked, sign: string) {
    const look = () => kind.evidence(before, asked)
    let outcome = (before.done as Outcome<Yes, No>) ?? (await look())
    const isSame = before.sign === sign
    // Under a name that is known, something else would count as what has left before.
    if (!outcome && !isSame && isSafe()) return { result: await end(kind, before, outcome, asked) }
    if (!outcome && !isSafe()) {
      await noteUnsure(before)
      if (!(await kind.again(asked))) return { isGivenUp: true }
      // She may have taken her time.
      outcome = await look()
    }
    if (!outcome && isSame) return { entry: before }
    if (outcome && 'yes' in outcome && !(await kind.another?.(outcome.yes, asked)))
      return { result: await end(kind, before, outcome, isSame ? asked : undefined) }
    await drop(before)
    return {}
  }

  /** What she has set before must not come later, and undo what she sets now. */
  async function endOthers<Asked, Yes, No>(kind: Kind<Asked, Yes, No>, sign: string, who: string) {
    const others = (await open()).filter(one => one.kind === kind.kind && one.who === who && one.sign !== sign)
    for (const before of others) {
      const outcome = (before.done as Outcome<Yes, No>) ?? (await kind.evidence(before))
      if (!outcome || 'no' in outcome) await drop(before)
      else {
        await heed(kind, before, outcome)
        void tell(kind, before, outcome)
      }
    }
  }

  async function run<Asked, Yes, No>(kind: Kind<Asked, Yes, No>, asked: Asked, sign: string, who: string) {
    if (kind.isValue) await endOthers(kind, sign, who)
    const isOpen = (one: Entry) => (kind.isSingle ? one.sign && one.kind === kind.kind : one.sign === sign)
    const same = (await open()).filter(isOpen)
    const own = same.findLast(one => one.who === who)
    const other = own || !kind.alsoAgain ? undefined : same.at(-1)
    if (other) {
      if (!(await kind.alsoAgain?.(asked))) return undefined
      // Its own customer hears of it all the same.
      await keep({ ...other, sign: '' })
    }
    const { entry: before, ...ending } = own ? await goOn(kind, own, asked, sign) : {}
    if ('result' in ending) return ending.result
    if ('isGivenUp' in ending) return undefined
    if (!before && kind.mayBegin && !(await kind.mayBegin(asked))) return undefined
    const first = before ?? {
      name: device.newName(),
      kind: kind.kind,
      who,
      sign,
      sent: 0,
      mark: await kind.mark?.(asked),
      about: kind.about?.(asked),
    }
    const entry: Entry = { ...first, sent: first.sent + 1 }
    await keep(entry)
    const answer = await kind.send(asked, entry)
    // Where names are unknown, a refusal of the repeat says nothing of the first try.
    const isDoubtful = !answer || ('no' in answer && entry.sent > 1 && !isSafe() && !kind.isValue)
    const outcome = isDoubtful ? await kind.evidence(entry, asked) : answer
    return end(kind, entry, outcome ?? (kind.isSafe ? answer : undefined), asked)
  }

  const lockOf = ({ kind, isSingle }: Pick<Kind<never, unknown>, 'kind' | 'isSingle'>, sign: string) =>
    isSingle ? kind : sign

  /** Gives what does it, once: the result, when it has been shown. */
  function define<Asked, Yes, No = string>(kind: Kind<Asked, Yes, No>) {
    kinds.set(kind.kind, kind as never)
    return async (asked: Asked): Promise<Yes | undefined> => {
      const by = device.who()
      const whose = kind.alsoAgain ? undefined : by
      const [sign, who] = await Promise.all([device.hash(kind.kind, whose, kind.same(asked)), device.hash(by)])
      const isOpen = async () => (await open()).some(one => one.sign === sign && one.who === who)
      const wasOpen = await isOpen()
      const ending = await device.alone(lockOf(kind, sign), async () =>
        // Told while she was waiting for her turn: what she has tapped for is done.
        wasOpen && !(await isOpen()) ? undefined : run(kind, asked, sign, who),
      )
      if (!ending) await busy()
      return ending?.end
    }
  }

  /**
   * For every start, and for a network that is back: tells what has become of what she has not heard of. `load` brings the
   * file that defines a kind.
   */
  async function settle(load: (kind: string) => unknown = () => {}) {
    for (const { name, sign, kind, who } of await open()) {
      if (!kinds.has(kind)) await load(kind)
      const found = kinds.get(kind) as Kind<unknown, unknown, unknown> | undefined
      if (!found || !(found.isNobodys || (await isFor(who)))) continue
      const news = await device.aside(lockOf(found, sign), async () => {
        const entry = (await open()).find(one => one.name === name)
        if (!entry) return undefined
        const outcome = entry.done ?? (await found.evidence(entry))
        await heed(found, entry, outcome)
        return { entry, outcome }
      })
      // What nobody can tell she hears once. Nobody waits for what she has still to read.
      if (news?.outcome || (news?.outcome === null && !news.entry.isUnsure)) await tell(found, news.entry, news.outcome)
    }
  }

  return { define, settle }
}
