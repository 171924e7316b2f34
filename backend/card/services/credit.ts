/*
 * Registers the calls that show, transfer, donate and collect a card's other credit. Transfers and
 * donations both look up the receiving card, read the amount in cents and end in give, which
 * checks everything before it has move change the balances. Scanned receipts skip give and add
 * credit directly, each code once. Balances are stored as text in euros, sums are done in cents,
 * and answers go back in euros.
 */
import { cents, formatCurrency } from '../../../src/kernel/util'
import { asMarkup, html } from '../../common/markup'
import { amountOf, euros } from '../../common/money'
import { cardOf, nameOf, operatorOf, withCard } from '../../desk/desk'
import { type Account, accounts } from '../../people/accounts'
import { lockOf, refusePin } from '../../people/pins'
import { type Instance, perInstance } from '../../server/registry'
import { api, legacy } from '../../service'
import { ASSOCIATIONS, DELEGATES, RECEIPTS } from '../../shop/desk'
import { delegate } from '../delegations'
import { move } from '../movements'

/**
 * The accounts hold text, and the app gets numbers in euros: "18.50" becomes 18.5.
 */
const balancesOf = ({ saldo_credito, saldo_credito_alt }: Account) => ({
  saldoCredito: Number(saldo_credito),
  saldoCreditoAlternativo: Number(saldo_credito_alt),
})

/** Of the amount, in hundredths. */
const COMMISSION = 2
/** Whoever works for the shop, or for an association, gets all of it. */
const commissionFor = (who: Account, to: Instance) => (operatorOf(who.token, to) || isAssociation(who) ? 0 : COMMISSION)
const isAssociation = ({ id }: Account) => ASSOCIATIONS.includes(String(id))

const inBrezo = (amount: number) => `${formatCurrency(euros(amount))} Brezo+`
/**
 * A refusal is an ordinary answer with esito false, not an error that is thrown.
 */
const refused = (message: string) => ({ data: { esito: false, message: asMarkup(message) } })
const NOBODY = refused('Accedi per continuare.')

/** Moves some of a customer's other credit to another card. Answers why not, if so. */
function give(
  own: Account,
  other: Account,
  amount: number,
  commission: number,
  to: Instance,
  richiesta = '',
): string | undefined {
  // Every refusal comes before the first move, so a refused transfer leaves both cards and their
  // movements as they were.
  if (amount <= 0) return 'Questo importo non va bene.'
  if (cents(own.saldo_credito_alt) < amount) return 'Non hai abbastanza Brezo+.'
  if (cents(own.saldo_credito) < commission) return 'Il tuo credito non basta per la commissione.'
  move(to, own, 'altroSpeso', amount, {
    note: `A ${isAssociation(other) ? withCard(other) : `card n. ${other.codice_chiaro}`}`,
    richiesta,
  })
  // The receiver gets the full amount. The commission is taken from the sender's ordinary credit,
  // not from what is sent: 10.00 at 2% moves 1000 cents and costs 20 more.
  move(to, other, 'altro', amount, { note: `Da ${nameOf(own)}` })
  if (commission) move(to, own, 'commissione', commission, { note: 'Per i Brezo+ trasferiti', richiesta })
  return undefined
}

legacy(
  'opzioni_trasferimento_credito_alternativo.php',
  'customer',
  (_fields, _to, who) => ({ data: { opzioni: { ...balancesOf(who), percentualeCommissione: COMMISSION } } }),
  { data: {} },
)

/** The card that may get something, or why it may not. */
function receiver(own: Account, number: string | undefined, to: Instance): Account | string {
  // Answers either the account or a sentence that says why not, so callers tell them apart by
  // typeof.
  const who = cardOf(number, to)
  if (!who || who.stato || who.codice_chiaro.startsWith('temp')) return 'Non troviamo nessuna card con questo numero.'
  // Zero days left still passes; only a negative number counts as expired.
  if (Number(who.giorni_scadenza) < 0) return 'Questa card è scaduta: va prima rinnovata.'
  // Compares the records themselves, so it relies on the card lookup and the caller's account
  // giving the same object.
  return who === own ? 'Questa è la tua card: scegline un’altra.' : who
}

legacy(
  'operazioni/card_ottieni_commissione_trasferimento.php',
  'customer',
  ({ codiceCarta }, to, own) => {
    const who = receiver(own, codiceCarta, to)
    if (typeof who === 'string') return { success: false, message: who }
    // The rate depends on who receives, so it can only be told once the card number is known: 0 or
    // 2.
    return { success: true, card: { commissioneTrasferimentoValutaAlternativa: commissionFor(who, to) } }
  },
  { success: false, message: 'Accedi per continuare.' },
)

legacy(
  'trasferisci_credito_alternativo.php',
  'customer',
  (fields, to, own) => {
    const who = receiver(own, fields.numeroCardDestinataria, to)
    if (typeof who === 'string') return refused(who)
    const amount = amountOf(fields.importoDaTrasferire)
    // Rounded to whole cents: 125 cents give 2.5, so 3. Below 25 cents it comes to 0, and give
    // then keeps no commission movement.
    const commission = Math.round((amount * commissionFor(who, to)) / 100)
    const refusal = give(own, who, amount, commission, to, fields.richiesta)
    if (refusal) return refused(refusal)
    const message = html`<h1>${inBrezo(amount)}</h1>trasferiti alla card ${who.codice_chiaro}`
    return { data: { esito: true, message } }
  },
  NOBODY,
)

/**
 * A missing or empty id finds nobody, rather than an account whose carta_id is empty too.
 */
const cardById = (id: string | undefined, to: Instance) =>
  id ? accounts(to).find(one => one.carta_id === id) : undefined

legacy(
  'info_donazione_associazione.php',
  'customer',
  ({ associazioneCardId }, to, own) => {
    const who = cardById(associazioneCardId, to)
    if (!who) return { data: {} }
    const isAssociazione = isAssociation(who)
    // Any number may be sent: the names of people are for nobody.
    const associazione = { nome: isAssociazione ? who.nome : '' }
    // The balances are those of the customer who asks, never those of the card asked about.
    return { data: { info: { ...balancesOf(own), isAssociazione, associazione } } }
  },
  { data: {} },
)

legacy(
  'donazione_associazione.php',
  'customer',
  (fields, to, own) => {
    const who = cardById(fields.associazioneCardId, to)
    // Checked again here, since a donation may be sent with any card's id and would go through
    // without commission.
    if (!who || !isAssociation(who)) return refused('Non troviamo questa associazione.')
    const amount = amountOf(fields.importoDaDonare)
    const refusal = give(own, who, amount, 0, to, fields.richiesta)
    if (refusal) return refused(refusal)
    const message = html`<h1>${inBrezo(amount)}</h1>donati a <b>${nameOf(who)}</b>. Grazie!`
    return { data: { esito: true, message } }
  },
  NOBODY,
)

const UNKNOWN = { message: 'Non riconosciamo questa card.' }

legacy(
  'ecocompattatori/ottieni_dati_delegante.php',
  'customer',
  (_, to, who) => {
    const holder = accounts(to).find(({ id }) => id === DELEGATES[String(who.id)])
    if (!holder) return { message: 'ok' }
    const { nome, cognome, codice_chiaro } = holder
    // Each call makes a new token. By it, collectorOf finds the holder, whose card gets the
    // credit, while askerOf finds the customer who asked.
    return { message: 'ok', card_delegante: { nome, cognome, codice_chiaro, token: delegate(holder, who, to) } }
  },
  UNKNOWN,
)

/**
 * Shared by all the cards of one back end: a receipt used for one card is used up for the others.
 */
const collected = perInstance(() => new Set<string>())

legacy(
  'ecocompattatori/check_barcode.php',
  'collector',
  (fields, to, who) => {
    const code = (fields.barcode ?? '').replace(/\s/g, '')
    // With hasOwn, a code such as "constructor" does not find something that every object
    // inherits.
    const amount = Object.hasOwn(RECEIPTS, code) && RECEIPTS[code]
    // refusePin has to come first: it is told of each attempt, right or wrong, and testing the
    // amount before it would skip the wrong ones. If it refuses, even a right code earns nothing.
    if (refusePin(who, !!amount, 'codice', to) || !amount)
      return {
        message: lockOf(who, 'codice', to) ?? 'Questo codice non è di uno scontrino del nostro compattatore.',
      }
    if (collected(to).has(code)) return { message: 'Questo scontrino è già stato usato.' }
    collected(to).add(code)
    move(to, who, 'altro', amount, { note: `Scontrino ${code}`, richiesta: fields.richiesta ?? '' })
    return { message: 'ok', brezo_caricati: euros(amount) }
  },
  UNKNOWN,
)

const ABOUT: Record<string, string> = {
  '0901': 'Verdure per tutti, coltivate insieme',
  '0902': 'La spesa per chi non ce la fa',
}

// Open to anybody, so it picks out the id, name and description and leaves the rest of the account
// behind.
api('GET', 'out/shop/brezo', 'anybody', (_, to) => ({
  data: {
    associations: accounts(to)
      .filter(isAssociation)
      .map(({ carta_id, nome }) => ({ id: carta_id, nome, about: ABOUT[String(carta_id)] })),
  },
}))
