import { fileURLToPath } from 'node:url'
import { readInside } from './content'

const shop = fileURLToPath(new URL('shop', import.meta.url))

export const picture = (name: string) => readInside(`${shop}/pictures`, name)
export const theme = () => readInside(shop, 'theme.css')?.toString() ?? ''
