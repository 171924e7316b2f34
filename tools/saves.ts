import { type FSWatcher, readdirSync, watch } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'

/** Editors write in several steps, and some tools many files at once. */
const QUIET_MS = 50
/** What editors keep for themselves, and tests, change nothing on screen. */
const UNSEEN = /^[.#]|~$|\.test\./

const foldersIn = (folder: string): string[] => [
  folder,
  ...readdirSync(folder, { withFileTypes: true }).flatMap(entry =>
    entry.isDirectory() ? foldersIn(join(folder, entry.name)) : [],
  ),
]

/** Gives the files that were saved since it last did, as soon as there are any. */
export async function* saves(...roots: string[]) {
  const saved = new Set<string>()
  let wake = () => {}
  let watchers: FSWatcher[] = []
  const note = (folder: string, name: string) => {
    if (UNSEEN.test(name)) return
    saved.add(join(folder, name))
    wake()
  }
  // Each folder by itself: a watched tree loses sight of a file that an editor has put in the place of the old one.
  const look = () => {
    for (const watcher of watchers) watcher.close()
    watchers = roots.flatMap(foldersIn).map(folder => watch(folder, (_, name) => note(folder, String(name))))
  }
  for (look(); ; ) {
    if (!saved.size)
      await new Promise<void>(resolve => {
        wake = resolve
      })
    for (let before = 0; before < saved.size; await wait(QUIET_MS)) before = saved.size
    look()
    const files = [...saved]
    saved.clear()
    yield files
  }
}
