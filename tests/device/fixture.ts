import { cpSync, mkdirSync, mkdtempSync, writeFileSync } from 'node:fs'
import { createServer, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { zipSync } from 'fflate'
import { chromium } from 'playwright-core'
import { build } from 'vite'
import { findBrowser } from '../../tools/browser.mjs'

export type Content = Record<string, string>

/** The smallest web content that the loader accepts. Its home page says which version of the content runs. */
export function smallContent(loader: string, changes: Content = {}): Content {
  const files: Content = {
    'lumen_versione.txt': '5.9.1',
    'js/init.js': loader,
    'morvik/index.html': `<!doctype html><html><head><!--<lumeninit scripts="2" />--><!--<lumeninitremove>-->
      <script src="/host.js"></script><!--</lumeninitremove>-->
      <script type="importmap">{"imports":{"app":"./js/app.js"}}</script>
      <link rel="stylesheet" href="css/index.css">
      <script type="module" src="js/first.js"></script><script type="module" src="js/second.js"></script></head>
      <body><h1></h1><img src="images/dot.svg" alt=""></body></html>`,
    'morvik/js/first.js': 'globalThis.order = ["first"]',
    'morvik/js/second.js': 'import "app"; order.push("second")',
    'morvik/js/app.js': `import { name } from './name.js'
      export function lumeninit_loaded() {
        document.querySelector('h1').textContent = name
        document.getElementById('splash').remove()
        shell.backEnabled = false
        shell.loadComplete = true
      }`,
    'morvik/js/name.js': 'export const name = "packaged"',
    'morvik/css/index.css': 'h1 { color: rgb(1, 2, 3) }',
    'morvik/images/dot.svg': '<svg xmlns="http://www.w3.org/2000/svg" width="7" height="7"/>',
    ...changes,
  }
  const times = Object.fromEntries(Object.keys(files).map(name => [name, '2027-01-01 10:00:00']))
  return { ...files, 'update_lumenpass_version.json': JSON.stringify(times), 'download14.log': 'ok14' }
}

export const zip = (content: Content) =>
  Buffer.from(zipSync(Object.fromEntries(Object.entries(content).map(([name, text]) => [name, Buffer.from(text)]))))

/** An app package with the real shell, loader and device, and the small content. */
export async function buildPackage() {
  const out = mkdtempSync(join(tmpdir(), 'package-'))
  const classic = (name: string, entry: string) =>
    build({
      configFile: false,
      logLevel: 'error',
      publicDir: false,
      define: { __CONTENT_VERSION__: '"5.9.1"' },
      build: {
        outDir: out,
        emptyOutDir: false,
        write: name !== 'init',
        rolldownOptions: { input: { [name]: entry }, output: { format: 'iife', entryFileNames: '[name].js' } },
      },
    })
  const [loader] = await Promise.all([
    classic('init', 'shell/init.ts'),
    classic('www/js/xkrnl', 'shell/xkrnl.ts'),
    classic('host', 'host/chromium/host.ts'),
    classic('sw', 'host/chromium/sw.ts'),
  ])
  const { output } = loader as { output: [{ code: string }] }
  const content = (changes?: Content) => smallContent(output[0].code, changes)
  for (const name of ['index.html', 'img']) cpSync(join('shell', name), join(out, 'www', name), { recursive: true })
  cpSync('shell/build.js', join(out, 'www/js/build.js'))
  for (const [name, text] of Object.entries(content())) {
    const path = join(out, 'www/morvik', name)
    mkdirSync(dirname(path), { recursive: true })
    writeFileSync(path, text)
  }
  return { dist: out, content }
}

/** A service host whose archive service answers as each test says. */
export async function archiveService() {
  const service = {
    url: '',
    asked: [] as string[],
    answer: (response: ServerResponse) => void response.writeHead(500).end(),
    close: () => void server.close().closeAllConnections(),
  }
  const server = createServer((request, response) => {
    service.asked.push(request.url ?? '')
    response.setHeader('access-control-allow-origin', '*')
    service.answer(response)
  })
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve))
  service.url = `http://localhost:${(server.address() as AddressInfo).port}`
  return service
}

/** A phone's browser; every context made from it is a new phone. */
export const launch = () => chromium.launch({ executablePath: findBrowser() })
export const PHONE = { viewport: { width: 390, height: 844 } }
