/*
 * Drives a running back end over HTTP to pin down two rules: which role may call a service, and
 * that a request with a name is worked on once. Each test gets a new back end and registers small
 * services of its own, whose answers show who was recognised or how often they ran.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { type Backend, createBackend } from './index'
import { Refusal } from './server/registry'
import { legacy } from './service'

let backend: Backend
beforeEach(async () => {
  backend = await createBackend()
})
afterEach(() => backend.close())

async function ask(service: string, fields: Record<string, string>) {
  const answer = await fetch(`${backend.url}/app/webservice/${service}`, {
    method: 'POST',
    body: new URLSearchParams(fields),
  })
  const text = await answer.text()
  // Text means success and a number means an HTTP error, so one `toBe` checks either.
  return answer.ok ? text : answer.status
}
/**
 * Asking has an effect: a name that was never used is given up by it, as the last case below
 * shows.
 */
const endOf = async (nome: string, token = '') => JSON.parse(String(await ask('esito_richiesta.php', { nome, token })))

test('who may call stands where a service is registered', async () => {
  legacy('prova_cassa.php', 'operator', (_, _to, { who }) => who.nome)
  legacy('prova_cliente.php', 'customer', (_, _to, who) => who.nome, { message: 'chi sei?' })
  legacy('prova_totem.php', 'kiosk', (_, _to, name) => name)
  legacy('prova_negozio.php', 'shop', () => 'ok')
  const [giulia, marta] = ['Giulia', 'Marta'].map(name =>
    String(backend.accounts.find(one => one.nome === name)?.token),
  )
  backend.kitchen.kiosks.set('k1', 'Ingresso')
  expect(await ask('prova_cassa.php', { token: giulia })).toBe(403)
  expect(await ask('prova_cassa.php', { token: marta })).toBe('Marta')
  expect(await ask('prova_cliente.php', { token: giulia })).toBe('Giulia')
  // A service with its own `refused` answers it as an ordinary success, so there is no 403 here.
  expect(await ask('prova_cliente.php', { token: 'undefined' })).toBe('{"message":"chi sei?"}')
  expect(await ask('prova_totem.php', { deviceUuid: 'k1' })).toBe('Ingresso')
  expect(await ask('prova_totem.php', { deviceUuid: 'k2' })).toBe(403)
  expect(await ask('prova_negozio.php', {})).toBe(403)
  expect(await ask('prova_negozio.php', { chiave: backend.key })).toBe('ok')
})

test('what has a name happens once, and never after it was given up', async () => {
  let count = 0
  legacy('prova.php', 'anybody', ({ no }) => {
    count++
    if (no) throw new Refusal('Così no', 7)
    return { count }
  })
  const [giulia, marco] = backend.accounts.map(one => String(one.token))
  expect(await ask('prova.php', { richiesta: 'a', token: giulia })).toBe('{"count":1}')
  // The count stays at 1: the kept answer is sent again and the service does not run.
  expect(await ask('prova.php', { richiesta: 'a', token: giulia })).toBe('{"count":1}')
  expect(await endOf('a', giulia)).toEqual({ esito: 'risposto', risposta: { count: 1 } })
  // Names do not help those who find them on a device.
  expect(await endOf('a', marco)).toEqual({ esito: 'altrui' })
  expect(await ask('prova.php', { richiesta: 'a', token: marco })).toBe(409)

  expect(await ask('prova.php', { richiesta: 'b', token: giulia, no: '1' })).toBe(422)
  // Refusals are kept too. Even without `no`, the second call gets the first one's 422.
  expect(await ask('prova.php', { richiesta: 'b', token: giulia })).toBe(422)
  // The 7 given to Refusal travels in the body, while the HTTP status stays 422.
  expect(await endOf('b', giulia)).toMatchObject({ esito: 'rifiutato', risposta: { message: 'Così no', status: 7 } })

  expect(await endOf('c', giulia)).toEqual({ esito: 'mai' })
  // The question above came first and closed the name "c", so a request that arrives late must not
  // run.
  expect(await ask('prova.php', { richiesta: 'c', token: giulia })).toBe(409)
  // One run for "a" and one for "b"; repeats and the 409s add none.
  expect(count).toBe(2)
})
