/*
 * Turns a text or address of the shop into an action record by matching patterns, without
 * evaluating it. linkAction recognises pages and addresses with a scheme, and hands the rest to
 * readCall, which looks the name up in CALLS and passes on the literals it has read. Whatever does
 * not fit gives undefined, so callers have to expect that.
 */
import type { Azione } from './actions'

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
  // Arguments arrive as text, so "0" and "false" would count as true without the two comparisons.
  openCustomerDataPage: consent => ({
    do: 'customerData',
    consent: !!consent && consent !== '0' && consent !== 'false',
  }),
  openSelforderCheckoutPage: () => ({ do: 'checkout' }),
  openSettings: area => ({ do: 'settings', area }),
  openApplicationSettings: () => ({ do: 'settings' }),
  htmlAlertClose: () => ({ do: 'closePanel' }),
}

/**
 * Sticky: a match has to begin exactly at lastIndex, so nothing in front of a literal is skipped
 * over.
 */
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
    // Quotes go and escapes lose their backslash: 'L\'orto' becomes L'orto. Numbers, true and
    // false stay texts.
    args.push(/^['"]/.test(literal) ? literal.slice(1, -1).replace(/\\(.)/g, '$1') : literal)
    rest = rest.slice(literal.length).trimStart()
    if (!rest) break
    if (!rest.startsWith(',')) return undefined
    rest = rest.slice(1).trimStart()
    // Without this the loop would simply end after a trailing comma, and "apri('a.html',)" would
    // pass.
    if (!rest) return undefined
  }
  return CALLS[call[1]](...args)
}

export function linkAction(address: string): Azione | undefined {
  const href = address.trim()
  if (/^[\w/-]+\.html(\?|$)/.test(href)) return { do: 'page', url: href }
  return /^[a-z][a-z+.-]*:/i.test(href) && !/^javascript:/i.test(href) ? { do: 'external', url: href } : readCall(href)
}
