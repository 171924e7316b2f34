import { file_leggi } from '../kernel/files'
import { host } from '../kernel/host'
import { state } from '../kernel/state'
import { parseJson } from '../kernel/util'
import './state'
import { isName } from './names'

/** The aliases of what the shop wants to be there without a network. */
export type Lists = { cms?: { articoli?: unknown; gallery?: unknown } }

/** An empty list may come as null, or as a record. */
const names = (list: unknown) => (Array.isArray(list) ? list.map(alias => String(alias ?? '')).filter(isName) : [])

let areKnown = false

export function readLists({ cms }: Lists) {
  areKnown = true
  state.cms_offline = { articoli: names(cms?.articoli), gallery: names(cms?.gallery) }
}

/** Whether the copy on the device is kept up to date. Until the server has answered, what it said the last time holds. */
export async function hasCopy(kind: 'articoli' | 'gallery', alias: string): Promise<boolean> {
  if (!host()) return false
  if (!areKnown) {
    const saved = parseJson<Lists>(await file_leggi('downloads/cms_offline.php').catch(() => ''))
    if (saved && !areKnown) readLists(saved)
  }
  return state.cms_offline[kind].includes(alias)
}
