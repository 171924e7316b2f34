import type { Id } from '../cart/types'
import { host } from '../kernel/host'
import { flag, list, number, optional, record } from '../kernel/records'
import { state } from '../kernel/state'
import { readKey } from '../kernel/storage'

/** What the shop has decided for its kiosks. */
export type TotemSettings = {
  /** The page that begins an order. */
  action: string
  localizations: { code: string; description: string }[]
  slider: string[]
  enableEatHere: boolean
  enableTakeAway: boolean
  showTimeslotToCustomer: boolean
  counterShowcaseId?: Id
  takeawayShowcaseId?: Id
  /** Of the maintenance. */
  password?: string
  /** In pixels, to where the scanner is. */
  scanBannerLeftMargin: number
  askOnlyNumbersInTotemTablePlaceholder: boolean
  hideNextButtonOnPlaceholderKeyboard: boolean
  getTotemBannerColorsFromButton: number
  executeUserInitToRestartExplorer: boolean
  /** Of the till that prints receipts. */
  posPrinterToken?: string
}

const readSettings = record<TotemSettings>({
  localizations: list(entry => entry as TotemSettings['localizations'][number]),
  slider: list(String),
  enableEatHere: flag,
  enableTakeAway: flag,
  showTimeslotToCustomer: flag,
  scanBannerLeftMargin: number,
  askOnlyNumbersInTotemTablePlaceholder: flag,
  hideNextButtonOnPlaceholderKeyboard: flag,
  getTotemBannerColorsFromButton: number,
  executeUserInitToRestartExplorer: flag,
})

export type TotemCustomer = { token?: string; nome?: string; cognome?: string; codiceChiaro?: string }
export type TotemConfig = { settings?: TotemSettings; overrideZeltoServerUrl?: string }
export const readTotemConfig = record<TotemConfig>({ settings: optional(readSettings) })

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
  Number(totemSettings().getTotemBannerColorsFromButton) === 1 ? 'colore_pulsante' : 'selected colore_testo3'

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
