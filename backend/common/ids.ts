import { randomInt } from 'node:crypto'

let count = 4000

export const nextId = () => ++count

/** The letters and digits that nobody confuses. */
const SIGNS = 'ACDEFGHJKLMNPQRTUVWXY34679'

/** Worth something to whoever shows it. */
export const newCode = () => Array.from({ length: 8 }, () => SIGNS[randomInt(SIGNS.length)]).join('')
