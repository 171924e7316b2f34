/*
 * Runs the wallet's reading and writing on a device kept in memory, where a map from path to text
 * is the storage. The tests share that map, so it is emptied before each of them. They check the
 * cards handed back and also what is left in storage.
 */
import { beforeEach, expect, test } from 'vitest'
import { fileError } from './paths'
import type { Files, Secrets } from './types'
import { readWallet, writeWallet } from './wallet'

const SEED = '{"0":{"pid":"1001","cliente":{}}}'
const stored = new Map<string, string>()
const files: Pick<Files, 'read' | 'write' | 'move' | 'makeFolder'> = {
  async read(path) {
    const text = stored.get(path)
    // An empty file is still a file, so the test is for undefined; the code 'missing' makes
    // readWallet start a new wallet.
    if (text === undefined) throw fileError('missing', path)
    return text
  },
  async write(path, data) {
    stored.set(path, data as string)
  },
  async move(from, to) {
    stored.set(to, await files.read(from))
    stored.delete(from)
  },
  async makeFolder() {},
}
const secrets: Secrets = {
  // '4711' is stored as '#1174', so a search for the clear PIN finds nothing.
  protect: async text => `#${[...text].reverse().join('')}`,
  reveal: async text => [...text.slice(1)].reverse().join(''),
}
const host = { files: files as Files, secrets }
const file = () => stored.get('.app/cards.json')

beforeEach(() => stored.clear())

test('a missing wallet is seeded, an existing one is kept', async () => {
  expect(await readWallet(host, '.app', SEED)).toEqual(JSON.parse(SEED))
  expect(file()).toBe(SEED)
  stored.set('.app/cards.json', '{"0":{},"1":{"pid":"7"}}')
  expect(await readWallet(host, '.app', SEED)).toEqual({ 0: {}, 1: { pid: '7' } })
  // Card 0 comes back from the seed, which is laid under the stored cards.
  stored.set('.app/cards.json', '{"1":{"pid":"7"}}')
  expect(await readWallet(host, '.app', SEED)).toEqual({ ...JSON.parse(SEED), 1: { pid: '7' } })
  stored.clear()
  expect(await readWallet(host, '.app', null)).toEqual({})
  expect(file()).toBeUndefined()
})

test('the PIN is protected in the file and clear for readers, one stored in clear included', async () => {
  const cards = { 0: { pid: '1001', cliente: { nome: 'Ada', pin: '4711' } } }
  await writeWallet(host, '.app', cards)
  expect(file()).not.toContain('4711')
  expect(await readWallet(host, '.app', SEED)).toEqual(cards)

  // Reading alone must rewrite the file once it meets a clear PIN.
  stored.set('.app/cards.json', JSON.stringify(cards))
  expect(await readWallet(host, '.app', SEED)).toEqual(cards)
  expect(file()).not.toContain('4711')
})

test.each(['', '{"0":{"pid"', '[]', '{"0":null}'])('an unreadable wallet (%j) is set aside', async text => {
  stored.set('.app/cards.json', text)
  expect(await readWallet(host, '.app', SEED)).toEqual(JSON.parse(SEED))
  // The old text moves to a name holding the current time, so contents are compared, not paths.
  expect([...stored.values()].sort()).toEqual([SEED, text].sort())
})

test('a wallet that cannot be read just now is no missing one', async () => {
  // Seeding on any failure would overwrite the cards of a file that is merely busy.
  const busy = { ...host.files, read: () => Promise.reject(fileError('refused', 'busy')) }
  await expect(readWallet({ ...host, files: busy }, '.app', SEED)).rejects.toMatchObject({ code: 'refused' })
  expect(stored.size).toBe(0)
})
