import { env } from './env'
import { webserviceAsync } from './legacy'
import { state } from './state'
import { readKey, writeKey } from './storage'
import type { ExceptionRecord } from './types'

const KEY = 'error'
const LINES = 200
const LENGTH = 2_000

/** Queries of addresses may hold a password or a token. The line numbers behind an address stay. */
const withoutQueries = (text: string) => text.replace(/\?[^\s)"']*?(?=(:\d+)*([\s)"']|$))/g, '')

/** Answers and the data of a failure may hold a customer's record: only its message and status are told. */
function describe(failure: unknown): string {
  if (failure instanceof Error) return failure.stack ?? failure.message
  if (typeof failure !== 'object' || !failure) return String(failure)
  const { message = 'no answer', status = '' } = failure as ExceptionRecord
  return `${message} ${status}`.trim()
}

/** Appends one line to the error log. Takes whatever was thrown. */
export function DOMErrorHandler(failure: unknown, url = '', line: number | string = ''): true {
  const text = withoutQueries(describe(failure)).replaceAll('\n', ' ').slice(0, LENGTH)
  const entry = `${text} - ${withoutQueries(url)}:${line}`
  console.error(entry)
  if (env.DEBUG_MODE) alert(entry)
  const log = readKey(KEY)
  writeKey(KEY, [...(log ? log.split('\n') : []), entry].slice(-LINES).join('\n'))
  return true
}

/** Sends a text to the server. Once it has arrived, the error log loses the lines that were in it. */
export async function log_send(text: string): Promise<void> {
  const app = state.MAIN_REQUEST.customurlscheme ?? ''
  try {
    const { responseText } = await webserviceAsync('log.php', { app, text })
    if (responseText !== 'ok') return
    const sent = new Set(text.split('\n'))
    const log = readKey(KEY)?.split('\n') ?? []
    writeKey(KEY, log.filter(line => !sent.has(line)).join('\n'))
  } catch (failure) {
    fail(failure, 'log.php')
  }
}

/** What happens to a failure that nobody handles: a debug build shows it. */
export function fail(error: unknown, label: string) {
  if (env.DEBUG_MODE) alert(`"${label}: ${withoutQueries(describe(error))}`)
}
