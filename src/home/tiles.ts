import { backup_path } from '../kernel/files'
import { nocache } from '../kernel/http'
import { getInnerW } from '../kernel/metrics'
import { option } from '../kernel/texts'
import type { LinkRecord } from '../kernel/types'
import { isYes } from '../kernel/util'
import { listOption } from '../shop/areas'

export type CentralButton = LinkRecord & { ce?: number | string }

const GAP = 5
const HEIGHT: Record<string, number> = { small: 0.75, medium: 1, large: 1.25 }

export const isMetro = () => (option('stile_home') || 'metro') === 'metro'
export const columns = () => Math.max(2, Number.parseInt(option('num_colonne_home'), 10) || 2)

/** Tiles of a row share the inner width, with a gap between them. */
export function tileSize(innerWidth = getInnerW(), count = columns(), size = option('size_pulsanti_home')) {
  const width = Math.floor((innerWidth - (count - 1) * GAP) / count) - 1
  return { width, height: width * (HEIGHT[size] ?? 1) }
}

/** One tile list serves both layouts: each takes a packaged picture from its own folder. */
export function tilePicture(img = '', metro = isMetro()): string {
  if (!img || img.includes('://')) return img && nocache(backup_path(img), 1)
  const name = img.replace('sfondo_classico_', 'sfondo_')
  return metro ? `images/metro/${name}` : `images/classico/${name.replace('sfondo_', 'sfondo_classico_')}`
}

/** The central buttons by rows; one without a partner takes the whole row. */
export function centralButtons(): CentralButton[][] {
  if (!(Number(option('layout_centrali')) > 0)) return []
  const slots = listOption<CentralButton>('collegamenti_centrali')
  const shown = (slot?: CentralButton): slot is CentralButton => isYes(slot?.ce)
  return [slots.slice(0, 2).filter(shown), slots.slice(2, 4).filter(shown)].filter(row => row.length)
}
