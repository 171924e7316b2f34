import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import type { Plugin } from 'vite'

/**
 * Pages import `app`. All of it would be much to load for one page, so the build leads each name to the door of its
 * folder, "app/cart.js" for one. A page that the server adds may import `app` as a whole.
 */
const src = fileURLToPath(new URL('../src', import.meta.url))

/** What stands behind one door, since every start needs it. */
const START = ['kernel', 'nav', 'shop', 'customer', 'home', 'notifications', 'main']
/** Files of these folders that no start needs. They come with the first feature that does. */
const LATER = ['kernel/area', 'kernel/script', 'nav/flow', 'shop/tracking']

function doorOf(file: string) {
  const [path] = file.split('.', 1)
  const [folder] = path.split('/', 1)
  return LATER.includes(path) ? 'later' : START.includes(folder) ? 'start' : folder
}

const EXPORTS = /^export \{([^}]*)\} from '\.\/([^/]+)([^']*)'/gm
const listed = (names: string) =>
  names
    .split(',')
    .map(name => name.trim())
    .filter(name => name && !name.startsWith('type '))

const NAME = 'door:'
const doors = new Map<string, string[]>()
const doorOfName = new Map<string, string>()

function readDoors() {
  doors.clear()
  doorOfName.clear()
  for (const [, list, folder, file] of readFileSync(join(src, 'app.ts'), 'utf8').matchAll(EXPORTS)) {
    const names = listed(list)
    const door = doorOf(folder + file)
    const line = `export { ${names.join(', ')} } from '${join(src, folder)}${file}'`
    if (names.length) doors.set(door, [...(doors.get(door) ?? []), line])
    for (const name of names) doorOfName.set(name.split(' as ').at(-1) as string, door)
  }
}

/** What the build of the app begins with, besides `app` itself. */
export function doorEntries() {
  readDoors()
  return Object.fromEntries([...doors.keys()].map(door => [`js/app/${door}`, NAME + door]))
}

export const doorModules: Plugin = {
  name: 'doors',
  resolveId: id => (id.startsWith(NAME) ? id : undefined),
  load: id => (id.startsWith(NAME) ? doors.get(id.slice(NAME.length))?.join('\n') : undefined),
  // Numbered names would mean something else in the next build, which an open window may get its parts from.
  generateBundle(_, files) {
    for (const file of Object.values(files))
      for (const name of file.type === 'chunk' ? file.exports : [])
        if (/\$\d+$/.test(name)) this.error(`"${name.replace(/\$.*/, '')}" is the name of two things`)
  },
}

function importsOf(names: string[]): string {
  const door = (name: string) => {
    const found = doorOfName.get(name.split(' as ', 1)[0] as string)
    if (!found) throw new Error(`"${name}" is not named in src/app.ts`)
    return found
  }
  return [...new Set(names.map(door))]
    .map(one => `import { ${names.filter(name => door(name) === one).join(', ')} } from 'app/${one}.js'`)
    .join('; ')
}

/** Leads what a page imports from `app` to the doors. */
export const throughDoors: Plugin = {
  name: 'through-doors',
  enforce: 'pre',
  transform: {
    filter: { code: "from 'app'" },
    handler: code => code.replace(/^import \{([^}]*)\} from 'app'/gm, (_, names: string) => importsOf(listed(names))),
  },
}

type Modules = { getModuleInfo(id: string): { importers: readonly string[] } | null }

/** Whether a module comes with one of these, also by others in between. What is imported by `import()` does not. */
function comesWith(isDoor: (id: string) => boolean) {
  const known = new Map<string, boolean>()
  return function comes(id: string, modules: Modules): boolean {
    if (!known.has(id)) {
      known.set(id, isDoor(id))
      const importers = modules.getModuleInfo(id)?.importers ?? []
      if (importers.some(importer => comes(importer, modules))) known.set(id, true)
    }
    return !!known.get(id)
  }
}

/** Everything that the start needs is one file; the rest of a folder is another, which comes with its first use. */
export function partsByFolder() {
  const isForStart = comesWith(id => id === `${NAME}start`)
  const isForPages = comesWith(id => id.startsWith(NAME))
  return (id: string, modules: Modules): string | null => {
    if (isForStart(id, modules)) return 'start'
    if (id.startsWith(NAME)) return id.slice(NAME.length)
    const isPart = isForPages(id, modules) && id.startsWith(src) && !id.includes('node_modules')
    return isPart ? doorOf(id.slice(src.length + 1)) : null
  }
}
