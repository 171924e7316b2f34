/*
 * Answers the movements request by passing the caller's token to `movementsOf`.
 */
import { movementsOf } from '../movements'
import { legacy } from '../registry'

legacy('transazioni.php', ({ token }, to) => movementsOf(token, to))
