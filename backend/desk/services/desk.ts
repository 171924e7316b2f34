/*
 * Answers the till's requests: finding cards and customers, checking a PIN or a sum, offering ways
 * to pay, and summing up or carrying out an operation. Each `legacy` call ties a path and a role
 * to a handler, while most rules come from `../desk`. Balances change through `carryOut`, which
 * `transazione_effettua.php` reaches once `refuse` and, for payments, the PIN have raised no
 * objection. The summary before it runs `refuse` too but tries no PIN.
 */
import { asMarkup } from '../../common/markup'
import { amountOf } from '../../common/money'
import { accounts } from '../../people/accounts'
import { lockOf, refusePin } from '../../people/pins'
import { legacy } from '../../service'
import {
  cardOf,
  carryOut,
  FOR_OPERATORS,
  holderOf,
  inWords,
  isCovered,
  nameOf,
  operatorMovements,
  operatorOf,
  partsOf,
  refuse,
} from '../desk'
import { lookUp, NOT_AT_THE_TILL } from '../lookUp'

legacy(
  'cerca_card_da_codice.php',
  'operator',
  ({ codChiaro, creditLimit }, to, operator) => lookUp(codChiaro, creditLimit, operator, to),
  NOT_AT_THE_TILL,
)

const PAGE = 20

/** Who has begun to register is no customer yet: `skip_temp` leaves her out. */
legacy(
  'cerca_card_da_cliente.php',
  'operator',
  ({ cerca = '', paginazione, skip_temp }, to) => {
    // An empty search leaves no words, and `every` is true of an empty list, so the other
    // conditions alone decide.
    const words = cerca.toLowerCase().split(/\s+/).filter(Boolean)
    const found = accounts(to).filter(({ id, nome, cognome, stato }) => {
      const name = `${nome} ${cognome}`.toLowerCase()
      return id && cognome && !(skip_temp === '1' && stato) && words.every(word => name.includes(word))
    })
    const start = Number(paginazione) || 0
    // With 45 found and a start of 20, 5 remain and the next page starts at 40; from there the
    // rest is -15 and 'no' ends the paging.
    const rest = found.length - start - PAGE
    return {
      clienti: found.slice(start, start + PAGE).map(({ nome, cognome, codice_chiaro, foto = '' }) => ({
        nome: `${cognome} ${nome}`,
        card: codice_chiaro,
        img: { src: foto.replace(`${to.url}/`, '') },
      })),
      numero_clienti: found.length,
      paginazione: rest > 0 ? start + PAGE : 'no',
    }
  },
  { clienti: [], numero_clienti: 0, paginazione: 'no' },
)

legacy(
  'operazioni/dati_cliente.php',
  'operator',
  ({ codice_chiaro }, to) => {
    const who = cardOf(codice_chiaro, to)
    return who ? holderOf(who) : ''
  },
  '',
)

/** An operator asks for a customer's card, anybody for her own. */
legacy(
  'operazioni/card_controlla_pin.php',
  'customer',
  ({ token, codice_chiaro, pin }, to, own) => {
    const who = cardOf(codice_chiaro, to)
    // An unknown card and one the caller may not ask about get the same bare answer, and neither
    // reaches `refusePin`.
    if (!who || !(who === own || operatorOf(token, to))) return { esito: 'ko' }
    const refusal = refusePin(who, pin === who.pin, who === own ? `suo ${token}` : 'cassa', to)
    return refusal ? { esito: 'ko', alert: refusal } : { esito: 'ok' }
  },
  { esito: 'ko' },
)

legacy(
  'operazioni/card_controlla_importo_disponibile.php',
  'customer',
  ({ cod_carta, importo }, to, who) => {
    const amount = amountOf(importo)
    return who === cardOf(cod_carta, to) && amount > 0 && amount <= amountOf(String(who.saldo_credito_alt))
      ? 'ok'
      : 'ko'
  },
  'ko',
)

/**
 * For each way to pay, the label when the card cannot cover it, then the label when it can. The
 * keys must be ones that `partsOf` and `refuse` know.
 */
const LABELS = {
  contanti: ['euro_contanti', 'labelEuroContanti'],
  valuta_alternativa: ['credito_alternativo', 'labelCreditoAlt'],
  euro_da_card: ['euro_da_card', 'labelEuroDaCard'],
  valuta_alternativa_contanti: ['credito_alt_contanti', 'labelCreditoAltContanti'],
}

const PAYMENTS = Object.keys(LABELS)

legacy(
  'operazioni/card_metodo_pagamento.php',
  'operator',
  ({ codice_chiaro, importo }, to) => {
    const who = cardOf(codice_chiaro, to)
    if (!who) return ''
    const methods = Object.entries(LABELS).map(([tipo, [option, text]]) => {
      // Of 12,50 €, `valuta_alternativa` takes 250 cents from the other credit and 1000 from the
      // card's; `contanti` needs nothing from the card, so it is covered whatever the balance.
      const parts = partsOf(tipo, amountOf(importo))
      return isCovered(who, parts) ? { label: text, testo: inWords(parts), hide: 0 } : { label: option, hide: 1 }
    })
    // `euro_da_card` puts the whole amount on the card's credit, so it alone tells whether to show
    // the warning. The methods still follow it.
    const isShort = !isCovered(who, partsOf('euro_da_card', amountOf(importo)))
    const testo = asMarkup(`Sulla card di ${nameOf(who)} non c’è abbastanza per pagare tutto con il credito.`)
    return isShort ? [{ label: 'erroreCreditoNonDisponibile', testo, hide: 0 }, ...methods] : methods
  },
  '',
)

const refused = (reason: string) => ({ tipo: 'KO', testo: asMarkup(reason) })

legacy(
  'operazioni/transazione_riepilogo_pagamento.php',
  'operator',
  (fields, to, operator) => {
    const { codice_chiaro, tipo = '', importo } = fields
    const who = cardOf(codice_chiaro, to)
    if (!PAYMENTS.includes(tipo)) return refused('Questo non è un pagamento.')
    // `lockOf` is asked last, since `refuse` has a clearer answer for a card that does not exist.
    const refusal = refuse(operator, fields, to) ?? (who && lockOf(who, 'cassa', to))
    return refusal ? refused(refusal) : { tipo: 'OK', testo: inWords(partsOf(tipo, amountOf(importo))) }
  },
  refused(FOR_OPERATORS),
)

legacy(
  'operazioni/transazione_effettua.php',
  'operator',
  (fields, to, operator) => {
    const { codice_chiaro, tipo = '', pin } = fields
    const who = cardOf(codice_chiaro, to)
    const needsPin = who && PAYMENTS.includes(tipo)
    // `??` keeps an operation that is impossible anyway from reaching `refusePin`. Top-ups,
    // transfers and activations are not in `PAYMENTS` and need no PIN.
    const refusal =
      refuse(operator, fields, to) ?? (needsPin ? refusePin(who, pin === who.pin, 'cassa', to) : undefined)
    // `carryOut` checks nothing itself and takes it for granted that the card exists, so it must
    // stay behind the refusal.
    return refusal ? refused(refusal) : { tipo: 'OK', testo: carryOut(operator, fields, to) }
  },
  refused(FOR_OPERATORS),
)

legacy('operazioni/transazioni_operatore.php', 'operator', (_, to, operator) => operatorMovements(operator, to), '')
