/*
 * Turns the mouse wheel on the home page until the lower edge of its last tile is at 844 or
 * higher, so that nothing keeps it out of reach.
 */
import { expect } from 'vitest'
import { KINDS, soon, test } from './app'

test.for(KINDS)('a finger reaches the last tile of the %s', async (kind, { open }) => {
  const page = await open(kind)
  await page.mouse.move(200, 500)
  const bottom = async () => {
    // What covers the start takes the first ones.
    await page.mouse.wheel(0, 2_000)
    const box = await page.locator('.tile').last().boundingBox()
    return box && box.y + box.height
  }
  await soon(async () => expect(await bottom()).toBeLessThanOrEqual(844))
})
