import { describe, expect } from 'vitest'
import type { Account } from '../backend/accounts'
import type { Azione } from '../src/kernel/actions'
import { button, inApp, restart, soon, test } from './app'
import { customers, everythingKept, FOLDER, signIn, who, write } from './customers'

describe.concurrent('a customer who leaves', () => {
  test('keeps nothing of a customer for the next', async ({ open, backend }) => {
    const [giulia, marco] = customers(backend)
    // The shop's own pages tell of nobody with this name.
    giulia.nome = 'Ginevra'
    const page = await open('app')
    const leaves = async (next: () => Promise<unknown>) => {
      await signIn(page, giulia)
      await soon(async () => expect(await everythingKept(page)).toContain('foto_cliente.dlog ok'))
      await write(page, `${FOLDER}/chat/chat_7.txt`, 'Ciao Ginevra')
      await write(page, `${FOLDER}/downloads/notifiche.php`, '[{"titolo":"Per Ginevra"}]')
      await next()
      await soon(async () => expect((await everythingKept(page)).match(/Ginevra|foto_cliente/g)).toBeNull())
    }
    await leaves(() => inApp(page, ({ logout }) => logout()))
    await leaves(() => signIn(page, marco))
    expect(await who(page)).toBe('Marco')
  })

  test('without a connection signs nobody out', async ({ open, backend, context }) => {
    const page = await open('app')
    await signIn(page, customers(backend)[0])
    await write(page, `${FOLDER}/chat/chat_7.txt`, 'Ciao')
    await context.setOffline(true)
    const asked = inApp(page, ({ logout }) => logout())
    await page.getByText('Non riusciamo a collegarci').waitFor()
    await button(page, 'OK').click()
    await asked
    expect(await who(page)).toBe('Giulia')
    expect(await everythingKept(page)).toContain('Ciao')
  })

  test('a late answer brings back nobody who has gone', async ({ open, backend }) => {
    const [giulia, marco] = customers(backend)
    const page = await open('app')
    const refreshWhile = async (next: () => Promise<unknown>) => {
      await signIn(page, giulia)
      const undo = backend.fault('login.php', { delay: 1_500 })
      const come = backend.waitFor('login.php', backend.called('login.php').length + 1)
      const refreshed = inApp(page, ({ dati_cliente_online }) => dati_cliente_online())
      await come
      undo()
      await next()
      await refreshed
    }
    await refreshWhile(() => inApp(page, ({ logout }) => logout()))
    expect(await who(page)).toBe(false)
    await restart(page)
    expect(await who(page)).toBe(false)
    await refreshWhile(() => signIn(page, marco))
    expect(await who(page)).toBe('Marco')
    await restart(page)
    expect(await who(page)).toBe('Marco')
    await refreshWhile(() => inApp(page, ({ updateLocalLoginData }) => updateLocalLoginData({ cellulare: 'new' })))
    expect(await inApp(page, ({ state }) => state.DATI?.cellulare)).toBe('new')
  })

  test('signs in whom a link names, whoever was about to sign in or out', async ({ open, backend }) => {
    const [giulia, { codice_chiaro: user, pin: password }] = customers(backend)
    const page = await open('app')
    const link = () => inApp(page, ({ run }, link) => run(link as Azione), { do: 'signIn', user, password })
    backend.fault('login.php', { delay: 1_000, times: 1 })
    const first = signIn(page, giulia)
    await backend.waitFor('login.php')
    await link()
    await first
    expect(await who(page)).toBe('Marco')
    backend.fault('logout.php', { delay: 1_000 })
    const left = inApp(page, ({ logout }) => logout())
    await backend.waitFor('logout.php')
    await link()
    await left
    expect(await who(page)).toBe('Marco')
  })

  test('signs out a customer who no longer exists, and nobody else', async ({ open, backend }) => {
    const [giulia, , withoutCard] = customers(backend)
    const page = await open('app')
    const refresh = () => inApp(page, ({ dati_cliente_online }) => dati_cliente_online())
    backend.fault('logout.php', { status: 401 })
    for (const customer of [giulia, withoutCard as Account]) {
      await signIn(page, customer)
      const { password } = customer
      customer.password = 'changed elsewhere'
      await refresh()
      expect(await who(page)).toBe(customer.nome)
      Object.assign(customer, { password, saldo_punti: '777' })
      await refresh()
      expect(await inApp(page, ({ state }) => state.DATI?.saldo_punti)).toBe('777')
      customer.stato = 'eliminato'
      await refresh()
      expect(await who(page)).toBe(false)
    }
  })
})
