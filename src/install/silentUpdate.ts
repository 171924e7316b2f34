import { clearWaiting, offerWaiting, requireSecure, VERSION_MAP, WAITING } from '../../host/content'
import { isSafePath } from '../../host/paths'
import { env } from '../kernel/env'
import { appRoot, file_download, file_leggi, file_scrivi } from '../kernel/files'
import { device, host } from '../kernel/host'
import { isConnected, nocache } from '../kernel/http'
import { webserviceAsync } from '../kernel/legacy'
import { byName, record, text } from '../kernel/records'
import { readKey, writeKey } from '../kernel/storage'
import { storedJson } from '../kernel/util'

const MAP = `morvik/${VERSION_MAP}`
const LAST = 'ultimo_aggiornamento_silente'
/** Browsers open six connections to a server, and what the user asks for must find one free. */
const AT_ONCE = 3

/** The path of every content file, with the time of its last change. */
type Versions = Record<string, string>
const readNews = record({ files: byName(text), time: text })

const stop = new AbortController()
let running: Promise<void> | undefined

/** Fetches the content that has changed on the server. The loader moves it into place at the next start. */
export async function update_lumenpass_version() {
  if (!host() || stop.signal.aborted || !isConnected()) return
  running = ask().catch(failure => console.warn('the silent update has to wait for the next start', failure))
  await running
}

/** The update that the user waits for replaces the same files: nothing of this one may follow it. */
export async function endSilentUpdate() {
  stop.abort()
  await running
}

async function ask() {
  const { responseJSON } = await webserviceAsync(
    'update_lumenpass_version_app.php',
    { time: readKey(LAST) || undefined },
    { json: true, signal: stop.signal },
  )
  const { files, time } = readNews(responseJSON)
  await update_lumenpass_version_remoto(files, time)
}

async function installedVersions(): Promise<Versions> {
  const map = storedJson<Versions>(await file_leggi(MAP, 'app').catch(() => ''))
  if (map && typeof map === 'object') return map
  await file_scrivi(MAP, '{"":""}', 'app')
  return {}
}

async function update_lumenpass_version_remoto(files: Versions, time: string) {
  const installed = await installedVersions()
  const changed = Object.keys(files).filter(key => isSafePath(key) && files[key] !== installed[key])
  if (!changed.length) return
  await clearWaiting(device(), appRoot())
  const left = changed.values()
  const fetchOnes = async () => {
    for (const key of left) await fetchFile(key)
  }
  await Promise.all(Array.from({ length: AT_ONCE }, fetchOnes)).catch(failure => {
    stop.abort()
    throw failure
  })
  // The map of the new times waits with the files that it speaks of.
  await file_scrivi(`${WAITING}/${VERSION_MAP}`, JSON.stringify(files), 'app')
  await offerWaiting(device(), appRoot(), [...changed, VERSION_MAP])
  writeKey(LAST, time)
}

async function fetchFile(key: string) {
  const address = new URL(`../${key.split('/').map(encodeURIComponent).join('/')}`, env.ROOT_APP_REMOTA).href
  requireSecure(address)
  await file_download(nocache(address), `${WAITING}/${key}`, { root: 'app', no_check: true, signal: stop.signal })
}
