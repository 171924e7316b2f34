/*
 * Answers a collector's call with the movements kept for that card.
 */
import { legacy } from '../../service'
import { movementsOf } from '../movements'

legacy('transazioni.php', 'collector', (_, to, who) => movementsOf(who, to), 'errore')
