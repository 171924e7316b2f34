/*
 * Exports the page that burningPage builds for this service and text.
 */
import { burningPage } from 'app'

export default burningPage({
  service: 'coupon_brucia_ottieni_a_tempo.php',
  text: 'mess_leggi_barcode_coupon_a_tempo_credito_alternativo',
})
