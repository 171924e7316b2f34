/*
 * Runs `apri_sharing` against a local server and a fake sharing sheet, once without a page to
 * share and once with one. Each case gives the server's reply and what the sheet must receive, or
 * undefined when the user must be alerted instead.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { testHost, testServer } from '../../tests/unit'

const ialert = vi.hoisted(() => vi.fn())
vi.mock('../kernel/dialogs', () => ({ ialert }))
afterEach(() => vi.unstubAllGlobals())

test.each([
  ['Android', 'icon.png[]Eventi: http://x', { message: 'Guarda: Eventi: http://x', subject: 'Tarvello' }],
  ['iOS', 'icon.png[]http://x', { message: 'Guarda: http://x', subject: 'Tarvello', url: 'http://x' }],
  ['iOS', '', undefined],
] as const)('the page now shown is shared on %s as %s', async (platform, answer, expected) => {
  const server = await testServer(() => answer)
  const share = vi.fn()
  const device = { uuid: '', platform, model: '', manufacturer: '', version: '' }
  vi.stubGlobal('window', { host: testHost(new Map(), { share, device }) })
  vi.stubGlobal('LUMENPASS_ENV', { WEBSERVICE_ROOT: server.root })
  vi.resetModules()
  const { state } = await import('../kernel/state')
  const { apri_sharing } = await import('./share')
  await apri_sharing()
  // Without `sharing_url` it returns before the server is asked.
  expect(server.requests).toEqual([])

  state.GRUPPO = { pid: '27', nome_gruppo: 'Tarvello', lingua: 'it', mess_sharing: 'Guarda:', opzioni: {} }
  Object.assign(state, { sharing_url: 'eventi.html?id=3&a=1', sharing_titolo: 'Eventi' })
  await apri_sharing()
  expect(server.requests[0].body).toContain(`url=${encodeURIComponent('eventi.html?id=3ECMMRCLa=1')}&titolo=Eventi`)
  // `toEqual` passes over undefined fields, so Android's `url: undefined` matches an expectation
  // without `url`.
  expect(share.mock.calls).toEqual(expected ? [[expected]] : [])
  // The cases share this mock and do not clear it here, so the one that alerts comes last.
  expect(ialert).toHaveBeenCalledTimes(expected ? 0 : 1)
  await server.close()
})
