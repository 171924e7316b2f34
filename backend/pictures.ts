import { createHash } from 'node:crypto'
import { fileURLToPath } from 'node:url'
import { readInside } from './content'

const shop = fileURLToPath(new URL('shop', import.meta.url))

/** A picture or a document of the demo shop. */
export const picture = (name: string) => readInside(`${shop}/pictures`, name) ?? readInside(`${shop}/documents`, name)
export const theme = () => readInside(shop, 'theme.css')?.toString() ?? ''

/** Changes whenever the value does, and never otherwise. */
export const stamp = (value: unknown) =>
  createHash('sha256')
    .update(value instanceof Uint8Array ? value : JSON.stringify(value))
    .digest('hex')
    .slice(0, 12)
