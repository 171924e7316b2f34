import { webserviceAsync } from '../kernel/legacy'
import { keysWith, localStorage_progressivo, readKey, removeKey, writeKey } from '../kernel/storage'

const ENTRY = 'notifica_visualizzata_'
const AGAIN_MS = 10_000

let timer: ReturnType<typeof setInterval> | undefined

/** An entry stays until the server has confirmed it, in later runs too. */
async function send(key: string, id_notifica: string) {
  const { responseJSON } = await webserviceAsync('notifica_visualizzata.php', { id_notifica }, { json: true })
  if (Object(responseJSON).message === 'ok') removeKey(key)
}

function sendAll() {
  const entries = keysWith(ENTRY)
  for (const key of entries) void send(key, readKey(key) ?? '').catch(() => {})
  if (entries.length) return
  clearInterval(timer)
  timer = undefined
}

export function notifiche_visualizzate_check() {
  timer ??= setInterval(sendAll, AGAIN_MS)
}

/** Tells the server that the customer has read a notification. */
export function notifica_visualizzata(id: string) {
  const key = ENTRY + localStorage_progressivo()
  writeKey(key, id)
  void send(key, id).catch(() => {})
  notifiche_visualizzate_check()
}
