/*
 * Builds answers as plain records and writes them to Node's response. The builders touch no
 * connection; only send does, and it fills in what a record leaves out: status 200 and an empty
 * body. A Fault can drop the length or break the body off.
 */
import type { ServerResponse } from 'node:http'
import { extname } from 'node:path'
import type { Fault } from './faults'

export interface Answer {
  status?: number
  type?: string
  headers?: Record<string, string>
  body?: string | Uint8Array
}

const TYPES: Record<string, string> = {
  '.css': 'text/css; charset=utf-8',
  '.html': 'text/html; charset=utf-8',
  '.ico': 'image/x-icon',
  '.jpg': 'image/jpeg',
  '.js': 'text/javascript; charset=utf-8',
  '.json': 'application/json',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.ttf': 'font/ttf',
  '.txt': 'text/plain; charset=utf-8',
  '.webp': 'image/webp',
  '.woff': 'font/woff',
  '.woff2': 'font/woff2',
}

/** A file's answer, or "not found" without one. */
export function file(path: string, body: string | Uint8Array | undefined): Answer {
  if (body === undefined) return { status: 404, type: TYPES['.txt'], body: `${path}: non trovato` }
  return { type: TYPES[extname(path)] ?? 'application/octet-stream', body }
}

/**
 * JSON.stringify gives undefined for undefined, so that becomes null and the body is still valid
 * JSON.
 */
export const json = (value: unknown, status = 200): Answer => ({
  status,
  type: TYPES['.json'],
  body: JSON.stringify(value ?? null),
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
  // The cut counts bytes: at 10 of 50, Content-Length still says 50 unless noLength is set, and
  // the connection is destroyed after the tenth.
  if (cut === undefined) return to.end(body)
  to.flushHeaders()
  to.write(body.subarray(0, cut), () => to.destroy())
}
