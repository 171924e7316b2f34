import { legacy } from '../../service'
import { orderedPrizesOf, orderPrize, prizes } from '../prizes'

legacy('catalogo_premi.php', 'anybody', (_, to) => prizes(to))
legacy('premi_ordinati.php', 'anybody', ({ token }, to) => orderedPrizesOf(token, to))
legacy('ordina_premio.php', 'anybody', orderPrize)
