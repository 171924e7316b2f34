import { watch } from 'vue'
import { CartService } from '../cart/service'
import { SelforderCheckoutModal } from '../checkout/checkout'
import { OneTimeOfferDetailModal } from '../checkout/oneTimeOffer'
import { tellOfPayments } from '../checkout/paid'
import { successMessageOf } from '../checkout/receipt'
import { foundOrder } from '../checkout/sending'
import { SelforderMenuComposerModal } from '../composed/menuComposer'
import { SelforderDishTastesSelector } from '../composed/tastes'
import { allowOnly } from '../kernel/actions'
import { handleException, ialert, iconfirm, iprompt, whyOf } from '../kernel/dialogs'
import { whileBlocked } from '../kernel/guard'
import { getAndSaveDeviceUuid } from '../kernel/identity'
import { handleCanaryOverride, isRefused, zeltoServerPost } from '../kernel/jsonApi'
import { on } from '../kernel/signals'
import { state } from '../kernel/state'
import { leaveForNextStart, leftByLastStart, writeKey } from '../kernel/storage'
import { l } from '../kernel/texts'
import type { ExceptionRecord } from '../kernel/types'
import { exception } from '../kernel/util'
import { error_text, success_text } from '../nav/pages'
import { NavigationService, setViewVariants } from '../nav/stack'
import { loadLanguages } from '../shop/language'
import { getTotemConfig, openFirstScreen, startAnewWhenBack } from './begin'
import { TotemCheckoutModal } from './checkout'
import { TotemDishComposerModal, TotemMenuComposerModal } from './composers'
import { inKiosk, replaceView } from './frame'
import { followUse } from './idle'
import { closeTotem, TotemNameModal } from './maintenance'
import { TotemFullScreenMessageModal } from './message'
import { TotemOneTimeOfferDetailModal } from './offer'
import { stopWindowsExplorerOnStartup, unsetTotemAutomaticUsageTimeout, unsetTotemUsageTimeout } from './runtime'

/** Of the window for which the screens are drawn. Larger ones show the same, larger. */
const [WIDTH, HEIGHT] = [600, 1000]

/** Screens are read from a metre away, and used by fingers of every kind. */
function fill() {
  const { innerWidth, innerHeight } = window
  const zoom = Math.max(1, Math.min(innerWidth / WIDTH, innerHeight / HEIGHT))
  const { style } = document.documentElement
  const sizes = { '--totem-zoom': zoom, '--screen-w': innerWidth / zoom, '--screen-h': innerHeight / zoom }
  for (const [name, size] of Object.entries(sizes))
    style.setProperty(name, `${size}${name === '--totem-zoom' ? '' : 'px'}`)
}

/** Nobody here has an internet of her own to look after. */
function useOwnWords() {
  const own = [() => l.totem_no_connection, () => l.controlla_connessione] as const
  const use = ([text]: string[]) => text && Object.assign(state.LINGUA, { controlla_connessione: text })
  watch(own, use, { immediate: true, flush: 'sync' })
}

let isPrepared = false

/** Every screen of the app is one of a kiosk from now on. */
function prepare() {
  if (isPrepared) return
  isPrepared = true
  // Who has set the kiosk up may have signed in: the orders are not hers.
  Object.assign(state, { LOGIN: false, DATI: null })
  document.documentElement.classList.add('totem-mode')
  fill()
  on('resized', fill)
  followUse()
  useOwnWords()
  allowOnly('none', 'kiosk', 'closePanel')
  replaceView(SelforderCheckoutModal, TotemCheckoutModal)
  replaceView(SelforderMenuComposerModal, TotemMenuComposerModal)
  replaceView(SelforderDishTastesSelector, TotemDishComposerModal)
  replaceView(OneTimeOfferDetailModal, TotemOneTimeOfferDetailModal)
  setViewVariants(inKiosk)
}

const CONFIGURED = 'TOTEM_CONFIGURED'

/** The home of a kiosk: reads how it is to work, and opens the screen on which an order begins. */
export async function setupTotem() {
  prepare()
  try {
    const config = await getTotemConfig()
    leaveForNextStart(CONFIGURED, '1')
    stopWindowsExplorerOnStartup()
    unsetTotemUsageTimeout()
    unsetTotemAutomaticUsageTimeout()
    state.TOTEM_CONFIG = config
    handleCanaryOverride(config.overrideZeltoServerUrl)
    tellOfPayments()
    const { localizations = [], action = '' } = config.settings ?? {}
    if (!action) throw exception()
    if (localizations.length > 1) await loadLanguages(localizations)
    await openFirstScreen()
    void tellUntoldOrder().catch(console.warn)
  } catch (failure) {
    await explain(failure as ExceptionRecord)
  }
}

/** Who has ordered when the kiosk went out still stands there, perhaps, and would order again without her number. */
async function tellUntoldOrder() {
  const order = await CartService.untoldOrder()
  if (order && !state.cart.uuid)
    await NavigationService.push(TotemFullScreenMessageModal, '', {
      message: successMessageOf(foundOrder(order)),
    })
}

/** The server knows which device asks, and that it is no kiosk of the shop. */
const isStranger = (failure: ExceptionRecord) =>
  isRefused(failure) || (!!failure.isOwn && Number(failure.httpStatus) === 403)

async function explain(failure: ExceptionRecord) {
  const { text } = whyOf(failure)
  const stop = startAnewWhenBack()
  // The shop has still to admit it: there is nothing to be done here.
  if (Object(failure.data).isWaiting)
    return success_text(text, { icon: 'fa fa-clock-o result-done', onContinue: () => location.reload() })
  error_text(text, undefined, 'page')
  // After a power cut the kiosk is often there before the network is.
  if (!isStranger(failure) || leftByLastStart(CONFIGURED)) return waitForServer()
  await ialert('Totem non configurato, procediamo con il setup')
  stop()
  await set_totem(askForName)
  location.reload()
}

async function waitForServer() {
  const { answer, dismissed } = await iconfirm('Non è stato possibile scaricare le impostazioni del totem', {
    title: 'Connessione assente',
    buttons: ['Riprova il download', 'Chiudi totem'],
  })
  // Who has tapped beside it has not decided anything.
  if (dismissed) await waitForServer()
  else if (answer === 1) location.reload()
  else closeTotem()
}

const NAME = 'Inserisci nome dispositivo'

async function promptForName() {
  const { buttonIndex, input1 = '' } = await iprompt(NAME)
  return buttonIndex === 1 ? input1 : undefined
}

/** A touch screen has no keys but its own. */
const askForName = () =>
  new Promise<string | undefined>(resolve => void NavigationService.push(TotemNameModal, '', { title: NAME, resolve }))

/** Makes this device a kiosk of the shop, from its next start on. Answers whether it is one now. */
export async function set_totem(ask = promptForName): Promise<boolean> {
  const name = await ask()
  if (name === undefined) return false
  if (!name.trim()) {
    await ialert('inserisci un nome')
    return false
  }
  const registering = zeltoServerPost('out/totem/register', { name, clientUuid: getAndSaveDeviceUuid() })
  try {
    const { message } = await whileBlocked(registering)
    writeKey('totem', '1')
    await ialert(message)
    return true
  } catch (failure) {
    await handleException(failure as ExceptionRecord)
    return false
  }
}
