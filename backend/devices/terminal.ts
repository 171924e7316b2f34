import type { Socket } from 'node:net'
import { setTimeout as wait } from 'node:timers/promises'
import { listen, watched } from './server'

/** What the terminal can do with a payment, and how the back end's page calls it. */
export const BEHAVIOURS = {
  approves: 'Approva il pagamento',
  approvesInPieces: 'Approva, e la risposta arriva a pezzi',
  approvesAtOnce: 'Approva, e tutto arriva insieme alla conferma',
  approvesLate: 'Approva quando il totem non aspetta più',
  declines: 'Rifiuta la carta',
  noCard: 'Nessuna carta avvicinata',
  silent: 'Non risponde',
  silentAfterAck: 'Conferma, poi tace',
  drops: 'Cade la linea a metà del pagamento',
  notUnderstood: 'Non capisce il comando',
  refuses: 'Rifiuta la comunicazione',
} as const
export type Behaviour = keyof typeof BEHAVIOURS

export type TerminalPayment = {
  /** As sent, with the zeros in front: "00001250". */
  amount: string
  posId: string
  contractCode: string
  /** "none" while the card is awaited, and where there never is an outcome. */
  outcome: 'none' | 'approved' | 'declined'
  /** Whether the till has said that it understood the outcome. Without that, the money goes back. */
  isConfirmed: boolean
  time: number
}

const CONFIRMATION = Buffer.from([0x02, 0x3f, 0x03, 0x41])

const CONTRACT_LENGTH = 128

const checkByte = (bytes: Buffer) => bytes.reduce((check, byte) => check ^ byte, 0x7f)
const framed = (text: string) => {
  const bytes = Buffer.from(`\x02${text}\x03`, 'latin1')
  return Buffer.from([...bytes, checkByte(bytes)])
}

/** The request whole, or nothing while some of it is still to come. Throws when it is none. */
export function readRequest(bytes: Buffer) {
  // Neither the fixed part nor the contract code holds the end character.
  const end = bytes.indexOf(0x03)
  if (end < 0 || bytes.length < end + 2) return undefined
  const text = bytes.toString('latin1', 0, end)
  const [posId = '', kind, nothing, order = '', last] = text.slice(1).split('\x1e')
  const amount = order.slice(2, -CONTRACT_LENGTH)
  const contractCode = order.slice(-CONTRACT_LENGTH).split('\x14').at(-1)
  const isRight =
    text.startsWith('\x02') &&
    kind === 'P000000000' &&
    nothing === '' &&
    last === '' &&
    /^00\d{8}/.test(order) &&
    /^\d{8,}$/.test(amount) &&
    bytes.length === end + 2 &&
    bytes[end + 1] === checkByte(bytes.subarray(0, end + 1))
  if (!isRight || !posId || !contractCode) throw new Error(`no payment: ${JSON.stringify(text)}`)
  return { posId, amount, contractCode }
}

const two = (number: number) => String(number).padStart(2, '0')

/** Day of the year, hours and minutes. */
function clock(now = new Date()) {
  const day = Math.round((new Date(now).setHours(12, 0) - new Date(now.getFullYear(), 0, 0, 12).getTime()) / 86_400_000)
  return String(day).padStart(3, '0') + two(now.getHours()) + two(now.getMinutes())
}

/** A card terminal that takes one payment at a time over TCP. */
export async function openTerminal() {
  const payments = watched<TerminalPayment>()

  async function pay(socket: Socket, request: NonNullable<ReturnType<typeof readRequest>>) {
    const { behaviour, cardAfter, declinedWith, until } = terminal
    const payment: TerminalPayment = { ...request, outcome: 'none', isConfirmed: false, time: Date.now() }
    payments.list.push(payment)
    payments.changed()
    const ack = Buffer.from([0x06])
    const waitsForCard = Buffer.from(`\x01${'AVVICINARE LA CARTA'.padEnd(20)}\x04`, 'latin1')
    const head = request.posId.padStart(8, '0').slice(0, 8)
    const paid = framed(`${head}0000${'************4821'.padStart(19)}CTL123456${clock()}`)
    const end = (outcome: TerminalPayment['outcome'], ...pieces: Buffer[]) => {
      payment.outcome = outcome
      payments.changed()
      for (const piece of pieces) socket.write(piece)
    }

    if (behaviour === 'silent') return payment
    if (behaviour === 'refuses') {
      socket.end('5')
      return payment
    }
    if (behaviour === 'notUnderstood') {
      socket.write(Buffer.from([0x15]))
      return payment
    }
    if (behaviour === 'approvesAtOnce') {
      end('approved', Buffer.concat([ack, waitsForCard, paid]))
      return payment
    }
    socket.write(ack)
    if (behaviour === 'silentAfterAck') return payment
    await wait(20)
    socket.write(waitsForCard)
    await (until ?? wait(behaviour === 'approvesLate' ? terminal.lateAfter : cardAfter, undefined, { ref: false }))
    if (socket.destroyed) return payment
    if (behaviour === 'drops') socket.resetAndDestroy()
    else if (behaviour === 'noCard') end('declined', framed(`${head}0005`))
    else if (behaviour === 'declines') end('declined', framed(`${head}0001${declinedWith.padEnd(24).slice(0, 24)}`))
    else if (behaviour === 'approvesInPieces') {
      end('approved')
      for (let at = 0; at < paid.length; at += 12) {
        socket.write(paid.subarray(at, at + 12))
        await wait(30)
      }
    } else end('approved', paid)
    return payment
  }

  const server = await listen(socket => {
    let received = Buffer.alloc(0)
    let payment: Promise<TerminalPayment> | undefined
    socket.on('data', async bytes => {
      received = Buffer.concat([received, bytes])
      if (payment) {
        const isConfirmation = received.equals(CONFIRMATION)
        if (received.length >= CONFIRMATION.length && !isConfirmation) terminal.faults.push(received.toString('hex'))
        const { outcome } = await payment
        if (isConfirmation && outcome !== 'none') {
          ;(await payment).isConfirmed = true
          payments.changed()
        }
        return
      }
      try {
        const request = readRequest(received)
        if (!request) return
        received = Buffer.alloc(0)
        payment = pay(socket, request)
      } catch (error) {
        terminal.faults.push(String(error))
        received = Buffer.alloc(0)
        socket.write(Buffer.from([0x15]))
      }
    })
  })

  const terminal = {
    ...server,
    get open() {
      return server.open
    },
    behaviour: 'approves' as Behaviour,
    /** Milliseconds until somebody holds a card to it. */
    cardAfter: 0,
    /** Till and kiosk give up a payment after two minutes. */
    lateAfter: 121_000,
    /** In place of a time: the card comes when this resolves. */
    until: undefined as Promise<unknown> | undefined,
    declinedWith: 'CARTA NON ABILITATA',
    /** The latest last. */
    payments: payments.list,
    /** What it was sent against the protocol. */
    faults: [] as string[],
    waitFor: payments.waitFor,
  }
  return terminal
}
export type Terminal = Awaited<ReturnType<typeof openTerminal>>
