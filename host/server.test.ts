/*
 * Serves a throwaway package folder over real HTTP and checks how the service address is rewritten
 * on the way out.
 */
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test } from 'vitest'
import { createDevice } from './server'

const dist = await mkdtemp(join(tmpdir(), 'package-'))
afterAll(() => rm(dist, { recursive: true }))

test('the package names the service host whole, also when its port begins like the one it was built for', async () => {
  await mkdir(join(dist, 'www/js'), { recursive: true })
  await writeFile(join(dist, 'www/js/build.js'), "BUILD = ['http://localhost:4100/app', 'localhost:4100']")
  // Replacing the full address first and the bare host in a second pass could turn 41005 into
  // 410055.
  const device = await createDevice({ service: 'http://localhost:41005', dist })
  const text = await (await fetch(new URL('js/build.js', device.url))).text()
  await device.close()
  expect(text).toContain("['http://localhost:41005/app', 'localhost:41005']")
})
