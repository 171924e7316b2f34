import { webserviceAsync } from '../kernel/legacy'
import { on } from '../kernel/signals'
import { keysWith, localStorage_progressivo, readKey, removeKey, writeKey } from '../kernel/storage'

const ENTRY = 'notifica_visualizzata_'
const AGAIN_MS = 10_000

let timer: ReturnType<typeof setInterval> | undefined

const onTheWay = new Set<string>()

/** An entry stays until the server has confirmed it, in later runs too. */
async function send(key: string, id_notifica: string) {
  if (onTheWay.has(key)) return
  onTheWay.add(key)
  const answer = await webserviceAsync('notifica_visualizzata.php', { id_notifica }, { json: true }).catch(() => null)
  onTheWay.delete(key)
  if (Object(answer?.responseJSON).message === 'ok') removeKey(key)
}

function sendAll() {
  const entries = keysWith(ENTRY)
  for (const key of entries) void send(key, readKey(key) ?? '')
  if (entries.length) return
  clearInterval(timer)
  timer = undefined
}

export function notifiche_visualizzate_check() {
  if (keysWith(ENTRY).length) timer ??= setInterval(sendAll, AGAIN_MS)
}

// The next customer has not read them.
on('customerGone', () => keysWith(ENTRY).forEach(removeKey))

/** Tells the server that the customer has read a notification. */
export function notifica_visualizzata(id: string) {
  const key = ENTRY + localStorage_progressivo()
  writeKey(key, id)
  void send(key, id)
  notifiche_visualizzate_check()
}
