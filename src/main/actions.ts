import { login_differita } from '../account/signIn'
import { logout } from '../account/signOut'
import { setActionHandlers } from '../kernel/actions'
import { apri_ext, browser } from '../kernel/browserFlow'
import { htmlAlertClose, ialert } from '../kernel/dialogs'
import { host } from '../kernel/host'
import { l, option } from '../kernel/texts'
import { apri, apri_remoto, navigate } from '../nav/pages'
import { NavigationService } from '../nav/stack'
import { forgetLink } from '../start/links'
import { aggiornamento_app_exec_index } from '../start/manualUpdate'

export async function openCustomerDataPage(consent = false) {
  await NavigationService.clearAll()
  await apri(`anagrafica.html${consent ? '?consentMode=1' : ''}`, l.i_tuoi_dati.toUpperCase())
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
    signIn({ user, password }) {
      forgetLink()
      return login_differita(user, password)
    },
    flyer: openFlyer,
    closePanel: htmlAlertClose,
    // What the web version shows is always the server's own.
    updateContent: () => (host() ? aggiornamento_app_exec_index() : location.reload()),
    page: openAlone,
    external: ({ url }) => apri_ext(url),
    browser: ({ url }) => browser(url),
    customerData: ({ consent }) => openCustomerDataPage(consent),
  })
