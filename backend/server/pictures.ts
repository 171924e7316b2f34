import { createHash } from 'node:crypto'
import { readdirSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import type { Gruppo } from '../../src/kernel/types'
import { readInside } from './content'

const shop = fileURLToPath(new URL('../shop', import.meta.url))

/** A picture or a document of a demo shop. Its own, in the folder of its name, stand in place of those of both. */
export const picture = (name: string, { negozio }: Partial<Gruppo> = {}) =>
  (negozio && readInside(`${shop}/pictures/${negozio}`, name)) ||
  (readInside(`${shop}/pictures`, name) ?? readInside(`${shop}/documents`, name))

/** The shop's colours, and the styles that stand beside its own pages. */
export function theme({ negozio }: Gruppo) {
  const styles = readdirSync(`${shop}/pages`).filter(name => name.endsWith('.css'))
  const files = ['theme.css', ...styles.sort().map(name => `pages/${name}`), `${negozio}.css`]
  return files.map(name => readInside(shop, name) ?? '').join('\n')
}

/** Changes whenever the value does, and never otherwise. */
export const stamp = (value: unknown) =>
  createHash('sha256')
    .update(value instanceof Uint8Array ? value : JSON.stringify(value))
    .digest('hex')
    .slice(0, 12)

/** Of a WebP picture. */
export function pictureSize(name: string): { w: number; h: number } {
  const bytes = Buffer.from(picture(name) ?? '')
  const kind = bytes.toString('latin1', 12, 16)
  if (kind === 'VP8X') return { w: bytes.readUIntLE(24, 3) + 1, h: bytes.readUIntLE(27, 3) + 1 }
  if (kind === 'VP8 ') return { w: bytes.readUInt16LE(26) & 0x3fff, h: bytes.readUInt16LE(28) & 0x3fff }
  return { w: 800, h: 600 }
}
