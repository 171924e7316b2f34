import { askerOf } from '../../card/delegations'
import { legacy } from '../../service'
import { endOf } from '../answered'

/** For an app that has got no answer. */
legacy('esito_richiesta.php', 'anybody', ({ nome = '', token }, to) => endOf(nome, askerOf(token, to), to))
