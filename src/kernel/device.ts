import { nessunServizio } from './dialogs'
import { host } from './host'
import { webserviceAsync } from './legacy'

/** None without the device's advertising identifier; nothing when the customer does not let it be used. */
export async function getAdvertisingId(): Promise<string | null | undefined> {
  const advertising = host()?.advertising
  if (!advertising) return null
  const info = await advertising.info()
  if (!info.limited) return info.ios || info.android
  if (info.permission !== 'undetermined' || (await advertising.request()) !== 'authorised') return undefined
  const { ios, android } = await advertising.info()
  return ios || android
}

/** Ties the advertising id to this device, and to the customer who is signed in. Nobody waits for it. */
export async function sendAdvertisingId(): Promise<void> {
  const advId = await getAdvertisingId().catch(() => undefined)
  if (advId) await webserviceAsync('adRegister.php', { advId }).catch(() => {})
}

/** Tells the server by which of the phones' push services it reaches this one. */
export const pushSuffix = () => (host()?.push?.kind === 'huawei' ? { huawei: 1 } : undefined)

type PictureForm = 'path' | 'base64'

/** The picture's file, or its JPEG data; nothing when none was taken. */
const picture = async (from: 'camera' | 'album', as: PictureForm) =>
  (await host()
    ?.camera?.({ from, as })
    .catch(() => void nessunServizio())) || undefined

export const scatta_foto = (as: PictureForm = 'base64') => picture('camera', as)
export const rullino_foto = (as: PictureForm = 'base64') => picture('album', as)

/** Closing the scanner gives a result that is `cancelled`; a scanner that fails gives nothing. */
export async function leggi_barcode() {
  return host()
    ?.scanner?.()
    .catch(() => undefined)
}
