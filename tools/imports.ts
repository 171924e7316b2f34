import { readdirSync, readFileSync } from 'node:fs'
import { join, posix } from 'node:path'
import { fileURLToPath } from 'node:url'

/** Imports run one way: a folder imports itself and the folders before it. Features stand between `start` and `main`. */
const LOWER = ['kernel', 'nav', 'widgets', 'start']
const rank = (folder: string) => {
  const at = LOWER.indexOf(folder)
  return at >= 0 ? at : folder === 'main' ? LOWER.length + 1 : LOWER.length
}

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
  return rank(folderOf(path)) > rank(folderOf(file))
    ? `"${folderOf(file)}" stands below "${folderOf(path)}"`
    : undefined
}

export function checkImports(src = fileURLToPath(new URL('../src', import.meta.url))): string[] {
  const files = readdirSync(src, { recursive: true, encoding: 'utf8' }).map(file => file.replaceAll('\\', '/'))
  return files
    .filter(file => /(?<!\.test)\.tsx?$/.test(file))
    .flatMap(file => {
      const text = readFileSync(join(src, file), 'utf8')
      return [...text.matchAll(/(?:\bfrom|\bimport)\s*\(?\s*['"]([^'"]+)['"]/g)].flatMap(([, target]) => {
        const wrong = wrongImport(file, target)
        return wrong ? [`src/${file}: imports "${target}", but ${wrong}`] : []
      })
    })
}
