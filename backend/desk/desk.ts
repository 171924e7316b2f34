import type { OperatorMovements } from '../../src/card/movements'
import { cents, formatCurrency } from '../../src/kernel/util'
import { move, movement } from '../card/movements'
import { html, type Sentence } from '../common/markup'
import { amountOf, euros, money } from '../common/money'
import { type Account, accounts, awaitsEmail, customerOf, nextCustomerId } from '../people/accounts'
import { type Instance, perInstance } from '../server/registry'
import { OPERATORS, type Right } from '../shop/desk'
import { KINDS, type Kind } from '../shop/movements'

export type Operator = { who: Account; rights: Right[]; line: number }

export function operatorOf(token: unknown, to: Instance): Operator | undefined {
  const who = customerOf(token, to)
  const record = OPERATORS[String(who?.id)]
  return who && record && { who, ...record }
}

/** What every operator has done, the latest first. */
const done = perInstance(
  to => new Map(Object.entries(OPERATORS).map(([id, record]) => [id, record.done.map(one => movement(one, to))])),
)
const doneBy = ({ who }: Operator, to: Instance) => done(to).get(String(who.id)) ?? []

/** What comes into the till is the shop's, and so is what a card pays for. */
const OWED: Partial<Record<string, 1 | -1>> = { ricarica: 1, credito: -1, versato: -1 }
const owedFor = Object.fromEntries(Object.entries(OWED).map(([kind, sign]) => [KINDS[kind as Kind].code, sign]))

/** What she owes the shop, in cents; less than nothing when it is the shop that owes her. */
const debtOf = (operator: Operator, to: Instance) =>
  doneBy(operator, to).reduce(
    (sum, { tipo_verb, importo }) => sum + (owedFor[tipo_verb.replace('intPos.', '')] ?? 0) * cents(importo),
    0,
  )

export function operatorMovements(operator: Operator, to: Instance): OperatorMovements {
  const debt = debtOf(operator, to)
  const saldo =
    debt > 0
      ? { classe: 'label_negativo', testo: `Devi a ${to.shop.nome_gruppo} ${money(debt)}` }
      : debt < 0
        ? { classe: 'label_positivo', testo: `${to.shop.nome_gruppo} ti deve ${money(-debt)}` }
        : { classe: 'label_neutro', testo: 'Sei in pari' }
  return { saldo, transazioni: doneBy(operator, to) }
}

export const lineIsFull = (operator: Operator, to: Instance) => debtOf(operator, to) >= operator.line

/** However it was printed or typed. */
export const cardOf = (number: string | undefined, to: Instance) =>
  accounts(to).find(one => one.stato !== 'eliminato' && one.codice_chiaro === number?.replace(/\s/g, ''))

export const nameOf = ({ nome, cognome }: Account) => `${nome} ${cognome}`.trim()
export const withCard = (who: Account) => `${nameOf(who)}, card n. ${who.codice_chiaro}`

/** What an operator may see of a customer: neither her PIN nor what would sign in as her. */
export function holderOf(who: Account) {
  const { nome, cognome, codice_chiaro, tipo_card, card_scadenza, saldo_punti, saldo_credito, saldo_credito_alt } = who
  return { nome, cognome, codice_chiaro, tipo_card, card_scadenza, saldo_punti, saldo_credito, saldo_credito_alt }
}

/** Why nothing can be done with a card that has run out. */
export const expiryOf = (who: Account) =>
  Number(who.giorni_scadenza) < 0 ? `La card di ${nameOf(who)} è scaduta il ${who.card_scadenza}.` : undefined

const RIGHTS: Partial<Record<string, Right>> = {
  attiva_card: 'attiva_card',
  ricarica: 'ricarica',
  trasferisci_credito: 'trasferisci_credito',
  contanti: 'incassa',
  euro_da_card: 'incassa',
  valuta_alternativa: 'incassa',
  valuta_alternativa_contanti: 'incassa',
}

/** The part of a bill that the other credit may pay, in hundredths. */
export const OTHER_PART = 20

type Payment = { kind: 'altroSpeso' | 'credito' | 'cassa'; amount: number }

/** How a way to pay divides an amount of cents. */
export function partsOf(tipo: string | undefined, amount: number): Payment[] {
  const rest = { contanti: 'cassa', valuta_alternativa_contanti: 'cassa' } as const
  const other = tipo?.startsWith('valuta_alternativa') ? Math.round((amount * OTHER_PART) / 100) : 0
  const parts: Payment[] = [
    { kind: 'altroSpeso', amount: other },
    { kind: rest[tipo as keyof typeof rest] ?? 'credito', amount: amount - other },
  ]
  return parts.filter(part => part.amount > 0)
}

const BALANCES = { altroSpeso: 'saldo_credito_alt', credito: 'saldo_credito' } as const

/** Whether the card has enough for its parts of a payment. */
export const isCovered = (who: Account, parts: Payment[]) =>
  parts.every(({ kind, amount }) => kind === 'cassa' || cents(who[BALANCES[kind]]) >= amount)

export const FOR_OPERATORS = 'Questa operazione è per chi sta alla cassa.'

type Asked = Partial<Record<'codice_chiaro' | 'tipo' | 'importo' | 'nome' | 'cognome' | 'pin' | 'richiesta', string>>

/** Why an operation cannot be done, if so. The PIN is another matter. */
export function refuse(operator: Operator, asked: Asked, to: Instance): string | undefined {
  const { tipo = '', importo } = asked
  const right = RIGHTS[tipo]
  if (!right) return FOR_OPERATORS
  if (!operator.rights.includes(right)) return 'Il tuo accesso non permette questa operazione.'
  const who = cardOf(asked.codice_chiaro, to)
  if (!who) return 'Non troviamo nessuna card con questo numero.'
  if (who === operator.who) return 'Questa è la tua card: chiedi a un collega.'
  const isNew = who.stato === 'card'
  if (tipo === 'attiva_card') {
    if (!isNew) return 'Questa card è già attiva.'
    return asked.nome?.trim() && asked.cognome?.trim() ? undefined : 'Servono il nome e il cognome.'
  }
  if (isNew) return 'Questa card non è ancora attiva.'
  if (who.codice_chiaro.startsWith('temp')) return `${nameOf(who)} non ha ancora una card: prima attivane una.`
  if (awaitsEmail(who) || who.stato === 'sms') return `${nameOf(who)} deve prima confermare la registrazione.`
  const expiry = expiryOf(who)
  if (expiry) return expiry
  const amount = amountOf(importo)
  if (amount <= 0) return 'Questo importo non va bene.'
  if (tipo === 'ricarica' && debtOf(operator, to) + amount > operator.line)
    return `In cassa possono esserci al massimo ${money(operator.line)}: versa prima l’incasso.`
  if (tipo === 'trasferisci_credito')
    return cents(operator.who.saldo_credito_alt) < amount ? 'Non hai abbastanza Brezo+.' : undefined
  if (right === 'incassa' && !isCovered(who, partsOf(tipo, amount)))
    return `Sulla card di ${nameOf(who)} non c’è abbastanza: servono ${inWords(partsOf(tipo, amount))}.`
  return undefined
}

/** Does what has been found possible, on both sides, and tells the operator. */
export function carryOut(operator: Operator, asked: Asked, to: Instance): Sentence {
  const { tipo = '', importo, nome = '', cognome = '', richiesta = '' } = asked
  const who = cardOf(asked.codice_chiaro, to) as Account
  const amount = amountOf(importo)
  const keep = (kind: Kind, sum = 0, points = 0) =>
    done(to).set(String(operator.who.id), [
      { ...movement([0, kind, euros(sum), 'Centro', withCard(who)], to), punti: points, richiesta },
      ...doneBy(operator, to),
    ])

  if (tipo === 'attiva_card') {
    // She has not chosen a password yet: the PIN that came with the card does as well.
    Object.assign(who, {
      id: nextCustomerId(),
      nome: nome.trim(),
      cognome: cognome.trim(),
      password: who.pin,
      stato: undefined,
    })
    keep('attivata')
    return html`La card di <b>${nameOf(who)}</b> è attiva.<br>Nell’app si entra con il suo numero e il suo PIN.`
  }
  if (tipo === 'ricarica') {
    move(to, who, 'ricarica', amount, { note: 'Alla cassa' })
    keep('ricarica', amount)
    return html`<h1>${money(amount)}</h1>in più sulla card di <b>${nameOf(who)}</b>`
  }
  if (tipo === 'trasferisci_credito') {
    move(to, operator.who, 'altroSpeso', amount, { note: withCard(who) })
    move(to, who, 'altro', amount, { note: `Da ${nameOf(operator.who)}` })
    keep('altroDato', amount)
    return html`<h1>${formatCurrency(euros(amount))} Brezo+</h1>in più sulla card di <b>${nameOf(who)}</b>`
  }
  const parts = partsOf(tipo, amount)
  for (const part of parts) {
    const { punti } = move(to, who, part.kind, part.amount, { note: 'Alla cassa' })
    if (part.kind === 'altroSpeso') move(to, operator.who, 'altro', part.amount, { note: withCard(who) })
    keep(part.kind, part.amount, Number(punti))
  }
  return html`<h1>${money(amount)}</h1>da <b>${nameOf(who)}</b><br>${inWords(parts)}`
}

const WORDS = { altroSpeso: 'in Brezo+', credito: 'dal credito della card', cassa: 'in contanti' }

/** "2,50 € in Brezo+ e 10,00 € in contanti" */
export const inWords = (parts: Payment[]) =>
  parts.map(({ kind, amount }) => `${money(amount)} ${WORDS[kind]}`).join(' e ')
