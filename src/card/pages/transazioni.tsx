/*
 * Gives MovementsPage what it needs for a customer: how her movements are read and how one of them
 * is drawn.
 */
import {
  downloadTransactions,
  isOn,
  type Movement,
  MovementRow,
  MovementsPage,
  movementKind,
  updateCustomerDataIfPossible,
} from 'app'

/** What has happened on the signed-in customer's card. */
export default class Transazioni extends MovementsPage {
  read() {
    // The download waits for the customer's data; if that update rejects, read() rejects with it.
    return updateCustomerDataIfPossible(true).then(() => downloadTransactions())
  }

  row(movement: Movement) {
    return (
      <MovementRow
        movement={movement}
        hasPoints={isOn('showTransactionPoints')}
        hasAmount={isOn('showTransactionAmount')}
        currency={this.currencyOf(movement)}
        sign={`${movementKind(movement).sign ?? ''} `}
        note={isOn('showTransactionNotes') ? 'below' : undefined}
      />
    )
  }
}
