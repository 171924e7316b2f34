/*
 * Lets a customer bring friends by a personal code and rewards both in points. The GET gives out
 * her code with a text to share; the POST takes a friend's code and, once its checks have passed,
 * records the pair in `broughtBy` and credits the two. Through `friendsOf` that same record
 * decides when a friend is full and fills the older card list. The older calls answer "errore"
 * where the POST throws a `Refusal`.
 */
import { givePoints, movementsOf } from '../../card/movements'
import { asMarkup } from '../../common/markup'
import { type Instance, Refusal } from '../../server/registry'
import { api, legacy } from '../../service'
import { type Account, accounts } from '../accounts'
import { broughtBy, friendCode, friendsOf, guessFriend } from '../friends'
import { isProved } from '../pins'

/** For each of the two: as many as a glass of wine costs. */
const POINTS = 50
const MOST_FRIENDS = 5

/** The first of the family has brought all of them before there was an app. */
const isFull = (to: Instance, friend: Account) => friend.id === '0003' || friendsOf(friend, to).length >= MOST_FRIENDS

/**
 * Who still waits for her card has a number beginning with `temp`; an account with any `stato`
 * counts as having no card either.
 */
const hasCard = ({ codice_chiaro, stato }: Account) => !stato && !codice_chiaro.startsWith('temp')

const invitation = (to: Instance, code: string) =>
  `Vieni da ${to.shop.nome_gruppo}! Registrati nell’app e scrivi il mio codice ${code}: c’è un calice per te e uno per me.`

api('GET', 'out/customer/bring-a-friend', 'customer', (_, to, who) => {
  if (!hasCard(who))
    return { data: { canSeeArea: false, introMessage: 'Quando avrai la tua card potrai portare i tuoi amici.' } }
  const referralCode = friendCode(who)
  return {
    data: {
      canSeeArea: true,
      introMessage: `Porta un amico da ${to.shop.nome_gruppo}: <b>un calice per te e uno per lui</b>`,
      referralCode,
      canBeBringed: !broughtBy(to).has(who),
      shareMessage: invitation(to, referralCode),
    },
  }
})

api('POST', 'out/customer/bring-a-friend/referral', 'customer', ({ referralCode }, to, own) => {
  // Comes before the other checks, so a wrong code counts against the customer who asks. While she
  // has to wait, even a right code ends in the refusal below.
  const friend = guessFriend(String(referralCode ?? ''), own, to)
  if (!friend) throw new Refusal('Nessun amico ha questo codice. Chiedigli di rimandartelo.')
  if (!hasCard(own)) throw new Refusal('Ti serve la tua card: i punti vanno lì.')
  if (own === friend) throw new Refusal('Questo è il tuo codice: passalo a un amico.')
  const before = broughtBy(to).get(own)
  const message = asMarkup(
    `Grazie! ${POINTS} punti per te e ${POINTS} per ${friend.nome ?? ''}: alla prossima cena c’è un calice a testa.`,
  )
  // She asks again: the answer had got lost.
  if (before === friend) return { data: { message } }
  if (before) throw new Refusal('Ci hai già detto chi ti ha portato da noi.')
  if (broughtBy(to).get(friend) === own) throw new Refusal('Ma se sei tu che l’hai portato qui!')
  // Has to follow the check for a repeated request: the fifth one brought may ask again, although
  // her friend is full by then.
  if (isFull(to, friend)) throw new Refusal('Il tuo amico ha già portato tutti gli amici che poteva.')
  broughtBy(to).set(own, friend)
  givePoints(to, own, POINTS, { note: 'Ti ha portato un amico' })
  givePoints(to, friend, POINTS, { note: 'Hai portato un amico' })
  return { data: { message } }
})

legacy(
  'invita_amico.php',
  'customer',
  ({ cardpadre }, to, who) =>
    who.codice_chiaro === cardpadre ? `sharing::${invitation(to, friendCode(who))}` : 'errore',
  'errore',
)

/** The older list of them, for whoever knows the card and its password. */
const friendCards = ({ azione, username, password }: Partial<Record<string, string>>, to: Instance) => {
  const who = accounts(to).find(one => !one.stato && one.codice_chiaro === username)
  // The action is compared first, so a call for something else uses up none of the tries that
  // `isProved` counts.
  if (azione !== 'portaUnAmico' || !who || !isProved(who, { password }, to)) return 'errore'
  const card_slave = friendsOf(who, to).map(friend => {
    const transazioni = movementsOf(friend, to).map(({ data, punti }) => ({
      datat: data,
      TRA_INT_PUNTI: Number(punti),
      maturato_punti: Math.max(0, Math.floor(Number(punti) / 10)),
    }))
    // Adds up what was spent as a positive number: movements of 50 and -30 give 30. With a balance
    // of 20, the points loaded below come to 20 + 30 = 50.
    const used = transazioni.reduce((sum, { TRA_INT_PUNTI }) => sum - Math.min(0, TRA_INT_PUNTI), 0)
    return {
      CAR_VCH_CODICECARTACHIARO: friend.codice_chiaro,
      CLI_VCH_COGNOME: friend.cognome,
      CLI_VCH_NOME: friend.nome,
      TIP_VCH_DESCRIZIONE: friend.tipo_card,
      CAR_INT_PUNTICARICATI: Number(friend.saldo_punti) + used,
      CAR_INT_PUNTIUTILIZZATI: used,
      numero_transazioni: transazioni.length,
      transazioni,
    }
  })
  return { numero_cardslave: card_slave.length, card_slave }
}
legacy('pos.php', 'anybody', friendCards)
legacy('pos_Verdalia.php', 'anybody', friendCards)
