import { ialert } from '../kernel/dialogs'
import { isConnected } from '../kernel/http'
import { emit, on } from '../kernel/signals'
import { state } from '../kernel/state'
import { getComposedString, l } from '../kernel/texts'
import { device } from './device'
import { changeEntries } from './entries'
import { createOnce, type Entry, type Kind } from './once'
import { blocked, evidence, keepsOutcomes, memory, type Refusal, type Request, send } from './request'
import {
  forgetWhere,
  isSure,
  noteWhere,
  type Page,
  pause,
  reading,
  seen,
  stillThere,
  tellDone,
  tellUnknown,
  withAbout,
} from './telling'

/** Something that changes the server, once. Only `kind`, `title`, `service`, `fields` and `read` have to be said. */
export type Change<Asked, Yes> = Request<Asked, Yes> & {
  /** The feature's folder, a dot and a name: by it the next start finds what was cut off. */
  kind: `${string}.${string}`
  title(): string
  /** What makes it the same when it is asked for again, if not its fields. */
  same?(asked: Asked): unknown[]
  /** Asked before it leaves for the first time. Whoever says no has told why. */
  mayBegin?(asked: Asked): Promise<boolean>
  /** Where she can look herself. */
  page?(asked?: Asked): Page | undefined
  /** Markup for what has been done, and for what she asks for. */
  words?(result: Yes): string
  about?(asked: Asked): string
  /** In place of the page that tells `words`. Without `asked` she hears of it later, whatever she is doing. */
  show?(result: Yes, asked: Asked | undefined, entry: Entry): unknown
  /** Whoever has asked goes on by herself when it is done. Later she hears of it as anybody else. */
  goesOn?: boolean
  /** In place of the dialog that says why the server does not do it. */
  refuse?(refusal: Refusal, asked: Asked): unknown
  /** In place of the common words for what has never come to the server, or of the dialog that says them. */
  lost?: string | ((asked: Asked) => unknown)
  /** However it has ended: what it has changed is read again. */
  after?(asked?: Asked): unknown
  /** What the device may know of a result that holds a secret. */
  kept?(result: Yes): Yes
  /** It cannot be done twice: she is never asked whether it is another one. */
  isUnique?: boolean
  /** The same, and the server sees to that, whether it knows names or not: it may be sent again without a question. */
  isSafe?: boolean
  /** Whoever has asked for it is signed in no more when it is done. */
  isNobodys?: boolean
  /** Whoever asks for it, on this device it is the same. */
  isShared?: boolean
  /** One at a time, whatever it is: while nobody knows of one, no other begins. */
  isSingle?: boolean
}

/** She is signed in, and sees it by that. */
const isSeen = ({ isEntering }: Entry) => isEntering && state.LOGIN

const { define, settle } = createOnce(device, {
  busy: () => ialert(l.operation_under_way),
  isSafe: () => !!memory(),
})

export { settle }

/** Gives what does it, once, and tells how it has ended: its result, or nothing. */
export function defineChange<Asked, Yes = string>(change: Change<Asked, Yes>) {
  const { words = String, title, isUnique, isShared, isSafe, isValue, isSingle, isQuiet } = change
  const isHarmless = isSafe || isValue || isQuiet
  const about = (asked: Asked) => change.about?.(asked) ?? title()

  async function excuse(refusal: Refusal | undefined, given: Asked | undefined, entry?: Entry) {
    const asked = given ?? (entry && stillThere<Asked>(entry))
    if (!refusal?.isLost) void change.after?.(asked)
    if (asked && (isQuiet || refusal?.isLeft)) return undefined
    if (!refusal) {
      const isToCome = given && (keepsOutcomes() || (isSafe && change.look))
      return isToCome
        ? ialert(l.outcome_pending)
        : tellUnknown(asked ? undefined : (entry?.about ?? title()), change.page?.(asked))
    }
    const { isLost, text = l.servizio_non_disponibile } = refusal
    if (asked && !isLost && change.refuse) return change.refuse(refusal, asked)
    if (given && isLost && typeof change.lost === 'function') return change.lost(given)
    if (given) return ialert(isLost ? (change.lost ?? l.controlla_connessione) : text)
    return ialert(withAbout(isLost ? l.operation_lost : text, entry), { title: title() })
  }

  async function show(result: Yes, given: Asked | undefined, entry: Entry, goOn: () => void) {
    if (isSeen(entry)) return
    const isRead = reading()
    const asked = given ?? stillThere<Asked>(entry)
    void change.after?.(asked)
    const enter = (one: Entry): Entry => (one.name === entry.name ? { ...one, isEntering: true } : one)
    const stop = on('leaving', () => changeEntries(all => all.map(enter)))
    const shown = change.show
      ? change.show(result, asked, entry)
      : asked
        ? tellDone(words(result))
        : ialert(words(result), { title: title() })
    await shown
    await seen()
    forgetWhere(entry)
    goOn()
    await isRead()
    stop()
  }

  // A cart may have changed since.
  const note = (entry: Entry, asked: Asked) => !isSingle && !change.goesOn && noteWhere(entry, asked)

  const kind: Kind<Asked, Yes, Refusal> = {
    kind: change.kind,
    same: change.same ?? (asked => Object.values(change.fields(asked))),
    about: change.about,
    mark: async asked => change.mark && blocked(change, Promise.resolve(change.mark(asked))),
    mayBegin: change.mayBegin,
    kept: change.kept,
    isValue,
    isNobodys: change.isNobodys,
    isSafe,
    send(asked, entry) {
      note(entry, asked)
      return send(change, asked, entry)
    },
    evidence(entry, asked) {
      const found = evidence(change, entry, asked)
      if (!asked) return found
      note(entry, asked)
      return blocked(change, found)
    },
    ready: entry => isSeen(entry) || pause(),
    show,
    excuse,
    again: async asked => isHarmless || isSure(getComposedString(l.outcome_unknown_again, about(asked))),
    ...(!isUnique &&
      !isHarmless && { another: result => isSure(getComposedString(l.operation_done_before, words(result))) }),
    isSingle,
    ...(isShared && { alsoAgain: asked => isSure(getComposedString(l.outcome_unknown_colleague, about(asked))) }),
  }
  const run = define(kind)
  return async (asked: Asked): Promise<Yes | undefined> => {
    if (!isConnected() || !navigator.onLine) return void (await excuse({ isLost: true }, asked))
    const result = await run(asked)
    // By now somebody may know what nobody knew.
    if (result === undefined) void emit('unsettled')
    return result
  }
}
