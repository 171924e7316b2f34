/*
 * Lists an operator's movements with her balance above them. One download brings both: read()
 * keeps the balance in `saldo` for intro() and returns the movements, which row() draws.
 */
import {
  dati_cliente,
  downloadOperatorMovements,
  exception,
  isOn,
  l,
  Markup,
  type Movement,
  MovementRow,
  MovementsPage,
  type OperatorMovements,
  operatorMovementKind,
} from 'app'

/**
 * The class names that may reach the page. With any other, intro() still shows the text, only
 * without that class.
 */
const BALANCES = ['label_positivo', 'label_negativo', 'label_neutro']

/** What the signed-in operator has done at the desk, and what she owes the shop for it. */
export default class TransazioniOperatore extends MovementsPage {
  saldo?: OperatorMovements['saldo']

  async read() {
    await dati_cliente()
    // Whatever goes wrong in the download becomes this one message, while a failure of
    // dati_cliente() passes through unchanged.
    const { saldo, transazioni } = await downloadOperatorMovements().catch(() => {
      throw exception('Errore nel recupero dei dati. Riprova tra qualche istante.')
    })
    this.saldo = saldo
    return transazioni
  }

  override kindOf(movement: Movement) {
    return operatorMovementKind(movement)
  }

  override none() {
    return l.no_desk_movements
  }

  override intro() {
    const { classe, testo } = this.saldo ?? {}
    // Also the case before read() has set `saldo`.
    if (!classe || !testo) return undefined
    return <Markup class={['operator-balance', BALANCES.includes(classe) && classe]} text={testo} />
  }

  row(movement: Movement) {
    return (
      <MovementRow
        movement={movement}
        hasPoints={isOn('mostra_punti')}
        hasAmount={isOn('mostra_credito')}
        currency={this.currencyOf(movement)}
        note="inside"
      />
    )
  }
}
