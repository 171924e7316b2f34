import { randomUUID } from 'node:crypto'
import { perInstance } from './registry'

/** Pictures that customers have sent, by name. */
export const uploads = perInstance(() => new Map<string, Uint8Array>())

/** Keeps the picture of a data address, and gives the address under which everybody finds it; "" for anything else. */
export const keepPicture = perInstance(to => (dataAddress = '') => {
  const [, type, data] = /^data:image\/(png|jpeg);base64,([\w+/=]+)$/.exec(dataAddress) ?? []
  if (!data) return ''
  const name = `${randomUUID()}.${type.replace('jpeg', 'jpg')}`
  uploads(to).set(name, Buffer.from(data, 'base64'))
  return `${to.url}/uploads/${name}`
})
