import { keepText, keptText } from '../kernel/files'
import { zeltoServerGet } from '../kernel/jsonApi'
import { list } from '../kernel/records'
import { parseJson, wait } from '../kernel/util'

const KEY = 'terminal_payments'
const AGAIN_MS = 15_000
const TIMEOUT_MS = 15_000

/** The addresses at which the server hears of money that a terminal has taken. They outlive a kill. */
let untold: string[] = []
let last: Promise<unknown> = Promise.resolve()

/** One change after the other, each upon what the device has. */
function change(next: (urls: string[]) => string[]): Promise<void> {
  const done = last.then(async () => {
    const kept = list(String)(parseJson(await keptText(KEY)))
    untold = next([...new Set([...kept, ...untold])])
    await keepText(KEY, JSON.stringify(untold))
  })
  last = done.catch(console.warn)
  return done
}

/** Resolves when no kill can take it away. */
export const notePayment = (url: string) => change(urls => [...urls, url])

/** Whether a server has said no, and not only that it cannot answer now. */
export function isRefused(failure: unknown): boolean {
  const { httpStatus, message } = Object(failure)
  return httpStatus >= 400 && httpStatus < 500 && ![401, 404, 408, 429].includes(httpStatus) && !!message
}

const asked = new Map<string, Promise<unknown>>()

/** Tells the server of a payment, once. Rejects when it has not heard. What it says to that is for the one who asks. */
export function tellOfPayment<T>(url: string): Promise<{ data?: T } | undefined> {
  const answer =
    asked.get(url) ??
    zeltoServerGet<T>(url, {}, { timeout: TIMEOUT_MS }).then(
      reply =>
        change(urls => urls.filter(one => one !== url)).then(
          () => reply,
          () => reply,
        ),
      async failure => {
        if (!isRefused(failure)) throw failure
        // It knows of it, and does not want to hear it again.
        await change(urls => urls.filter(one => one !== url)).catch(() => {})
        throw failure
      },
    )
  asked.set(url, answer)
  void answer.finally(() => asked.delete(url)).catch(() => {})
  return answer as Promise<{ data?: T } | undefined>
}

let isTelling = false

/** Goes on telling until the server has heard of everything. */
export async function tellOfPayments() {
  if (isTelling) return
  isTelling = true
  await change(urls => urls).catch(() => {})
  while (untold.length) {
    await Promise.allSettled(untold.map(url => tellOfPayment(url)))
    if (untold.length) await wait(AGAIN_MS)
  }
  isTelling = false
}
