import { expect, test } from 'vitest'
import { createOnce, type Device, type Entry, type Outcome } from './once'

/** How far a shop's server helps: it gives up what it is asked about, only knows names, or knows nothing. */
type Server = 'closing' | 'naming' | 'plain'
type Choose = (from: number) => number
/** The server wants none of it; or she asks for something else at each try, of which only one may be under way. */
type Case = { refuses?: true; isSingle?: true }

/** Takes every way through the choices of `walk`, one after the other. */
async function everyWay(walk: (choose: Choose) => Promise<void>) {
  const path: { chosen: number; from: number }[] = []
  let ways = 0
  do {
    let at = 0
    await walk(from => {
      if (at === path.length) path.push({ chosen: 0, from })
      return path[at++].chosen
    })
    ways++
    while (path.length && path[path.length - 1].chosen === path[path.length - 1].from - 1) path.pop()
    if (path.length) path[path.length - 1].chosen++
  } while (path.length)
  return ways
}

/** A shop, its network, and a phone on which so many things go wrong. */
function world(server: Server, choose: Choose, faults: number, { refuses, isSingle }: Case) {
  let left = faults
  /** 0 when all goes well. */
  const fault = (from: number) => {
    const chosen = left ? choose(from) : 0
    if (chosen) left--
    return chosen
  }
  let disk: Entry[] = []
  const locks = new Set<string>()
  const ends = new Map<string, Outcome<string>>()
  /** Requests that everybody has given up, and that arrive all the same. */
  const late: [name: string, card: string][] = []
  const seen = { done: 0, refused: 0, told: 0, doubled: 0, agreed: 0, mistaken: 0 }
  let names = 0
  let kill = () => {}
  let isDead = false

  function arrive(name: string, card: string): Outcome<string> {
    const before = server === 'plain' ? undefined : ends.get(name)
    if (before) return before
    if (refuses) seen.refused++
    else seen.done++
    const end = refuses ? { no: 'too little money' } : { yes: card }
    ends.set(name, end)
    return end
  }
  const arriveLate = () => {
    while (late.length) arrive(...(late.pop() as (typeof late)[0]))
  }
  /** The app is gone: what it was waiting for never comes. */
  const die = () => {
    isDead = true
    kill()
    return new Promise<never>(() => {})
  }
  const mayDie = () => (fault(2) ? die() : undefined)

  function phone() {
    let isRead = false
    const device: Device = {
      read: async () => disk,
      async write(change) {
        // Who dies while she reads it is told again.
        if (fault(2)) {
          if (isRead) seen.doubled++
          await die()
        }
        isRead = false
        disk = change(disk)
        await mayDie()
      },
      async alone(sign, work) {
        if (locks.has(sign)) return undefined
        locks.add(sign)
        try {
          return { end: await work() }
        } finally {
          locks.delete(sign)
        }
      },
      aside: (sign, work) => device.alone(sign, work).then(ending => ending?.end),
      newName: () => `n${++names}`,
      hash: async (...what) => JSON.stringify(what),
      who: () => 'Giulia',
    }
    const once = createOnce(device, { busy: () => {}, isSafe: () => server !== 'plain' })
    const give = once.define<{ card: string }, string>({
      kind: 'give',
      same: ({ card }) => [card],
      mark: () => seen.done,
      async send({ card }, { name }) {
        // All is well; lost there; lost on the way back; later than anybody waits; killed there, and on the way back; and a
        // second window in between.
        const way = fault(7)
        if (way === 1) return undefined
        if (way === 3) return void late.push([name, card])
        if (way === 4) return die()
        if (way === 6) await phone().give({ card: isSingle ? 'another' : '27' })
        const answer = arrive(name, card)
        if (way === 5) return die()
        return way === 2 ? undefined : answer
      },
      async evidence({ name, mark }) {
        const way = fault(3)
        if (way === 1) return undefined
        if (way === 2) arriveLate()
        if (server === 'plain') return seen.done > Number(mark) ? { yes: 'done' } : undefined
        if (server === 'closing' && !ends.has(name)) ends.set(name, { no: 'never came' })
        return ends.get(name)
      },
      async show(card, asked, _, goOn) {
        await mayDie()
        if (asked && server !== 'plain' && card !== asked.card) seen.mistaken++
        seen.told++
        isRead = true
        goOn()
        await null
      },
      async excuse(why) {
        if (why !== 'too little money') return
        seen.told++
        isRead = true
      },
      another: async () => false,
      async again() {
        seen.agreed++
        return true
      },
      isSingle,
    })
    return { give, settle: once.settle }
  }

  return {
    seen,
    /** Starts the app, lets her do something, and answers whether it has lived through it. */
    async run(work: (app: ReturnType<typeof phone>) => Promise<unknown>) {
      const killed = new Promise<false>(resolve => {
        kill = () => resolve(false)
      })
      locks.clear()
      isDead = false
      const app = phone()
      const live = async () => {
        await app.settle()
        await work(app)
        // What she still reads is forgotten then.
        while (locks.size && !isDead) await null
        return true
      }
      return Promise.race([killed, live()])
    },
    /** All is well from now on. */
    calm() {
      left = 0
      arriveLate()
    },
    open: () => disk,
  }
}

test.each<[Server, number, Case]>([
  ['closing', 5, {}],
  ['naming', 5, {}],
  ['plain', 4, {}],
  ['closing', 4, { refuses: true }],
  ['closing', 5, { isSingle: true }],
  ['naming', 4, { isSingle: true }],
])('with a %s server and %i faults, each thing is done once and told once: %o', async (server, faults, one) => {
  const { refuses, isSingle } = one
  const ways = await everyWay(async choose => {
    const { run, seen, calm, open } = world(server, choose, faults, one)
    // She tries until she has been told, or has had enough. A new try makes her forget why the last one was refused.
    for (let tries = refuses ? 2 : 0; tries < 3 && !seen.told; tries++)
      await run(async ({ give }) => seen.told || give({ card: isSingle ? `${tries}` : '27' }))
    calm()
    await run(async () => {})
    const { done, refused, told, doubled, agreed, mistaken } = seen
    const isRight =
      !mistaken &&
      done <= 1 + (server === 'plain' ? agreed : 0) &&
      told === Math.min(done + refused, 1) + doubled &&
      (server !== 'closing' || !open().length)
    if (!isRight) expect({ ...seen, open: open() }).toBe('done once and told once')
  })
  expect(ways).toBeGreaterThan(20)
})

function calmPhone(who = () => 'Giulia', isSafe = true) {
  let disk: Entry[] = []
  let names = 0
  const device: Device = {
    read: async () => disk,
    async write(change) {
      disk = change(disk)
    },
    alone: async (_, work) => ({ end: await work() }),
    aside: (_, work) => work(),
    newName: () => `n${++names}`,
    hash: async (...what) => JSON.stringify(what),
    who,
  }
  return { ...createOnce(device, { busy: () => {}, isSafe: () => isSafe }), open: () => disk }
}

test('what is hers is told to nobody else, and what a guest has asked for to whoever is there', async () => {
  let who = 'Giulia'
  const told: string[] = []
  const { define, settle, open } = calmPhone(() => who)
  const save = define<{ next: string }, string>({
    kind: 'save',
    same: Object.values,
    async send({ next }) {
      const asker = who || 'a guest'
      who = next
      return { yes: `${asker}'s secret` }
    },
    evidence: async () => ({ yes: 'done' }),
    kept: () => 'done',
    show: result => told.push(`${who}: ${result}`),
    excuse: () => {},
    again: async () => true,
  })
  await save({ next: 'Marco' })
  await settle()
  expect([told, open().length]).toEqual([[], 1])
  who = ''
  await save({ next: 'Marco' })
  expect(told.splice(0)).toEqual(["Marco: a guest's secret"])
  who = 'Giulia'
  await settle()
  expect([told, open()]).toEqual([['Giulia: done'], []])
})

test('what she asks for again while she reads that it is done is another one', async () => {
  const { define, settle, open } = calmPhone()
  const read: (() => void)[] = []
  let sent = 0
  const give = define<object, number>({
    kind: 'give',
    same: () => [],
    send: async () => ({ yes: ++sent }),
    evidence: async () => undefined,
    show(_, __, ___, goOn) {
      goOn()
      return new Promise<void>(resolve => read.push(resolve))
    },
    excuse: () => {},
    another: () => Promise.reject(new Error('asked')),
    again: () => Promise.reject(new Error('asked')),
  })
  expect([await give({}), await give({})]).toEqual([1, 2])
  await settle()
  expect([read.length, open().length]).toEqual([2, 2])
  for (const end of read) end()
  await new Promise(setImmediate)
  expect(open()).toEqual([])
})

test('what nobody will ever know she hears once, and what nobody knows yet not at all', async () => {
  const { define, settle, open } = calmPhone(undefined, false)
  let evidence: Outcome<string>
  let told = 0
  const give = define<object, string>({
    kind: 'give',
    same: () => [],
    send: () => new Promise(() => {}),
    evidence: async () => evidence,
    show: () => {},
    excuse: () => told++,
    again: async () => true,
  })
  void give({})
  await new Promise(setImmediate)
  await settle()
  expect(told).toBe(0)
  evidence = null
  await settle()
  await settle()
  expect([told, open().length]).toEqual([1, 1])
})
