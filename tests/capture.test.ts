/*
 * Plays the device and the customer for the app functions that read a barcode, fetch a photo and
 * send an advertising id. Each test opens its own page and calls those functions in it through
 * `inApp`. The answers come from outside the app: dialogs, file choosers and changes to
 * `window.device`. What the functions return, and what reaches the backend, is then compared.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { inApp, test } from './app'

test('the scanner reads, is closed, and fails', async ({ open }) => {
  const page = await open('app')
  const scan = () => inApp(page, ({ leggi_barcode }) => leggi_barcode())
  // The handler must be there before the scan starts, because the dialog opens while the call is
  // still pending.
  page.once('dialog', dialog => dialog.accept('TARVELLO10'))
  expect(await scan()).toEqual({ text: 'TARVELLO10', format: 'QR_CODE', cancelled: false })
  page.once('dialog', dialog => dialog.dismiss())
  expect(await scan()).toEqual({ text: '', format: '', cancelled: true })
  await page.evaluate(() => {
    const device = window.device as NonNullable<typeof window.device>
    device.scan = () => {
      throw new Error('the lens is covered')
    }
  })
  // A scanner that throws gives undefined, unlike a dismissed one, which gives a result marked as
  // cancelled.
  expect(await scan()).toBeUndefined()
})

/** What a phone held upright writes: the picture lies on its side, and its data say how to turn it. */
async function photo(page: Page) {
  const url = await page.evaluate(() => {
    const canvas = document.createElement('canvas')
    canvas.width = 40
    canvas.height = 20
    return canvas.toDataURL('image/jpeg')
  })
  const jpeg = Buffer.from(url.split(',')[1], 'base64')
  // Decoding hex stops at the first character that is no hex digit, so the space has to go.
  const turn = Buffer.from(
    'ffe1002245786966000049492a00080000000100120103000100000006000000 00000000'.replace(' ', ''),
    'hex',
  )
  // A JPEG starts with a two-byte marker; the additional bytes go directly behind it, before the
  // rest.
  return {
    name: 'IMG_1.jpg',
    mimeType: 'image/jpeg',
    buffer: Buffer.concat([jpeg.subarray(0, 2), turn, jpeg.subarray(2)]),
  }
}

test('a photo comes upright, as a file for other operations or as data', async ({ open }) => {
  const page = await open('app')
  const file = await photo(page)
  const size = (address: string) =>
    page.evaluate(async address => {
      const { width, height } = await createImageBitmap(await (await fetch(address)).blob())
      return `${width} × ${height}`
    }, address)

  const take = async (from: 'scatta_foto' | 'rullino_foto', as?: 'path', chosen = file) => {
    // The wait begins before the call that opens the chooser, or the event could be missed.
    // `taken` is awaited last, as the app needs the files first.
    const chooser = page.waitForEvent('filechooser')
    // A browser opens its file choice only after a sign of its user.
    await page.keyboard.press('a')
    const taken = inApp(page, (app, { from, as }) => app[from](as), { from, as })
    await (await chooser).setFiles(chosen)
    return taken
  }
  expect(await size(`data:image/jpeg;base64,${await take('scatta_foto')}`)).toBe('20 × 40')

  const path = await take('rullino_foto', 'path')
  await inApp(page, ({ file_copia }, path) => file_copia(path as string, 'chat/IMG_1.jpg'), path)
  const copy = await inApp(page, ({ host }) => host()?.files.url('.tarvello/cards/card_0/chat/IMG_1.jpg') as string)
  expect(await size(copy)).toBe('20 × 40')

  expect(await take('rullino_foto', undefined, { ...file, buffer: Buffer.from('no picture') })).toBeUndefined()
})

test('the advertising id goes to the shop when the customer lets it', async ({ open, backend }) => {
  const page = await open('app')
  const sent = () => backend.called('adRegister.php').map(({ fields }) => Object.fromEntries(fields).advId)
  await backend.waitFor('adRegister.php')
  const uuid = await page.evaluate(() => window.device?.record.uuid)
  expect(sent()).toEqual([uuid])

  const send = (allowsTracking: boolean) =>
    inApp(
      page,
      ({ sendAdvertisingId }, allowsTracking) => {
        // Three calls add one entry: the refusal sends nothing, the consent sends 'ios-id', and
        // the call after it sends nothing more.
        const advertising = { limited: true, ios: 'ios-id', permission: 'undetermined' as const }
        Object.assign(window.device ?? {}, { advertising, allowsTracking })
        return sendAdvertisingId()
      },
      allowsTracking,
    )
  await send(false)
  await send(true)
  // Once the customer has decided, nobody asks again.
  await inApp(page, ({ sendAdvertisingId }) => sendAdvertisingId())
  expect(sent()).toEqual([uuid, 'ios-id'])
})
