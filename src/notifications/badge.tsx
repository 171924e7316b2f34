import { defineComponent, ref } from 'vue'
import { file_cancella } from '../kernel/files'
import { webserviceAsync } from '../kernel/legacy'
import { amount, record, text } from '../kernel/records'
import { on } from '../kernel/signals'
import { readKey, removeKey, writeKey } from '../kernel/storage'

const RETRY_MS = 10_000

const unread = ref(0)
const count = (key: string) => Number(readKey(key)) || 0
const refresh = () => {
  unread.value = Math.max(0, count('notifiche_correnti') - count('notifiche_lette'))
}

export const readCount = record({ message: text, numero: amount })

let retry: ReturnType<typeof setTimeout> | undefined

/** Asks how many notifications the shop has sent, again and again until an answer comes. */
export async function inizializza_notifiche() {
  clearTimeout(retry)
  refresh()
  try {
    const { responseJSON } = await webserviceAsync('numero_notifiche.php', {}, { json: true })
    const { message, numero } = readCount(responseJSON)
    if (message !== 'ok') return
    writeKey('notifiche_correnti', String(numero))
    // What was there before the first count is no news; nor is anything after the shop has taken some back.
    if (!readKey('notifiche_lette') || count('notifiche_correnti') < count('notifiche_lette'))
      pareggia_notifiche_lette()
    refresh()
  } catch {
    retry = setTimeout(inizializza_notifiche, RETRY_MS)
  }
}

on('customerGone', () => {
  removeKey('notifiche_correnti')
  removeKey('notifiche_lette')
  refresh()
  return file_cancella('downloads/notifiche.php')
})

/** One more has come. With `lette` she has seen it at once, and the badge stays as it is. */
export function incrementa_notifiche(lette?: boolean) {
  for (const key of ['notifiche_correnti', ...(lette ? ['notifiche_lette'] : [])]) writeKey(key, String(count(key) + 1))
}

/** The customer has seen them all. */
export function pareggia_notifiche_lette() {
  const all = readKey('notifiche_correnti')
  if (all !== null) writeKey('notifiche_lette', all)
  refresh()
  return all
}

export const NotificationBadge = defineComponent(
  () => () => unread.value > 0 && <span class="badge_notifiche">{unread.value}</span>,
)
