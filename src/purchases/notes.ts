import { reactive } from 'vue'
import { keepText, keptText } from '../kernel/files'
import { sporca, timeToDate } from '../kernel/format'
import { webserviceAsync } from '../kernel/legacy'
import { on } from '../kernel/signals'
import type { RequestRecord } from '../kernel/types'
import { parseJson } from '../kernel/util'
import { askPurchase, type NoteDay, SERVICE } from './purchase'

/** A note that was written here, until it stands among those that the shop has. */
export type TypedNote = {
  nota: string
  data: string
  ora: string
  status: 'waiting' | 'sent' | 'failed'
  /** How often the shop had just this text from her before. */
  before: number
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

/** What was on its way when the app was killed may have arrived: that shows when the order is read. */
async function restore() {
  const kept = parseJson<Kept>(await keptText(NOTES))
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
    const kept = parseJson<Kept>(await keptText(NOTES)) ?? {}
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

/** How often she has told the shop just this. */
const timesIn = (days: NoteDay[], text: string) =>
  days.flatMap(({ note }) => note).filter(({ mittente, nota }) => !(mittente > 0) && bare(nota) === bare(text)).length

/** Which of the notes typed here the shop does not have yet, by what it has. Each of its own counts for one of them. */
export function missingOf(notes: TypedNote[], days: NoteDay[], askedAt: number): TypedNote[] {
  const found = new Map<string, number>()
  const hasArrived = ({ nota, before, status, sentAt = 0 }: TypedNote) => {
    const text = bare(nota)
    const others = found.get(text) ?? 0
    const isThere = timesIn(days, nota) - others > before
    if (isThere) found.set(text, others + 1)
    return isThere || (status === 'sent' && sentAt < askedAt)
  }
  // What was surely sent is what the shop has.
  const surest = [...notes].sort((one, other) => Number(other.status === 'sent') - Number(one.status === 'sent'))
  const arrived = new Set(surest.filter(hasArrived))
  return notes.filter(note => !arrived.has(note))
}

/** Reads an order, and with it which notes have arrived. */
export async function readPurchase(id: string, timeout?: number) {
  const askedAt = Date.now()
  const [purchase] = await Promise.all([askPurchase(id, timeout), restored])
  if (!purchase) return undefined
  const talk = talkOf(purchase.num_ordine)
  // A slow answer knows less than one that was asked for later.
  if (askedAt < talk.askedAt) return purchase
  talk.askedAt = askedAt
  talk.days = purchase.note
  talk.notes = missingOf(talk.notes, purchase.note, askedAt)
  for (const note of talk.notes) note.before = timesIn(purchase.note, note.nota)
  void saveNotes()
  return purchase
}

const PATIENCE_MS = 5_000

/** Sends a note, and never twice: one whose answer got lost is looked for first. */
async function send(id: string, order: string, note: TypedNote, isRepeated = false) {
  const isOpen = () => !!talks.get(order)?.notes.includes(note)
  /** The latest order may be another one by now. */
  const isMissing = async () =>
    (await readPurchase(id, PATIENCE_MS).catch(() => undefined))?.num_ordine === order && isOpen()
  note.status = 'waiting'
  await saveNotes()
  if (isOpen() && (!isRepeated || (await isMissing()))) {
    const fields = { tipo: 'nota', dettaglio: id, nota: note.nota }
    const { status, responseText } = await webserviceAsync(SERVICE, fields).catch((failure: RequestRecord) => failure)
    if (status === 200 && responseText === 'ok') Object.assign(note, { status: 'sent', sentAt: Date.now() })
    else if (status !== 200) await isMissing()
  }
  if (note.status === 'waiting') note.status = 'failed'
  if (isOpen()) void saveNotes()
}

export function sendNote(id: string, order: string, nota: string) {
  const talk = talkOf(order)
  const [data, time] = timeToDate().split(' ')
  const before = timesIn(talk.days, nota)
  talk.notes.push({ nota, data, ora: time.slice(0, 5), status: 'waiting', before })
  talk.draft = ''
  return send(id, order, talk.notes.at(-1) as TypedNote)
}

export const sendAgain = (id: string, order: string, note: TypedNote) => send(id, order, note, true)

export function deleteNote(order: string, note: TypedNote) {
  const talk = talkOf(order)
  talk.notes = talk.notes.filter(one => one !== note)
  void saveNotes()
}
