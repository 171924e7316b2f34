/*
 * Builds an app package from the shell and host sources, and gives tests a browser page, a local
 * web server with an answer they choose, and a way to start a device that serves the package to
 * the page. The package is slow to build and is shared by a test file, while the other parts are
 * new for each test. Nothing runs on the page until the test calls `open`, so answers can be set
 * before that. Each fixture clears up what it made after its `use` returns.
 */
import { cpSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { zipSync } from 'fflate'
import type { Page } from 'playwright-core'
import { build } from 'vite'
import { createDevice } from '../../host/server'
import type { Build } from '../../shell/constants'
import { browserTest } from '../browser'

export type Content = Record<string, string>

/** The smallest web content that the loader accepts. Its home page says which version of the content runs. */
export function smallContent(loader: string, changes: Content = {}): Content {
  // `changes` comes last, so a test replaces a file by giving its path, or adds one with a new
  // path.
  const files: Content = {
    'lumen_versione.txt': '5.9.1',
    'js/init.js': loader,
    'morvik/index.html': `<!doctype html><html><head><!--<lumeninit scripts="2" />--><!--<lumeninitremove>-->
      <script src="/host.js"></script><!--</lumeninitremove>-->
      <script type="importmap">{"imports":{"app":"./js/app.js","app/start.js":"./js/app.js"}}</script>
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
  // Made after the changes are in, so added files are listed too. The list does not name itself or
  // the log, which join the content in the next line.
  const times = Object.fromEntries(Object.keys(files).map(name => [name, '2027-01-01 10:00:00']))
  return { ...files, 'update_lumenpass_version.json': JSON.stringify(times), 'download14.log': 'ok14' }
}

export const zip = (content: Content) =>
  Buffer.from(zipSync(Object.fromEntries(Object.entries(content).map(([name, text]) => [name, Buffer.from(text)]))))

/** An app package with the real shell, loader and device, and the small content. */
async function buildPackage() {
  const dist = mkdtempSync(join(tmpdir(), 'package-'))
  // Builds one entry into a single plain script. A slash in `name` becomes a folder:
  // `www/js/xkrnl` ends up as `www/js/xkrnl.js` under `dist`. `emptyOutDir` has to stay off, as
  // four builds write into the same folder at the same time and would delete each other's output.
  const classic = (name: string, entry: string) =>
    build({
      configFile: false,
      logLevel: 'error',
      publicDir: false,
      define: { __CONTENT_VERSION__: '"5.9.1"' },
      build: {
        outDir: dist,
        emptyOutDir: false,
        rolldownOptions: { input: { [name]: entry }, output: { format: 'iife', entryFileNames: '[name].js' } },
      },
    })
  await Promise.all([
    classic('init', 'shell/init.ts'),
    classic('www/js/xkrnl', 'shell/xkrnl.ts'),
    classic('host', 'host/chromium/host.ts'),
    classic('sw', 'host/chromium/sw.ts'),
  ])
  // Can be read once the builds are done. The built loader is then put into the content as
  // `js/init.js`.
  const loader = readFileSync(join(dist, 'init.js'), 'utf8')
  const content = (changes?: Content) => smallContent(loader, changes)
  for (const name of ['index.html', 'img']) cpSync(join('shell', name), join(dist, 'www', name), { recursive: true })
  cpSync('shell/build.js', join(dist, 'www/js/build.js'))
  // The paths of the content start below `www/morvik`, so its `morvik/index.html` lands in
  // `www/morvik/morvik/index.html`.
  for (const [name, text] of Object.entries(content())) {
    const path = join(dist, 'www/morvik', name)
    mkdirSync(dirname(path), { recursive: true })
    writeFileSync(path, text)
  }
  return { dist, content }
}

/** A server whose one answer a test sets as it likes. */
async function startService() {
  const service = {
    url: '',
    asked: [] as string[],
    // Until a test sets an answer, a request is noted but not ended, so the page waits for it as
    // for a silent server.
    respond: (_: ServerResponse, _request: IncomingMessage): unknown => undefined,
    // Sets the answer for every request from now on, whatever its path, until the next change. It
    // goes through `service`, not `this`, so it also works when taken out of the object.
    answer(body: string | Buffer, status = 200) {
      service.respond = response => response.writeHead(status, { 'content-length': body.length }).end(body)
    },
    // `server` is declared further down, which is fine because this runs later. Without
    // `closeAllConnections`, a request left without an answer would hold the server open.
    close: () => void server.close().closeAllConnections(),
  }
  const server = createServer((request, response) => {
    service.asked.push(request.url ?? '')
    // Lets a page from another origin, such as the device's, read the answer.
    response.setHeader('access-control-allow-origin', '*')
    service.respond(response, request)
  })
  // Port 0 has the system pick a free one, so test files can run side by side. The port is known
  // once the server listens, which is why `url` is filled in afterwards.
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve))
  service.url = `http://localhost:${(server.address() as AddressInfo).port}`
  return service
}

export type Service = Awaited<ReturnType<typeof startService>>

interface Shared {
  built: Awaited<ReturnType<typeof buildPackage>>
}
interface Phone {
  service: Service
  page: Page
  /** Starts the app for the first time. */
  open(build?: Partial<Build>): Promise<void>
}

/** Every test has a new phone, and a service host of its own. */
export const test = browserTest.extend<Shared & Phone>({
  built: [
    // biome-ignore lint/correctness/noEmptyPattern: the test runner reads the names from it
    async ({}, use) => {
      const built = await buildPackage()
      await use(built)
      // `recursive` is needed because the folder still holds the whole package.
      rmSync(built.dist, { recursive: true })
    },
    { scope: 'file' },
  ],
  // biome-ignore lint/correctness/noEmptyPattern: as above
  service: async ({}, use) => {
    const service = await startService()
    await use(service)
    service.close()
  },
  page: async ({ browser }, use) => {
    const context = await browser.newContext({ viewport: { width: 390, height: 844 } })
    await use(await context.newPage())
    await context.close()
  },
  open: async ({ built, service, page }, use) => {
    // Does nothing at first, so that a test which never calls `open` can still be cleared up.
    let close = async () => {}
    await use(async build => {
      const device = await createDevice({ service: service.url, dist: built.dist, build })
      close = device.close
      await page.goto(device.url)
    })
    await close()
  },
})
