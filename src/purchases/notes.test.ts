/*
 * Checks which typed notes are still missing at the shop, given the days it answers with. Each
 * case compares what `missingOf` leaves, in order, as text and status.
 */
import { expect, test, vi } from 'vitest'
import { testStorage } from '../../tests/unit'
import type { TypedNote } from './notes'

// This must come before the import below, which is dynamic for that reason: the module reads what
// was kept as soon as it loads.
vi.stubGlobal('localStorage', testStorage())
const { missingOf } = await import('./notes')

const typed = (nota: string, status: TypedNote['status'], before = 0, sentAt = 0): TypedNote => ({
  ...{ nota, status, before, sentAt, data: '', ora: '' },
})
/**
 * A text in an array is the shop's own, with `mittente` 1; a bare one is hers, with 0.
 */
const shopHas = (...notes: (string | [string])[]) => [
  { data: '', note: notes.map(nota => ({ mittente: Number(Array.isArray(nota)), nota: String(nota), ora: '' })) },
]

/** What was typed, what the shop has of it, and what it does not have. */
const CASES: [string, TypedNote[], ReturnType<typeof shopHas>, string[]][] = [
  ['nothing has come', [typed('a', 'waiting'), typed('b', 'failed')], [], ['a waiting', 'b failed']],
  ['one whose answer got lost has come', [typed('a', 'failed'), typed('b', 'failed')], shopHas('b'), ['a failed']],
  ['it comes back tidied up', [typed(" l'altro\n citofono ", 'failed')], shopHas('l`altro citofono'), []],
  ['she had said the same before', [typed('a', 'failed', 1)], shopHas('a'), ['a failed']],
  ['the shop has said the same', [typed('a', 'failed')], shopHas(['a']), ['a failed']],
  [
    'of two that are alike the sent one has come',
    [typed('a', 'failed'), typed('a', 'sent')],
    shopHas('a'),
    ['a failed'],
  ],
  ['both have come', [typed('a', 'failed'), typed('a', 'sent')], shopHas('a', 'a'), []],
  ['one was sent while the shop was asked', [typed('a', 'sent', 0, 20)], [], ['a sent']],
  ['the shop has it in words of its own', [typed('a', 'sent', 0, 5)], shopHas('A.'), []],
]

// The 10 lies between the `sentAt` of the last two cases: the note sent at 20 stays missing, that
// of 5 does not.
test.each(CASES)('%s', (_, notes, days, missing) => {
  expect(missingOf(notes, days, 10).map(({ nota, status }) => `${nota} ${status}`)).toEqual(missing)
})
