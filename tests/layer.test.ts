/*
 * Checks the two things that are laid over a page, the bottom sheet from overlayShow and the
 * picture gallery from zoom_image; both are found as #carrello and count as closed once that
 * element has left the document. The first group runs over the kinds in KINDS, while the fit of a
 * single picture is tried on the web. In the gallery test the steps build on one another: a zoomed
 * picture takes the swipe for itself, so it has to be made whole before the gallery can move on.
 */
import type { Page } from 'playwright-core'
import { describe, expect } from 'vitest'
import { home, inApp, KINDS, settled, soon, test } from './app'

const layer = (page: Page) => page.locator('#carrello')
const gone = (page: Page) => layer(page).waitFor({ state: 'detached' })
const focused = (page: Page) => page.evaluate(() => document.activeElement?.textContent)

/** A tile that opens something else than its page. */
const onTile = (page: Page, work: string) =>
  page.evaluate(`import('app').then(app => document.querySelector('.tile').addEventListener('click', event => {
    event.stopPropagation()
    ;(${work})(app)
  }, true))`)

describe.concurrent.for(KINDS)('over the %s', kind => {
  test('the bottom sheet is replaced while open, and closed by its band, by Escape and by back', async ({ open }) => {
    const page = await open(kind)
    // The work travels as source text, because onTile pastes it into the script it evaluates in
    // the page, where it is called with the app module at a click.
    await onTile(
      page,
      `({ overlayShow }) => overlayShow({ html: '<b onclick="alert(1)">Ingredienti</b>', height: 400 })`,
    )
    const tile = page.locator('.tile').first()
    const band = page.getByRole('button', { name: 'annulla' })
    const close: (() => Promise<unknown>)[] = [() => band.click(), () => page.keyboard.press('Escape')]
    // The second press of an impatient finger is no step back.
    const pressTwice = () =>
      page.evaluate(() => {
        window.device?.fire('back')
        window.device?.fire('back')
      })
    if (kind === 'app') close.push(pressTwice)
    for (const way of close) {
      await tile.click()
      await settled(page)
      expect(await page.locator('#carrello_sfondo_bianco').boundingBox()).toMatchObject({ y: 500, height: 344 })
      // The first sheet is still open here. An exact text of 'Allergeni' shows that the new
      // content took the place of the old instead of being added to it.
      await inApp(page, ({ overlayShow }) => overlayShow({ html: 'Allergeni', cancel_style: 'material' }))
      expect(await layer(page).textContent()).toBe('Allergeni')
      await page.keyboard.press('Tab')
      // An empty text means that the focus is on an element without words. Had it fallen to the
      // body, the text of the whole page would come back.
      expect(await focused(page)).toBe('')
      await way()
      await gone(page)
      await soon(async () => expect(await focused(page)).toBe(await tile.textContent()))
      expect(await page.locator('dialog').count()).toBe(0)
    }
  })

  test('pictures are swiped and zoomed, one at a time; a broken one is passed over', async ({ open, backend }) => {
    const page = await open(kind)
    const hand = await page.context().newCDPSession(page)
    type Point = [x: number, y: number]
    /** Moves one finger or two, each from a point to another. */
    async function move(...fingers: [from: Point, to: Point][]) {
      // Places the fingers at a share of their way: half through the swipe from (330, 400) to (40,
      // 404), x is 330 - 290 * 0.5 = 185 and y is 402. The protocol wants an empty list of points
      // at the end of a touch.
      const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', part: number) =>
        hand.send('Input.dispatchTouchEvent', {
          type,
          touchPoints:
            type === 'touchEnd'
              ? []
              : fingers.map(([from, to], id) => ({
                  id,
                  x: from[0] + (to[0] - from[0]) * part,
                  y: from[1] + (to[1] - from[1]) * part,
                })),
        })
      await touch('touchStart', 0)
      // Summed in floating point, ten steps of 0.1 give 0.9999999999999999, so the tenth move
      // still runs and ends at the goal.
      for (let part = 0.1; part <= 1; part += 0.1) {
        await touch('touchMove', part)
        // Faster than any finger, it would fling the gallery two pictures on.
        await page.waitForTimeout(16)
      }
      await touch('touchEnd', 1)
    }
    const swipe = () =>
      move([
        [330, 400],
        [40, 404],
      ])
    // One finger rests while the other goes from about 36 to about 166 pixels away from it.
    const pinch = () =>
      move(
        [
          [200, 400],
          [200, 400],
        ],
        [
          [230, 420],
          [350, 470],
        ],
      )
    const zoomed = () => page.locator('.zoomable').evaluateAll(all => all.map(one => one.matches('.zoomed')))
    const caption = page.locator('#zoom_image_descrizione')

    // The app has what it needs on the device.
    if (kind === 'app') await page.context().setOffline(true)
    await inApp(
      page,
      ({ zoom_image }, url) =>
        zoom_image([
          { src: `${url}/shop/tile-menu.webp`, descrizione: 'Tagliatelle' },
          `${url}/shop/none.svg`,
          'x.svg',
        ]),
      backend.url,
    )
    expect(await caption.textContent()).toBe('Tagliatelle')
    await pinch()
    await soon(async () => expect(await zoomed()).toEqual([true, false]))
    // A finger now moves the picture, not the gallery.
    await swipe()
    await settled(page)
    expect(await caption.textContent()).toBe('Tagliatelle')
    await page.mouse.dblclick(200, 400)
    await soon(async () => expect(await zoomed()).toEqual([false, false]))

    await swipe()
    await soon(async () => expect(await caption.textContent()).toBe(''))
    await page.locator('#zoomable_img_1').hover()
    await page.mouse.wheel(0, -300)
    await soon(async () => expect(await zoomed()).toEqual([false, true, false]))
    await page.keyboard.press('ArrowLeft')
    await soon(async () => expect(await caption.textContent()).toBe('Tagliatelle'))
    await soon(async () => expect(await zoomed()).toEqual([false, false, false]))
    // Left before its zoom has been drawn, a picture is whole again, too.
    await page.evaluate(() => {
      // Both keys go out in a single run of the script, which leaves no frame between them; two
      // calls from the test could.
      for (const key of ['+', 'ArrowRight'])
        document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }))
    })
    await soon(async () => expect(await caption.textContent()).toBe(''))
    await settled(page)
    expect(await zoomed()).toEqual([false, false, false])
    await page.keyboard.press('ArrowLeft')
    await soon(async () => expect(await caption.textContent()).toBe('Tagliatelle'))

    await page.touchscreen.tap(200, 400)
    await caption.waitFor({ state: 'detached' })
    await page.touchscreen.tap(200, 400)
    await page.getByRole('button', { name: 'Chiudi' }).click()
    await gone(page)
    await home(page)
  })
})

test('a single picture fits the screen, whichever way it is held', async ({ open, backend }) => {
  const page = await open('web')
  backend.file('morvik/wide.svg', '<svg xmlns="http://www.w3.org/2000/svg" width="1000" height="500"/>')
  await inApp(page, ({ zoom_image }) => zoom_image({ src: 'wide.svg', descrizione: 'Il cortile' }))
  const picture = page.locator('.zoomable_img_element.loaded')
  for (const [width, height] of [
    [844, 390],
    [390, 844],
  ]) {
    await page.setViewportSize({ width, height })
    // The box of the image is the whole screen, and contain fits the 2:1 drawing inside: 780 x 390
    // on the wide screen (scale 0.78), 390 x 195 on the tall one (0.39).
    await soon(async () => expect(await picture.boundingBox()).toEqual({ x: 0, y: 0, width, height }))
    expect(await picture.evaluate(image => getComputedStyle(image).objectFit)).toBe('contain')
  }
  expect(await page.locator('.carousel-arrow').count()).toBe(0)
  // Another page takes it away.
  await inApp(page, ({ apri }) => apri('card.html', 'Card'))
  await gone(page)
})
