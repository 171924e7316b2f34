import { login_differita } from '../account/signIn'
import { logout } from '../account/signOut'
import { setActionHandlers } from '../kernel/actions'
import { apri_ext, browser } from '../kernel/browserFlow'
import { htmlAlertClose, ialert } from '../kernel/dialogs'
import { host } from '../kernel/host'
import { l, option } from '../kernel/texts'
import { apri, apri_remoto, navigate } from '../nav/pages'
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

async function openFlyer() {
  const pdf = option('pdf')
  if (pdf) apri_ext(pdf)
  else await ialert('Risorsa non disponibile..')
}

/** Pages come up under the views that are open: from a link or a push, nobody would see them. */
async function openAlone({ url, title, remote }: { url: string; title?: string; remote?: boolean }) {
  while (NavigationService.getLast()) await NavigationService.pop({ doTransition: false, restoreBreadcrumb: true })
  await (remote ? apri_remoto : apri)(url, title)
}

export const installActions = () =>
  setActionHandlers({
    none: () => {},
    home: () => navigate('home'),
    logout,
    signIn: ({ user, password }) => login_differita(user, password),
    flyer: openFlyer,
    closePanel: htmlAlertClose,
    updateContent,
    page: openAlone,
    external: ({ url }) => apri_ext(url),
    browser: ({ url }) => browser(url),
    customerData: ({ consent }) => openCustomerDataPage(consent),
  })
