/*
 * Checks where an area may be used, which home tile gives a page its title, and what a tap on a
 * tile does. The functions read the shared `state`, so it is reset before each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { resetState, state } from '../kernel/state'
import type { Gruppo } from '../kernel/types'
import { area2titolo, canAppUse, checkIfAppCanUseAndShowMessage, url2Area } from './areas'
import { readConfiguration } from './config'

beforeEach(resetState)
afterEach(() => vi.unstubAllGlobals())

test('areas', () => {
  expect(canAppUse('coupons_area')).toBe(true)
  const appAreas = { app: { enable_in_app: '1', enable_in_web_app: '0' }, web: { enable_in_web_app: 1 } }
  // Goes through readConfiguration because a raw '0' is a truthy text and would let 'app' through.
  state.GRUPPO = readConfiguration({ opzioni: { appAreas } })
  const allowed = () => ['app', 'web', 'other'].filter(canAppUse)
  expect(allowed()).toEqual(['web', 'other'])
  state.EMULATORE = 0
  expect(allowed()).toEqual(['app', 'other'])
  const ko = vi.fn()
  expect(checkIfAppCanUseAndShowMessage('app', ko)).toBe(true)
  expect(ko).not.toHaveBeenCalled()
  expect(checkIfAppCanUseAndShowMessage('web', ko)).toBe(false)
  expect(ko).toHaveBeenCalledOnce()
})

test('the last tile of a page gives its title', () => {
  // Addresses are compared up to ".html", so the first two both match "coupon.html?y" and the
  // later one wins; 'coupon' has no ".html" and is passed over.
  const tiles = [
    { url: 'coupon.html?x=1', descrizione: 'Old' },
    { url: 'coupon.html', descrizione: 'Coupon' },
    { url: 'coupon', descrizione: 'No page' },
    { descrizione: 'No address' },
  ]
  // The visitor's list is broken JSON, which has to give no title instead of an error.
  state.GRUPPO = {
    opzioni: { collegamenti_home_loggato: JSON.stringify(tiles), collegamenti_home: '{' },
  } as unknown as Gruppo
  expect(area2titolo('coupon.html?y')).toBe('')
  state.LOGIN = true
  expect(area2titolo('coupon.html?y')).toBe('Coupon')
  expect(area2titolo('card.html')).toBe('')
})

test.each([
  [
    { url: 'a.html', url_ext: 'https%3A%2F%2Fa.it%2F%3Fx' },
    { do: 'external', url: 'https://a.it/?x' },
  ],
  [{ url_ext: 'https://a.it/100%' }, { do: 'external', url: 'https://a.it/100%' }],
  [{ url: 'offerte.html' }, { do: 'flyer' }],
  [
    { url: 'offerte.html?x=1', descrizione: "L'offerta" },
    { do: 'page', url: 'offerte.html?x=1', title: "L'offerta", remote: false },
  ],
  [{ url: 'logout.html?x' }, { do: 'logout' }],
  [{ url: 'tag_card' }, { do: 'none' }],
  [{}, { do: 'none' }],
  [
    { url: 'a.html', remoto: '1', descrizione: 'A' },
    { do: 'page', url: 'a.html', title: 'A', remote: true },
  ],
])('the tile %j', (tile, azione) => {
  // `url_ext` goes before `url`, and a stray "%" that cannot be decoded leaves the address as it
  // was. The flyer needs the exact name: with a query it is an ordinary page.
  expect(url2Area(tile)).toEqual(azione)
})
