/** Text fields as they were when somebody came to write in them. */
const before = new WeakMap<EventTarget, string>()

const isText = (target: EventTarget | null): target is HTMLInputElement | HTMLTextAreaElement =>
  target instanceof HTMLTextAreaElement || (target instanceof HTMLInputElement && target.type !== 'search')

export const followWriting = () =>
  addEventListener('focusin', ({ target }) => {
    if (isText(target) && !before.has(target)) before.set(target, target.value)
  })

/** How many texts have been written or changed within what a selector finds. */
export const textsWrittenIn = (selector: string) =>
  [...document.querySelectorAll(`${selector} :is(input, textarea)`)].filter(
    field => isText(field) && before.has(field) && before.get(field) !== field.value,
  ).length
