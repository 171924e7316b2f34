import { type Azione, run } from '../kernel/actions'
import { ialert } from '../kernel/dialogs'
import { file_leggi, file_scrivi } from '../kernel/files'
import { device, host } from '../kernel/host'
import { getAndSaveDeviceUuid } from '../kernel/identity'
import { webservice } from '../kernel/legacy'
import { decoded } from '../kernel/query'
import { state } from '../kernel/state'
import { leaveForNextStart, leftByLastStart, takeFromLastStart } from '../kernel/storage'
import { l } from '../kernel/texts'
import type { Dati } from '../kernel/types'
import { isWebPage, storedJson } from '../kernel/util'
import { offerNewStart } from '../nav/browserBack'
import { timeLeft } from '../shop/config'
import { cardLink, resolveCardLink } from './cardLink'
import { readRecord, SALVA_DATI, savedCustomer } from './record'
import { dati_cliente_online } from './refresh'
import {
  AFTER_SIGN_IN,
  CUSTOMER,
  isFreeFor,
  login_fun,
  openActivation,
  openMainPage,
  tellCustomer,
  wantsToBe,
} from './signIn'

/** No home page waits longer for a server. */
const patience = () => timeLeft(8_000)

const NO_CONNECTION =
  'Per collegare la propria card è necessario essere connessi ad internet. \nControllare la connessione e riprovare'

/** The start-up sign-in: of whom was signed in before, then of whom a link names. Opens the home page. */
export async function login_locale() {
  await (host() ? signInFromDevice() : signInFromAddress())
  if (!state.CRONOLOGIA.length) await run({ do: 'home' })
  const asked = state.JS_INIT
  state.JS_INIT = null
  if (asked) void run(asked)
  activateFromAddress()
}

/** The wallet opens the app with a card that is nobody's yet. */
function activateFromAddress() {
  const { da_attivare_card = '', da_attivare_pin = '' } = state.MAIN_REQUEST
  const [card, pin] = [decoded(da_attivare_card), decoded(da_attivare_pin)]
  if (!card || card === state.DATI?.codice_chiaro) return
  setTimeout(() => openActivation(`${card}_${pin}`, l.attivacard), 2_000)
}

async function signInFromDevice() {
  const saved = await savedCustomer()
  // Google may have signed somebody in meanwhile.
  if (state.LOGIN) return
  if (saved) {
    await login_fun(JSON.stringify(saved), null, 'no')
    void SALVA_DATI().catch(console.warn)
    void dati_cliente_online()
    return
  }
  const { numero_chiaro, pin } = state.CARD.cliente ?? {}
  if (saved === null || !numero_chiaro) return
  const answer = await resolveCardLink(cardLink(numero_chiaro, pin), { quiet: true, timeout: patience() })
  if (state.LOGIN) return
  if (!answer) void ialert(NO_CONNECTION)
  await login_fun(answer)
}

/** The web version has the card of who is signed in in its address. */
async function signInFromAddress() {
  const next = storedJson<Azione>(takeFromLastStart(AFTER_SIGN_IN))
  const numerocarta = decoded(state.MAIN_REQUEST.numerocarta ?? '')
  const [card, pin] = numerocarta.split(numerocarta.includes('_') ? '_' : '|')
  if (!card || !pin) return
  const fields = { syncCustomer: 1, card, pin, deviceUuid: getAndSaveDeviceUuid() }
  const answer = await webservice('login.php', fields, { quiet: true, timeout: patience() })
  // As a guest she would begin another cart in place of hers.
  if (!answer) return void offerNewStart(NO_CONNECTION)
  if (answer.includes('da_attivare')) return void setTimeout(() => openActivation(answer, 'ATTIVA CARD'), 1_000)
  const record = readRecord(answer)
  if (!record) return
  if (!(await isFreeFor(record))) return void askForAddress(record)
  const isNew = leftByLastStart(CUSTOMER) === null
  leaveForNextStart(CUSTOMER, record.id)
  await login_fun(answer, 'no')
  if (isNew) void tellCustomer(record)
  if (state.LOGIN && next) goOnAfterSignIn(next)
}

/** The home page comes meanwhile, for a guest. Who says no is not asked again: the card leaves the address. */
const askForAddress = async (record: Dati) => openMainPage((await wantsToBe(record)) ? record : undefined, null)

/** What may wait for a sign-in in the web version, which starts anew with it. */
const WAITING: Azione['do'][] = ['checkout', 'cart', 'page']

function goOnAfterSignIn(next: Azione) {
  if (!WAITING.includes(next.do)) return
  state.JS_HOME_LOADED = next
  // She has followed the link in the address before.
  if (state.MAIN_REQUEST.persistent_home !== '1') state.sharing_link = ''
}

const IMPORTED = 'card_ex_importata.log'
const OLD_FILE = 'lumenpass/dati.txt'
const OLD_ADDRESS = /\.php\?numerocarta=([^|]+)\|(.+)$/

/** Signs in, once, with the card that an older app has left on the device. */
export async function add_card_vecchia_versione_lite() {
  if ((await file_leggi(IMPORTED, 'app').catch(() => '')) === 'ok') return
  const old = storedJson<{ url?: string }>(
    await device()
      .files.read(OLD_FILE)
      .catch(() => ''),
  )
  const [, card, pin] = OLD_ADDRESS.exec(old?.url ?? '') ?? []
  if (!card) return
  // Whoever has signed in already has chosen who she is.
  if (!state.LOGIN) {
    const answer = await webservice('login.php', { email: '', card, pin }, { quiet: true })
    if (answer === 'err_card') return ialert('QRcode card non valido')
    if (answer === 'err_url') return ialert('QRcode non supportato')
    if (!answer || answer === 'no_card' || isWebPage(answer)) return
    if (readRecord(answer) && !state.LOGIN) await login_fun(answer)
  }
  await file_scrivi(IMPORTED, 'ok', 'app')
}
