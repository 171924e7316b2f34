import {
  AmountField,
  callbackErroreInternet,
  DeskPage,
  dati_cliente,
  Form,
  ialert,
  isEnough,
  isWebPage,
  kept,
  newAmount,
  Pulsante,
  state,
  webserviceAsync,
  whileBlocked,
} from 'app'

/** Gives a customer some of the operator's own other credit. */
export default class CaricaManualeCredito extends DeskPage {
  readonly title = 'Trasf. Manuale Brezo+'
  override readonly shows = 'own'
  typed = kept('typed', newAmount)

  /** Her own balance tells how much she has left. */
  override async read(codice_chiaro: string) {
    await Promise.all([dati_cliente(), super.read(codice_chiaro)])
  }

  async controllaImportoDisponibile() {
    const { importo } = this.typed
    if (!isEnough('importo', importo, 1)) return ialert('Non hai inserito un importo valido')
    const asked = webserviceAsync('operazioni/card_controlla_importo_disponibile.php', {
      cod_carta: state.DATI?.codice_chiaro,
      importo,
    })
    const answer = await whileBlocked(asked).catch(callbackErroreInternet)
    if (answer?.responseText === 'ok') return this.carryOut({ importo, tipo: 'trasferisci_credito' })
    if (answer && (!answer.responseText || isWebPage(answer.responseText))) return callbackErroreInternet(answer)
    if (answer) await ialert("Non hai abbastanza credito per completare l'operazione")
  }

  form() {
    return (
      <Form>
        <p>Inserisci l'importo da caricare sulla card del cliente</p>
        <AmountField view={this.typed} name="importo" label="Importo" asCents />
        <Pulsante type="submit" azione={this.controllaImportoDisponibile}>
          Effettua Transazione
        </Pulsante>
      </Form>
    )
  }
}
