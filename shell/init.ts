import { markFailedStart, moveWaiting, requestInstall } from '../host/content'
import { startAnew } from '../host/link'
import type { Host, Shell } from '../host/types'
import { assemble, readMainPage } from './page'

declare const __CONTENT_VERSION__: string

const VERSIONE_ATTUALE = __CONTENT_VERSION__
const LOAD_COMPLETE_TIMEOUT = 12_000
const LOOK_EVERY = 250
const FAILED_STARTS = 'failed_starts'

const host = window.host as Host
const shell = window.shell as Shell
const root = `.${shell.NOME_APP}`
const content = `${root}/morvik`

let failed = false

/**
 * Starts anew: the next start may find files in place that this one has just moved. After two failures in a row the
 * content is installed again; when that has not helped either, the user decides.
 */
async function avvia_aggiornamento() {
  if (failed) return
  failed = true
  try {
    // Where this cannot be kept, nothing would end the starts: the user decides at once.
    const failures = Number(localStorage.getItem(FAILED_STARTS)) + 1
    localStorage.setItem(FAILED_STARTS, String(failures))
    await markFailedStart(host, root)
    if (failures > 3) return shell.showNoConnection()
    // Without a network the installed content is all there is.
    if (failures === 3 && host.online()) await requestInstall(host, root)
    await startAnew(host, shell.link)
  } catch {
    shell.showNoConnection()
  }
}

function check_load_complete() {
  // Counted, not read from the clock: that one may be set, or go on while the device sleeps.
  let left = LOAD_COMPLETE_TIMEOUT / LOOK_EVERY
  const timer = setInterval(() => {
    if (shell.loadComplete) {
      clearInterval(timer)
      localStorage.removeItem(FAILED_STARTS)
    } else if (--left === 0) avvia_aggiornamento()
  }, LOOK_EVERY)
}

async function apri_portfolio() {
  const page = `${content}/morvik/portfolio.html`
  if (!(await host.files.exists(page))) return avvia_aggiornamento()
  localStorage.removeItem(FAILED_STARTS)
  localStorage.setItem('customUrlScheme', shell.CUSTOM_URL_SCHEME)
  location.replace(`${host.files.url(page)}?${shell.link}`)
}

async function apri_app() {
  if (shell.seed === null) return apri_portfolio()
  const kiosk = host.kiosk ? '&installedTotem=1' : ''
  shell.mainAction = `?i=0&customurlscheme=${shell.CUSTOM_URL_SCHEME}&variabile=${Date.now()}${kiosk}&lumenpass://${shell.link}`
  check_load_complete()
  const main = `${content}/morvik/index.html`
  const [version, text] = await Promise.all([host.files.read(`${content}/lumen_versione.txt`), host.files.read(main)])
  const page = readMainPage(text)
  if (version !== VERSIONE_ATTUALE || !page.scripts) return avvia_aggiornamento()

  await assemble(page, host.files.url(main))
  const start = 'app/start.js'
  if ((await (await import(/* @vite-ignore */ start)).lumeninit_loaded()) === false) avvia_aggiornamento()
}

shell.INIT_FILE_LOADED = true
moveWaiting(host, root)
  .catch(console.warn)
  .then(apri_app)
  .catch(error => {
    console.error(error)
    return avvia_aggiornamento()
  })
