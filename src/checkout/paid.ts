import { isReceipt, readTallon, type TallonSettings } from '../devices/tallon'
import { cardFolder, file_cancella, file_leggi, file_scrivi, file_sposta } from '../kernel/files'
import { host } from '../kernel/host'
import { randomUuid } from '../kernel/identity'
import { isRefused, zeltoServerGet } from '../kernel/jsonApi'
import { flag, record } from '../kernel/records'
import { state } from '../kernel/state'
import { readKey, writeKey } from '../kernel/storage'
import { exception, storedJson, wait } from '../kernel/util'
import { printReceipt } from './receipt'

const FOLDER = 'payments'
const AGAIN_MS = 15_000
/** By then somebody else may stand there, with another order. Who has paid is not written to the disk. */
const ITS_OWN = { timeout: 15_000, withoutCart: true, asGuest: true }

/**
 * What is known of a payment at a terminal: it was begun, the money is there, and the customer has her receipt. Unwanted is
 * the money that has come after she had given up, and left.
 */
type Stage = 'asked' | 'paid' | 'unwanted' | 'printed'
export type Payment = {
  id: string
  stage: Stage
  /** At which the server hears of it. */
  url: string
  /** Who has begun it sees to it as long as its customer is there. */
  isInHand?: boolean
}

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
  const order = new URLSearchParams({ currentCartUuid: state.cart.uuid, currentStoreId: String(state.cart.storeId) })
  const own = `${url}${url.includes('?') ? '&' : '?'}${order}`
  const payment: Payment = { id: randomUuid(), stage: 'asked', url: own, isInHand: true }
  await ifPossible(file_scrivi(fileOf(payment), own))
  return payment
}

/** Resolves when no kill can take it away. */
export async function notePayment(payment: Payment, stage: Stage) {
  const before = fileOf(payment)
  payment.stage = stage
  untold.add(payment)
  if (host()) await file_sposta(before, fileOf(payment)).catch(keepElsewhere)
}

const KEY = 'PAYMENTS'

/** There was no room for a file. */
const keepElsewhere = () => writeKey(KEY, JSON.stringify([...untold]))

export async function forgetPayment(payment: Payment) {
  untold.delete(payment)
  if (readKey(KEY)) keepElsewhere()
  await ifPossible(file_cancella(fileOf(payment), { no_check: true }))
}

const readPaid = record({ tallon: readTallon })

/** What says nothing may have come from nowhere, and some servers say no with a good status. */
function hasHeard(reply: object) {
  const { success = true, data = true, error } = reply as Record<string, unknown>
  return Object.keys(reply).length > 0 && flag(success) && data !== false && !error
}

const asked = new Map<Payment, Promise<TallonSettings | null>>()

async function tell(payment: Payment): Promise<TallonSettings | null> {
  try {
    const isGivenUp = Number(payment.stage === 'unwanted')
    const reply = await zeltoServerGet(payment.url, { isGivenUp }, ITS_OWN)
    if (!hasHeard(reply)) throw exception()
    await forgetPayment(payment)
    const { tallon } = readPaid(reply.data)
    return isReceipt(tallon) ? tallon : null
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
  // Before the files: who forgets one of those writes this anew.
  const kept = storedJson<Payment[]>(readKey(KEY)) ?? []
  for (const payment of kept) untold.add({ ...payment, isInHand: false })
  const names = (await host()?.files.list(`${cardFolder()}/${FOLDER}`)) ?? []
  for (const name of names) {
    const [id = '', stage] = name.split('.') as [string, Stage]
    const payment = { id, stage, url: await file_leggi(`${FOLDER}/${name}`) }
    if (stage === 'asked') await forgetPayment(payment)
    else if (!kept.some(one => one.id === id)) untold.add(payment)
  }
}

let left: Promise<unknown> | undefined
let isTelling = false

const leftToUs = () => [...untold].filter(({ isInHand }) => !isInHand)

/** Goes on telling until the server has heard of everything, also of this one. */
export async function tellOfPayments(another?: Payment) {
  if (another) another.isInHand = false
  left ??= readLeft().catch(() => {})
  await left
  if (isTelling) return
  isTelling = true
  while (leftToUs().length) {
    await Promise.allSettled(leftToUs().map(tellLater))
    if (leftToUs().length) await wait(AGAIN_MS)
  }
  isTelling = false
}
