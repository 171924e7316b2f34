import { unzip } from 'fflate'
import { fileError, isSafePath } from '../paths'

/** Every entry of a zip archive, unpacked; folders end in "/". Rejects when any of them is broken or badly named. */
export async function readArchive(archive: Blob): Promise<Map<string, Uint8Array<ArrayBuffer>>> {
  const bytes = new Uint8Array(await archive.arrayBuffer())
  const sizes = new Map<string, number>()
  const entries = await new Promise<Record<string, Uint8Array>>((resolve, reject) =>
    unzip(bytes, { filter: ({ name, originalSize }) => !!sizes.set(name, originalSize) }, (error, data) =>
      error ? reject(fileError('refused', `broken archive: ${error.message}`)) : resolve(data),
    ),
  )
  for (const [name, size] of sizes) {
    if (!isSafePath(name)) throw fileError('refused', `unsafe name in the archive: ${name}`)
    if (entries[name]?.length !== size) throw fileError('refused', `broken entry in the archive: ${name}`)
  }
  return new Map(Object.entries(entries) as [string, Uint8Array<ArrayBuffer>][])
}
