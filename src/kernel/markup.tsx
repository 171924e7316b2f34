import { defineComponent, h, shallowRef } from 'vue'
import { type Azione, run } from './actions'
import { htmlEntities } from './format'
import { on } from './signals'
import { state } from './state'

type Purify = typeof import('./sanitiser').purify

/** What makes markup harmless is big, and the first screen hardly ever needs it. */
const purify = shallowRef<Purify>()

/** Without a network the web version may not get it: the words alone will do until it has come. */
const asText: Purify = markup => htmlEntities(plainText(markup))

async function load() {
  if (purify.value && purify.value !== asText) return
  purify.value = await import('./sanitiser').then(
    ({ purify }) => purify,
    () => asText,
  )
}
on('pageOpening', () => state.LOAD_COMPLETE && load())

/** Long lists say the same of many rows, and the same again whenever they are opened. */
const cleaned = new Map<string, string>()
const MOST_KEPT = 500

function clean(markup: string): string {
  if (!/[<&]/.test(markup)) return markup
  if (!purify.value) void load()
  if (!purify.value || purify.value === asText) return purify.value?.(markup) ?? ''
  const known = cleaned.get(markup)
  if (known !== undefined) return known
  if (cleaned.size === MOST_KEPT) cleaned.clear()
  const safe = purify.value(markup)
  cleaned.set(markup, safe)
  return safe
}

export function runActionOf(event: Event) {
  const element = (event.target as Element).closest?.('[data-azione]')
  if (!element) return
  event.preventDefault()
  run(JSON.parse(element.getAttribute('data-azione') ?? '') as Azione)
}

/** Shows markup that comes from outside the program. */
export const Markup = defineComponent({
  props: { text: { type: String, default: '' }, tag: { type: String, default: 'div' } },
  setup: props => () =>
    h(props.tag, {
      innerHTML: clean(props.text),
      onClick: runActionOf,
      onKeydown: ({ key, target }: KeyboardEvent) => {
        if (key === 'Enter' && target instanceof HTMLElement && target.matches('[role][tabindex]')) target.click()
      },
    }),
})

/** The text of a string that may hold character entities or tags. */
export function plainText(markup: string): string {
  if (!/[&<]/.test(markup)) return markup
  return new DOMParser().parseFromString(markup, 'text/html').body.textContent ?? ''
}
