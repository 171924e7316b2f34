import type { Page } from 'playwright-core'
import { inApp } from './app'

type Dish = { id: number; quantity?: number; format?: number }

/** A new cart for take-away at the first store, with some dishes as they come. */
export const fillCart = (page: Page, ...dishes: Dish[]) =>
  inApp(
    page,
    async ({ CartService, CartType }, dishes) => {
      await CartService.requestNewCart(1, CartType.takeAway)
      for (const { id, quantity = 1, format = -1 } of dishes)
        await CartService.pushItem({
          productId: id,
          description: '',
          quantity,
          price: 0,
          format,
          composition: -1,
          details: [],
        })
    },
    dishes,
  )

/** From noon on, every store has times for today, whenever the test runs. */
export const noon = () => new Date().setHours(11, 0, 0, 0)

/** When every store is open. */
export const evening = () => new Date().setHours(20, 0, 0, 0)
