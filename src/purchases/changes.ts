import { ialert } from '../kernel/dialogs'
import { capitalize } from '../kernel/format'
import { getComposedString, l } from '../kernel/texts'
import { defineChange } from '../once/change'
import { isWord } from '../once/request'
import { findNote, readPurchase, saveNotes, type TypedNote, talkOf, timesSaid } from './notes'

type Writing = { id: string; order: string; note: TypedNote }
/** `before` says how often the shop had just this text from her before. */
type Mark = { id: string; order: string; key: string; before: number }

const tellShop = defineChange<Writing>({
  kind: 'purchases.note',
  title: () => capitalize(l.note),
  service: 'ordine_web.php?tipo=nota',
  fields: ({ id, note }) => ({ dettaglio: id, nota: note.nota }),
  same: ({ note }) => [note.key],
  isUnique: true,
  isQuiet: true,
  read(answer) {
    if (answer === 'ok') return { yes: answer }
    return isWord(answer) ? { no: {} } : undefined
  },
  mark: ({ id, order, note }): Mark => ({ id, order, key: note.key, before: timesSaid(order, note.nota) }),
  async look({ mark }) {
    const { id, order, key, before } = mark as Mark
    const note = await findNote(order, key)
    await readPurchase(id)
    return note && timesSaid(order, note.nota) > before ? { yes: 'ok' } : undefined
  },
  async show(_, asked, { mark }) {
    const { id, order, key } = mark as Mark
    const note = await findNote(order, key)
    if (note) Object.assign(note, { status: 'sent', sentAt: Date.now() })
    await saveNotes()
    if (asked) return
    // Where she looks at them, it may stand among those of the shop already.
    if (talkOf(order).askedAt) void readPurchase(id).catch(console.warn)
    await ialert(getComposedString(l.note_arrived, order), { title: capitalize(l.note) })
  },
})

/** Tells the shop what she has written. A note that may not have arrived can be sent again. */
export async function sendNote(id: string, order: string, note: TypedNote) {
  note.status = 'waiting'
  await saveNotes()
  if (!(await tellShop({ id, order, note }))) note.status = 'failed'
  void saveNotes()
}
