/*
 * Holds what can be added to a product or left out of it, in sets that a product refers to by id.
 * Short texts are turned into lists with ids and prices when the module loads.
 */
import type { AttributeSet, WareAttribute } from './types'

/** "stracchino 1.20, rucola 0.80", numbered from the first one. What is left out of a product may make it cheaper. */
const added = (first: number, text: string) => listed(first, text, 'add')
const removed = (first: number, text: string) => listed(first, text, 'remove')

/**
 * Both helpers end here, and key decides which of the two prices is filled while the other stays
 * 0. An id is first plus the position, so a list must end before the next one in its set begins:
 * "burrata 2.20", third from 21, becomes id 23 with add 220.
 */
function listed(first: number, text: string, key: 'add' | 'remove') {
  return text.split(', ').map((one, index): WareAttribute => {
    const [, name = one, price = '0'] = /^(.+?)(?: (\d+\.\d\d))?$/.exec(one) ?? []
    // Prices become whole cents. The rounding is needed because 2.20 * 100 is slightly more than
    // 220 in floating point.
    return { id: first + index, name, add: 0, remove: 0, [key]: Math.round(Number(price) * 100) }
  })
}

/**
 * Sets 3 and 6 share this one object, so its ids from 11 and 21 must stay clear of the removals in
 * set 3.
 */
const WRAPPING = {
  Confezione: added(11, 'fiocco rosso, carta da regalo 2.00, cassetta di legno 9.50'),
  'Un pensiero in più': added(21, 'biglietto scritto a mano 1.50, tavoletta di cioccolato 4.90, grappa 16.00'),
}

/** 1 is for sandwiches, 2 for platters, 3 for mixed hampers, 4 for salads, 5 for the bakery, 6 for other gifts. */
export const ATTRIBUTES: AttributeSet[] = [
  {
    id: 1,
    removals: { '': removed(1, 'burro, cetriolini, salsa, formaggio 0.80') },
    additions: {
      Pane: added(11, 'pane integrale, focaccia 0.50, pane senza glutine 1.50'),
      Formaggi: added(21, 'stracchino 1.20, pecorino 1.40, burrata 2.20, gorgonzola 1.30'),
      Verdure: added(31, 'rucola 0.60, pomodori secchi 0.90, carciofini 1.00, melanzane grigliate 0.90'),
      Salse: added(41, 'maionese 0.40, senape 0.40, salsa verde 0.50, miele piccante 0.80'),
    },
  },
  {
    id: 2,
    removals: { Salumi: removed(1, 'mortadella 1.50, salame 1.50'), Formaggi: removed(5, 'caprino 1.20, erborinato') },
    additions: {
      'In più': added(11, 'crescentine calde 3.50, grissini 1.80, olive 2.00, giardiniera 2.50'),
      'Per accompagnare': added(21, 'mostarda di fichi 2.80, miele di castagno 2.20, noci 1.50'),
    },
  },
  {
    id: 3,
    removals: { Dentro: removed(1, 'bottiglia di vino 9.00, dolce 6.00, caffè 4.00') },
    additions: WRAPPING,
  },
  {
    id: 4,
    removals: { '': removed(1, 'cipolla, olive, crostini, formaggio 1.00') },
    additions: {
      Aggiunte: added(11, 'tonno 1.80, uovo sodo 0.90, avocado 1.50, noci 0.80'),
      Condimento: added(21, 'aceto balsamico 0.50, olio al limone 0.50'),
    },
  },
  {
    id: 5,
    removals: {},
    additions: { '': added(1, 'tagliata a fette, scaldata, in busta regalo 1.00') },
  },
  { id: 6, removals: {}, additions: WRAPPING },
]
