/*
 * Serves the shop's notifications as a count and as a list. Both answers come from `sent`, which
 * turns minute offsets into times and drops those still ahead, so they follow the same rule.
 */
import { legacy, perInstance } from '../registry'
import { notifications } from '../shop/notifications'

const MINUTE = 60_000
/**
 * Offsets count from this moment: one of 5 minutes appears five minutes later.
 */
const started = perInstance(() => Date.now())

/** What the shop has sent up to now, the latest first. */
const sent = (to: Parameters<typeof started>[0]) =>
  notifications(to.url)
    .map(({ minutes, ...notification }) => ({ ...notification, time: started(to) + minutes * MINUTE }))
    .filter(({ time }) => time <= Date.now())

legacy('numero_notifiche.php', (_, to) => ({ message: 'ok', numero: sent(to).length }))

legacy('notifiche.php', (_, to) =>
  sent(to).map(({ time, ...notification }) => ({
    ...notification,
    data_mese: new Date(time).toLocaleDateString('it', { month: 'short' }),
    data_giorno: String(new Date(time).getDate()),
  })),
)
