import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import type { Backend } from '../backend/index'
import type { Account } from '../backend/people/accounts'
import { home, inApp, type Kind, onward, soon } from './app'

type App = typeof import('../src/app')

/** The demo shop's. Sara has no card yet; Luca, Elena and Paolo have never confirmed; Anna's card has expired. */
export const customers = ({ accounts }: Backend) =>
  accounts as [
    giulia: Account,
    marco: Account,
    sara: Account,
    luca: Account,
    elena: Account,
    paolo: Account,
    anna: Account,
  ]

/** What Facebook, Apple or Google gives an app in which somebody has signed in there. */
export async function proofOf({ url, key }: Backend, servizio: string, person: { id: string; email?: string }) {
  const fields = new URLSearchParams({ chiave: key, servizio, dati: JSON.stringify(person) })
  const answer = await fetch(`${url}/app/webservice/identita.php?${fields}`)
  return ((await answer.json()) as { accessToken: string }).accessToken
}

/** The first name of who is signed in, else false. */
export const who = (page: Page) => inApp(page, ({ state }) => state.LOGIN && state.DATI?.nome)
export const waitForCustomer = (page: Page, name: string | false) =>
  soon(async () => expect(await who(page)).toBe(name))
export const record = (page: Page) => inApp(page, ({ state }) => state.DATI)

/** The web version starts anew with the customer in its address, which ends the script of the page before. */
export async function enter<A>(page: Page, kind: Kind, work: (app: App, argument: A) => unknown, argument?: A) {
  if (kind === 'app') return inApp(page, work, argument)
  await Promise.all([page.waitForURL(/numerocarta=/), inApp(page, work, argument).catch(() => {})])
  await home(page)
}

export const signIn = (page: Page, { email = '', password }: Pick<Account, 'email' | 'password'>, kind: Kind = 'app') =>
  enter(page, kind, ({ login }, typed) => login(typed), { email, password })

export async function signOut(page: Page, kind: Kind = 'app') {
  const left = kind === 'web' && page.waitForURL(address => !address.search.includes('numerocarta'))
  await inApp(page, ({ logout }) => logout()).catch(() => {})
  await left
  await home(page)
}

/** Goes on from a message, which lets the web version start anew when a sign-in or its end stands behind it. */
export async function goOn(page: Page, kind: Kind = 'app') {
  const left = kind === 'web' && page.waitForEvent('load')
  await onward(page).click()
  await left
  await home(page)
}

/** Where the app keeps a customer's files. */
export const FOLDER = '.tarvello/cards/card_0'
export const write = (page: Page, path: string, text: string) =>
  page.evaluate(([path, text]) => window.host?.files.write(path, text as string), [path, text] as const)

/** Whatever stays of customers on the device or in the browser, as text. */
export const everythingKept = (page: Page) =>
  page.evaluate(async () => {
    const texts = [JSON.stringify({ ...localStorage, ...sessionStorage })]
    const files = window.host?.files
    const read = async (path: string): Promise<unknown> =>
      files?.read(path).then(
        text => texts.push(`${path} ${text}`),
        async () => Promise.all((await files.list(path).catch(() => [])).map(name => read(`${path}/${name}`))),
      )
    await Promise.all([read('.tarvello/cards'), read('.tarvello/cards.json')])
    return texts.join('\n')
  })
