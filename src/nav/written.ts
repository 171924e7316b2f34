import { kept } from './kept'

type Field = HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement

/** Boxes take one tap, a search is no work, and some fields keep what they hold by themselves. */
const FIELDS = ':is(textarea, select, input:not([type=search], [type=checkbox], [type=radio])):not([data-kept])'

/** The fields of views as they were when somebody came to write in them. */
const inViews = new WeakMap<Element, string>()
/** Those of a page, by their ids: she may come back to it, and find there what she has written. */
const inPage = () => kept(inViews, () => new Map<string, string>())

const isInPage = (field: Field) => !!field.id && !!field.closest('#content')
const before = (field: Field) => (isInPage(field) ? inPage().get(field.id) : inViews.get(field))

export const followWriting = () =>
  addEventListener('focusin', ({ target }) => {
    if (!(target instanceof Element) || !target.matches(FIELDS)) return
    const field = target as Field
    if (before(field) !== undefined) return
    if (isInPage(field)) inPage().set(field.id, field.value)
    else inViews.set(field, field.value)
  })

/** What has been written over within what a selector finds: empty texts where there was nothing yet. */
export const writtenOver = (selector: string): string[] =>
  [...document.querySelectorAll<Field>(`${selector} ${FIELDS}`)].flatMap(field => {
    const text = before(field)
    return text === undefined || text === field.value ? [] : [text]
  })
