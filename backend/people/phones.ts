import { randomUUID } from 'node:crypto'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { type Instance, perInstance } from '../server/registry'
import { REMOTE_PAGES } from '../shop/tarvello'
import { customerOf } from './accounts'

export type Push = {
  /** The id of a customer; without one it is for everybody who has the app, or tries it out. */
  to?: string
  title: string
  message: string
  additionalData?: Record<string, unknown>
}

type Notice = Omit<Push, 'to'>
type Sent = { at: number; to?: string; notice: Notice }

/** A device that has the app. */
export type Phone = {
  /** By it the device is known to its push service, and to nobody else. */
  token: string
  /** Where its app starts. */
  app: string
  /** What the app has told of it, once it has registered. */
  uuid?: string
  customer?: string
  isAllowed?: boolean
  isForTests?: boolean
  place?: { latitude: string; longitude: string }
  /** The notifications that somebody has read on it. */
  read: Set<string>
  /** What came while it was not to be reached. On a phone these stand in its list of notifications. */
  waiting: Sent[]
  line?: ServerResponse
}

export const phones = perInstance<Phone[]>(() => [])

/** What was meant for the customer before is not for the next. */
export function belongTo(phone: Phone, customer?: string) {
  phone.customer = customer
  phone.waiting = phone.waiting.filter(({ to }) => !to || to === customer)
}

const tell = (line: ServerResponse, event: string, data: string) => line.write(`event: ${event}\ndata: ${data}\n\n`)

/** Keeps the line to a device open, and gives a token to one that has none. */
export function connect({ url = '' }: IncomingMessage, line: ServerResponse, to: Instance) {
  const { token, app = '' } = Object.fromEntries(new URL(url, to.url).searchParams)
  let phone = phones(to).find(one => one.token === token)
  if (!phone) phones(to).push((phone = { token: randomUUID(), app, read: new Set(), waiting: [] }))
  const known = phone
  known.line = line
  line.on('close', () => {
    if (known.line === line) known.line = undefined
  })
  line.writeHead(200, {
    'Content-Type': 'text/event-stream',
    'Cache-Control': 'no-cache',
    'Access-Control-Allow-Origin': '*',
  })
  tell(line, 'token', known.token)
  for (const sent of known.waiting.splice(0)) tell(line, 'push', JSON.stringify(sent))
}

/** What went to many, and can be read again in the app. */
const mass = perInstance<Sent[]>(() => [])

export const news = (to: Instance, token?: string) =>
  mass(to)
    .filter(({ to: id }) => !id || id === customerOf(token, to)?.id)
    .map(({ at, notice: { title, message, additionalData } }) => {
      const { azione = '', azione_descrizione = '', apriRemoto } = additionalData ?? {}
      return {
        time: at,
        titolo: title,
        messaggio: message,
        azione: apriRemoto ? `${to.url}${REMOTE_PAGES}${azione}` : String(azione),
        azione_descrizione: String(azione_descrizione),
      }
    })

/** Sends to the devices that it is meant for, as far as their users want it. Gives those. */
export function push(to: Instance, { to: customer, ...notice }: Push): Phone[] {
  const { tipo, test } = notice.additionalData ?? {}
  const sent: Sent = { at: Date.now(), to: customer, notice }
  const isNews = !tipo && !test
  if (isNews) {
    mass(to).push(sent)
    notice.additionalData = { ...notice.additionalData, id_notifica: mass(to).length }
  }
  const meant = phones(to).filter(
    phone => phone.isAllowed && (!customer || phone.customer === customer) && (!test || phone.isForTests),
  )
  for (const phone of meant) {
    if (phone.line) tell(phone.line, 'push', JSON.stringify(sent))
    else phone.waiting.push(sent)
  }
  return meant
}
