import DOMPurify from 'dompurify'
import { linkAction, readCall } from './textActions'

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

/** Markup of the shop or the server, without anything that runs; its buttons keep the actions that the app knows. */
export function purify(markup: string): string {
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
