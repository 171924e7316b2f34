import { readFromDisk, writeToDisk } from '../kernel/disk'
import { cardFolder, file_cancella, file_leggi, file_scrivi } from '../kernel/files'
import { host } from '../kernel/host'
import { emit, on } from '../kernel/signals'
import { state } from '../kernel/state'
import { readKey, writeKey } from '../kernel/storage'
import { storedJson } from '../kernel/util'
import type { Entry } from './once'

/** They outlive her visit: what is in the folder of her own texts goes with her. */
const FOLDER = 'operazioni'
const nameOf = () => `${FOLDER}_${state.AREA_CLIENTI}`
const fileOf = () => `${FOLDER}/${nameOf()}`

/** The latest text counts, wherever there was room for it. */
type Kept = { number: number; all: Entry[] }

/** Where there is no room at all, this run knows them still. */
let unkept: Kept | undefined

async function read(): Promise<Kept> {
  const onDisk = host() ? file_leggi(fileOf()) : readFromDisk<string>(nameOf())
  const texts = [readKey(nameOf()), await onDisk.catch(() => '')]
  const kept = texts.map(text => storedJson<Kept>(text || null)).filter(one => Array.isArray(one?.all)) as Kept[]
  return [...kept, ...(unkept ? [unkept] : [])].reduce((last, one) => (one.number > last.number ? one : last), {
    number: 0,
    all: [],
  })
}

/** What has been asked for, until she has been told what became of it. */
export const keptEntries = async () => (await read()).all

/** Makes room for a few lines on the day on which the disk is full. */
const SPARE = `${FOLDER}/riserva`

export async function keepRoom() {
  const files = host()?.files
  if (files && !(await files.exists(`${cardFolder()}/${SPARE}`))) await file_scrivi(SPARE, ' '.repeat(16_384))
}

/** Answers whether it is kept. What a full disk does not take the browser may still have room for, though not at once. */
async function save(text: string): Promise<boolean> {
  const write = () =>
    (host() ? file_scrivi(fileOf(), text) : writeToDisk(nameOf(), text)).then(
      () => true,
      () => false,
    )
  if (await write()) return true
  await file_cancella(SPARE, { no_check: true }).catch(console.warn)
  return (await write()) || writeKey(nameOf(), text)
}

/** Resolves when no kill can take it away. */
export const changeEntries = (change: (all: Entry[]) => Entry[]) =>
  navigator.locks.request(FOLDER, async () => {
    const before = await read()
    const now = { number: before.number + 1, all: change(before.all) }
    if (!now.all.length && !before.all.length) return
    unkept = (await save(JSON.stringify(now))) ? undefined : now
    if (now.all.length < before.all.length) void emit('settled')
  })

/** The mark of what has no more to tell when she has signed out. */
export const ENDS_WITH_HER = 'visita'

// The results may name her. What they were of she learns when she comes back.
on('customerGone', () =>
  changeEntries(all => all.filter(({ mark }) => mark !== ENDS_WITH_HER).map(({ done, about, ...entry }) => entry)),
)
