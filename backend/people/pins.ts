import { type Instance, perInstance } from '../server/registry'
import { type Account, takeNewPassword } from './accounts'

/**
 * Everybody who tries a PIN tries it here. Wrong ones are counted by the card, never by a name that the caller chooses, and
 * apart for each place:
 * - "rete": everywhere but below. All strangers share what is left there, so nobody gets more tries by another device name,
 *   and no right PIN of the holder gives them new ones. With the waits that leaves about eight tries a day: years for the
 *   ten thousand PINs there are.
 * - "cassa": only who stands at the till comes here, so a stranger who knows the number of a card keeps nobody from paying.
 * - A device on which the holder has signed in before, or her open session, is hers: strangers cannot shut that either.
 * - "operatore" is the code that somebody of the shop types on a customer's phone. Guests share one count, with who
 *   has shown no address to be hers: devices and accounts are quickly invented.
 * - "amico" is the code of a friend, which holds her name. Guests share one count of these, too.
 * - "codice" are codes on paper that are worth money, and receipts: their numbers follow each other.
 * - A password that she has chosen is counted for itself: with the new one that a letter brings she begins anew.
 */
type Place = 'rete' | 'cassa' | 'operatore' | 'amico' | 'codice' | `suo ${string}` | `password ${string}`

const MINUTE = 60_000
const MOST_WRONG = 5
/** Over the network, of all cards together: who tries a few PINs on each of a thousand cards opens one. */
const MOST_BY_STRANGERS = 100
const strangers = perInstance(() => ({}))
const FIRST_WAIT = 15 * MINUTE
/** Of a wait, and of the memory for what was wrong. */
const LONGEST = 24 * 60 * MINUTE

type Tries = { count: number; last: number }
const known = perInstance(() => new WeakMap<object, { tries: Map<Place, Tries>; devices: Set<string> }>())

function recordOf(who: object, to: Instance) {
  const record = known(to).get(who) ?? { tries: new Map(), devices: new Set() }
  known(to).set(who, record)
  return record
}

function triesOf(who: object, place: Place, to: Instance): Tries {
  const tries = recordOf(who, to).tries.get(place)
  return tries && Date.now() - tries.last < LONGEST ? tries : { count: 0, last: 0 }
}

/** In minutes. */
function waitFor(who: object, place: Place, most: number, to: Instance) {
  const { count, last } = triesOf(who, place, to)
  if (count < most) return 0
  return Math.ceil((last + Math.min(LONGEST, FIRST_WAIT * 2 ** (count - most)) - Date.now()) / MINUTE)
}

/** Why no PIN of this card is looked at now, if so. */
export function lockOf(who: object, place: Place, to: Instance): string | undefined {
  const forAll = place === 'rete' ? waitFor(strangers(to), place, MOST_BY_STRANGERS, to) : 0
  const left = Math.max(forAll, waitFor(who, place, MOST_WRONG, to))
  if (left <= 0) return undefined
  const time = left > 90 ? `${Math.round(left / 60)} ore` : left > 1 ? `${left} minuti` : 'un minuto'
  const what = place === 'codice' ? 'Troppi codici sbagliati.' : 'Troppi PIN sbagliati: la card è bloccata.'
  return `${what} Riprova tra ${time}.`
}

/** Answers why not, if it is not the right one. */
export function refusePin(who: object, isRight: boolean, place: Place, to: Instance): string | undefined {
  const lock = lockOf(who, place, to)
  if (lock) return lock
  if (isRight) {
    if (['cassa', 'operatore'].includes(place) || place.startsWith('suo')) recordOf(who, to).tries.delete(place)
    return undefined
  }
  for (const one of place === 'rete' ? [who, strangers(to)] : [who])
    recordOf(one, to).tries.set(place, { count: triesOf(one, place, to).count + 1, last: Date.now() })
  return lockOf(who, place, to) ?? 'Pin errato'
}

/** All browsers have this name: none of them is known by it. */
const ANY_BROWSER = 'web'

type Typed = Partial<Record<'password' | 'pin' | 'uuid' | 'deviceUuid', string>>

const hasOwn = (who: Account, { password }: Typed) => !!password && !!who.password && who.password !== who.pin

function placeOf(who: Account, typed: Typed, to: Instance, signedIn?: Account): Place {
  const { uuid, deviceUuid = uuid } = typed
  const isHers = signedIn === who || (!!deviceUuid && recordOf(who, to).devices.has(deviceUuid))
  return isHers ? `suo ${deviceUuid}` : hasOwn(who, typed) ? `password ${who.password}` : 'rete'
}

/**
 * Whether somebody who says over the network that a card or an account is hers has typed what proves it. Who has got her card
 * at the till has chosen no password: there her PIN does as well.
 */
export function isProved(who: Account, typed: Typed, to: Instance, signedIn?: Account): boolean {
  const { password, pin, uuid, deviceUuid = uuid } = typed
  takeNewPassword(who, password, to)
  const [sent, secret] = hasOwn(who, typed) ? [password, who.password] : [password || pin, who.pin]
  if (!sent || !secret || refusePin(who, sent === secret, placeOf(who, typed, to, signedIn), to)) return false
  if (deviceUuid && deviceUuid !== ANY_BROWSER) recordOf(who, to).devices.add(deviceUuid)
  return true
}

/** Whether what she has typed may be right, and is not looked at now. */
export const isShut = (who: Account, typed: Typed, to: Instance, signedIn?: Account) =>
  !!lockOf(who, placeOf(who, typed, to, signedIn), to)
