/*
 * Takes the code of the friend who brought a customer, once for each customer or device. The
 * checks run first and throw a Refusal, so the friend's count and the set of those who have
 * answered change only when all have passed. Both are kept per instance.
 */
import { customerOf } from '../accounts'
import { api, perInstance, Refusal } from '../registry'

/** How many friends each customer can still bring. */
const friends = perInstance(
  () =>
    new Map([
      ['GIULIA-1001', { nome: 'Giulia', card: '2700010010014', left: 5 }],
      ['MATTEO-0742', { nome: 'Matteo', card: '2700010007427', left: 5 }],
      ['INES-0003', { nome: 'Ines', card: '2700010000039', left: 0 }],
    ]),
)
const brought = perInstance(() => new Set<unknown>())

api('POST', 'out/customer/bring-a-friend/referral', ({ referralCode, customerToken, deviceUuid }, to) => {
  const friend = friends(to).get(
    String(referralCode ?? '')
      .trim()
      .toUpperCase(),
  )
  if (!friend) throw new Refusal('Nessun amico ha questo codice. Chiedigli di rimandartelo.')
  const own = customerOf(customerToken, to)
  // Without a known customer `own` is undefined, which equals no card, so guests pass this check.
  if (own?.codice_chiaro === friend.card) throw new Refusal('Questo è il tuo codice: passalo a un amico.')
  // Without a customer token the device stands for the guest.
  const who = customerToken || deviceUuid
  if (brought(to).has(who)) throw new Refusal('Ci hai già detto chi ti ha portato da noi.')
  if (!friend.left) throw new Refusal(`${friend.nome} ha già portato tutti gli amici che poteva.`)
  friend.left--
  brought(to).add(who)
  return { data: { message: `Grazie! Alla prossima cena un calice per te, e uno per ${friend.nome}.` } }
})
