import { readdirSync, readFileSync, statSync } from 'node:fs'
import { join, relative, resolve, sep } from 'node:path'
import { zipSync } from 'fflate'
import { VERSION_MAP } from '../../host/content'

/** A file inside a folder, whatever the path says; undefined when there is none. */
export function readInside(folder: string, path: string): Buffer | undefined {
  const file = resolve(folder, path)
  if (!file.startsWith(resolve(folder) + sep) || path.includes('\0')) return
  return statSync(file, { throwIfNoEntry: false })?.isFile() ? readFileSync(file) : undefined
}

/** The web content as one back end gives it out: the build's files, with this instance's own in their place. */
export class Content {
  private own = new Map<string, string>()
  private times: Record<string, string> = {}

  constructor(
    private folder: string,
    env: string,
  ) {
    this.own.set('morvik/js/env.js', env)
  }

  change(path: string, text: string) {
    // Times have whole seconds, and two changes in a row must still differ.
    const before = Date.parse(`${this.versions()[path]?.replace(' ', 'T')}Z`) || 0
    this.times[path] = new Date(Math.max(Date.now(), before + 1000)).toISOString().slice(0, 19).replace('T', ' ')
    this.own.set(path, text)
  }

  /** When each file changed, "YYYY-MM-DD HH:MM:SS". */
  versions(): Record<string, string> {
    const built = readInside(this.folder, VERSION_MAP)
    return { ...(built && JSON.parse(built.toString())), ...this.times }
  }

  read(path: string): Buffer | undefined {
    if (path === VERSION_MAP) return Buffer.from(JSON.stringify(this.versions()))
    const own = this.own.get(path)
    if (own !== undefined) return Buffer.from(own)
    // The demo shop's own pages lie beside those of the app, and are never installed.
    return readInside(this.folder, path) ?? readInside(join(this.folder, '../shop'), path.replace(/^morvik\//, ''))
  }

  archive(): Uint8Array {
    const entries: Record<string, Uint8Array> = {}
    for (const entry of readdirSync(this.folder, { recursive: true, withFileTypes: true })) {
      const path = relative(this.folder, join(entry.parentPath, entry.name)).replaceAll(sep, '/')
      if (entry.isDirectory()) entries[`${path}/`] = new Uint8Array()
      else entries[path] = this.read(path) as Buffer
    }
    for (const path of this.own.keys()) entries[path] = this.read(path) as Buffer
    return zipSync(entries, { level: 1 })
  }
}
