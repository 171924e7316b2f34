/*
 * Takes four pictures of the app in a phone-sized window: on opening, at "Continua", during a
 * download and after it has failed. The service's answer is swapped before the click that asks for
 * it.
 */
import { chromium } from 'playwright-core'
import { createDevice } from '../host/server.ts'
import { archiveService, buildPackage, zip } from './device/fixture.ts'

const { dist, content } = await buildPackage()
const service = await archiveService()
const device = await createDevice({ service: service.url, dist, build: { BUILD_DATE_TIME: '2026-12-01T00:00:00' } })
const browser = await chromium.launch({ executablePath: '/usr/bin/chromium', args: ['--no-sandbox'] })
const context = await browser.newContext({ viewport: { width: 390, height: 844 } })
const page = await context.newPage()
await page.goto(device.url)
await page.screenshot({ path: '/tmp/s0.png' })
await page.getByText('Continua').waitFor()
await page.screenshot({ path: '/tmp/s1.png' })
// The full length is announced but only 60 percent sent, 600 of 1000 bytes, before the connection
// drops after 1.5 seconds.
service.answer = r => {
  const z = zip(content())
  r.writeHead(200, { 'content-length': z.length })
  r.write(z.subarray(0, z.length * 0.6))
  setTimeout(() => r.destroy(), 1500)
}
await page.getByText('Continua').click()
await page.waitForTimeout(1800)
await page.screenshot({ path: '/tmp/s2.png' })
await page.getByText('riprova').waitFor()
await page.screenshot({ path: '/tmp/s3.png' })
await browser.close()
await device.close()
service.close()
