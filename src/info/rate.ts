/*
 * Asks for a rating at most once per calendar day through the daily check, which keeps its date,
 * count and final answers in storage so that they outlast a restart.
 */
import { apri_ext } from '../kernel/browserFlow'
import { iconfirm } from '../kernel/dialogs'
import { device_platform } from '../kernel/identity'
import { state } from '../kernel/state'
import { readKey, writeKey } from '../kernel/storage'
import { l } from '../kernel/texts'

const DAYS = 2

const store = () => (device_platform() === 'iOS' ? state.GRUPPO?.iosUrl : state.GRUPPO?.androidUrl)

/** Counts the days on which the app is used, and from the second one on asks what the customer thinks of it. */
export async function reminder_rate_app_check() {
  const now = new Date()
  const today = `${now.getDate()}/${now.getMonth() + 1}/${now.getFullYear()}`
  // On the very first run the date defaults to today, so that day is not counted.
  const last = readKey('rate_app_data') ?? today
  writeKey('rate_app_data', today)
  if (last === today || readKey('rate_app_non_chiedere') === '1' || readKey('rate_app_votato') === '1') return
  const days = (Number(readKey('rate_app_giorni')) || 0) + 1
  writeKey('rate_app_giorni', String(days))
  // The count has no upper end: after "later" the next new day asks again.
  if (days >= DAYS && store()) await reminder_rate_app()
}

export async function reminder_rate_app() {
  const { answer } = await iconfirm(state.GRUPPO?.mess_vota_app ?? '', {
    title: `${l.vota} ${state.GRUPPO?.app_nome ?? ''}`,
    buttons: [l.vota_ora, l.ricordamelo_dopo, l.no_grazie],
  })
  // Any answer but 1 and 2 stores nothing, which leaves the question open.
  if (answer === 2) writeKey('rate_app_non_chiedere', '1')
  if (answer !== 1) return
  writeKey('rate_app_votato', '1')
  apri_ext(store() ?? '')
}
