/*
 * Looks at the photo gallery, first for its movement and zoom, then for what is left of the shop's
 * pictures when the network is gone. Every test here runs with hasOfflineContent switched on. The
 * offline tests depend on order: pictures must be on the device before the context goes offline,
 * and a gallery that was never loaded has to offer a retry instead.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { test as appTest, button, home, inApp, KINDS, settled, soon, until } from './app'

const test = appTest.extend({ hasOfflineContent: true })

const openGallery = (page: Page) => inApp(page, ({ apri }) => apri('gallery.html?alias=serate', 'Le nostre serate'))
const caption = (page: Page, text: string) => page.locator('#gallery_testo').getByText(text, { exact: true }).waitFor()
/** Whether each picture inside an element comes from the device, and can be seen. */
const areKept = (page: Page, selector: string) =>
  page.locator(selector).evaluate(element =>
    Promise.all(
      Array.from(element.querySelectorAll<HTMLElement>('img, .tile, .central'), async shown => {
        const image = new Image()
        // A tile has its picture as a background, written url("…"). The slice cuts five characters
        // in front and two behind, leaving the bare address.
        image.src = shown instanceof HTMLImageElement ? shown.src : shown.style.backgroundImage.slice(5, -2)
        // decode rejects for a picture that cannot be loaded, so a broken one fails the test
        // instead of counting as false.
        await image.decode()
        return image.src.includes('/_files/')
      }),
    ),
  )

test.for(KINDS)(
  'the photos of the %s move, tell what they show, and can be looked at closely',
  async (kind, { open }) => {
    const page = await open(kind)
    await openGallery(page)
    await caption(page, 'Cena in cortile')
    await page.keyboard.press('ArrowRight')
    await caption(page, 'Il forno a legna')
    await settled(page)

    // The panels beside the current one are inert, so this finds the photo being shown.
    const photo = page.locator('#gallery .carousel-panel:not([inert]) img')
    const width = async () => Math.round((await photo.boundingBox())?.width ?? 0)
    expect(await width()).toBe(370)
    await photo.click()
    await page.locator('#gallery.bare').waitFor()
    await photo.dblclick()
    await soon(async () => expect(await width()).toBeGreaterThan(700))
    // The enlarged photo must not make the page itself scrollable.
    expect(
      await page.locator('#page-scroller').evaluate(({ scrollHeight, clientHeight }) => scrollHeight - clientHeight),
    ).toBe(0)
    await page.keyboard.press('ArrowRight')
    // Moving on ends the zoom.
    await soon(async () => expect(await page.locator('#gallery .zoomed').count()).toBe(0))
  },
)

test('after one online start, the shop and its photos are there without a network', async ({
  open,
  backend,
  context,
}) => {
  backend.shop.opzioni.collegamenti_home = JSON.stringify([
    { url: 'x.html', img: `${backend.url}/shop/tile-serate.webp` },
  ])
  const page = await open('app')
  // Going offline before these files are written would cut the saving short.
  for (const last of ['downloads/texture.dlog', 'gallery/serate/Buonanotte_Bologna.dlog'])
    await until(page, name => window.host?.files.exists(`.tarvello/cards/card_0/${name}`), last)
  // What the shop tells may depend on who is there.
  await inApp(page, ({ login }) => login({ email: 'giulia.ferri@example.com', password: 'margherita' }))
  await backend.waitFor('cms_check.php')
  await inApp(page, ({ run }) => run({ do: 'logout' }))
  // One request is awaited after the login and a second after the logout, so the last answer is
  // for a visitor who is not logged in.
  await backend.waitFor('cms_check.php', 2)

  await context.setOffline(true)
  await page.reload()
  await home(page)
  // The arrays also fix how many pictures there are: two in the header, four on the home page, two
  // in the gallery.
  expect(await areKept(page, '#header')).toEqual([true, true])
  expect(await areKept(page, '#home_container')).toEqual([true, true, true, true])
  await openGallery(page)
  await caption(page, 'Cena in cortile')
  expect(await areKept(page, '#gallery')).toEqual([true, true])
})

test('a gallery that nobody has ever loaded needs a network', async ({ open, backend, context }) => {
  const page = await open('app')
  await context.setOffline(true)
  // The backend gets this gallery only after the network is gone, so the app cannot have fetched
  // it before.
  backend.cms.gallery.altro = backend.cms.gallery.serate
  await inApp(page, ({ apri }) => apri('gallery.html?alias=altro'))
  const retry = button(page, 'Riprova')
  await retry.waitFor()
  await context.setOffline(false)
  await retry.click()
  await caption(page, 'Cena in cortile')
  // An alias unknown to the backend gives a message, not a retry.
  await inApp(page, ({ apri }) => apri('gallery.html?alias=nessuna'))
  await page.getByText('Qui non c’è ancora niente').waitFor()
})
