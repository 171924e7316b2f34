import DOMPurify from 'dompurify'
import { defineComponent, h } from 'vue'
import { type Azione, run } from './actions'

/** Calls that a button in a text of the shop may carry, each with literal arguments. */
const CALLS: Record<string, (...args: string[]) => Azione> = {
  apri: (url = '', title) => ({ do: 'page', url, title }),
  apri_remoto: (url = '', title) => ({ do: 'page', url, title, remote: true }),
  apri_ext: (url = '') => ({ do: 'external', url }),
  browser: (url = '') => ({ do: 'browser', url }),
  navigate: (name = '') => ({ do: 'page', url: `${name}.html` }),
  carica_home: () => ({ do: 'home' }),
  logout: () => ({ do: 'logout' }),
  scarica_volantino: () => ({ do: 'flyer' }),
  openCustomerDataPage: consent => ({
    do: 'customerData',
    consent: !!consent && consent !== '0' && consent !== 'false',
  }),
  openSelforderCheckoutPage: () => ({ do: 'checkout' }),
  openSettings: area => ({ do: 'settings', area }),
  openApplicationSettings: () => ({ do: 'settings' }),
  htmlAlertClose: () => ({ do: 'closePanel' }),
}

const LITERAL = /'(?:[^'\\]|\\.)*'|"(?:[^"\\]|\\.)*"|-?\d+(?:\.\d+)?|true|false/y

/** Reads "name('text', 1)" as an action; anything else, an unknown name too, gives nothing. */
export function readCall(text: string): Azione | undefined {
  const call = /^\s*(?:javascript:)?\s*(\w+)\s*\(\s*([\s\S]*?)\s*\)\s*;?\s*$/.exec(text)
  if (!call || !Object.hasOwn(CALLS, call[1])) return undefined
  const args: string[] = []
  for (let rest = call[2]; rest; ) {
    LITERAL.lastIndex = 0
    const literal = LITERAL.exec(rest)?.[0]
    if (literal === undefined) return undefined
    args.push(/^['"]/.test(literal) ? literal.slice(1, -1).replace(/\\(.)/g, '$1') : literal)
    rest = rest.slice(literal.length).trimStart()
    if (!rest) break
    if (!rest.startsWith(',')) return undefined
    rest = rest.slice(1).trimStart()
    if (!rest) return undefined
  }
  return CALLS[call[1]](...args)
}

export function linkAction(href: string): Azione | undefined {
  if (/^[\w/-]+\.html(\?|$)/.test(href)) return { do: 'page', url: href }
  return /^[a-z][a-z+.-]*:/i.test(href) && !/^javascript:/i.test(href) ? { do: 'external', url: href } : readCall(href)
}

function keepAction(element: Element) {
  const call = element.getAttribute('onclick')
  const href = element.getAttribute('href')
  const azione = call !== null ? readCall(call) : href !== null ? linkAction(href) : undefined
  element.removeAttribute('data-azione')
  if (azione) element.setAttribute('data-azione', JSON.stringify(azione))
  // A real address would leave the app: the tap goes through the action alone. Places in the same text stay.
  if (azione || !/^#./.test(href ?? '')) element.removeAttribute('href')
  if ((azione || element.classList.contains('pulsante')) && element.localName !== 'button') {
    element.setAttribute('role', href === null ? 'button' : 'link')
    element.setAttribute('tabindex', '0')
  }
}

let purifier: ReturnType<typeof DOMPurify> | undefined

/** Long lists say the same of many rows, and the same again whenever they are opened. */
const cleaned = new Map<string, string>()
const MOST_KEPT = 500

/** Markup of the shop or the server, without anything that runs; its buttons keep the actions that the app knows. */
export function clean(markup: string): string {
  const known = cleaned.get(markup)
  if (known !== undefined) return known
  if (cleaned.size === MOST_KEPT) cleaned.clear()
  const safe = purify(markup)
  cleaned.set(markup, safe)
  return safe
}

function purify(markup: string): string {
  if (!purifier) {
    purifier = DOMPurify(window)
    purifier.addHook('beforeSanitizeAttributes', node => {
      if (node instanceof Element) keepAction(node)
    })
  }
  return purifier.sanitize(markup, {
    FORBID_TAGS: ['style', 'form'],
    FORBID_ATTR: ['xlink:href'],
    ADD_ATTR: ['data-azione', 'tab'],
  })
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
