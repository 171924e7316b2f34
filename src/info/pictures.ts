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

type Picture = [name: string, address: string]

/** What a picture's copy can be called: a marker would stand for two of one name, or with different endings. */
export const bothCopies = (folder: string, [name, address]: Picture) => [
  `${folder}/${name}`,
  `${folder}/${twinName(address)}`,
]

/**
 * The copies of pictures in a folder, each with its address. Of two that would have one marker, both get a longer name;
 * the copies that they had under the other one are removed.
 */
export async function copiesOf(folder: string, pictures: Picture[]) {
  const first = new Map<string, string>()
  const shared = new Set<string>()
  for (const [name, address] of pictures) {
    const marker = checkname(name)
    if ((first.get(marker) ?? address) !== address) shared.add(marker)
    first.set(marker, address)
  }
  const copies = new Map<string, string>()
  for (const picture of pictures) {
    const [name, address] = picture
    const both = bothCopies(folder, picture)
    const [copy, other] = shared.has(checkname(name)) ? both.reverse() : both
    if (isKept(other)) await file_cancella(other)
    copies.set(copy, address)
  }
  return copies
}

const readImages = record({ images: list(text) })

/** Brings the kept copies of the shop's own pictures up to date, one after the other. */
export async function immagini_offline(): Promise<void> {
  const { responseJSON } = await webserviceAsync('immagini_offline.php', {}, { json: true })
  const versions = storedJson<Record<string, string>>(await file_leggi(VERSIONS).catch(() => '')) ?? {}
  const listed = new Map<string, string | undefined>()
  const pictures: Picture[] = []
  for (const entry of readImages(responseJSON).images) {
    const [address, version] = entry.split('|')
    const name = pictureName(address)
    if (name) pictures.push([name, address])
    listed.set(address, version)
  }
  for (const [copy, address] of await copiesOf('downloads', pictures)) {
    const name = basename(copy)
    const version = listed.get(address)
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
