import { scarica_volantino } from '../content/flyer'
import { carica_home } from '../content/offline'
import { setActionHandlers } from '../kernel/actions'
import { apri_ext, browser } from '../kernel/browserFlow'
import { htmlAlertClose } from '../kernel/dialogs'
import { host } from '../kernel/host'
import { l } from '../kernel/texts'
import { apri, apri_remoto } from '../nav/pages'
import { NavigationService } from '../nav/stack'
import { removeLocalRefsAndDownloadRemoteMorvik } from '../start/config'

export async function openCustomerDataPage(consent = false) {
  await NavigationService.clearAll()
  await apri(`anagrafica.html${consent ? '?consentMode=1' : ''}`, l.i_tuoi_dati.toUpperCase())
}

/** The shell installs the content again; the web version only has to load it again. */
async function updateContent() {
  if (host()) await removeLocalRefsAndDownloadRemoteMorvik()
  location.reload()
}

/** Pages come up under the views that are open: from a link or a push, nobody would see them. */
async function openAlone({ url, title, remote }: { url: string; title?: string; remote?: boolean }) {
  while (NavigationService.getLast()) await NavigationService.pop({ doTransition: false, restoreBreadcrumb: true })
  await (remote ? apri_remoto : apri)(url, title)
}

export const installActions = () =>
  setActionHandlers({
    none: () => {},
    home: carica_home,
    logout: () => apri('logout.html'),
    flyer: scarica_volantino,
    closePanel: htmlAlertClose,
    updateContent,
    page: openAlone,
    external: ({ url }) => apri_ext(url),
    browser: ({ url }) => browser(url),
    customerData: ({ consent }) => openCustomerDataPage(consent),
    settings: ({ area }) => host()?.openSettings?.(area),
  })
