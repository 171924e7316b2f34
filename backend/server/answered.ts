import { type Instance, perInstance, Refusal } from './registry'

type Later = () => unknown
/**
 * How a request has ended that has a name; nothing for one that was asked about before it came: that one comes too late.
 * Whoever knows the name of what nobody has asked for who is signed in may hear of it: she may have signed in since.
 */
type End = { who: string; answer?: { text: string } | { refusal: Refusal }; later?: Later }

const laters = new WeakMap<object, Later>()

/**
 * For an answer that only leads on, to a bank's page for one. `later` gives what has come of that: what has not when
 * somebody asks never does.
 */
export function leadsOn<A extends object>(answer: A, later: Later): A {
  laters.set(answer, later)
  return answer
}

const ends = perInstance(() => new Map<string, End>())

const isOthers = (end: End, who: string) => !!end.who && end.who !== who

/** What a request has been answered before, if it has. */
export function answerBefore(name: string, asker: () => string, to: Instance): { result: unknown } | undefined {
  const before = ends(to).get(name)
  if (!before) return undefined
  if (isOthers(before, asker()) || !before.answer)
    throw new Refusal('Questa richiesta è arrivata troppo tardi.', 409, null, 409)
  if ('refusal' in before.answer) throw before.answer.refusal
  return { result: JSON.parse(before.answer.text) }
}

/** What signs her in is told her once: whoever else comes to know the name of a guest's request is not her. */
function withoutSignIn(key: string, value: unknown) {
  if (key === 'loginInfo') return null
  // A card that has become hers, with its PIN.
  return typeof value === 'string' ? value.replace(/^(ok_attivata\|)[^|]*/, '$1') : value
}

/** Does what a request asks for once: one that comes again, because its answer got lost, gets the same answer. */
export function answerOnce(name: string, asker: () => string, to: Instance, work: () => unknown): unknown {
  const before = answerBefore(name, asker, to)
  if (before) return before.result
  try {
    const result = work() ?? null
    // Who has deleted her account is nobody from now on.
    const who = asker()
    const answer = { text: JSON.stringify(result, who ? undefined : withoutSignIn) }
    ends(to).set(name, { who, answer, later: laters.get(Object(result)) })
    return result
  } catch (refusal) {
    // What has only broken down may be tried again.
    if (refusal instanceof Refusal) ends(to).set(name, { who: asker(), answer: { refusal } })
    throw refusal
  }
}

/**
 * How a request has ended. Whoever asks about one that has not come gives it up: it is never done. Nothing is said of the
 * requests of others.
 */
export function endOf(name: string, who: string, to: Instance) {
  // Whoever is there asks, and may not be the one who hears of it then.
  const end = ends(to).get(name) ?? { who: '' }
  if (isOthers(end, who)) return { esito: 'altrui' }
  if (end.later) {
    const result = end.later()
    Object.assign(end, { answer: result && { text: JSON.stringify(result) }, later: undefined })
  }
  ends(to).set(name, end)
  const { answer } = end
  if (!answer) return { esito: 'mai' }
  if ('text' in answer) return { esito: 'risposto', risposta: JSON.parse(answer.text) }
  const { message, status, data, httpStatus } = answer.refusal
  return { esito: 'rifiutato', risposta: { message, status, data }, httpStatus }
}
