import { wish } from '../../coupons/coupons'
import type { Instance } from '../../server/registry'
import { legacy } from '../../service'
import { type Account, accounts, addAccount, askToConfirm, awaitsEmail, sameAddress, signedIn } from '../accounts'
import { friendOf } from '../friends'
import { letters } from '../letters'
import { isProved, refusePin } from '../pins'
import { person, refusal, register } from '../registration'

type Fields = Partial<Record<string, string>>

/**
 * The shop's option `richiedi_card_tipo` says who gives out the cards that customers ask for: "autorizzazione" its staff,
 * "automatico" we do, by SMS or, with `richiedi_card_invio` "email", by e-mail.
 */
function giveCard(to: Instance, who: Account) {
  const { richiedi_card_tipo, richiedi_card_invio } = to.shop.opzioni
  if (richiedi_card_tipo !== 'automatico') return 'ok_manuale'
  const by = richiedi_card_invio === 'email' ? 'email' : 'sms'
  // She has it, and the letter too.
  if (!who.codice_chiaro.startsWith('temp')) return `ok_auto_${by}`
  Object.assign(who, { codice_chiaro: `270001001${who.id}`, tipo_card: `${to.shop.nome_gruppo} Card` })
  const text = `Ciao ${who.nome}, la tua card è pronta: n. ${who.codice_chiaro}, PIN ${who.pin}.`
  letters(to).unshift({ by, to: (by === 'sms' ? who.cellulare : who.email) ?? '', text })
  return `ok_auto_${by}`
}

/** Why somebody gets no card with these data, in the words that the app knows on the pages about cards. */
function refused(to: Instance, fields: Fields) {
  const { nome, cognome, email, telefono, password, consenso_privacy, amico = '', amicoobbligo } = fields
  if (!nome || !cognome || !email || !telefono || !password || consenso_privacy !== '1') return 'err'
  const isSomebodys = !!friendOf(amico, to) || accounts(to).some(one => one.codice_chiaro === amico && !one.stato)
  if ((amico || amicoobbligo === 'si') && !isSomebodys) return 'no_amico'
  const word = refusal(to, person(fields))
  return typeof word === 'object' ? 'no_unique_cell' : word
}

function enrol(to: Instance, fields: Fields) {
  const { conferma_registrazione, richiedi_card_tipo } = to.shop.opzioni
  // Who has to confirm first has her card when she has.
  if (conferma_registrazione !== 'no' || !richiedi_card_tipo) return register(to, person(fields))
  const who = addAccount(to, { ...person(fields), tipo_card: 'nessuna card..' })
  who.codice_chiaro = `temp${who.id}`
  return giveCard(to, who)
}

legacy('register_allinone.php', 'anybody', (fields, to, own) => {
  // Cards from the counter have no address, and a PIN in place of a password: those two alone name nobody.
  const known = accounts(to).find(one => !one.stato && sameAddress(one.email, fields.email))
  if (known && isProved(known, { ...fields, pin: '' }, to, own)) return { user: { loginInfo: signedIn(known) } }
  const word = refused(to, fields)
  if (word) return word
  const answer = enrol(to, fields)
  const who = accounts(to).find(({ email }) => sameAddress(email, fields.email))
  if (who) wish(who, fields.coupon_ottenuto, fields.coupon_codice, to)
  return answer
})

const waiting = ({ email }: Fields, to: Instance) =>
  accounts(to).find(one => awaitsEmail(one) && sameAddress(one.email, email))

legacy('register_controlla.php', 'anybody', (fields, to) => (waiting(fields, to) ? 'non_confermato' : 'confermato'))

legacy('register_reinvia.php', 'anybody', (fields, to) => {
  const who = waiting(fields, to)
  if (!who) return 'err'
  askToConfirm(to, who)
  return 'ok'
})

/** A card from the counter becomes that of its customer. */
legacy('register_allinone_attiva_card.php', 'anybody', (fields, to) => {
  const all = accounts(to)
  const [card, pin] = (fields.stringacard ?? '').split('_')
  const unused = all.find(one => one.stato === 'card' && one.codice_chiaro === card)
  if (!unused || refusePin(unused, pin === unused.pin, 'rete', to)) return 'err'
  const word = refused(to, fields)
  if (word) return word
  all.splice(all.indexOf(unused), 1)
  addAccount(to, { ...person(fields), codice_chiaro: card, pin })
  return `ok_attivata|${to.shop.pid}_${card}_${pin}`
})

legacy('richiedi_card.php', 'customer', (_, to, who) => giveCard(to, who), 'err')
