import { accounts, customerOf } from '../../people/accounts'
import { legacy } from '../../service'
import {
  amountOf,
  cardOf,
  carryOut,
  holderOf,
  inWords,
  isCovered,
  lockOf,
  nameOf,
  operatorMovements,
  operatorOf,
  partsOf,
  refuse,
  refusePin,
} from '../desk'
import { lookUp } from '../lookUp'

legacy('cerca_card_da_codice.php', 'anybody', (fields, to) => lookUp(fields.codChiaro, fields, to))

const PAGE = 20

/** Who has begun to register is no customer yet: `skip_temp` leaves her out. */
legacy('cerca_card_da_cliente.php', 'anybody', ({ token, cerca = '', paginazione, skip_temp }, to) => {
  const words = cerca.toLowerCase().split(/\s+/).filter(Boolean)
  const found = !operatorOf(token, to)
    ? []
    : accounts(to).filter(({ id, nome, cognome, stato }) => {
        const name = `${nome} ${cognome}`.toLowerCase()
        return id && cognome && !(skip_temp === '1' && stato) && words.every(word => name.includes(word))
      })
  const start = Number(paginazione) || 0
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
})

legacy('operazioni/dati_cliente.php', 'anybody', ({ token, codice_chiaro }, to) => {
  const who = operatorOf(token, to) && cardOf(codice_chiaro, to)
  return who ? holderOf(who) : ''
})

/** An operator asks for a customer's card, anybody for her own. */
legacy('operazioni/card_controlla_pin.php', 'anybody', ({ token, codice_chiaro, pin }, to) => {
  const who = cardOf(codice_chiaro, to)
  if (!who || !(operatorOf(token, to) || customerOf(token, to) === who)) return { esito: 'ko' }
  const refusal = refusePin(who, pin, to)
  return refusal ? { esito: 'ko', alert: refusal } : { esito: 'ok' }
})

legacy('operazioni/card_controlla_importo_disponibile.php', 'anybody', ({ token, cod_carta, importo }, to) => {
  const who = customerOf(token, to)
  const amount = amountOf(importo)
  return who && who === cardOf(cod_carta, to) && amount > 0 && amount <= amountOf(String(who.saldo_credito_alt))
    ? 'ok'
    : 'ko'
})

const LABELS = {
  contanti: ['euro_contanti', 'labelEuroContanti'],
  valuta_alternativa: ['credito_alternativo', 'labelCreditoAlt'],
  euro_da_card: ['euro_da_card', 'labelEuroDaCard'],
  valuta_alternativa_contanti: ['credito_alt_contanti', 'labelCreditoAltContanti'],
}

const PAYMENTS = Object.keys(LABELS)

legacy('operazioni/card_metodo_pagamento.php', 'anybody', ({ token, codice_chiaro, importo }, to) => {
  const who = operatorOf(token, to) && cardOf(codice_chiaro, to)
  if (!who) return ''
  const methods = Object.entries(LABELS).map(([tipo, [option, text]]) => {
    const parts = partsOf(tipo, amountOf(importo))
    return isCovered(who, parts) ? { label: text, testo: inWords(parts), hide: 0 } : { label: option, hide: 1 }
  })
  const isShort = !isCovered(who, partsOf('euro_da_card', amountOf(importo)))
  const testo = `Sulla card di ${nameOf(who)} non c’è abbastanza per pagare tutto con il credito.`
  return isShort ? [{ label: 'erroreCreditoNonDisponibile', testo, hide: 0 }, ...methods] : methods
})

legacy('operazioni/transazione_riepilogo_pagamento.php', 'anybody', (fields, to) => {
  const { token, codice_chiaro, tipo = '', importo } = fields
  const who = cardOf(codice_chiaro, to)
  if (!PAYMENTS.includes(tipo)) return { tipo: 'KO', testo: 'Questo non è un pagamento.' }
  const refusal = refuse(operatorOf(token, to), fields, to) ?? (who && lockOf(who, to))
  if (refusal || !who) return { tipo: 'KO', testo: refusal }
  return { tipo: 'OK', testo: inWords(partsOf(tipo, amountOf(importo))) }
})

legacy('operazioni/transazione_effettua.php', 'anybody', (fields, to) => {
  const { token, codice_chiaro, tipo = '', pin } = fields
  const operator = operatorOf(token, to)
  const who = cardOf(codice_chiaro, to)
  const refusal = refuse(operator, fields, to) ?? (who && PAYMENTS.includes(tipo) ? refusePin(who, pin, to) : undefined)
  if (refusal || !operator) return { tipo: 'KO', testo: refusal }
  return { tipo: 'OK', testo: carryOut(operator, fields, to) }
})

legacy('operazioni/transazioni_operatore.php', 'anybody', ({ token }, to) => {
  const operator = operatorOf(token, to)
  return operator ? operatorMovements(operator, to) : ''
})
