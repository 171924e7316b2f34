/*
 * Connects the prize requests to the functions that answer them.
 */
import { orderedPrizesOf, orderPrize, prizes } from '../prizes'
import { legacy } from '../registry'

legacy('catalogo_premi.php', (_, to) => prizes(to))
legacy('premi_ordinati.php', ({ token }, to) => orderedPrizesOf(token, to))
// Passed on directly, `orderPrize` receives the request's fields itself.
legacy('ordina_premio.php', orderPrize)
