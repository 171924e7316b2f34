import { readTallon, type TallonSettings } from '../devices/tallon'
import { cardFolder, file_cancella, file_leggi, file_scrivi, file_sposta } from '../kernel/files'
import { host } from '../kernel/host'
import { randomUuid } from '../kernel/identity'
import { type Reply, zeltoServerGet } from '../kernel/jsonApi'
import { exception, wait } from '../kernel/util'
import { printReceipt } from './receipt'

const FOLDER = 'payments'
const AGAIN_MS = 15_000
/** By then somebody else may stand there, with another order. */
const ITS_OWN = { timeout: 15_000, withoutCart: true, asGuest: true }

/**
 * What is known of a payment at a terminal: it was begun, the money is there, and the customer has her receipt. Late is the
 * money that has come after she was told that there is none: she may have ordered anew.
 */
type Stage = 'asked' | 'paid' | 'late' | 'printed'
export type Payment = { id: string; stage: Stage /** At which the server hears of it. */; url: string }

/** Those of which the server has not heard yet. */
const untold = new Set<Payment>()

const fileOf = ({ id, stage }: Payment) => `${FOLDER}/${id}.${stage}`

/** A full disk keeps nobody from eating. */
const ifPossible = (work: Promise<unknown>) => work.catch(console.warn)

/**
 * Each payment has a file, written before the card is charged: from then on only its name changes, for which there is
 * room on a full disk, too.
 */
export async function beginPayment(url: string): Promise<Payment> {
  const payment: Payment = { id: randomUuid(), stage: 'asked', url }
  await ifPossible(file_scrivi(fileOf(payment), url))
  return payment
}

/** Resolves when no kill can take it away. */
export async function notePayment(payment: Payment, stage: Stage) {
  const before = fileOf(payment)
  payment.stage = stage
  untold.add(payment)
  if (host()) await ifPossible(file_sposta(before, fileOf(payment)))
}

export async function forgetPayment(payment: Payment) {
  untold.delete(payment)
  await ifPossible(file_cancella(fileOf(payment), { no_check: true }))
}

/** Whether a server has said no, and not only that it cannot answer now. */
export function isRefused(failure: unknown): boolean {
  const { httpStatus, message } = Object(failure)
  return httpStatus >= 400 && httpStatus < 500 && ![401, 403, 404, 408, 429].includes(httpStatus) && !!message
}

const asked = new Map<Payment, Promise<TallonSettings | null>>()

async function tell(payment: Payment): Promise<TallonSettings | null> {
  try {
    const reply: Reply<{ tallon?: unknown } | null> = await zeltoServerGet(
      payment.url,
      { isLate: Number(payment.stage === 'late') },
      ITS_OWN,
    )
    // One that says nothing may have come from nowhere.
    if (!('data' in reply)) throw exception()
    await forgetPayment(payment)
    const { tallon } = Object(reply.data)
    return tallon ? readTallon(tallon) : null
  } catch (failure) {
    // It knows of it, and does not want to hear it again.
    if (isRefused(failure)) await forgetPayment(payment)
    throw failure
  }
}

/** Tells the server of a payment. Answers the receipt, where it has one; rejects when it has not heard, or says no. */
export function tellOfPayment(payment: Payment): Promise<TallonSettings | null> {
  const known = asked.get(payment)
  if (known) return known
  const answer = tell(payment).finally(() => asked.delete(payment))
  asked.set(payment, answer)
  return answer
}

async function tellLater(payment: Payment) {
  const isPrinted = payment.stage === 'printed'
  const tallonSettings = await tellOfPayment(payment)
  // Who has paid before a power cut is perhaps still there.
  if (tallonSettings && !isPrinted) await printReceipt({ tallonSettings }, true)
}

/** What the last run has left. Of a payment that was only begun nobody knows but the terminal. */
async function readLeft() {
  const names = (await host()?.files.list(`${cardFolder()}/${FOLDER}`)) ?? []
  for (const name of names) {
    const [id = '', stage] = name.split('.') as [string, Stage]
    const payment = { id, stage, url: await file_leggi(`${FOLDER}/${name}`) }
    if (stage === 'asked') await forgetPayment(payment)
    else untold.add(payment)
  }
}

let left: Promise<unknown> | undefined
let isTelling = false

/** Goes on telling until the server has heard of everything. */
export async function tellOfPayments() {
  left ??= readLeft().catch(() => {})
  await left
  if (isTelling) return
  isTelling = true
  while (untold.size) {
    await Promise.allSettled([...untold].map(tellLater))
    if (untold.size) await wait(AGAIN_MS)
  }
  isTelling = false
}
