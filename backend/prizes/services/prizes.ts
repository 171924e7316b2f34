import { legacy } from '../../server/registry'
import { orderedPrizesOf, orderPrize, prizes } from '../prizes'

legacy('catalogo_premi.php', (_, to) => prizes(to))
legacy('premi_ordinati.php', ({ token }, to) => orderedPrizesOf(token, to))
legacy('ordina_premio.php', orderPrize)
