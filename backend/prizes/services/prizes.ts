/*
 * Connects three PHP endpoint names to the catalogue, her ordered prizes and the ordering itself.
 */
import { legacy } from '../../service'
import { orderedPrizesOf, orderPrize, prizes } from '../prizes'

legacy('catalogo_premi.php', 'anybody', (_, to) => prizes(to))
legacy('premi_ordinati.php', 'customer', (_, to, who) => orderedPrizesOf(who, to), [])
legacy('ordina_premio.php', 'customer', orderPrize, 'Accedi per ottenere i tuoi premi.')
