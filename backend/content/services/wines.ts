/*
 * Reads the wine list once, while the module loads, and cuts it into sections at the blank lines.
 * Each request then parses the sections into records.
 */
import { readFileSync } from 'node:fs'
import { api } from '../../service'

/** By sections; for every wine its data, what it is like, and what it goes with. */
const sections = readFileSync(new URL('../../shop/vini.txt', import.meta.url), 'utf8')
  .trim()
  .split('\n\n')

function readWine([data, about, pairing]: string[]) {
  // A glass price that is empty or no number becomes null.
  const [name, winery, grape, place, year, glass, bottle] = data.split('|').map(part => part.trim())
  return {
    ...{ name, winery, grape, place, year },
    glass: Number(glass) || null,
    bottle: Number(bottle),
    about: about.trim(),
    pairing: pairing.trim().split(', '),
  }
}

api('GET', 'out/shop/wines', 'anybody', () => ({
  data: sections.map(section => {
    const [title, ...lines] = section.split('\n')
    const wines = Array.from({ length: lines.length / 3 }, (_, i) => readWine(lines.slice(3 * i, 3 * i + 3)))
    return { title: title.slice(2), wines }
  }),
}))
