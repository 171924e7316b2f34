import { fail } from '../kernel/errorLog'
import { file_cancella, file_leggi, file_scrivi, isKept, loadBackupMarkers } from '../kernel/files'
import { host } from '../kernel/host'
import { webservice, webserviceAsync } from '../kernel/legacy'
import { on } from '../kernel/signals'
import { state } from '../kernel/state'
import { parseJson } from '../kernel/util'
import { articoli_ordina, changedEntries, merge } from './articles'
import { webservice_gallery } from './gallery'
import './state'
import { hasCopy, readLists } from './lists'
import { pictureName } from './names'
import { bothCopies, copiesOf, fetchPicture, immagini_offline } from './pictures'
import { type Articolo, asCategory, type Categoria, type Change, readChanges } from './records'

/** Brings everything up to date that the shop wants to be there without a network. Once a start of the app. */
export async function dati_offline(): Promise<void> {
  try {
    const { responseJSON } = await webserviceAsync('cms_offline.php', {}, { json: true, backup: 3 })
    readLists(responseJSON)
    await Promise.all([webservice_load(), immagini_offline()])
  } catch (failure) {
    fail(failure, 'dati_offline')
  }
}

let syncs = 0
let walking = Promise.resolve()

/**
 * Reads the shop's content anew: at the start, and when a customer signs in or out. Whoever needs some of it meanwhile
 * gets it from `ottieni_articoli` or `loadGallery`.
 */
export function webservice_load(): Promise<void> {
  for (const known of [state.ARTICOLI, state.GALLERY]) for (const alias of Object.keys(known)) delete known[alias]
  const sync = ++syncs
  if (host()) walking = walking.then(() => walk(() => sync === syncs))
  return walking
}

on('customerChanged', webservice_load)

/** One thing after the other. What is left when a newer sync is asked for belongs to that one. */
async function walk(isWanted: () => boolean) {
  const { gallery, articoli } = state.cms_offline
  const steps = [
    ...gallery.map(alias => () => webservice_gallery(alias)),
    ...articoli.map(alias => () => webservice_articoli(alias)),
  ]
  for (const step of steps) if (isWanted()) await step().catch(console.warn)
}

const savedCategory = async (alias: string) =>
  asCategory(parseJson(await file_leggi(`articoli/${alias}.json`).catch(() => '')))

/** Brings the kept copy of a category up to date. When the server fails, the copy stays as it is. */
async function webservice_articoli(alias: string): Promise<void> {
  const copy = await savedCategory(alias)
  if (!copy) return webservice_articoli_remoto(alias)
  const local = copy.dati
  remember(alias, copy)
  const { responseJSON } = await webserviceAsync('cms_check_1.1.php', { tipo: 'articoli', alias }, { json: true })
  const { dati: list, ultima_modifica_info } = readChanges(responseJSON)
  if (!ultima_modifica_info && !list.length) return
  const changed = changedEntries(local, list)
  if (changed.length || ultima_modifica_info !== copy.ultima_modifica)
    return webservice_articoli_remoto(alias, { local, list, changed })
  const { dati, removed } = merge(local, [], list)
  if (removed.length) await keep(alias, { ...copy, dati })
  await webservice_articoli_remoto_immagini({ mod: [], del: removed }, alias, dati)
}

function remember(alias: string, answer: Categoria) {
  state.ARTICOLI[alias] = articoli_ordina(answer)
  return answer
}

async function keep(alias: string, answer: Categoria) {
  await file_scrivi(`articoli/${alias}.json`, JSON.stringify(answer))
  remember(alias, answer)
}

type News = { local: Articolo[]; list: Change[]; changed: Change[] }

const idsOf = (changed: Change[], articles: boolean) =>
  changed
    .filter(({ foto }) => !!foto === articles)
    .map(({ id }) => id)
    .join('_')

/** Asks for the changed items or, without any, for the whole category. */
async function webservice_articoli_remoto(
  alias: string,
  { local, list, changed }: News = { local: [], list: [], changed: [] },
) {
  const { responseJSON } = await webserviceAsync(
    'cms_1.1.php',
    {
      tipo: 'articoli',
      alias,
      cliente_id: String(state.DATI?.id),
      ricerca: idsOf(changed, true),
      ricerca_cat: idsOf(changed, false),
    },
    { json: true },
  )
  const answer = asCategory(responseJSON)
  if (!answer) return
  const news = answer.dati
  const { dati, removed } = changed.length ? merge(local, news, list) : { dati: news, removed: [] }
  await keep(alias, { ...answer, dati })
  await webservice_articoli_remoto_immagini({ mod: news, del: removed }, alias, dati)
}

/** The pictures of an item: the name under which each is kept, and its address. */
function picturesOf({ foto, foto_cat, foto2 }: Articolo): [name: string, address: string][] {
  const main = foto ?? foto_cat
  return [
    { src: main?.src, prefix: foto ? '' : 'cat_' },
    { src: foto2?.src, prefix: '' },
  ].flatMap(({ src, prefix }) => {
    const name = pictureName(src)
    // The server's word for "no picture" is a picture, too.
    return src && name && !src.includes('no_foto') ? [[`${prefix}${name}`, src]] : []
  })
}

/** Fetches the pictures of changed items, and those that are missing; deletes those that only removed items had. */
async function webservice_articoli_remoto_immagini(
  { mod, del }: { mod: Articolo[]; del: Articolo[] },
  alias: string,
  dati: Articolo[],
) {
  const folder = `articoli/${alias}`
  await loadBackupMarkers(folder)
  const wanted = await copiesOf(folder, dati.flatMap(picturesOf))
  const changed = new Set(mod.flatMap(picturesOf).map(([, address]) => address))
  for (const copy of del.flatMap(picturesOf).flatMap(picture => bothCopies(folder, picture)))
    if (!wanted.has(copy)) await file_cancella(copy).catch(() => {})
  for (const [copy, address] of wanted)
    if (changed.has(address) || !isKept(copy)) await fetchPicture(address, copy).catch(() => {})
}

/**
 * A category in display order: from memory, from the device or from the server. With "sync" a failure gives nothing; with
 * "async" a failed request rejects.
 */
export async function ottieni_articoli(
  alias: string,
  { tipo = 'sync', force_online = false }: { tipo?: 'sync' | 'async'; force_online?: boolean } = {},
): Promise<Categoria | undefined> {
  if (!force_online) {
    if (state.ARTICOLI[alias]) return state.ARTICOLI[alias]
    const copy = (await hasCopy('articoli', alias)) ? await savedCategory(alias) : undefined
    if (copy?.dati.length) return remember(alias, copy)
  }
  const fields = { tipo: 'articoli', alias, cliente_id: String(state.DATI?.id) }
  const text =
    tipo === 'sync'
      ? await webservice('cms_1.1.php', fields, { quiet: true })
      : (await webserviceAsync('cms_1.1.php', fields)).responseText
  const answer = asCategory(parseJson(text))
  return answer && remember(alias, answer)
}
