/*
 * Builds answers as plain values and writes them out in one place. `file` and `json` only describe
 * status, type and body; `send` fills in what they leave open, adds the common headers and applies
 * the faults that touch the bytes themselves.
 */
import type { ServerResponse } from 'node:http'
import { contentType } from '../../host/content-type'
import { said } from './dialects'
import type { Fault } from './faults'

export interface Answer {
  status?: number
  type?: string
  headers?: Record<string, string>
  body?: string | Uint8Array
}

/** A file's answer, or "not found" without one. */
export function file(path: string, body: string | Uint8Array | undefined): Answer {
  if (body === undefined) return { status: 404, type: contentType('.txt'), body: `${path}: non trovato` }
  return { type: contentType(path), body }
}

export const json = (value: unknown, status = 200, dialect?: string, service?: string): Answer => ({
  status,
  type: contentType('.json'),
  body: JSON.stringify(said(value, dialect, service) ?? null),
})

export function send(to: ServerResponse, answer: Answer, { cut, noLength }: Fault) {
  const body = Buffer.from(answer.body ?? '')
  to.writeHead(answer.status ?? 200, {
    'Access-Control-Allow-Origin': '*',
    'Cache-Control': 'no-cache',
    ...(answer.type && { 'Content-Type': answer.type }),
    ...(!noLength && { 'Content-Length': body.length }),
    ...answer.headers,
  })
  if (cut === undefined) return to.end(body)
  // The headers leave first and the connection is destroyed only after the first `cut` bytes are
  // written, so the client sees an answer that starts and then breaks off.
  to.flushHeaders()
  to.write(body.subarray(0, cut), () => to.destroy())
}
