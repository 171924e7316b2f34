import type { ShopWindow } from '../wares'
import { page } from './page'

const BREAD = page(
  51,
  'Pane',
  `
  pane           3.80  Pane di montagna: Lievito madre, crosta scura, dura quattro giorni.
  pane-noci      4.60  Pane alle noci: Per i formaggi, e per la colazione del giorno dopo.
  `,
  { 'Pane di montagna': { attributes: 5 } },
)

const FOCACCIA = page(
  52,
  'Focacce',
  `
  focaccia       4.20  Focaccia al rosmarino: Alta due dita, unta il giusto.
  crescenta      3.90  Crescenta con i ciccioli: Si mangia camminando sotto i portici.
  `,
  { 'Focaccia al rosmarino': { attributes: 5 } },
)

/** The oven stands in the other store. */
export const BAKERY: ShopWindow = {
  id: 5,
  storeId: 2,
  hasInlineCart: true,
  searchHint: 'Cerca nel forno',
  preview: '',
  pages: [BREAD, FOCACCIA],
}
