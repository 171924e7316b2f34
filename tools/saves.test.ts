/*
 * Runs the generator of saves against a real temporary folder, one save at a time, and compares
 * the paths it yields.
 */
import { mkdirSync, mkdtempSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { saves } from './saves'

test('every save is seen, also of a replaced file and in a new folder', async () => {
  const root = mkdtempSync(join(tmpdir(), 'saves-'))
  const seen = saves(root)
  const after = async (save: () => void) => {
    // Asked for before the save: the generator sets up its watchers only when next is first
    // called, and would miss an earlier write.
    const next = seen.next()
    save()
    return ((await next).value as string[]).map(file => file.slice(root.length + 1).replaceAll('\\', '/')).sort()
  }
  const file = join(root, 'page.tsx')
  const replace = () => {
    writeFileSync(join(root, '.page.swp'), 'new')
    renameSync(join(root, '.page.swp'), file)
  }
  expect(await after(() => writeFileSync(file, 'first'))).toEqual(['page.tsx'])
  expect(await after(replace)).toEqual(['page.tsx'])
  expect(await after(() => writeFileSync(file, 'again'))).toEqual(['page.tsx'])
  // Only the root is watched at this moment, so hours is reported without pages; the next step
  // shows that both are watched afterwards.
  expect(await after(() => mkdirSync(join(root, 'hours/pages'), { recursive: true }))).toEqual(['hours'])
  expect(await after(() => writeFileSync(join(root, 'hours/pages/hours.tsx'), ''))).toEqual(['hours/pages/hours.tsx'])
  rmSync(root, { recursive: true })
})
