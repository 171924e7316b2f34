import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import type { Browser, Page } from 'playwright-core'
import { createDevice } from '../../host/server'

/** Everything that an app has on its device. */
interface Snapshot {
  folders: string[]
  files: [path: string, size: number][]
  /** The bytes of all files, one after the other, as base64. */
  bytes: string
  marks: Record<string, string>
}

/** The content names the service host of its device in this file. */
const NAMES_SERVICE = '.tarvello/morvik/morvik/js/env.js'

export const takeSnapshot = (page: Page): Promise<Snapshot> =>
  page.evaluate(async () => {
    const folders: string[] = []
    const files: [string, File][] = []
    const walk = async (folder: FileSystemDirectoryHandle, path: string) => {
      for await (const [name, entry] of folder.entries()) {
        if (entry instanceof FileSystemFileHandle) files.push([path + name, await entry.getFile()])
        else {
          folders.push(path + name)
          await walk(entry as FileSystemDirectoryHandle, `${path}${name}/`)
        }
      }
    }
    await walk(await navigator.storage.getDirectory(), '')
    const reader = new FileReader()
    reader.readAsDataURL(new Blob(files.map(([, file]) => file)))
    await new Promise(resolve => reader.addEventListener('load', resolve))
    // Every device has a record of its own.
    const { device_record, ...marks } = localStorage
    const bytes = String(reader.result).replace(/.*,/, '')
    return { folders, files: files.map(([path, { size }]) => [path, size]), bytes, marks }
  })

/** Installs the app, and takes the power away before it starts. */
async function install(browser: Browser) {
  const page = await browser.newPage()
  const device = await createDevice({ service: 'http://localhost:4100' })
  await page.goto(device.url)
  await page.getByRole('button', { name: 'Continua' }).waitFor()
  await page.evaluate(
    () =>
      new Promise<void>(installed => {
        Object(window.host).excludeFromBackup = () => {
          installed()
          throw new Error('no power')
        }
        document.querySelector<HTMLElement>('#tr_entra button')?.click()
      }),
  )
  const snapshot = await takeSnapshot(page)
  await page.close()
  await device.close()
  return snapshot
}

/**
 * Installs the app once, and puts what that leaves onto any number of new devices: each has ninety files, and the app
 * itself takes five times as long to write them.
 */
export async function createInstaller(browser: Browser) {
  const { bytes, ...rest } = await install(browser)
  const body = Buffer.from(bytes, 'base64')
  const server = createServer((_, response) =>
    response.writeHead(200, { 'access-control-allow-origin': '*' }).end(body),
  )
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve))
  const source = `http://localhost:${(server.address() as AddressInfo).port}`

  return {
    /** `url` is the device's. Leaves the page there, on a picture. */
    async install(page: Page, url: string) {
      await page.goto(new URL('img/logo.webp', url).href)
      await page.evaluate(
        async ({ source, folders, files, marks, NAMES_SERVICE }) => {
          const registered = navigator.serviceWorker.register('/sw.js', { updateViaCache: 'none' })
          Object.assign(localStorage, marks)
          const known = new Map([['', await navigator.storage.getDirectory()]])
          const place = (path: string) => {
            const [, folder = '', name = ''] = /^(?:(.*)\/)?(.*)$/.exec(path) ?? []
            return { folder: known.get(folder) as FileSystemDirectoryHandle, name }
          }
          for (const path of folders) {
            const { folder, name } = place(path)
            known.set(path, await folder.getDirectoryHandle(name, { create: true }))
          }
          const load = async (address: string) => (await fetch(address)).arrayBuffer()
          const bytes = await load(source)
          const ownAddress = await load('/www/morvik/morvik/js/env.js')
          let end = 0
          const write = async ([path, size]: [string, number]) => {
            end += size
            const data = path === NAMES_SERVICE ? ownAddress : new Uint8Array(bytes, end - size, size)
            const { folder, name } = place(path)
            const stream = await (await folder.getFileHandle(name, { create: true })).createWritable()
            await stream.write(data)
            await stream.close()
          }
          await Promise.all(files.map(write))
          await registered
          await navigator.serviceWorker.ready
        },
        { ...rest, source, NAMES_SERVICE },
      )
    },
    close: () => void server.close().closeAllConnections(),
  }
}
