/*
 * Finds the imports that break the layering of src and backend. checkImports walks both trees,
 * reads the import targets out of each program's text and hands them to the rule of that tree,
 * which returns a reason or undefined. Both rules join a relative target to the importing file's
 * folder, then compare the places of the two folders in an ordered list. The result is a list of
 * messages, empty when nothing is wrong.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { posix } from 'node:path'
import { DOMAINS } from '../backend/domains'
import { FEATURES } from '../src/features'

/** Imports run one way: a folder imports itself and the folders before it. */
const ORDER = ['kernel', 'nav', 'widgets', 'shop', ...FEATURES, 'main']

const folderOf = (path: string) => path.split('/')[0]

const isBefore = (order: readonly string[], file: string, path: string) => {
  const [here, there] = [file, path].map(name => order.indexOf(folderOf(name)))
  // A folder without a place has index -1 and passes here, as importer and as target. With kernel
  // at 0, an import of nav at 1 gives 1 > 0 and is refused.
  return there > here && here >= 0 ? `"${folderOf(file)}" stands before "${folderOf(path)}"` : undefined
}

/** What is wrong with one import, if anything. Paths are relative to `src`. */
export function wrongImport(file: string, target: string): string | undefined {
  const isPage = /^[^/]+\/pages\//.test(file)
  if (isPage) return target === 'app' || target === 'vue' ? undefined : 'a page imports only "app" and "vue"'
  if (target === 'app') return file === 'main.ts' ? undefined : 'only pages import "app"'
  if (!target.startsWith('.') || !file.includes('/')) return undefined
  const path = posix.join(posix.dirname(file), target)
  // From kernel/files.ts, ../../host/paths joins to ../host/paths and passes, while
  // ../../backend/index becomes ../backend/index and is refused.
  if (path.startsWith('..'))
    return /^\.\.\/(host|public)\//.test(path) ? undefined : 'only src, host and public belong to the app'
  return isBefore(ORDER, file, path)
}

/** The same below `backend`: nobody imports a service, which may ask the rules of every domain. */
export function wrongInBackend(file: string, target: string): string | undefined {
  if (!target.startsWith('.')) return undefined
  const path = posix.join(posix.dirname(file), target).replace('../backend/', '')
  // Must come before the exemptions below, or index.ts and the services themselves could import a
  // service.
  if (/^[^/]+\/services\//.test(path)) return 'nobody imports a service'
  if (path.startsWith('..') || !file.includes('/') || /^[^/]+\/services\//.test(file)) return undefined
  return DOMAINS.includes(folderOf(path)) ? isBefore(DOMAINS, file, path) : 'no domain imports what puts them together'
}

const programsOf = (folder: string) =>
  readdirSync(new URL(`../${folder}`, import.meta.url), { recursive: true, encoding: 'utf8' })
    .map(file => file.replaceAll('\\', '/'))
    .filter(file => /(?<!\.test)\.tsx?$/.test(file))
    .map(file => {
      const text = readFileSync(new URL(`../${folder}/${file}`, import.meta.url), 'utf8')
      // Matches static, bare and dynamic imports whose target is a literal. It reads plain text,
      // so an import inside a comment counts too.
      const imports = text.matchAll(/(?:\bfrom|\bimport)\s*\(?\s*['"`]([^'"`]+)['"`]/g)
      return { file, targets: Array.from(imports, ([, target]) => target) }
    })

function check(folder: string, order: readonly string[], list: string, wrong: typeof wrongImport): string[] {
  const programs = programsOf(folder)
  const folders = new Set(programs.filter(({ file }) => file.includes('/')).map(({ file }) => folderOf(file)))
  const missing = [...folders].filter(name => !order.includes(name))
  return [
    ...missing.map(name => `${folder}/${name}: has no place in ${list} yet`),
    ...programs.flatMap(({ file, targets }) =>
      targets.flatMap(target => {
        const reason = wrong(file, target)
        return reason ? [`${folder}/${file}: imports "${target}", but ${reason}`] : []
      }),
    ),
  ]
}

export const checkImports = () => [
  ...check('src', ORDER, 'src/features.ts', wrongImport),
  ...check('backend', DOMAINS, 'backend/domains.ts', wrongInBackend),
]
