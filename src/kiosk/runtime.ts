import { host } from '../kernel/host'
import { state } from '../kernel/state'
import { isYes } from '../kernel/util'

/** Every call of the JSON API names the kiosk's customer, until it is called with none. */
export function setTotemCustomer(customer?: { token?: string }) {
  state.TOTEM_CONFIG.customer = customer
}

function unset(timer: 'totemUsageTimeout' | 'totemAutomaticUsageTimeout') {
  clearTimeout(state.TOTEM_CONFIG[timer])
  delete state.TOTEM_CONFIG[timer]
}

/** The kiosk asks after a while whether the customer is still there, and begins anew when nobody answers. */
export const unsetTotemUsageTimeout = () => unset('totemUsageTimeout')
export const unsetTotemAutomaticUsageTimeout = () => unset('totemAutomaticUsageTimeout')

const setting = (name: string) => state.TOTEM_CONFIG.settings?.[name]

export const getTotemBannerClass = () =>
  isYes(setting('getTotemBannerColorsFromButton')) ? 'colore_pulsante' : 'selected colore_testo3'

/** A kiosk that fills the screen runs without the desktop behind it. */
export function needsToStartAndStopExplorer(): boolean {
  const config = host()?.kiosk?.getConfig()
  return !!config && config.fullscreen !== 0 && config.debug !== 1
}

export const stopWindowsExplorer = () => host()?.kiosk?.desktopShell('stop')
export const startWindowsExplorer = () =>
  host()?.kiosk?.desktopShell(setting('executeUserInitToRestartExplorer') ? 'userinit' : 'start')

export function stopWindowsExplorerOnStartup() {
  if (needsToStartAndStopExplorer()) stopWindowsExplorer()
}
