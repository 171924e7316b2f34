/*
 * Runs a table of links through readLink and compares each result with the action it should give,
 * or undefined where the link is to be ignored. The first rows sign in, register a test device or
 * open a page; those after them are malformed, incomplete or point outside the app. Nothing is
 * opened, since readLink only parses.
 */
import { beforeAll, expect, test, vi } from 'vitest'
import { readLink } from './links'

beforeAll(() => {
  vi.stubGlobal('document', { baseURI: 'http://localhost/_files/.tarvello/morvik/morvik/index.html' })
})

/**
 * A missing title stays as an undefined property, which toEqual treats like an absent one.
 */
const page = (url: string, title?: string) => ({ do: 'page', url, title })
const ada = { do: 'signIn', user: 'ada@example.com', password: 'pass&word' }

// In the row with a bare "&", "&word" stays in the password because no "=" follows it, while
// "&visione_web=1" is cut off as an added field. Among the page parameters, the empty paramguid is
// dropped, so only storeId=5 and x=7 reach the address.
test.for([
  ['tarvello://loginprimo=27_ada@example.com_pass%26word', ada],
  ['lumenpass://loginprimo=27_ada@example.com_pass&word&visione_web=1', ada],
  ['lumenpass://loginprimo=27_ada@example.com_pass%26word&fbclid=x&utm_source=y', ada],
  ['lumenpass://myloginprimo=27_ada@example.com_pass%26word', ada],
  ['tarvello://loginprimo%3D27_ada%40example.com_pass%26word', ada],
  ['tarvello://loginprimo=27_2700010010014_4821', { do: 'signIn', user: '2700010010014', password: '4821' }],
  ['tarvello://?azione=configura_test_device&pid=27', { do: 'testDevice', pid: '27' }],
  [
    'tarvello://?azione=openPage&pageUrl=selforder_select_table.html&paramstoreId=5&paramguid=&paramx=7',
    page('selforder_select_table.html?storeId=5&x=7&'),
  ],
  ['tarvello://?azione=openPage&pageUrl=card.html', page('card.html')],
  ['tarvello://?amico=A1B2', page('richiedi_card_allinone.html?amico=A1B2', 'RICHIESTA CARD')],
  ['tarvello://innerpage=x?innerpage=news%20list.html&title=Le%20news', page('news list.html', 'Le news')],
  // What follows asks for nothing that the app does.
  ['tarvello://', undefined],
  ['tarvello://innerpage=news.html', undefined],
  ['tarvello://loginprimo=27_ada@example.com', undefined],
  ['tarvello://loginprimo=27_ada_%E0%A4%A', undefined],
  ['tarvello://?azione=openPage', undefined],
  ['tarvello://?azione=other&pageUrl=card.html', undefined],
  ['tarvello://?azione=openPage&pageUrl=https://evil.example/card.html', undefined],
  ['tarvello://?azione=openPage&pageUrl=//evil.example/card.html', undefined],
  ['tarvello://innerpage=x?innerpage=https%3A%2F%2Fevil.example%2Fcard.html', undefined],
  ['tarvello://innerpage=x?innerpage=..%2F..%2Fcards.html', undefined],
  ['tarvello://innerpage=x?innerpage=javascript%3Aalert(1)%2F%2F.html', undefined],
  ['tarvello://x&i=3&installedTotem=1&login=loginprimo=1_u_p', undefined],
] as const)('%s', ([link, asks]) => {
  expect(readLink(link)).toEqual(asks)
})
