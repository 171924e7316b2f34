import { legacy } from '../../service'
import { movementsOf } from '../movements'

legacy('transazioni.php', 'anybody', ({ token }, to) => movementsOf(token, to))
