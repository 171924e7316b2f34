import { readdirSync, readFileSync } from 'node:fs'
import { join, posix } from 'node:path'
import { fileURLToPath } from 'node:url'
import { FEATURES } from '../src/features'

/** Imports run one way: a folder imports itself and the folders before it. */
const ORDER = ['kernel', 'nav', 'widgets', 'shop', ...FEATURES, 'main']

const folderOf = (path: string) => path.split('/')[0]

/** What is wrong with one import, if anything. Paths are relative to `src`. */
export function wrongImport(file: string, target: string): string | undefined {
  const isPage = /^[^/]+\/pages\//.test(file)
  if (isPage) return target === 'app' || target === 'vue' ? undefined : 'a page imports only "app" and "vue"'
  if (target === 'app') return file === 'main.ts' ? undefined : 'only pages import "app"'
  if (!target.startsWith('.') || !file.includes('/')) return undefined
  const path = posix.join(posix.dirname(file), target)
  if (path.startsWith('..'))
    return /^\.\.\/(host|public)\//.test(path) ? undefined : 'only src, host and public belong to the app'
  const [here, there] = [file, path].map(name => ORDER.indexOf(folderOf(name)))
  return there > here && here >= 0 ? `"${folderOf(file)}" stands before "${folderOf(path)}"` : undefined
}

export function checkImports(src = fileURLToPath(new URL('../src', import.meta.url))): string[] {
  const files = readdirSync(src, { recursive: true, encoding: 'utf8' }).map(file => file.replaceAll('\\', '/'))
  const programs = files.filter(file => /(?<!\.test)\.tsx?$/.test(file))
  const folders = new Set(programs.filter(file => file.includes('/')).map(folderOf))
  const missing = [...folders]
    .filter(folder => !ORDER.includes(folder))
    .map(folder => `src/${folder}: has no place in src/features.ts yet`)
  const wrong = programs.flatMap(file => {
    const text = readFileSync(join(src, file), 'utf8')
    return [...text.matchAll(/(?:\bfrom|\bimport)\s*\(?\s*['"]([^'"]+)['"]/g)].flatMap(([, target]) => {
      const wrong = wrongImport(file, target)
      return wrong ? [`src/${file}: imports "${target}", but ${wrong}`] : []
    })
  })
  return [...missing, ...wrong]
}
