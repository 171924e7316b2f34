/*
 * Runs tables of shop texts and link addresses through readCall and linkAction and compares each
 * resulting action, with undefined for whatever is refused.
 */
import { expect, test } from 'vitest'
import { linkAction, readCall } from './textActions'

test('a text of the shop names one known call with literal values, or does nothing', () => {
  // The constructor and toString rows are refused because only the table's own keys count; a plain
  // lookup would find the functions that every object inherits.
  const cases: [string, unknown][] = [
    ["apri('card.html', 'La tua card')", { do: 'page', url: 'card.html', title: 'La tua card' }],
    ['javascript:apri("x.html","L\\"orto");', { do: 'page', url: 'x.html', title: 'L"orto' }],
    ['openSettings("notification")', { do: 'settings', area: 'notification' }],
    ['htmlAlertClose()', { do: 'closePanel' }],
    ['openSelforderCheckoutPage()', { do: 'checkout' }],
    ["apri('a.html'); logout()", undefined],
    ["apri(location.hash, 'x')", undefined],
    ["apri('a.html',)", undefined],
    ["apri('a.html' + document.cookie)", undefined],
    ["constructor('x')", undefined],
    ["toString('x')", undefined],
    ["alert('x')", undefined],
  ]
  // The text doubles as the failure message, so a broken row names itself.
  for (const [text, action] of cases) expect(readCall(text), text).toEqual(action)
})

test('a link opens a page, an address outside or a known call', () => {
  // The last two rows fit no pattern: neither has a scheme, and a dot before ".html" rules out a
  // page.
  const cases: [string, unknown][] = [
    ['eventi.html?evento=3', { do: 'page', url: 'eventi.html?evento=3' }],
    ['tel:0510001212', { do: 'external', url: 'tel:0510001212' }],
    ["javascript:apri('card.html')", { do: 'page', url: 'card.html', title: undefined }],
    ['javascript:alert(1)', undefined],
    ['//foreign.example/x.html', undefined],
    ['../../x.html', undefined],
  ]
  for (const [href, action] of cases) expect(linkAction(href), href).toEqual(action)
})
