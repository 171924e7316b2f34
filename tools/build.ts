import {
  cpSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  utimesSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join, resolve } from 'node:path'
import { fileURLToPath } from 'node:url'
import { build, type Plugin } from 'vite'
import { COMPLETE, COMPLETE_MARKER, VERSION_MAP } from '../host/content'
import { doorEntries, doorModules, partsByFolder, throughDoors } from './doors'
import { iconSheet, kitStyles, styleSheet } from './styles'

/** Package and loader agree on it: a start with content of another form begins anew. */
const CONTENT_VERSION = '5.9.1'

const root = fileURLToPath(new URL('..', import.meta.url))
const at = (...path: string[]) => resolve(root, ...path)

function filesBelow(folder: string): string[] {
  if (!existsSync(folder)) return []
  return readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter(entry => entry.isFile())
    .map(entry =>
      join(entry.parentPath, entry.name)
        .slice(folder.length + 1)
        .replaceAll('\\', '/'),
    )
    .sort()
}

async function bundle(
  outDir: string,
  input: Record<string, string>,
  options: {
    format?: 'es' | 'iife'
    external?: (string | RegExp)[]
    plugins?: Plugin[]
    parts?: ReturnType<typeof partsByFolder>
  } = {},
) {
  await build({
    configFile: false,
    root,
    logLevel: 'warn',
    clearScreen: false,
    publicDir: false,
    base: './',
    define: {
      'process.env.NODE_ENV': '"production"',
      __VUE_OPTIONS_API__: 'false',
      __VUE_PROD_DEVTOOLS__: 'false',
      __VUE_PROD_HYDRATION_MISMATCH_DETAILS__: 'false',
      __CONTENT_VERSION__: JSON.stringify(CONTENT_VERSION),
    },
    oxc: { jsx: { runtime: 'automatic', importSource: 'vue' } },
    plugins: [kitStyles, options.plugins],
    build: {
      outDir,
      emptyOutDir: false,
      target: 'es2022',
      modulePreload: false,
      rolldownOptions: {
        input,
        // A busy machine is slow, and no plugin's fault.
        checks: { bundlerTimings: false },
        external: options.external ?? [],
        preserveEntrySignatures: options.parts ? 'allow-extension' : 'strict',
        output: {
          format: options.format ?? 'es',
          entryFileNames: '[name].js',
          // Names stay the same from build to build: an update replaces files, it never deletes one.
          chunkFileNames: 'js/parts/[name].js',
          // A window of the web version may be older than the part that it asks for: only real names fit or fail.
          minifyInternalExports: false,
          codeSplitting: options.parts && {
            includeDependenciesRecursively: false,
            groups: [{ name: options.parts }],
          },
          assetFileNames: 'css/[name][extname]',
        },
      },
    },
  })
}

/** Pages are modules of their own, which import only `app` and `vue`. */
function pageEntries(folder: string) {
  const entries: Record<string, string> = {}
  for (const file of filesBelow(at(folder))) {
    const name = /^[^/]+\/pages\/(.+)\.tsx$/.exec(file)?.[1]
    if (name && entries[name]) throw new Error(`${at(folder, file)} has the address of ${entries[name]}`)
    if (name) entries[name] = at(folder, file)
  }
  return entries
}

/** Writes only what has changed, so that the times in the version map name real changes. */
function sync(from: string, to: string, keep: (path: string) => boolean = () => false) {
  const files = filesBelow(from)
  for (const file of files) {
    const bytes = readFileSync(join(from, file))
    const target = join(to, file)
    if (existsSync(target) && readFileSync(target).equals(bytes)) continue
    const before = statSync(target, { throwIfNoEntry: false })?.mtimeMs ?? 0
    mkdirSync(dirname(target), { recursive: true })
    writeFileSync(target, bytes)
    // The version map has whole seconds, and two builds in a row must still differ.
    const time = new Date(Math.max(Date.now(), before + 1000))
    utimesSync(target, time, time)
  }
  const wanted = new Set(files)
  for (const file of filesBelow(to)) if (!wanted.has(file) && !keep(file)) rmSync(join(to, file))
}

function versionMap(content: string) {
  const map: Record<string, string> = {}
  for (const file of filesBelow(content))
    if (file !== VERSION_MAP && file !== COMPLETE_MARKER)
      map[file] = statSync(join(content, file)).mtime.toISOString().slice(0, 19).replace('T', ' ')
  return JSON.stringify(map, null, 1)
}

export async function buildAll() {
  const stage = mkdtempSync(join(tmpdir(), 'lumenpass-'))
  const content = join(stage, 'content')
  const web = join(content, 'morvik')
  const shell = join(stage, 'package')
  const shared = ['vue', 'vue/jsx-runtime']
  const external = [...shared, /^app\b/]
  const shopPages = join(stage, 'shop')
  const bundles = [
    bundle(web, { 'js/vue': at('src/vue.ts') }),
    bundle(
      web,
      { 'js/app': at('src/app.ts'), ...doorEntries() },
      { external: shared, plugins: [doorModules], parts: partsByFolder() },
    ),
    bundle(web, { 'js/start': at('src/main.ts'), ...pageEntries('src') }, { external, plugins: [throughDoors] }),
    // Every version of the app opens these, also those without doors.
    bundle(shopPages, pageEntries('backend'), { external }),
    bundle(content, { 'js/init': at('shell/init.ts') }, { format: 'iife' }),
    bundle(shell, { 'www/js/xkrnl': at('shell/xkrnl.ts') }, { format: 'iife' }),
    bundle(shell, { host: at('host/chromium/host.ts') }, { format: 'iife' }),
    bundle(shell, { sw: at('host/chromium/sw.ts') }, { format: 'iife' }),
  ]
  // One that fails leaves nothing behind: neither its files nor others that are still at work.
  await Promise.allSettled(bundles)
  await Promise.all(bundles).catch(error => {
    rmSync(stage, { recursive: true })
    throw error
  })

  cpSync(at('public'), web, { recursive: true })
  cpSync(at('src/index.html'), join(web, 'index.html'))
  writeFileSync(join(web, 'css/index.css'), styleSheet())
  cpSync(at('node_modules/@fortawesome/fontawesome-free/webfonts'), join(web, 'css/icons/webfonts'), {
    recursive: true,
  })
  mkdirSync(join(web, 'css/icons/css'))
  writeFileSync(join(web, 'css/icons/css/all.css'), iconSheet())
  writeFileSync(join(content, 'lumen_versione.txt'), CONTENT_VERSION)
  writeFileSync(join(content, COMPLETE_MARKER), COMPLETE)

  const packaged = at('dist/content')
  sync(content, packaged, file => file === VERSION_MAP)
  const map = versionMap(packaged)
  const mapFile = join(packaged, VERSION_MAP)
  if (!existsSync(mapFile) || readFileSync(mapFile, 'utf8') !== map) writeFileSync(mapFile, map)

  for (const file of filesBelow(at('shell')))
    if (!/\.(ts|js)$/.test(file)) cpSync(at('shell', file), join(shell, 'www', file))
  // The shell takes its own copy of the content only while the package is new.
  const now = new Date(Date.now() - new Date().getTimezoneOffset() * 60_000).toISOString().slice(0, 19)
  const constants = readFileSync(at('shell/build.js'), 'utf8').replace(/(BUILD_DATE_TIME: )'.*'/, `$1'${now}'`)
  writeFileSync(join(shell, 'www/js/build.js'), constants)
  cpSync(packaged, join(shell, 'www/morvik'), { recursive: true })
  sync(shell, at('dist/package'))
  sync(shopPages, at('dist/shop'))
  rmSync(stage, { recursive: true })
}

if (process.argv[1]?.endsWith('build.ts')) {
  const start = performance.now()
  await buildAll()
  console.log(
    `Built in ${((performance.now() - start) / 1000).toFixed(1)} s: dist/package (the app), dist/content (its content)`,
  )
}
