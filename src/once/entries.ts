import { keepText, keptText } from '../kernel/files'
import { host } from '../kernel/host'
import { emit, on } from '../kernel/signals'
import { state } from '../kernel/state'
import { readKey, writeKey } from '../kernel/storage'
import { parseJson } from '../kernel/util'
import type { Entry } from './once'

/** They outlive her visit: what is in the folder of her own texts goes with her. */
const FOLDER = 'operazioni'
const nameOf = () => `operazioni_${state.AREA_CLIENTI}`

/** Where there is no room at all, this run knows them still. */
let unkept: Entry[] | undefined

/** What has been asked for, until she has been told what became of it. */
export async function keptEntries(): Promise<Entry[]> {
  if (unkept) return unkept
  const kept = parseJson<Entry[]>(await keptText(nameOf(), FOLDER))
  return Array.isArray(kept) ? kept.filter(Boolean) : []
}

/** Resolves when no kill can take it away. */
export const changeEntries = (change: (all: Entry[]) => Entry[]) =>
  navigator.locks.request(FOLDER, async () => {
    const before = await keptEntries()
    const now = change(before)
    if (!now.length && !before.length) return
    const text = JSON.stringify(now)
    // What a full disk does not take the browser may still have room for.
    const isKept = await keepText(nameOf(), text, FOLDER).then(
      () => !!host() || readKey(nameOf()) === text,
      () => writeKey(nameOf(), text),
    )
    unkept = isKept ? undefined : now
    if (now.length < before.length) void emit('settled')
  })

/** The mark of what has no more to tell when she has signed out. */
export const ENDS_WITH_HER = 'visita'

// The results may name her. What they were of she learns when she comes back.
on('customerGone', () =>
  changeEntries(all => all.filter(({ mark }) => mark !== ENDS_WITH_HER).map(({ done, ...entry }) => entry)),
)
