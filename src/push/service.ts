import { pushSuffix } from '../kernel/device'
import { htmlAlert, ialert } from '../kernel/dialogs'
import { env } from '../kernel/env'
import { htmlEntities } from '../kernel/format'
import { device, host } from '../kernel/host'
import { webserviceAsync } from '../kernel/legacy'
import { on } from '../kernel/signals'
import { state } from '../kernel/state'
import { readKey, removeKey } from '../kernel/storage'
import { l, option } from '../kernel/texts'
import { isWebPage, parseJson } from '../kernel/util'
import { push_notification_handler } from './handler'
import { sendCurrentPosition } from './position'
import { notifiche_visualizzate_check } from './receipts'

const SET_UP_MS = 1_000
const AGAIN_MS = 10_000
/** Where the wallet leaves what it was sent for one of its shops. */
const FROM_WALLET = 'notifica_portfolio'

/** Null when the phone's service gives none; nothing before it has answered. */
let token: string | null | undefined

export function pushInit() {
  notifiche_visualizzate_check()
  setTimeout(setUp, SET_UP_MS)
}

async function setUp() {
  const { push, device: phone, on: listen } = device()
  if (!push) return
  if (phone.platform === 'Android') {
    void push.askUser?.().then(console.info, console.warn)
    push.askForBackground?.({
      title: l.autorizza_app,
      text: state.GRUPPO?.mess_app_protette ?? '',
      confirm: l.app_protette,
      cancel: l.ricordamelo,
    })
  }
  listen('pushToken', async given => {
    token = given
    await sendPushRegistration()
    if (token) void sendCurrentPosition()
  })
  push
    .register({ senderId: env.GOOGLE_PROJECT_ID, icon: 'push', iconColor: option('PushNotificationIconColor') })
    .catch((failure: object) => {
      const fields = Object.entries(failure).map(([name, value]) => htmlEntities(`${name}: ${value}`))
      void ialert(fields.join('\n'))
    })
  const left = parseJson(readKey(FROM_WALLET))
  removeKey(FROM_WALLET)
  if (left instanceof Object) void push_notification_handler(left)
}

/** Resolves when notifications are allowed. Else the reason is "permission", or "error" when the device cannot tell. */
export async function check_push_permission(): Promise<void> {
  const isAllowed = await host()
    ?.push?.isAllowed()
    .catch(() => undefined)
  if (!isAllowed) throw { reason: isAllowed === false ? 'permission' : 'error' }
}

let registering = Promise.resolve()
let again: ReturnType<typeof setTimeout> | undefined

const consent = () =>
  check_push_permission().then(
    () => 1,
    () => 0,
  )
/** What the server was told last. */
let told: number | undefined

async function register() {
  clearTimeout(again)
  const consenso = await consent()
  told = consenso
  const android_push_sender_id = window.shell?.ANDROID_PUSH_SENDER_ID ?? ''
  const fields = { push_token: String(token), android_push_sender_id, consenso, ...pushSuffix() }
  const heard = webserviceAsync('push_register.php', fields).then(({ responseText }) => {
    // A network in between may have answered.
    if (!responseText.trim() || isWebPage(responseText)) throw responseText
  })
  await heard.catch(() => {
    // Until it knows who is signed in, it would send here what is for the customer before.
    again = setTimeout(sendPushRegistration, AGAIN_MS)
  })
}

/** Tells the server how it reaches this device, and whose it is. One after the other: the last word counts. */
export function sendPushRegistration(): Promise<void> {
  if (token !== undefined) registering = registering.then(register)
  return registering
}

/** The shop's text brings its own buttons. */
export async function showPushNotificationReminder(text = state.GRUPPO?.mess_notifiche_push_non_attive) {
  if (!text) return
  const button = /\bpulsante\b/.test(text) ? false : 'OK'
  await htmlAlert(`<p><i class="fa fa-bell-slash fa-3x"></i></p>${text}`, button)
}

/** The customer should hear when her order is ready. */
export async function remindPushNotificationIfNeeded() {
  if (host()?.push) await check_push_permission().catch(() => showPushNotificationReminder())
}

on('customerChanged', sendPushRegistration)
// Also who signs in or out without another word. Nobody waits for the server.
on('customerGone', () => void sendPushRegistration())
// She may have been to the device's settings, as the reminder asks her to.
on('resumed', async () => {
  if (told !== undefined && told !== (await consent())) await sendPushRegistration()
})
on('ordered', remindPushNotificationIfNeeded)
