import { resetContentMarkers } from '../../host/content'
import { startAnew } from '../../host/link'
import { env } from '../kernel/env'
import { appRoot, file_leggi, file_scrivi } from '../kernel/files'
import { device, host } from '../kernel/host'
import { sincrono } from '../kernel/http'
import { webservice_componi } from '../kernel/legacy'
import { byName, flag, record, text, words } from '../kernel/records'
import { emit, on } from '../kernel/signals'
import { addState, state } from '../kernel/state'
import { readKey, writeKey } from '../kernel/storage'
import { option } from '../kernel/texts'
import type { AreaRecord, Gruppo, Opzioni } from '../kernel/types'
import { isYes, parseJson } from '../kernel/util'
import { readStores } from './stores'

declare module '../kernel/state' {
  interface State {
    IMAGES_RATIO: number
  }
}

addState(() => ({ IMAGES_RATIO: 0.66 }))

const UPDATE_KIND = 'aggiornamento_tipo.txt'
const SAVED_COPY = 'downloads/dati_gruppo.php'
const VERSION = 'lumenpassVersion'

/** Shorter than the 12 s after which the loader gives a start up, so that the saved copy still gets its turn. */
const WITH_COPY_MS = 8_000
const WITHOUT_COPY_MS = 10_000

/** A slow device has used up some of those 12 s already; the first one is spent everywhere. */
export function timeLeft(limit: number) {
  const spent = Date.now() - Number(state.MAIN_REQUEST.variabile || Date.now())
  return Math.min(limit, Math.max(2_000, limit + 1_000 - spent))
}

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
  return card.replace(/%7C/gi, '|').split(/[|_]/, 1)[0] || 0
}

const readArea = record<AreaRecord>({ enable_in_app: flag, enable_in_web_app: flag, errorMessage: byName(text) })

/** Texts of the shop stay markup: only what is shown as text is read as words. */
export const readConfiguration = record<Gruppo>({
  pid: text,
  nome_gruppo: words,
  lingua: text,
  lingua_json: text,
  app_nome: words,
  app_icona: text,
  app_version: text,
  zeltoToken: text,
  logo: text,
  percorso_relativo: text,
  iosUrl: text,
  androidUrl: text,
  rivenditore_logo: text,
  rivenditore_sito: text,
  client_ip_address: text,
  negozio: text,
  negozi: readStores,
  opzioni: record<Opzioni>({ appAreas: byName(readArea), valuta: words, TAG_TITLE: words }),
  immagine_card: text,
})

/** Servers in trouble may name the shop, too: without its options, if only none, an answer is no configuration. */
function asConfiguration(answer: string | null): Gruppo | undefined {
  const said = parseJson(answer)
  const gruppo = readConfiguration(said)
  return gruppo.pid && Object(said).opzioni instanceof Object ? gruppo : undefined
}

/** Whose card the saved configuration was made for, and the one in use: an operator's has the till in it. */
const SAVED_FOR = 'dati_gruppo_card'
let inUseFor = ''

/** Tells one card from another. Its number must not stay on the device after its holder has gone. */
const currentCard = () =>
  String([...String(cardNumber())].reduce((mark, sign) => Math.imul(mark ^ sign.charCodeAt(0), 16_777_619), 1))

/** Only a configuration takes the place of the saved one: with anything else the next start would fail. */
async function askServer(known: string) {
  const card = currentCard()
  // Servers read the last `pid` of two, the common one, and know the shop by its area.
  const address = webservice_componi(`dati_gruppo.php?pid=${encodeURIComponent(state.CARD.pid ?? '')}`, {
    v: '5.9.4',
    negozio: state.AREA_CLIENTI,
    card: cardNumber(),
    ...(/[?&]daportfolio=1/.test(location.search) && { portfolio: 1 }),
  })
  const text = await sincrono(address, { json: true, quiet: true })
  const gruppo = asConfiguration(text)
  // Somebody else may have signed in meanwhile.
  if (!gruppo || card !== currentCard()) return undefined
  if (host() && text !== known)
    file_scrivi(SAVED_COPY, String(text))
      .then(() => writeKey(SAVED_FOR, card))
      .then(() => import('./contradictions'))
      .then(({ tellContradictions }) => tellContradictions(gruppo))
      .catch(console.warn)
  return gruppo
}

let savedKind = ''

/** Asks for the shop configuration. Gives nothing when neither the server nor a saved copy has one. */
export async function loadConfiguration(): Promise<Gruppo | undefined> {
  const [kind, text] = await Promise.all([saved(UPDATE_KIND), saved(SAVED_COPY)])
  savedKind = kind
  const copy = asConfiguration(text)
  const savedFor = readKey(SAVED_FOR) ?? currentCard()
  // An answer that comes too late for this start is there for the next one.
  const news = askServer(text)
  const late = (limit: number) => new Promise<undefined>(resolve => setTimeout(resolve, timeLeft(limit)))
  // The shop chose at the last start whether to wait for news or to begin with the saved copy.
  const waits = !copy || isYes(kind)
  const fresh = waits ? await Promise.race([news, late(copy ? WITH_COPY_MS : WITHOUT_COPY_MS)]) : undefined
  inUseFor = fresh ? currentCard() : savedFor
  return fresh ?? copy
}

let renewing = ''

/** Brings the configuration for who is signed in now, or for guests, where the one in use is somebody else's. */
async function renewConfiguration() {
  const card = currentCard()
  if (!host() || [inUseFor, renewing].includes(card)) return
  renewing = card
  const gruppo = await askServer('')
  if (renewing === card) renewing = ''
  if (!gruppo) return
  inUseFor = card
  if (JSON.stringify(gruppo) !== JSON.stringify(state.GRUPPO)) state.GRUPPO = gruppo
}
on('customerChanged', renewConfiguration)
on('homeShown', renewConfiguration)

/** A new app version lets the shell install the content again. Answers whether the app is about to start anew. */
export async function checkVersion(gruppo: Gruppo): Promise<boolean> {
  const version = gruppo.app_version
  const known = readKey(VERSION)
  if (!version || version === known) return false
  if (known) {
    // Without a network the installed content is all there is.
    if (!device().online()) return false
    try {
      await removeLocalRefsAndDownloadRemoteMorvik()
    } catch (error) {
      console.warn('the new version has to wait', error)
      return false
    }
  }
  // Only now: if the reset fails, the next start must try again. A version that cannot be kept would start it for ever.
  if (!writeKey(VERSION, version) || !known) return false
  await startAnew(device(), window.shell?.link)
  return true
}

export const removeLocalRefsAndDownloadRemoteMorvik = () => resetContentMarkers(device(), appRoot())

/** The options that only change how the frame of the app looks. */
export function applyConfiguration(gruppo: Gruppo) {
  const icon = option('lumenpass_icon')
  const kind = option('aggiornamento_app_veloce')
  if (host() && kind !== savedKind) file_scrivi(UPDATE_KIND, kind).catch(console.warn)
  document.title = option('TAG_TITLE') || gruppo.nome_gruppo
  state.IMAGES_RATIO = Number(option('formato_immagini')) || state.IMAGES_RATIO
  if (icon)
    for (const rel of ['apple-touch-icon', 'shortcut icon'])
      document.head.append(Object.assign(document.createElement('link'), { rel, href: icon }))
  emit('configured')
}
