import { watch } from 'vue'
import { type Azione, run } from '../kernel/actions'
import { pushSuffix } from '../kernel/device'
import { ialert } from '../kernel/dialogs'
import { host } from '../kernel/host'
import { webservice } from '../kernel/legacy'
import { decoded, qstring2array } from '../kernel/query'
import { state } from '../kernel/state'
import { wait } from '../kernel/util'
import { pageModule } from '../nav/load'

const PAGE_MS = 2_000
const SHARE_LINK_MS = 500

/** What a link may ask for; whatever else it says, nothing happens. */
type Link = Extract<Azione, { do: 'page' | 'signIn' }> | { do: 'testDevice'; pid: string }

/** Anybody can write a link: one that names no page of the app opens none, not even the one that stands in for it. */
const page = (url = '', title?: string): Link | undefined => (pageModule(url) ? { do: 'page', url, title } : undefined)

/** Reads a link with the app's own scheme. Only the action may be encoded as a whole; the query never is. */
export function readLink(link: string): Link | undefined {
  let text: string
  try {
    // A password may have an "&" in it. What looks like a further field has been added on the way.
    const action = (link.split('://').at(-1) ?? '').replace(/^my/, '')
    text = decodeURIComponent(action.replace(/&[^&=]*=.*/s, ''))
  } catch {
    return undefined
  }
  const [word, value = ''] = text.split('=')
  const query = qstring2array(link)
  if (word === 'loginprimo') {
    const [, user, password] = value.split('_')
    return user && password ? { do: 'signIn', user, password } : undefined
  }
  if (word === '?amico') return page(`richiedi_card_allinone.html?amico=${query.amico ?? ''}`, 'RICHIESTA CARD')
  if (word === 'innerpage') return page(decoded(query.innerpage ?? ''), decoded(query.title ?? ''))
  if (word !== '?azione') return undefined
  if (query.azione === 'configura_test_device') return { do: 'testDevice', pid: query.pid ?? '' }
  if (query.azione !== 'openPage') return undefined
  const parameters = Object.entries(query)
    .filter(([key, value]) => key.includes('param') && value)
    .map(([key, value]) => `${key.replace('param', '')}=${value}&`)
  return page(parameters.length ? `${query.pageUrl}?${parameters.join('')}` : query.pageUrl)
}

/** A new start follows the link again, until this one has. */
export function forgetLink() {
  if (window.shell) window.shell.link = ''
}

/** The home page would cover what opens before it, and an update what opens while it runs. */
export const homeIsFree = () =>
  new Promise<void>(resolve => {
    const free = () => state.LOAD_COMPLETE && !state.startFailed && !state.blockingLayer
    if (free()) resolve()
    else watch(free, () => resolve(), { once: true })
  })

/** Follows a link with the app's own scheme. */
export async function handleOpenURL(url: string) {
  if (window.shell) window.shell.link = url.slice(url.indexOf('://') + 3)
  const link = readLink(url)
  if (link?.do === 'signIn' && !state.CRONOLOGIA.length) {
    // The saved customer comes first, and is asked.
    state.JS_INIT = link
    return
  }
  if (link?.do === 'page') await Promise.all([wait(PAGE_MS), homeIsFree()])
  forgetLink()
  if (link?.do === 'testDevice') await registerTestDevice(link.pid)
  else if (link) await run(link)
}

/** Follows the link that started the app, and a sign-in in the address of the main page. Later ones come by themselves. */
export function followStartLinks() {
  const { login } = state.MAIN_REQUEST
  if (login?.includes('_')) void handleOpenURL(`${state.CUSTOM_URL_SCHEME}://${login}`)
  const link = window.shell ? `lumenpass://${window.shell.link}` : /lumenpass:\/\/.*/.exec(location.href)?.[0]
  if (link) void handleOpenURL(link)
  if (host()) window.handleOpenURL = handleOpenURL
}

/** Lets the shop try its push notifications on this device. */
async function registerTestDevice(pid: string) {
  const answer = await webservice(`imposta_test_device.php?pid=${encodeURIComponent(pid)}`, pushSuffix())
  if (answer === 'ok')
    await ialert('Dispositivo correttamente configurato come destinatario di test per notifiche push', {
      title: 'Congratulazioni',
    })
  else if (answer === 'no_token')
    await ialert("Impossibile impostare il dispositivo come destinatario di test, ripetere l'operazione", {
      title: 'Attenzione',
    })
  else
    await ialert(
      "Non è stato possibile impostare questo dispositivo come destinatario di test per notifiche push, chiudere l'app e riprovare",
    )
}

/** The page that the address of the web version asks for. */
export function sharedPage() {
  const { apri = '' } = state.MAIN_REQUEST
  return [apri, decoded(apri)].map(page => page.replaceAll('ECMMRCL', '&')).find(page => pageModule(page))
}

export const haveToOpenDeepLinkOnWebPlatform = () => state.sharing_link === 'si'

function titleOf(menu: string) {
  try {
    return decodeURI(menu.replaceAll('%20', ' '))
  } catch {
    return undefined
  }
}

let sharing: ReturnType<typeof setTimeout> | undefined

/** Opens the shared page; once, unless the link says that it stays. */
export function openDeepLinkOnWebPlatform(forced = false) {
  if (!state.EMULATORE || !(forced || haveToOpenDeepLinkOnWebPlatform())) return
  const page = sharedPage()
  if (!page) return
  const { menu, persistent_home } = state.MAIN_REQUEST
  if (persistent_home !== '1') state.sharing_link = ''
  clearTimeout(sharing)
  sharing = setTimeout(() => run({ do: 'page', url: page, title: menu && titleOf(menu) }), SHARE_LINK_MS)
}
