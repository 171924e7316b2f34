import { defineComponent, h, shallowRef, type VNode, watch } from 'vue'
import { type Azione, run } from './actions'
import { htmlEntities } from './format'
import { state } from './state'
import { wait } from './util'

type Purify = typeof import('./sanitiser').purify

/** What makes markup harmless is big, and the first screen hardly ever needs it. */
const purify = shallowRef<Purify>()

/** Without a network the web version may not get it: the words alone will do until it has come. */
const asText: Purify = markup => htmlEntities(plainText(markup))

const PATIENCE_MS = 2_000

async function load() {
  if (purify.value && purify.value !== asText) return
  const coming = import('./sanitiser').then(sanitiser => {
    purify.value = sanitiser.purify
  })
  await Promise.race([coming, wait(PATIENCE_MS)]).catch(console.warn)
  purify.value ??= asText
}

/** Pages may look for something in their markup as soon as they are shown. The first one has no time to wait for it. */
export const markupReady = async () => state.LOAD_COMPLETE && load()

function clean(markup: string): string {
  // Without a tag there is nothing in it but text.
  if (!markup.includes('<')) return markup
  if (!purify.value) void load()
  return purify.value?.(markup) ?? ''
}

/** Long lists say the same of many rows, and the same again whenever they are opened: copies cost next to nothing. */
const originals = new Map<string, DocumentFragment>()
const MOST_KEPT = 500
watch(purify, () => originals.clear(), { flush: 'sync' })

function originalOf(markup: string): DocumentFragment {
  const known = purify.value && originals.get(markup)
  if (known) return known
  if (originals.size === MOST_KEPT) originals.clear()
  const template = document.createElement('template')
  template.innerHTML = clean(markup)
  originals.set(markup, template.content)
  return template.content
}

export function runActionOf(event: Event) {
  const element = (event.target as Element).closest?.('[data-azione]')
  if (!element) return
  event.preventDefault()
  const azione = JSON.parse(element.getAttribute('data-azione') ?? '') as Azione
  // What is sent to a customer carries places, never people.
  if (azione.do !== 'logout' || !element.closest('[data-sent]')) run(azione)
}

function pressLink({ key, target }: KeyboardEvent) {
  if (key === 'Enter' && target instanceof HTMLElement && target.matches('[role][tabindex]')) target.click()
}

/** Shows markup that comes from outside the program. */
export const Markup = defineComponent({
  props: { text: { type: String, default: '' }, tag: { type: String, default: 'div' } },
  setup(props) {
    let shown: DocumentFragment | undefined
    return () => {
      const original = originalOf(props.text)
      const fill = ({ el }: VNode) => {
        shown = original
        el?.replaceChildren(document.importNode(original, true))
      }
      return h(props.tag, {
        onVnodeBeforeMount: fill,
        onVnodeBeforeUpdate: vnode => shown !== original && fill(vnode),
        onClick: runActionOf,
        onKeydown: pressLink,
      })
    }
  },
})

/** The text of a string that may hold character entities or tags. */
export function plainText(markup: string): string {
  if (!/[&<]/.test(markup)) return markup
  // Browsers take "&region=" in an address for a sign and the rest of a word.
  const whole = markup.replace(/&(?!#?\w+;)/g, '&amp;')
  return new DOMParser().parseFromString(whole, 'text/html').body.textContent ?? ''
}
