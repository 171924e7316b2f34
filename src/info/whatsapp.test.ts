/*
 * Checks the address that `apriWhatsapp` hands to the device: the app's own scheme on Android, a
 * page of the server on iOS. The number loses its spaces and dashes but keeps its plus, encoded as
 * %2B.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { testHost } from '../../tests/unit'

afterEach(() => vi.unstubAllGlobals())

test.each([
  [
    'Android',
    '+39 051 000-1212',
    'Ciao & grazie',
    /^whatsapp:\/\/send\?text=Ciao%20%26%20grazie&phone=%2B390510001212$/,
  ],
  ['Android', undefined, 'Ciao', /^whatsapp:\/\/send\?text=Ciao$/],
  ['Android', '051', undefined, /^whatsapp:\/\/send\?&phone=051$/],
  ['iOS', '051', 'a b', /\/whatsapp_share\.php\?text=a%20b&phone=051&buttonText=Invia&pid=/],
] as const)('a chat on %s with %s about %s', async (platform, phone, text, address) => {
  const openExternal = vi.fn()
  const host = testHost(undefined, { openExternal })
  // The platform must be in place before the import, which loads the module afresh for each case.
  vi.stubGlobal('window', { host: { ...host, device: { ...host.device, platform } } })
  vi.resetModules()
  const { apriWhatsapp } = await import('./whatsapp')
  apriWhatsapp(phone, text)
  expect(openExternal).toHaveBeenCalledExactlyOnceWith(expect.stringMatching(address))
})
