import { cents, formatCurrency } from '../../../src/kernel/util'
import { euros } from '../../common/money'
import { amountOf, cardOf, nameOf, operatorOf, withCard } from '../../desk/desk'
import { type Account, accounts, customerOf } from '../../people/accounts'
import { type Instance, perInstance } from '../../server/registry'
import { api, legacy } from '../../service'
import { ASSOCIATIONS, DELEGATES, RECEIPTS } from '../../shop/desk'
import { collectorOf, delegate } from '../delegations'
import { move } from '../movements'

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
const refused = (message: string) => ({ data: { esito: false, message } })

/** Moves some of a customer's other credit to another card. Answers why not, if so. */
function give(
  own: Account,
  other: Account,
  amount: number,
  commission: number,
  to: Instance,
  richiesta = '',
): string | undefined {
  if (amount <= 0) return 'Questo importo non va bene.'
  if (cents(own.saldo_credito_alt) < amount) return 'Non hai abbastanza Brezo+.'
  if (cents(own.saldo_credito) < commission) return 'Il tuo credito non basta per la commissione.'
  move(to, own, 'altroSpeso', amount, {
    note: `A ${isAssociation(other) ? withCard(other) : `card n. ${other.codice_chiaro}`}`,
    richiesta,
  })
  move(to, other, 'altro', amount, { note: `Da ${nameOf(own)}` })
  if (commission) move(to, own, 'commissione', commission, { note: 'Per i Brezo+ trasferiti', richiesta })
  return undefined
}

legacy('opzioni_trasferimento_credito_alternativo.php', 'anybody', ({ token }, to) => {
  const who = customerOf(token, to)
  return { data: who && { opzioni: { ...balancesOf(who), percentualeCommissione: COMMISSION } } }
})

/** The card that may get something, or why it may not. */
function receiver(own: Account | undefined, number: string | undefined, to: Instance): Account | string {
  const who = cardOf(number, to)
  if (!who || who.stato || who.codice_chiaro.startsWith('temp')) return 'Non troviamo nessuna card con questo numero.'
  if (Number(who.giorni_scadenza) < 0) return 'Questa card è scaduta: va prima rinnovata.'
  return who === own ? 'Questa è la tua card: scegline un’altra.' : who
}

legacy('operazioni/card_ottieni_commissione_trasferimento.php', 'anybody', ({ token, codiceCarta }, to) => {
  const who = receiver(customerOf(token, to), codiceCarta, to)
  if (typeof who === 'string') return { success: false, message: who }
  return { success: true, card: { commissioneTrasferimentoValutaAlternativa: commissionFor(who, to) } }
})

legacy('trasferisci_credito_alternativo.php', 'anybody', (fields, to) => {
  const own = customerOf(fields.token, to)
  const who = receiver(own, fields.numeroCardDestinataria, to)
  if (!own || typeof who === 'string') return refused(String(who))
  const amount = amountOf(fields.importoDaTrasferire)
  const commission = Math.round((amount * commissionFor(who, to)) / 100)
  const refusal = give(own, who, amount, commission, to, fields.richiesta)
  if (refusal) return refused(refusal)
  const message = `<h1>${inBrezo(amount)}</h1>trasferiti alla card ${who.codice_chiaro}`
  return { data: { esito: true, message } }
})

const cardById = (id: string | undefined, to: Instance) =>
  id ? accounts(to).find(one => one.carta_id === id) : undefined

legacy('info_donazione_associazione.php', 'anybody', ({ token, associazioneCardId }, to) => {
  const own = customerOf(token, to)
  const who = cardById(associazioneCardId, to)
  if (!own || !who) return { data: {} }
  return {
    data: { info: { ...balancesOf(own), isAssociazione: isAssociation(who), associazione: { nome: who.nome } } },
  }
})

legacy('donazione_associazione.php', 'anybody', (fields, to) => {
  const own = customerOf(fields.token, to)
  const who = cardById(fields.associazioneCardId, to)
  if (!own || !who || !isAssociation(who)) return refused('Non troviamo questa associazione.')
  const amount = amountOf(fields.importoDaDonare)
  const refusal = give(own, who, amount, 0, to, fields.richiesta)
  if (refusal) return refused(refusal)
  const message = `<h1>${inBrezo(amount)}</h1>donati a <b>${nameOf(who)}</b>. Grazie!`
  return { data: { esito: true, message } }
})

legacy('ecocompattatori/ottieni_dati_delegante.php', 'anybody', ({ ecotoken }, to) => {
  const who = customerOf(ecotoken, to)
  if (!who) return { message: 'Non riconosciamo questa card.' }
  const holder = accounts(to).find(({ id }) => id === DELEGATES[String(who.id)])
  if (!holder) return { message: 'ok' }
  const { nome, cognome, codice_chiaro } = holder
  return { message: 'ok', card_delegante: { nome, cognome, codice_chiaro, token: delegate(holder, to) } }
})

const collected = perInstance(() => new Set<string>())

legacy('ecocompattatori/check_barcode.php', 'anybody', (fields, to) => {
  const { ecotoken, barcode = '' } = fields
  const who = collectorOf(ecotoken, to)
  const code = barcode.replace(/\s/g, '')
  const amount = Object.hasOwn(RECEIPTS, code) && RECEIPTS[code]
  if (!who) return { message: 'Non riconosciamo questa card.' }
  if (!amount) return { message: 'Questo codice non è di uno scontrino del nostro compattatore.' }
  if (collected(to).has(code)) return { message: 'Questo scontrino è già stato usato.' }
  collected(to).add(code)
  move(to, who, 'altro', amount, { note: `Scontrino ${code}`, richiesta: fields.richiesta ?? '' })
  return { message: 'ok', brezo_caricati: euros(amount) }
})

const ABOUT: Record<string, string> = {
  '0901': 'Verdure per tutti, coltivate insieme',
  '0902': 'La spesa per chi non ce la fa',
}

api('GET', 'out/shop/brezo', 'anybody', (_, to) => ({
  data: {
    associations: accounts(to)
      .filter(isAssociation)
      .map(({ carta_id, nome }) => ({ id: carta_id, nome, about: ABOUT[String(carta_id)] })),
  },
}))
