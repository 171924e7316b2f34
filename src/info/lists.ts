import { file_leggi } from '../kernel/files'
import { host } from '../kernel/host'
import { list, type Read, record, text } from '../kernel/records'
import { state } from '../kernel/state'
import { parseJson } from '../kernel/util'
import './state'
import { isName } from './names'

const aliases: Read<string[]> = value => list(text)(value).filter(isName)
const readAnswer = record({ cms: record({ articoli: aliases, gallery: aliases }) })

let areKnown = false

/** Takes the aliases of what the shop wants to be there without a network. */
export function readLists(answer: unknown) {
  areKnown = true
  state.cms_offline = readAnswer(answer).cms
}

/** Whether the copy on the device is kept up to date. Until the server has answered, what it said the last time holds. */
export async function hasCopy(kind: 'articoli' | 'gallery', alias: string): Promise<boolean> {
  if (!host()) return false
  if (!areKnown) {
    const saved = parseJson(await file_leggi('downloads/cms_offline.php').catch(() => ''))
    if (saved && !areKnown) readLists(saved)
  }
  return state.cms_offline[kind].includes(alias)
}
