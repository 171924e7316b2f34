import { ialert, iconfirm } from '../kernel/dialogs'
import { capitalize } from '../kernel/format'
import { isConnected } from '../kernel/http'
import { markupReady } from '../kernel/markup'
import { on } from '../kernel/signals'
import { state } from '../kernel/state'
import { l } from '../kernel/texts'
import { wait } from '../kernel/util'
import { screenOnTop } from '../nav/modal'
import { apri, success_text } from '../nav/pages'
import { isPageEntry, resetCronologia, restoreTitle } from '../nav/stack'
import type { Entry } from './once'

/** Where she can look herself. */
export type Page = { url: string; title: string }

/** Enter must not do it twice: it says no. */
export async function isSure(question: string) {
  const { answer, dismissed } = await iconfirm(question, { buttons: [l.no, l.si] })
  return answer === 3 && !dismissed
}

/** The first markup of a run takes a while to come, and another frame begins only when this one has been drawn. */
export async function drawn() {
  await markupReady()
  for (let frames = 0; frames < 2; frames++) await new Promise(requestAnimationFrame)
}

/** Tells that it has been done. Back leads to nothing that would do it again. */
export function tellDone(text: string) {
  resetCronologia()
  success_text(text)
  // The title was that of what there was to do.
  restoreTitle(state.CRONOLOGIA.findLast(isPageEntry))
  return drawn()
}

/** A screen that nobody looks at has told nothing yet. */
export async function seen() {
  while (document.hidden)
    await new Promise(resolve => document.addEventListener('visibilitychange', resolve, { once: true }))
  await drawn()
}

/** Whoever dies before that is told again. */
const READ_MS = 1_000

/** Begins with what she is told. What it gives resolves when she has read it: any tap says so. */
export function reading() {
  const tapped = new Promise(resolve =>
    globalThis.document?.addEventListener('click', resolve, { once: true, capture: true }),
  )
  return () => Promise.race([tapped, wait(READ_MS)])
}

let written = 0
/** Whatever she does outside of dialogs may have changed what she wants. */
let touched = 0
globalThis.document?.addEventListener('input', () => (touched = written = performance.now()), true)
globalThis.document?.addEventListener(
  'click',
  ({ target }) => (target as Element).closest?.('dialog') || (touched = performance.now()),
  true,
)
const PAUSE_MS = 2_500

/** News that nobody waits for break into no word, and are not closed by the key that was meant for it. */
export async function pause() {
  while (performance.now() - written < PAUSE_MS) await wait(PAUSE_MS / 5)
  // Nor do they begin with an empty dialog.
  await markupReady()
}

/** What this run has asked for, and where: who is still there hears of it as if the answer had come at once. */
const begun = new Map<string, { asked: unknown; screen: unknown; time: number }>()
on('customerGone', () => begun.clear())

export const noteWhere = ({ name }: Entry, asked: unknown) =>
  begun.set(name, { asked, screen: screenOnTop(), time: performance.now() })
export const forgetWhere = ({ name }: Entry) => begun.delete(name)

/** What she has asked for, if she still looks at the same and has touched nothing since. */
export function stillThere<Asked>({ name }: Entry): Asked | undefined {
  const { asked, screen, time = 0 } = begun.get(name) ?? {}
  return screen && screen === screenOnTop() && touched < time ? (asked as Asked) : undefined
}

/** A text that comes later says first what it is about. */
export const withAbout = (text: string, entry?: Pick<Entry, 'about'>) =>
  entry?.about ? `<b>${entry.about}</b><br><br>${text}` : text

/** Says that nobody knows how it has ended, and where she can look. */
export async function tellUnknown(about?: string, page?: Page) {
  const text = withAbout(l.outcome_unknown, { about })
  if (!page || !isConnected() || !navigator.onLine) return ialert(text)
  const { answer } = await iconfirm(text, { title: capitalize(l.warning), buttons: [page.title, 'OK'] })
  if (answer === 1) await apri(page.url, page.title)
}
