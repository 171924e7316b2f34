import { DOMErrorHandler } from '../kernel/errorLog'
import { host } from '../kernel/host'
import { wait } from '../kernel/util'

export type Payment = {
  ipAddress: string
  port: string | number
  posId: string
  contractCode: string
  /** Digits, in the unit that the server has chosen. */
  amount: string
  /**
   * Told of every approved result, also of one that comes too late. The terminal hears that it was understood only
   * afterwards, so there is time to write down that money was taken.
   */
  approved?(result: Omit<PaymentResult, 'isConfirmed'>): Promise<void> | void
}

export type PaymentResult = {
  pan: string
  type: string
  authCode: string
  datetime: string
  /** Whether the terminal could be told that it was understood. Some take the payment back otherwise. */
  isConfirmed: boolean
}

const ACK = 0x06
const NAK = 0x15
const WAITS_FOR_CARD = 0x01
const SEPARATOR = 0x1e
const FILLER = 0x14
const CONTRACT_LENGTH = 128
const AMOUNT_LENGTH = 8

const ACK_TIMEOUT = 30_000
const TIMEOUT = 120_000
const APPROVED_TIMEOUT = 3_000

/** Where the outcome of a result ends, and the last field of an approved one. */
const OUTCOME_END = 13
const RESULT_END = 48

const checkByte = (bytes: ArrayLike<number>) => Array.from(bytes).reduce((check, byte) => check ^ byte, 0x7f)

const join = (one: Uint8Array, other: Uint8Array) => {
  const joined = new Uint8Array(one.length + other.length)
  joined.set(one)
  joined.set(other, one.length)
  return joined
}

/** Whether nothing of a result is missing. A terminal that frames its messages in another way is given time instead. */
function isWhole(bytes: Uint8Array) {
  const { startChar, endChar } = IngenicoPosHelper
  return (
    bytes.length > OUTCOME_END &&
    bytes[0] === startChar &&
    bytes.at(-2) === endChar &&
    bytes.at(-1) === checkByte(bytes.subarray(0, -1))
  )
}

/**
 * How long nothing may come before a message counts as ended. One without an outcome is a failure: a network that loses
 * something needs seconds to send it again.
 */
function quietTime({ length }: Uint8Array) {
  if (length < OUTCOME_END) return 10_000
  return length < RESULT_END ? 1_000 : 300
}

const outcomeOf = (bytes: Uint8Array) => IngenicoPosHelper.getSubStrFromBytes(bytes, 11, 2)

const FAILURES: Partial<Record<string, string>> = { '05': 'Carta non presente', '09': 'TAG da GT non previsto' }

export const IngenicoPosHelper = {
  startChar: 2,
  endChar: 3,
  confirmString: 63,
  rejectString: 53,

  /** Set before each payment; called once, when the terminal waits for the card. */
  posStartedCallback() {},

  async executePayment(payment: Payment): Promise<PaymentResult> {
    const { ipAddress, port, posId, contractCode, amount } = payment
    if (!amount || !posId || !contractCode) throw 'Dati del pagamento incompleti'
    const device = host()
    if (!device?.connect) throw new Error('Collegamento al POS non disponibile su questo dispositivo')
    const connect = device.connect.bind(device)
    return new Promise((resolve, reject) => {
      let isAcknowledged = false
      let isAnswered = false
      let isLost = false
      let result = new Uint8Array()
      /** It came behind another message, and may be nothing. */
      let isDoubtful = false
      const timers: ReturnType<typeof setTimeout>[] = []
      let quiet: ReturnType<typeof setTimeout> | undefined

      const judge = () => {
        clearTimeout(quiet)
        const message = result
        result = new Uint8Array()
        const outcome = outcomeOf(message)
        if (isDoubtful && !/^\d\d$/.test(outcome)) return
        if (outcome !== '00') {
          reject(FAILURES[outcome] ?? IngenicoPosHelper.getSubStrFromBytes(message, 13, 24))
          return void end()
        }
        // From here on it is paid, however long it takes to write that down.
        timers.forEach(clearTimeout)
        const read = readResult(message)
        void end(() => Promise.race([tell(payment, read), wait(APPROVED_TIMEOUT)])).then(isConfirmed =>
          resolve({ ...read, isConfirmed }),
        )
      }

      /** A result may come in pieces, and an approved one must not count as failed. */
      const collect = (bytes: Uint8Array) => {
        result = join(result, bytes)
        clearTimeout(quiet)
        if (isWhole(result)) judge()
        else quiet = setTimeout(guarded(judge), quietTime(result))
      }

      /** What comes together with a short message belongs to it, unless it is a result: that one comes only once. */
      const lookBehind = (bytes: Uint8Array) => {
        const start = bytes.indexOf(IngenicoPosHelper.startChar)
        const isApproval = bytes.length >= RESULT_END && outcomeOf(bytes) === '00'
        if (start < 0 && !isApproval) return
        isDoubtful = true
        collect(bytes.subarray(Math.max(0, start)))
      }

      const receive = (bytes: Uint8Array) => {
        if (isAnswered || !bytes.length) return
        const [first = 0] = bytes
        const begins = [ACK, NAK, WAITS_FOR_CARD, IngenicoPosHelper.startChar].includes(first)
        if (isDoubtful && begins && result.length < OUTCOME_END) result = new Uint8Array()
        if (result.length) return collect(bytes)
        clearTimeout(quiet)
        isDoubtful = false
        const rest = bytes.subarray(1)
        if (first === ACK) {
          isAcknowledged = true
          lookBehind(rest)
        } else if (first === NAK) {
          reject('Errore di comunicazione, comando non interpretato')
          void end()
        } else if (first === IngenicoPosHelper.rejectString) {
          reject('Errore nella comunicazione con il POS, il pos ha rifiutato la comunicazione')
        } else if (first === IngenicoPosHelper.confirmString) {
          lookBehind(rest)
        } else if (first === WAITS_FOR_CARD) {
          lookBehind(rest)
          const started = IngenicoPosHelper.posStartedCallback
          IngenicoPosHelper.posStartedCallback = () => {}
          started()
        } else collect(bytes)
      }

      const guarded =
        <A extends unknown[]>(work: (...args: A) => void) =>
        (...args: A) => {
          try {
            work(...args)
          } catch (error) {
            reject(error)
          }
        }

      const lost = (error: Error) => {
        isLost = true
        // Nothing more will come of it.
        if (result.length >= OUTCOME_END) guarded(judge)()
        // What the terminal has said before stands.
        if (!isAnswered) reject(error)
      }

      const opened = connect({ host: ipAddress, port: Number(port) }, { data: guarded(receive), error: lost })

      /** The terminal takes the payment back when it is not told that its result was understood. */
      const end = async (before?: () => Promise<void>): Promise<boolean> => {
        isAnswered = true
        await before?.()
        const connection = await opened
        const sent = connection.write(IngenicoPosHelper.getConfirmBytes()).then(
          () => !isLost,
          error => void DOMErrorHandler(error),
        )
        const isConfirmed = await Promise.race([sent, wait(APPROVED_TIMEOUT)])
        connection.close()
        return !!isConfirmed
      }

      const start = async () => {
        const connection = await opened
        const sent = connection.write(IngenicoPosHelper.getBytesFromPayment(amount, posId, contractCode))
        const noAnswer = () => isAcknowledged || reject('Impossibile comunicare con il POS, timeout scaduto')
        if (!isAnswered)
          timers.push(
            setTimeout(noAnswer, ACK_TIMEOUT),
            setTimeout(() => reject('Tempo massimo di 120 secondi superato'), TIMEOUT),
          )
        await sent
      }
      start().catch(lost)
    })
  },

  getBytesFromPayment(amount: string, posId: string, contractCode: string) {
    const { startChar, endChar, padString, pushStringToIntArray, stringToBytes } = IngenicoPosHelper
    const bytes = [startChar]
    pushStringToIntArray(posId, bytes).push(SEPARATOR)
    pushStringToIntArray('P000000000', bytes).push(SEPARATOR, SEPARATOR)
    pushStringToIntArray(`00${padString(amount, AMOUNT_LENGTH, '0')}`, bytes)
    pushStringToIntArray(padString(contractCode, CONTRACT_LENGTH, String.fromCharCode(FILLER)), bytes)
    bytes.push(SEPARATOR, endChar)
    return stringToBytes(bytes)
  },

  getConfirmBytes() {
    const { startChar, confirmString, endChar, stringToBytes } = IngenicoPosHelper
    return stringToBytes([startChar, confirmString, endChar])
  },

  stringToBytes: (values: number[]) => Uint8Array.from([...values, checkByte(values)]),

  padString: (text: string, length: number, filler: string) => text.padStart(length, filler),

  pushStringToIntArray(text: string, list: number[]) {
    for (let i = 0; i < text.length; i++) list.push(text.charCodeAt(i))
    return list
  },

  getSubStrFromBytes: (bytes: ArrayLike<number>, from: number, length: number) =>
    String.fromCharCode(...Array.from({ length }, (_, i) => bytes[from + i] ?? 0)),

  /** The terminal counts the days of the year, and does not say which year. */
  convertPosDateToDate(text: string) {
    const [day, hours, minutes] = [text.slice(0, 3), text.slice(3, 5), text.slice(5, 7)].map(Number)
    const date = new Date(new Date().getFullYear(), 0, day, hours, minutes)
    return `${date.getDate()}/${date.getMonth() + 1}/${date.getFullYear()} ${date.toLocaleTimeString()}`
  },
}

function readResult(message: Uint8Array): Omit<PaymentResult, 'isConfirmed'> {
  const { getSubStrFromBytes: cut, convertPosDateToDate } = IngenicoPosHelper
  return {
    pan: cut(message, 13, 19),
    type: cut(message, 32, 3),
    authCode: cut(message, 35, 6),
    datetime: convertPosDateToDate(cut(message, 41, 7)),
  }
}

async function tell({ approved }: Payment, result: Omit<PaymentResult, 'isConfirmed'>) {
  try {
    await approved?.(result)
  } catch (error) {
    DOMErrorHandler(error)
  }
}
