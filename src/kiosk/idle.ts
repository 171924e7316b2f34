import { watch } from 'vue'
import { dismissDialog, htmlAlertClose, iconfirm } from '../kernel/dialogs'
import { emit } from '../kernel/signals'
import { state } from '../kernel/state'
import { l } from '../kernel/texts'
import { wait } from '../kernel/util'
import { NavigationService } from '../nav/stack'
import { dialog, hideFullScreenLoader, showFullScreenLoader } from '../nav/wait'
import { openFirstScreen } from './begin'
import { isTestMode, setTotemCustomer, unsetTotemAutomaticUsageTimeout, unsetTotemUsageTimeout } from './runtime'

export const TOTEM_RESET_TIMEOUT_MINUTES = 2
export const TOTEM_AUTORESET_TIMEOUT_MINUTES = 1
const MINUTE = 60_000

/** How long the view on top takes to slide out. */
const SLIDE_MS = 500

const isAtWork = () => state.blockingLoader > 0
/** It counts anew when the work is done. */
let isWaiting = false

export function postponeTotemUsageTimeout() {
  unsetTotemUsageTimeout()
  if (isTestMode()) return
  isWaiting = isAtWork()
  if (!isWaiting)
    state.TOTEM_CONFIG.totemUsageTimeout = setTimeout(totemUsageTimeoutHandler, TOTEM_RESET_TIMEOUT_MINUTES * MINUTE)
}

/** From here on nobody is asked, until there is another screen. */
function stopTimers() {
  isWaiting = false
  unsetTotemUsageTimeout()
  unsetTotemAutomaticUsageTimeout()
}

/** Who is paying, or waits for an answer, has not left. */
function restWhileAtWork(isBusy: boolean) {
  if (!isBusy) return void (isWaiting && postponeTotemUsageTimeout())
  isWaiting = !!state.TOTEM_CONFIG.totemUsageTimeout
  unsetTotemUsageTimeout()
}

/** Nor has who touches the screen. */
function countAnew() {
  if (state.TOTEM_CONFIG.totemUsageTimeout) postponeTotemUsageTimeout()
}

/** Nobody types that fast. */
const SCANNER_MS = 150
let lastKeyAt = 0
let isScanned = false
/** Whether the key that is being pressed comes from the scanner. */
export const isScanning = () => isScanned

/** Those of the browser lead out of the kiosk, and a scanner may type them. Both keys together write signs. */
const isShortcut = ({ key, ctrlKey, altKey, metaKey }: KeyboardEvent) =>
  metaKey || ctrlKey !== altKey || /^F\d+$/.test(key)

/** A scanner writes where nobody waits for it, too. What it ends with must not press what was tapped last. */
function onKey(event: KeyboardEvent) {
  countAnew()
  if (isShortcut(event)) event.preventDefault()
  isScanned = event.timeStamp - lastKeyAt < SCANNER_MS
  const isEnd = event.key === 'Enter'
  // Some end with more than one sign.
  lastKeyAt = event.key.length === 1 || (isEnd && isScanned) ? event.timeStamp : 0
  if (!isScanned || !(isEnd || event.key === ' ') || (event.target as Element).matches('input')) return
  event.preventDefault()
  event.stopImmediatePropagation()
  // Somebody is there.
  if (isEnd && state.TOTEM_CONFIG.totemAutomaticUsageTimeout) dismissDialog()
}

export function followUse() {
  watch(isAtWork, restWhileAtWork, { flush: 'sync' })
  for (const event of ['pointerdown', 'wheel']) document.addEventListener(event, countAnew, true)
  document.addEventListener('keydown', onKey, true)
  // Both would lead out of the kiosk.
  for (const event of ['contextmenu', 'dragstart']) document.addEventListener(event, one => one.preventDefault())
}

export async function totemUsageTimeoutHandler() {
  unsetTotemUsageTimeout()
  // Who has not answered for so long has left: nobody would see a question behind it.
  closeDialogs()
  postponeTotemAutomaticUsageTimeout()
  const { answer } = await iconfirm(l.totem_reset_message)
  // The kiosk has answered by itself.
  if (!state.TOTEM_CONFIG.totemAutomaticUsageTimeout) return
  unsetTotemAutomaticUsageTimeout()
  if (answer === 1) await resetTotemOrder()
  else postponeTotemUsageTimeout()
}

export function postponeTotemAutomaticUsageTimeout() {
  unsetTotemAutomaticUsageTimeout()
  state.TOTEM_CONFIG.totemAutomaticUsageTimeout = setTimeout(
    () => void resetTotemOrder(),
    TOTEM_AUTORESET_TIMEOUT_MINUTES * MINUTE,
  )
}

export function closeDialogs() {
  dialog()
  htmlAlertClose()
  while (dismissDialog());
}

let resetting: Promise<void> | undefined

/** Ends the order, and begins anew for the next customer. `time` is how long the closed screens may take to go. */
export function resetTotemOrder(time?: number): Promise<void> {
  resetting ??= reset(time || 400 * NavigationService.stack.length + 600).finally(() => {
    resetting = undefined
  })
  return resetting
}

async function reset(time: number) {
  stopTimers()
  setTotemCustomer()
  closeDialogs()
  void emit('customerGone')
  await showFullScreenLoader()
  try {
    await Promise.all([NavigationService.clearAll(), wait(SLIDE_MS + time)])
    // What a closed question has led to, too.
    closeDialogs()
    await openFirstScreen()
  } catch (error) {
    // Whatever holds it back, the next customer must not find this one's order.
    console.error(error)
    location.reload()
  }
  stopTimers()
  await wait(400)
  await hideFullScreenLoader()
}
