/*
 * Answers movements, ordered prizes or, for any other `file`, the shop's settings, and serves the
 * theme.
 */
import { movementsOf } from '../movements'
import { theme } from '../pictures'
import { orderedPrizesOf } from '../prizes'
import { legacy } from '../registry'

legacy('dati_gruppo.php', ({ file, token }, to) => {
  if (file === 'transazioni') return movementsOf(token, to)
  if (file === 'premi_ordinati') return orderedPrizesOf(token, to)
  const { shop, content } = to
  const lastLocalizationUpdateDate = content.versions()[`morvik/lingua/${shop.lingua_json || shop.lingua}.lang.json`]
  // The shop's own `opzioni` come last, so a date set there wins over the looked-up one.
  return { ...shop, client_ip_address: '127.0.0.1', opzioni: { lastLocalizationUpdateDate, ...shop.opzioni } }
})

legacy('app_tema.css.php', theme)
