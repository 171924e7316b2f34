/*
 * Checks how readPush chooses the way a push is shown and reads its flags, and how
 * fromOlderService brings a flat record into the nested shape that readPush takes.
 */
import { expect, test } from 'vitest'
import { fromOlderService, readPush } from './payload'

/**
 * Flags can go beside the other fields through `data` or into the inner record through `dati`;
 * readPush accepts either place.
 */
const generic = (data: object, dati?: object) => ({
  message: 'Ciao',
  additionalData: { tipo: 'generico', ...data, dati },
})

// In "one in front" the outer refreshCart is 0 and the inner one '1': one that is set is enough.
// With `foreground` but no showMessage it becomes a notice.
test.for([
  ['a chat', { additionalData: { tipo: 'chat', test: 1 } }, { as: 'chat' }],
  ['news', { additionalData: { id_notifica: 7, foreground: true } }, { as: 'news', id: '7', isTest: false }],
  ['a test', { additionalData: { tipo: 'x', test: '1' } }, { as: 'news', id: '', isTest: true }],
  ['no test', { additionalData: { tipo: 'x', test: '0' } }, { as: 'news', isTest: false }],
  ['a tap', generic({ azione: 'card.html' }), { as: 'page', refreshesCart: false }],
  [
    'one in front',
    generic({ foreground: true, refreshCart: 0 }, { refreshCart: '1' }),
    { as: 'notice', refreshesCart: true },
  ],
  ['a text', generic({ foreground: true }, { showMessage: 1, apriRemoto: 1 }), { as: 'text' }],
  ['a text for the tray', generic({ foreground: true, showMessage: 1 }, { hideForeground: 1 }), { as: 'hidden' }],
  ['the same, tapped', generic({ showMessage: 1, hideForeground: 1 }), { as: 'text' }],
  [
    'crafted fields',
    { message: {}, title: [], additionalData: { azione: {}, id_notifica: {} } },
    { as: 'news', id: '' },
  ],
  ['nothing', null, { as: 'news', message: '', opens: { azione: '', titolo: '', remoto: false } }],
] as const)('%s', ([, push, reading]) => {
  // Compares just the fields a row names, so a row can leave out what it is not about.
  expect(readPush(push)).toMatchObject(reading)
})

test('the older service names the parts of a push in its own way', () => {
  const payload = {
    badge: 3,
    alert: 'Ciao',
    sound: 'x',
    title: 'Da noi',
    tipo: 'generico',
    foreground: '1',
    dati: { a: 1 },
  }
  // Values are moved, not converted: `foreground` is still the text '1' here.
  expect(fromOlderService(payload)).toEqual({
    count: 3,
    message: 'Ciao',
    sound: 'x',
    title: 'Da noi',
    additionalData: { tipo: 'generico', foreground: '1', dati: { a: 1 } },
  })
})
