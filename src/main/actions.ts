import { logout } from '../customer/logout'
import { login_differita, mustEnterPin, mustRenewConsents } from '../customer/signIn'
import { carica_home } from '../home/open'
import { type Azione, run, setActionHandlers } from '../kernel/actions'
import { apri_ext, browser } from '../kernel/browserFlow'
import { htmlAlertClose, ialert } from '../kernel/dialogs'
import { host } from '../kernel/host'
import { partPeople } from '../kernel/query'
import { on } from '../kernel/signals'
import { state } from '../kernel/state'
import { l } from '../kernel/texts'
import { offerNewStart } from '../nav/browserBack'
import { inTime, LATE } from '../nav/load'
import { loadHere, screenOnTop } from '../nav/modal'
import { giveUpOpening } from '../nav/opening'
import { apri, apri_remoto } from '../nav/pages'
import { UPDATE_NEEDED } from '../nav/results'
import { HOME, isPageEntry, NavigationService } from '../nav/stack'
import { titleOfPage } from '../shop/areas'
import { forgetLink } from '../shop/links'

export async function openCustomerDataPage(consent = false) {
  await NavigationService.clearAll()
  await apri(`anagrafica.html${consent ? '?consentMode=1' : ''}`, l.i_tuoi_dati.toUpperCase())
}

/** Pages come up under the views that are open, where nobody would see them. */
async function leaveViews() {
  giveUpOpening()
  while (NavigationService.getLast()) await NavigationService.pop({ doTransition: false, restoreBreadcrumb: true })
}

/** Opens a page that a link, a push, a tile or a text of the shop may have named: whom its address names counts for nothing. */
async function openAlone({ url, title, remote, requestObject }: Extract<Azione, { do: 'page' }>) {
  await leaveViews()
  const { address } = partPeople(url.trim())
  await (remote ? apri_remoto : apri)(address, title || titleOfPage(address), { requestObject })
}

const LOCK = 'commerciante_controlla_pin.html'

/** Nothing comes over the PIN of an account: it waits for the home page behind it. */
function waitForPin(azione: Azione) {
  state.JS_HOME_LOADED = azione
  if (!state.ultima_area.startsWith(LOCK)) void carica_home()
}

function behindLock<A extends Azione>(azione: A, open: (azione: A) => unknown) {
  return mustEnterPin() ? waitForPin(azione) : open(azione)
}

on('isHeldBack', (url, title, requestObject) => {
  // Consents are asked for before the PIN.
  const isFree = [HOME, LOCK].includes(url) || (mustRenewConsents() && url.includes('consentMode=1'))
  if (!mustEnterPin() || isFree) return false
  waitForPin({ do: 'page', url, title, requestObject })
  return true
})

let brought = 0

/**
 * A feature comes with its first use. Without a network the web version cannot have it. Who taps again while it is on its
 * way gets it once, and who has gone on does not get it.
 */
async function bring<Feature>(load: () => Promise<Feature>): Promise<Feature | undefined> {
  const own = ++brought
  const screen = screenOnTop()
  try {
    const feature = await loadHere(inTime(load()))
    return own === brought && screenOnTop() === screen ? feature : undefined
  } catch (error) {
    console.error(error)
    // Browsers do not ask again for a part that is still to come.
    if (error === LATE && !host()) return void offerNewStart(l.controlla_connessione)
    if (!(error instanceof SyntaxError)) return void ialert(l.controlla_connessione)
    // It does not fit: the server has a newer program by now.
    await ialert(UPDATE_NEEDED)
    run({ do: 'updateContent' })
  }
}

export const installActions = () =>
  setActionHandlers({
    none: () => {},
    home: () => leaveViews().then(carica_home),
    logout,
    signIn({ user, password }) {
      forgetLink()
      return login_differita(user, password)
    },
    flyer: async () => (await bring(() => import('../info/flyer')))?.scarica_volantino(),
    closePanel: htmlAlertClose,
    // What the web version shows is always the server's own.
    async updateContent() {
      if (!host()) return location.reload()
      // Whatever else is to open waits for the new content.
      state.blockingLayer = true
      const updates = await import('../install/manualUpdate').catch(() => location.reload())
      await updates?.aggiornamento_app_exec_index()
    },
    page: openAlone,
    external: ({ url }) => apri_ext(url),
    browser: ({ url }) => browser(url),
    customerData: azione =>
      azione.consent && mustRenewConsents()
        ? openCustomerDataPage(true)
        : behindLock(azione, () => openCustomerDataPage(azione.consent)),
    checkout: azione =>
      behindLock(azione, async () => (await bring(() => import('../checkout/checkout')))?.openCheckout()),
    cart: azione =>
      behindLock(azione, async ({ url, title }) => {
        // Back does not lead through what she had to do for it.
        const place = state.CRONOLOGIA.findLastIndex(entry => isPageEntry(entry) && entry.url === url)
        if (place >= 0) state.CRONOLOGIA.splice(place + 1)
        if (url) await openAlone({ do: 'page', url, title })
        await (await bring(() => import('../basket/shell')))?.openPhoneCart()
      }),
    kiosk: async ({ register }) =>
      (await bring(() => import('../kiosk/start')))?.[register ? 'set_totem' : 'setupTotem'](),
    settings: ({ area }) => host()?.openSettings?.(area),
  })
