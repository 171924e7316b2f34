import { readFileSync } from 'node:fs'
import { tile } from './tiles'

/** What the build settings name as map pictures and online maps. */
export function mapFile(path: string): string | undefined {
  if (path === '/maps.js') return readFileSync(new URL('maps.js', import.meta.url), 'utf8')
  const [, ...place] = /^\/tiles\/(\d+)\/(\d+)\/(\d+)\.svg$/.exec(path) ?? []
  return place.length ? tile(Number(place[0]), Number(place[1]), Number(place[2])) : undefined
}
