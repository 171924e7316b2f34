import { resetContentMarkers } from '../../host/content'
import { env } from '../kernel/env'
import { appRoot, file_leggi, file_scrivi } from '../kernel/files'
import { device, host } from '../kernel/host'
import { webservice } from '../kernel/legacy'
import { emit } from '../kernel/signals'
import { state } from '../kernel/state'
import { readKey, writeKey } from '../kernel/storage'
import type { Gruppo } from '../kernel/types'
import { parseJson } from '../kernel/util'

const UPDATE_KIND = 'aggiornamento_tipo.txt'
const SAVED_COPY = 'downloads/dati_gruppo.php'

/** Shorter than the 12 s after which the loader gives a start up, so that the saved copy still gets its turn. */
const WITH_COPY_MS = 8_000
const WITHOUT_COPY_MS = 10_000

const saved = (name: string) => (host() ? file_leggi(name).catch(() => '') : Promise.resolve(''))

/** The web version is served as the shop's customer area, a point and the maker's domain. */
export function areaOfAddress(address: string, domain = env.WEB_DOMAIN): string {
  const [area] = address.replace(/^https?:\/\//, '').split('/', 1)
  return area.replace(`.${domain}`, '')
}

/** The address of the shop's web version, without its protocol. */
export const getFullAreaClientiUrl = () =>
  state.AREA_CLIENTI.includes('.') ? state.AREA_CLIENTI : `${state.AREA_CLIENTI}.${env.WEB_DOMAIN}`

function cardNumber() {
  if (host()) return state.CARD.cliente?.numero_chiaro || 0
  const card = state.MAIN_REQUEST.numerocarta ?? ''
  return decodeURIComponent(card).split(/[|_]/, 1)[0] || 0
}

/** Asks for the shop configuration. Gives nothing when neither the server nor a saved copy has one. */
export async function loadConfiguration(): Promise<Gruppo | undefined> {
  // The shop chose at the last start whether to wait for news or to begin with the saved copy.
  const [kind, copy] = await Promise.all([saved(UPDATE_KIND), saved(SAVED_COPY)])
  const answer = await webservice(
    'dati_gruppo.php',
    {
      v: '5.9.4',
      negozio: state.AREA_CLIENTI,
      pid: state.CARD.pid ?? '',
      card: cardNumber(),
      ...(/[?&]daportfolio=1/.test(location.search) && { portfolio: 1 }),
    },
    { backup: kind === '1' ? 1 : 3, json: true, quiet: true, timeout: copy ? WITH_COPY_MS : WITHOUT_COPY_MS },
  )
  const gruppo = parseJson(answer ?? '') as Gruppo | undefined
  if (!gruppo || typeof gruppo !== 'object' || Array.isArray(gruppo)) return undefined
  gruppo.opzioni ??= {}
  state.GRUPPO = gruppo
  return gruppo
}

/** A new app version lets the shell install the content again. Answers whether the app is about to start anew. */
export async function checkVersion({ app_version }: Gruppo): Promise<boolean> {
  const known = readKey('lumenpassVersion')
  if (!app_version || app_version === known) return false
  if (known) await removeLocalRefsAndDownloadRemoteMorvik()
  // Only now: if the reset fails, the next start must try again.
  writeKey('lumenpassVersion', app_version)
  if (known) location.reload()
  return !!known
}

export const removeLocalRefsAndDownloadRemoteMorvik = () => resetContentMarkers(device(), appRoot())

/** The options that only change how the frame of the app looks. */
export function applyConfiguration(gruppo: Gruppo) {
  const { opzioni } = gruppo
  if (host()) void file_scrivi(UPDATE_KIND, String(opzioni.aggiornamento_app_veloce ?? ''))
  document.title = String(opzioni.TAG_TITLE || gruppo.nome_gruppo || '')
  if (opzioni.formato_immagini) state.IMAGES_RATIO = Number(opzioni.formato_immagini) || state.IMAGES_RATIO
  if (opzioni.lumenpass_icon)
    for (const rel of ['apple-touch-icon', 'shortcut icon'])
      document.head.append(Object.assign(document.createElement('link'), { rel, href: String(opzioni.lumenpass_icon) }))
  emit('configured')
}
