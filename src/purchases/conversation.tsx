/*
 * Draws the talk about one order and lets the customer add to it. All it shows lies in the
 * reactive talk that `talkOf` gives: `days` joins the shop's days with the notes typed here, and
 * adding, sending again or deleting changes that talk, so the drawing follows by itself. It never
 * asks for the shop's notes; `readPurchase` puts them there.
 */
import { defineComponent, nextTick, ref } from 'vue'
import { iconfirm } from '../kernel/dialogs'
import { capitalize, sporca } from '../kernel/format'
import { l } from '../kernel/texts'
import { scrollInTime } from '../nav/scroll'
import { sendNote } from './changes'
import { addNote, deleteNote, saveNotes, type TypedNote, talkOf } from './notes'
import type { Note } from './purchase'

/** A day that the customer has begun here stays, though she takes back what she wrote. */
type Day = { data: string; note: (Note | TypedNote)[] }

const Bubble = ({ note, onFailed }: { note: Note | TypedNote; onFailed(note: TypedNote): void }) => {
  // The shop's list has no `status`, so its notes count as sent. Only a typed note can be
  // "failed", which is why the cast below holds.
  const status = 'status' in note ? note.status : 'sent'
  const isShop = 'mittente' in note && note.mittente > 0
  return (
    <div class={['note-row', { shop: isShop }]}>
      {status === 'failed' && (
        <button
          type="button"
          class="note-failed"
          aria-label={l.invio_non_riuscito}
          onClick={() => onFailed(note as TypedNote)}
        >
          <i class="fa fa-exclamation-circle" />
        </button>
      )}
      <div class={['note-bubble', { open: status !== 'sent' }]}>
        <p>{sporca(note.nota)}</p>
        <small>
          {status === 'waiting' && <i class="fa fa-clock-o" role="img" aria-label={l.caricamento_in_corso} />}{' '}
          {note.ora}
        </small>
      </div>
    </div>
  )
}

/** What customer and shop write to each other about an order. */
export const Conversation = defineComponent({
  props: { id: { type: String, required: true }, order: { type: String, required: true } },
  // `order` finds the talk, `id` is what the service gets with a note.
  setup(props) {
    const list = ref<HTMLElement>()
    const field = ref<HTMLTextAreaElement>()
    const begun = new Set<string>()

    function days(): Day[] {
      const { days, notes } = talkOf(props.order)
      // Each list is copied, or the push below would write typed notes into the shop's own days,
      // once more with every drawing.
      const all: Day[] = days.map(({ data, note }) => ({ data, note: [...note] }))
      for (const note of notes) {
        // Only the last section is compared. If the shop's ends with 20/12/2026, a note typed that
        // day joins it; one of 21/12/2026 opens a section, which the next of that day shares.
        if (all.at(-1)?.data !== note.data) all.push({ data: note.data, note: [] })
        all.at(-1)?.note.push(note)
      }
      for (const data of begun) if (!all.some(day => day.data === data)) all.push({ data, note: [] })
      return all
    }

    async function aggiungi_nota() {
      // The keyboard stays.
      field.value?.focus()
      const { draft } = talkOf(props.order)
      if (!draft) return
      // `addNote` empties the draft and returns the note as the reactive list holds it, so a later
      // change of its `status` reaches the bubble.
      const note = addNote(props.order, draft)
      void sendNote(props.id, props.order, note)
      // A plain set is enough: the new note has already called for a drawing, and that runs after
      // this line.
      begun.add(note.data)
      await nextTick()
      if (list.value) void scrollInTime(list.value, { top: 0 }, 300)
    }

    async function nota_errore(note: TypedNote) {
      const { answer, dismissed } = await iconfirm(l.alert_nota_errore2, {
        title: l.invio_non_riuscito,
        buttons: [capitalize(l.elimina), capitalize(l.riprova)],
      })
      // `deleteNote` finds the note by identity, which works because `days` copies the lists but
      // not the notes.
      if (answer === 1) deleteNote(props.order, note)
      else if (!dismissed) void sendNote(props.id, props.order, note)
    }

    return () => {
      const talk = talkOf(props.order)
      const all = days()
      return (
        <div id="pagina_note" class="purchases-notes">
          <div ref={list} id="note_div" class="momentum" role="log" aria-label={capitalize(l.note)} tabindex={0}>
            <div>
              {!all.length && <p class="note-none">{l.no_notes_yet}</p>}
              {all.map(({ data, note }, index) => (
                <section key={index}>
                  <h2 id={index === all.length - 1 ? 'data_comune' : undefined}>{data}</h2>
                  {note.map(one => (
                    <Bubble note={one} onFailed={nota_errore} />
                  ))}
                </section>
              ))}
            </div>
          </div>
          <form
            id="nuova_nota_wrapper"
            onSubmit={event => {
              event.preventDefault()
              void aggiungi_nota()
            }}
          >
            <textarea
              ref={field}
              id="aggiungi_nota"
              data-kept
              rows={1}
              placeholder={l.placeholder_note}
              aria-label={l.placeholder_note}
              value={talk.draft}
              onInput={event => {
                // The draft belongs to the talk, so it outlives this component.
                talk.draft = (event.target as HTMLTextAreaElement).value
                void saveNotes()
              }}
            />
            <button type="submit" aria-label={l.invia} onMousedown={event => event.preventDefault()}>
              <i class="fa fa-paper-plane" />
            </button>
          </form>
        </div>
      )
    }
  },
})
