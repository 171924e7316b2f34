import {
  apri_briciola,
  cents,
  currency,
  dati_cliente_da_cod_carta,
  effettuaTransazione,
  effettuaTransazione_controllaErrori,
  error_text,
  htmlEntities,
  iconfirmPromise,
  isForCustomer,
  OPERATIONS,
  Page,
  type Parameters,
} from 'app'

/** Has the operation done that its address describes. Anybody may have written that: the operator is asked first. */
export default class TransazioneEsegui extends Page<keyof Parameters, Parameters> {
  override async onShown() {
    if (!isForCustomer()) return
    const { codice_chiaro, tipo = '', nome, cognome } = this.request
    const { pin } = this.requestObject
    const amount = cents(this.request.importo)
    const importo = this.request.importo && (amount / 100).toFixed(2)
    const parameters = { codice_chiaro, tipo, nome, cognome, importo, pin }
    const isWrong = !OPERATIONS[tipo] || (tipo !== 'attiva_card' && amount <= 0)
    if (isWrong || effettuaTransazione_controllaErrori(parameters))
      return error_text('Errore nel passaggio dei parametri')
    const holder = tipo === 'attiva_card' ? { nome, cognome } : await this.load(this.holderOf(codice_chiaro))
    const what = [
      OPERATIONS[tipo],
      importo && currency(importo),
      `${holder?.nome ?? ''} ${holder?.cognome ?? ''}`.trim(),
      `card n. ${codice_chiaro}`,
    ]
    const question = what.filter(Boolean).map(htmlEntities).join('\n')
    if (await this.live(iconfirmPromise(question))) await effettuaTransazione(parameters)
    else await apri_briciola()
  }

  /** Without her name the number has to do. */
  holderOf(codice_chiaro = '') {
    return dati_cliente_da_cod_carta(codice_chiaro).catch(() => undefined)
  }

  content() {
    return undefined
  }
}
