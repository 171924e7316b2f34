/*
 * Exports a page from burningPage, here with canType switched on.
 */
import { burningPage } from 'app'

export default burningPage({
  service: 'coupon_brucia_carica_credito.php',
  text: 'mess_leggi_barcode_coupon_credito',
  canType: true,
})
