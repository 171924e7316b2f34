import { createHmac, timingSafeEqual } from 'node:crypto'
import type { Instance } from './registry'

/** No purpose can be written so that it runs into the text. */
const signed = (purpose: string, text: string, to: Instance) =>
  createHmac('sha256', to.key)
    .update(JSON.stringify([purpose, text]))
    .digest()

/** A record that others may carry and read, but not change. It is good for its purpose alone. */
export function seal(purpose: string, record: object, to: Instance): string {
  const text = Buffer.from(JSON.stringify(record)).toString('base64url')
  return `${text}.${signed(purpose, text, to).toString('base64url')}`
}

export function unseal<T extends object>(purpose: string, sealed: unknown, to: Instance): T | undefined {
  const [text = '', mark = ''] = String(sealed ?? '').split('.')
  const [expected, found] = [signed(purpose, text, to), Buffer.from(mark, 'base64url')]
  const isOurs = found.length === expected.length && timingSafeEqual(found, expected)
  return isOurs ? JSON.parse(Buffer.from(text, 'base64url').toString()) : undefined
}
