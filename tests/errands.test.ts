/*
 * Runs whole errands, from signing in to the shop's thanks, once with the server's default way of
 * answering and once for each named dialect. The steps live in the errands helpers, which do what
 * the screen asks for, so these tests only choose the customer, the shop and the order of errands.
 */
import { describe } from 'vitest'
import type { Account } from '../backend/people/accounts'
import { DIALECT_NAMES } from '../backend/server/dialects'
import { test as appTest, button } from './app'
import { customers, signIn } from './customers'
import { buyGoods, charge, orderDinner, showCard, signInByForm, takeCoupon, takePrize } from './errands'
import { noon } from './ordering'

const named = ({ accounts }: { accounts: Account[] }, name: string) =>
  accounts.find(({ nome }) => nome === name) as Account

describe.concurrent.for(['', ...DIALECT_NAMES] as const)('a server that speaks in "%s"', dialect => {
  // The empty name is falsy and becomes undefined, which leaves the dialect unset for the first
  // round.
  const test = appTest.extend({ dialect: dialect || undefined })

  test('dinner is had in each way, with a card, a coupon and a prize', async ({ open, backend }) => {
    // Fixes the kitchen's time before the page opens, so the result does not hang on the hour of
    // the run.
    backend.kitchen.now = noon
    const [giulia] = customers(backend)
    const page = await open('app')
    await signInByForm(page, giulia)
    await showCard(page, giulia)
    await takeCoupon(page, backend)
    await takePrize(page, giulia)
    for (const way of ['takeAway', 'delivery', 'preorder'] as const) await orderDinner(page, backend, way)
  })

  test.extend({ shop: 'lorvani' })('goods are brought, and fetched', async ({ open, backend }) => {
    backend.kitchen.now = noon
    const [giulia] = customers(backend)
    const page = await open('app')
    await signInByForm(page, giulia)
    for (const way of ['corriere', 'ritiro'] as const) await buyGoods(page, backend, way)
  })

  test('a card is charged at the till', async ({ open, backend }) => {
    const page = await open('app')
    // Charging is done from an operator's side, so Marta signs in and the customer is only passed
    // on.
    await signIn(page, named(backend, 'Marta'))
    await button(page, 'Vai alla home').click()
    await button(page, 'Incassa').waitFor()
    await charge(page, backend, customers(backend)[0])
  })
})
