import { VERSION_MAP } from '../host/content'
import { checkname, isSafePath } from '../host/paths'
import type { Host } from '../host/types'

async function readMap({ files }: Host, path: string): Promise<Record<string, string>> {
  try {
    const map = JSON.parse(await files.read(path))
    return map && typeof map === 'object' && !Array.isArray(map) ? map : {}
  } catch {
    return {}
  }
}

/** Moves the files that an update left waiting to their places. */
export async function moveWaitingFiles(host: Host, root: string) {
  const { files } = host
  const waitingFolder = `${root}/morvik_tmp`
  if (!(await files.exists(waitingFolder))) return
  const mapPath = `${root}/morvik/${VERSION_MAP}`
  const map = await readMap(host, mapPath)

  // Files that differ only in their ending share a marker, so the file itself must be there too.
  const isWaiting = async (key: string) =>
    isSafePath(key) &&
    (await files.read(`${waitingFolder}/${checkname(key)}`).catch(() => '')) !== '' &&
    files.exists(`${waitingFolder}/${key}`)

  let moved = 0
  const failed: string[] = []
  for (const key of Object.keys(map)) {
    if (!(await isWaiting(key))) continue
    await files.move(`${waitingFolder}/${key}`, `${root}/morvik/${key}`).then(
      () => moved++,
      () => failed.push(key),
    )
  }
  if (!moved) return
  if (failed.length) {
    // The map already holds their new times; without one they are fetched again.
    for (const key of failed) map[key] = ''
    await files.write(mapPath, JSON.stringify(map)).catch(() => {})
  }
  await files.remove(waitingFolder).catch(() => {})
}
