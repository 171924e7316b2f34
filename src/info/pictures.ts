import {
  basename,
  checkname,
  file_cancella,
  file_copia,
  file_download,
  file_leggi,
  file_scrivi,
  isKept,
  twinName,
} from '../kernel/files'
import { webserviceAsync } from '../kernel/legacy'
import { list, record, text } from '../kernel/records'
import { storedJson } from '../kernel/util'
import { pictureName } from './names'

/** Tells for each kept picture which version of it was downloaded. */
const VERSIONS = 'dati_offline.json'

/** The old copy no longer counts, so that a download that fails is made again at the next start. */
export async function fetchPicture(address: string, copy: string) {
  await file_cancella(checkname(copy)).catch(() => {})
  await file_download(address, copy)
}

const readImages = record({ images: list(text) })

/** Brings the kept copies of the shop's own pictures up to date, one after the other. */
export async function immagini_offline(): Promise<void> {
  const { responseJSON } = await webserviceAsync('immagini_offline.php', {}, { json: true })
  const versions = storedJson<Record<string, string>>(await file_leggi(VERSIONS).catch(() => '')) ?? {}
  const images = new Map(
    readImages(responseJSON).images.map(entry => {
      const [address, version = ''] = entry.split('|')
      return [address, version]
    }),
  )
  const markers = [...images.keys()].map(address => checkname(basename(address)))
  for (const [address, version] of images) {
    const plain = pictureName(address)
    if (!plain) continue
    const hasTwin = markers.filter(marker => marker === checkname(plain)).length > 1
    if (hasTwin) await file_cancella(`downloads/${plain}`)
    const name = hasTwin ? twinName(address) : plain
    const copy = `downloads/${name}`
    if (version && versions[name] === version && isKept(copy)) continue
    try {
      await fetchPicture(address, copy)
    } catch {
      continue
    }
    if (version) versions[name] = version
    // At once: the app may be closed before the last picture has come.
    await file_scrivi(VERSIONS, JSON.stringify(versions))
    // Where a wallet looks for the shop's logo.
    if (name === 'logo_clienti.png') await file_copia(copy, 'logo.png')
  }
}
