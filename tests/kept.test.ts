/*
 * Makes storing fail or lose data inside a running page, then asks the app what it still knows.
 * The disk tests swap functions of window.host.files for ones that refuse, and the browser test
 * tampers with localStorage. The swap has to come before the step whose storing should fail, and
 * the restart after it.
 */
import { expect } from 'vitest'
import { choice, inApp, restart, soon, test } from './app'
import { customers, everythingKept, signIn, waitForCustomer } from './customers'
import { keptEntries } from './once'

test('a full disk loses nothing that is on the way', async ({ open, backend }) => {
  const page = await open('app')
  const [giulia, marco] = customers(backend)
  await signIn(page, giulia)
  for (const service of ['esito_richiesta.php', 'transazioni.php']) backend.fault(service, { gone: true })
  backend.fault('trasferisci_credito_alternativo.php', { cut: 0 })
  // `void` drops the promise, so inApp comes back without waiting for the transfer, and the test
  // can click the OK that appears meanwhile.
  const transfer = (amount: string) =>
    inApp(page, ({ transferCredit }, fields) => void transferCredit({ fields, about: '' }), {
      numeroCardDestinataria: marco.codice_chiaro,
      importoDaTrasferire: amount,
    })
  await transfer('1')
  await choice(page, 'OK').click()
  // There is room only for as much as is set free.
  await page.evaluate(() => {
    const { files } = window.host as NonNullable<typeof window.host>
    const { write, remove } = files
    let isFull = true
    // The real removal runs first. Only a path ending in 'riserva' frees room; until then each
    // write to the files is rejected, and afterwards they go through again.
    files.remove = async path => {
      await remove(path)
      if (path.endsWith('riserva')) isFull = false
    }
    files.write = (path, data) => (isFull ? Promise.reject(new Error('full')) : write(path, data))
    localStorage.setItem = () => {
      throw new Error('full')
    }
  })
  await transfer('2')
  await choice(page, 'OK').click()
  await restart(page)
  expect(await keptEntries(page)).toHaveLength(2)
})

test('a customer for whose record there was no room is known by her card', async ({ open, backend }) => {
  const page = await open('app')
  await page.evaluate(() => {
    const { files } = window.host as NonNullable<typeof window.host>
    const { write } = files
    files.write = (path, data) => (path.endsWith('dati.json') ? Promise.reject(new Error('full')) : write(path, data))
  })
  await signIn(page, customers(backend)[0])
  // Polled, because the keeping may still be going on when signIn returns, and a restart would cut
  // it off.
  await soon(async () => expect(await everythingKept(page)).toContain('"hasRecord":false'))
  await restart(page)
  await waitForCustomer(page, 'Giulia')
})

test('what a killed browser has lost is on its disk, and what was taken away does not come back', async ({ open }) => {
  const page = await open('web')
  const kept = await inApp(page, async ({ keepText, keptText }) => {
    await keepText('cena', 'pizza')
    const older = { ...localStorage }
    await keepText('cena', 'pasta')
    // Puts 'pizza' back over 'pasta', so only the disk still has the newer text.
    Object.assign(localStorage, older)
    const afterKill = await keptText('cena')
    localStorage.removeItem('cena')
    return [afterKill, await keptText('cena')]
  })
  expect(kept).toEqual(['pasta', ''])
  // What a guest has ordered is known by this.
  const device = () => inApp(page, ({ getAndSaveDeviceUuid }) => getAndSaveDeviceUuid())
  const before = await device()
  await page.evaluate(() => localStorage.clear())
  await restart(page)
  expect(await device()).toBe(before)
})
