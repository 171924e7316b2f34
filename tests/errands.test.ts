import { describe } from 'vitest'
import { test } from './app'
import { customers } from './customers'
import { orderDinner, signInByForm } from './errands'
import { noon } from './ordering'

describe.concurrent('errands', () => {
  test('dinner', async ({ open, backend }) => {
    backend.kitchen.now = noon
    const page = await open('app')
    await signInByForm(page, customers(backend)[0])
    for (const way of ['takeAway', 'delivery', 'preorder'] as const) await orderDinner(page, backend, way)
  })
})
