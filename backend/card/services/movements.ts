import { legacy } from '../../server/registry'
import { movementsOf } from '../movements'

legacy('transazioni.php', ({ token }, to) => movementsOf(token, to))
