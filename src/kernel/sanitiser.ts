import DOMPurify from 'dompurify'
import { freshPicture } from './cache'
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

/** The layout classes of the shop's texts make it so: a picture without any stays as it is written. */
const FRESH = 'img[src][class]:not([class=""], [class*="nojs"])'

/** By their names these become members of the document, or of a form around the text, in the place of its own. */
const TAKING = 'img, input, select, textarea, button, output, fieldset'

let purifier: ReturnType<typeof DOMPurify> | undefined

/** Markup of the shop or the server, without anything that runs; its buttons keep the actions that the app knows. */
export function purify(markup: string): string {
  if (!purifier) {
    purifier = DOMPurify(window)
    purifier.addHook('beforeSanitizeAttributes', node => {
      if (!(node instanceof Element)) return
      keepAction(node)
      if (node.matches(FRESH)) node.setAttribute('src', freshPicture(node.getAttribute('src') ?? ''))
    })
    // A place in a text may be called "links" or "title".
    purifier.addHook('uponSanitizeAttribute', (node, attribute) => {
      if (/^(id|name)$/.test(attribute.attrName) && !node.matches(TAKING)) attribute.forceKeepAttr = true
    })
  }
  return purifier.sanitize(markup, {
    FORBID_TAGS: ['style', 'form'],
    FORBID_ATTR: ['xlink:href'],
    ADD_ATTR: ['data-azione', 'tab'],
  })
}
