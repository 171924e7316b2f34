/*
 * Tells a customer's app how many notifications there are and which. Both answers are built by
 * sent, so they follow the same rules on what is already due.
 */
import { type Instance, perInstance } from '../../server/registry'
import { legacy } from '../../service'
import { notifications } from '../../shop/notifications'
import { news } from '../phones'

const MINUTE = 60_000
/**
 * The notifications of the shop are timed from here: one with minutes 5 gets a time 300,000 ms
 * later and stays hidden until then.
 */
const started = perInstance(() => Date.now())

/** What the shop has sent to a customer up to now, the latest first. */
const sent = (to: Instance, token?: string) =>
  notifications(to.url)
    .map(({ minutes, ...notification }) => ({ ...notification, time: started(to) + minutes * MINUTE }))
    .concat(news(to, token))
    .filter(({ time }) => time <= Date.now())
    .sort((one, other) => other.time - one.time)

legacy('numero_notifiche.php', 'anybody', ({ token }, to) => ({ message: 'ok', numero: sent(to, token).length }))

// The time itself is replaced by an Italian short month and a day: 5 May becomes 'mag' and '5'.
legacy('notifiche.php', 'anybody', ({ token }, to) =>
  sent(to, token).map(({ time, ...notification }) => ({
    ...notification,
    data_mese: new Date(time).toLocaleDateString('it', { month: 'short' }),
    data_giorno: String(new Date(time).getDate()),
  })),
)
