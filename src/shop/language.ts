import { fail } from '../kernel/errorLog'
import { file_leggi, file_scrivi, svuota_cartella } from '../kernel/files'
import { host } from '../kernel/host'
import { asincrono } from '../kernel/http'
import { state } from '../kernel/state'
import { getLocalStorageItem, setLocalStorageItem, writeKey } from '../kernel/storage'
import { option } from '../kernel/texts'
import { deepClone, parseJson } from '../kernel/util'

type Table = Record<string, string>

const DATE_KEY = 'lastLocalizationUpdateDate'
const FOLDER = 'localizations'

/** "en-US" becomes the language code "en". */
export function imposta_lingua_locale(tag: string) {
  state.LANGUAGE = tag.toLowerCase().split('-', 1)[0]
  writeKey('app_language', state.LANGUAGE)
}

/** A language, or the variant of one that a shop has for itself. */
export function getCurrentLocalizationCode(): string {
  const code = state.GRUPPO?.lingua_json || state.GRUPPO?.lingua || ''
  return /^[\w-]+$/.test(code) ? code : 'it'
}

/** Letters written as entities become letters; those that matter to markup stay. */
function decodeLetters(text: string): string {
  if (!text.includes('&')) return text
  const decoder = document.createElement('textarea')
  return text.replace(/&(?!(?:lt|gt|amp|quot|nbsp|#0*(?:34|38|60|62)|#x0*(?:22|26|3[ce]));)#?\w+;/gi, entity => {
    decoder.innerHTML = entity
    return decoder.value
  })
}

function asTable(value: unknown): Table {
  if (!value || typeof value !== 'object' || Array.isArray(value)) throw new Error('this is no language table')
  const texts = Object.entries(value).filter(([, text]) => typeof text === 'string')
  return Object.fromEntries(texts.map(([key, text]) => [key, decodeLetters(text)]))
}

const read = async (address: string) => (await asincrono(address, { method: 'GET', json: true })).responseJSON

const packaged = async (code: string) => asTable(await read(new URL(`lingua/${code}.lang.json`, document.baseURI).href))
let italian: Promise<Table> | undefined

/** The shop's own texts have keys of the app. So has what a server in trouble says, but no others than these. */
async function asShopTable(value: unknown): Promise<Table> {
  const table = asTable(value)
  const known = (await italian?.catch(() => undefined)) ?? table
  const isKnown = (key: string) => key in known && key !== 'error' && key !== 'data'
  if (!Object.keys(table).some(isKnown)) throw new Error('these are no texts of the app')
  return table
}

/** The table that came with the content. A text that it lacks is there in Italian. */
export async function loadPackagedLanguage() {
  const code = getCurrentLocalizationCode()
  document.documentElement.lang = state.GRUPPO?.lingua || 'it'
  italian = packaged('it')
  const [basic, own] = await Promise.all([italian, code === 'it' ? {} : packaged(code).catch(() => ({}))])
  state.LINGUA = { ...basic, ...own, ...state.LINGUA }
}

/**
 * The server's texts lie over the packaged ones, so that a text it does not know yet is still there. When they come,
 * somebody may have chosen another language at a kiosk.
 */
function useTable(language: string, table: Table) {
  if (state.LINGUE[language]) Object.assign(state.LINGUE[language], table)
  if (state.LANGUAGE === language) state.LINGUA = { ...state.LINGUA, ...table }
}

function warn(text: string, failure: unknown) {
  console.warn(text, failure)
  fail(failure, text)
}

/** Takes the shop's latest texts: in the app the kept ones, or new ones when the server names a new date. */
export async function handleLocalizationUpdate() {
  const url = option('localizationUrl')
  if (!url) return
  const language = state.LANGUAGE
  const date = option(DATE_KEY)
  const file = `${FOLDER}/${getCurrentLocalizationCode()}.json`
  const useKept = async () => useTable(language, await asShopTable(parseJson(await file_leggi(file))))
  const isNew = !date || getLocalStorageItem(DATE_KEY) !== date
  // The date says nothing of a language that has never been fetched.
  const isKept =
    host() &&
    !isNew &&
    (await useKept().then(
      () => true,
      () => false,
    ))
  if (isKept) return
  try {
    const table = await asShopTable(await read(url))
    useTable(language, table)
    if (host()) await keepTable(file, table, isNew, date).catch(console.warn)
  } catch (failure) {
    warn(`fallito il download della traduzione ${Object(failure).status === 200 ? 1 : 2}`, failure)
    if (!host()) return
    warn('fallito il download della traduzione 3', failure)
    await useKept().catch(failure => warn('errore nella lettura del file di traduzione', failure))
  }
}

/** Those of other languages are older than a new date. */
async function keepTable(file: string, table: Table, isNew: boolean, date: string) {
  if (isNew) await svuota_cartella(FOLDER)
  await file_scrivi(file, JSON.stringify(table))
  if (date) setLocalStorageItem(DATE_KEY, date)
}

/** Loads the other languages of a kiosk, so that customers can switch at once. */
export async function loadLanguages(languages: { code: string }[]) {
  const current = state.LANGUAGE
  state.LINGUE = { [current]: deepClone(state.LINGUA) }
  for (const { code } of languages) {
    if (code === current) continue
    const own = option('localizationUrl').replace(`${current}.json`, `${code}.json`)
    const [basic, latest] = await Promise.all(
      [packaged(code), own ? read(own).then(asShopTable) : undefined].map(table => table?.catch(() => undefined)),
    )
    if (basic || latest) state.LINGUE[code] = { ...basic, ...latest }
  }
}

/** Switches the texts; a text that the other language lacks keeps its words. */
export function quickSelectLanguage(code: string) {
  const table = state.LINGUE[code]
  if (!table) return
  writeKey('fakeLang', code)
  document.documentElement.lang = state.LANGUAGE = code
  for (const key of Object.keys(state.LINGUA)) if (table[key]) state.LINGUA[key] = table[key]
}
