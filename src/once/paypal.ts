import { ialert } from '../kernel/dialogs'
import { option } from '../kernel/texts'

/** The account that online payments go to. A shop without one says so. */
export function paypalConfigurato(): string {
  const account = option('id_paypal')
  if (!account)
    void ialert(
      'ATTENZIONE! ID Paypal Venditore non impostato..\nSi Prega di contattare l`amministratore di sistema.\nGrazie.',
    )
  return account
}
