import { host } from '../kernel/host'
import { amount, flag, idOrNone, type Known, list, record, text, words } from '../kernel/records'
import { state } from '../kernel/state'
import { readKey } from '../kernel/storage'

/** What the shop has decided for its kiosks. */
const readSettings = record({
  /** The page that begins an order. */
  action: text,
  localizations: list(record({ code: text, description: words })),
  slider: list(text),
  enableEatHere: flag,
  enableTakeAway: flag,
  showTimeslotToCustomer: flag,
  counterShowcaseId: idOrNone,
  takeawayShowcaseId: idOrNone,
  /** Of the maintenance. */
  password: text,
  /** In pixels, to where the scanner is. */
  scanBannerLeftMargin: amount,
  askOnlyNumbersInTotemTablePlaceholder: flag,
  hideNextButtonOnPlaceholderKeyboard: flag,
  getTotemBannerColorsFromButton: amount,
  executeUserInitToRestartExplorer: flag,
  /** Of the till that prints receipts. */
  posPrinterToken: text,
})
export type TotemSettings = Known<typeof readSettings>
export const readTotemConfig = record({ settings: readSettings, overrideZeltoServerUrl: text })

/** Whoever has held a card or a coupon to the scanner. */
export const readTotemCustomer = record({ token: text, nome: text, cognome: text, codiceChiaro: text })
export type TotemCustomer = Known<typeof readTotemCustomer>

export const totemSettings = (): Partial<TotemSettings> => state.TOTEM_CONFIG.settings ?? {}

/** For those who try the catalogue out: nobody is asked whether she is still there. */
export const isTestMode = () => readKey('TEST_MODE') === '1'

/** Every call of the JSON API names the kiosk's customer, until it is called with none. */
export function setTotemCustomer(customer?: TotemCustomer) {
  state.TOTEM_CONFIG.customer = customer
}
export const totemCustomer = () => state.TOTEM_CONFIG.customer as TotemCustomer | undefined

function unset(timer: 'totemUsageTimeout' | 'totemAutomaticUsageTimeout') {
  clearTimeout(state.TOTEM_CONFIG[timer])
  delete state.TOTEM_CONFIG[timer]
}

/** The kiosk asks after a while whether the customer is still there, and begins anew when nobody answers. */
export const unsetTotemUsageTimeout = () => unset('totemUsageTimeout')
export const unsetTotemAutomaticUsageTimeout = () => unset('totemAutomaticUsageTimeout')

export const getTotemBannerClass = () =>
  totemSettings().getTotemBannerColorsFromButton === 1 ? 'colore_pulsante' : 'selected colore_testo3'

/** A kiosk that fills the screen runs without the desktop behind it. */
export function needsToStartAndStopExplorer(): boolean {
  const config = host()?.kiosk?.getConfig()
  return !!config && config.fullscreen !== 0 && config.debug !== 1
}

export const stopWindowsExplorer = () => host()?.kiosk?.desktopShell('stop')
export const startWindowsExplorer = () =>
  host()?.kiosk?.desktopShell(totemSettings().executeUserInitToRestartExplorer ? 'userinit' : 'start')

export function stopWindowsExplorerOnStartup() {
  if (needsToStartAndStopExplorer()) stopWindowsExplorer()
}
