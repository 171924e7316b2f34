import { env } from './env'
import { webserviceAsync } from './legacy'
import { state } from './state'
import { readKey, writeKey } from './storage'

const KEY = 'error'
const LINES = 200

/** Queries of addresses may hold a password or a token. The line numbers behind an address stay. */
const withoutQueries = (text: string) => text.replace(/\?[^\s)"']*?(?=(:\d+)*([\s)"']|$))/g, '')

/** Appends one line to the error log. */
export function DOMErrorHandler(message: unknown, url = '', line: number | string = ''): true {
  const entry = `${withoutQueries(String(message)).replaceAll('\n', ' ')} - ${withoutQueries(url)}:${line}`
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
  const text = error instanceof Error ? error.message : JSON.stringify(error)
  if (env.DEBUG_MODE && text) alert(`"${label}: ${withoutQueries(text)}`)
}
