import { reactive } from 'vue'
import { keepText, keptText } from '../kernel/files'
import { sporca, timeToDate } from '../kernel/format'
import { randomUuid } from '../kernel/identity'
import { on } from '../kernel/signals'
import { storedJson } from '../kernel/util'
import { askPurchase, type NoteDay } from './purchase'

/** A note that was written here, until it stands among those that the shop has. */
export type TypedNote = {
  /** Its own: she may write the same twice. */
  key: string
  nota: string
  data: string
  ora: string
  status: 'waiting' | 'sent' | 'failed'
  sentAt?: number
}

/** What is said about an order: what the shop has, and what it may not have yet. */
type Talk = { days: NoteDay[]; notes: TypedNote[]; draft: string; askedAt: number }

const NOTES = 'note_ordini'

/** By the numbers of the orders. */
const talks = reactive(new Map<string, Talk>())

export function talkOf(order: string): Talk {
  if (!talks.has(order)) talks.set(order, { days: [], notes: [], draft: '', askedAt: 0 })
  return talks.get(order) as Talk
}

type Kept = Record<string, Pick<Talk, 'notes' | 'draft'>>

/** What was on its way when the app was killed may have arrived: she is told. */
async function restore() {
  const kept = storedJson<Kept>(await keptText(NOTES))
  for (const [order, { notes, draft }] of Object.entries(kept ?? {})) {
    const talk = talkOf(order)
    talk.notes.unshift(...notes.map(note => ({ ...note, status: 'failed' as const })))
    talk.draft ||= draft
  }
}
const restored = restore().catch(console.warn)

on('customerGone', () => talks.clear())

let saving: Promise<unknown> = Promise.resolve()
let isDue = false

/** Resolves when no kill can take away what she has written. */
export function saveNotes(): Promise<unknown> {
  if (isDue) return saving
  isDue = true
  saving = saving.then(async () => {
    // Another window may have others.
    const kept = storedJson<Kept>(await keptText(NOTES)) ?? {}
    isDue = false
    const open: Kept = Object.fromEntries(Object.entries(kept).filter(([order]) => !talks.has(order)))
    for (const [order, { notes, draft }] of talks) {
      const missing = notes.filter(({ status }) => status !== 'sent')
      if (missing.length || draft) open[order] = { notes: missing, draft }
    }
    return keepText(NOTES, Object.keys(open).length ? JSON.stringify(open) : '').catch(console.warn)
  })
  return saving
}

/** Servers tidy up what they are told. */
const bare = (text: string) => sporca(text).replace(/\s+/g, ' ').trim()

/** How often the shop has been told just this by her. */
export const timesSaid = (order: string, text: string) =>
  talkOf(order)
    .days.flatMap(({ note }) => note)
    .filter(({ mittente, nota }) => !(mittente > 0) && bare(nota) === bare(text)).length

/** Reads an order, and with it the notes that the shop has. */
export async function readPurchase(id: string) {
  const askedAt = Date.now()
  const [purchase] = await Promise.all([askPurchase(id), restored])
  if (!purchase) return undefined
  const talk = talkOf(purchase.num_ordine)
  // A slow answer knows less than one that was asked for later.
  if (askedAt < talk.askedAt) return purchase
  talk.askedAt = askedAt
  talk.days = purchase.note
  talk.notes = talk.notes.filter(({ sentAt }) => !(sentAt && sentAt <= askedAt))
  return purchase
}

export function addNote(order: string, nota: string): TypedNote {
  const talk = talkOf(order)
  const [data, time] = timeToDate().split(' ')
  talk.notes.push({ key: randomUuid(), nota, data, ora: time.slice(0, 5), status: 'waiting' })
  talk.draft = ''
  return talk.notes.at(-1) as TypedNote
}

export async function findNote(order: string, key: string) {
  await restored
  return talkOf(order).notes.find(one => one.key === key)
}

export function deleteNote(order: string, note: TypedNote) {
  const talk = talkOf(order)
  talk.notes = talk.notes.filter(one => one !== note)
  void saveNotes()
}
