import { expect } from 'vitest'
import { settled, show, test } from './app'

test.concurrent('a refused form leads to what is wrong and says why until it is changed, above the keyboard', async ({
  open,
}) => {
  const page = await open('app')
  const focused = () =>
    page.evaluate(() => {
      const { id, ariaInvalid, attributes } = document.activeElement as HTMLInputElement
      const reason = document.getElementById(attributes.getNamedItem('aria-describedby')?.value ?? '')
      return [id, ariaInvalid, reason?.textContent]
    })
  const bottom = async (selector: string) => {
    const box = await page.locator(selector).boundingBox()
    return box ? box.y + box.height : Number.POSITIVE_INFINITY
  }
  await show(page, 'login.html?first_tab=2')
  const send = page.locator('#register_area [type=submit]')
  await send.click()
  expect(await focused()).toEqual(['nome', 'true', 'Compila il campo "Nome".'])
  expect((await page.locator('#header').boundingBox())?.y).toBe(0)
  await page.keyboard.type('Zoe')
  expect(await focused()).toEqual(['nome', null, undefined])

  for (const id of ['cognome', 'telefono', 'rpassword']) await page.fill(`#${id}`, '33333')
  await page.fill('#remail', 'zoe@example.com')
  await send.click()
  await page.evaluate(() => window.device?.fire('keyboardWillShow', { keyboardHeight: 400 }))
  await settled(page)
  expect((await focused())[0]).toBe('password2')
  expect(await bottom('.problem:visible')).toBeLessThanOrEqual(444)
  expect((await page.locator('#header').boundingBox())?.y).toBe(0)
})
