/*
 * Holds one guest book for each instance, serves it by pages or by entry, and takes new entries.
 * The list must run from the newest to the oldest, with falling ids: paging and the choice of the
 * next id both rely on it.
 */
import { perInstance } from '../../server/registry'
import { legacy } from '../../service'
import { guestBook } from '../../shop/guest-book'

const PAGE = 40
const LONGEST = { nome: 40, testo: 600 }

const book = perInstance(() => guestBook())

/** An offset names the last entry sent: what guests write in the meantime moves nothing. */
legacy('ospiti.php', 'anybody', ({ offset }, to) => {
  const all = book(to)
  // An offset of 0, or one that is no number, starts at the newest entry. With 41 the page goes on
  // with ids below 41.
  const older = Number(offset) ? all.filter(guest => guest.id < Number(offset)) : all
  const list = older.slice(0, PAGE)
  return {
    message: 'ok',
    list,
    next: older.length > PAGE ? list.at(-1)?.id : 0,
    totale: all.length,
    media: all.reduce((sum, guest) => sum + guest.stelle, 0) / all.length,
  }
})

legacy('ospite.php', 'anybody', ({ id }, to) => {
  const ospite = book(to).find(guest => guest.id === Number(id))
  return ospite ? { message: 'ok', ospite } : { message: 'Questa pagina del libro non c’è più.' }
})

legacy('ospite_scrivi.php', 'anybody', (fields, to) => {
  const nome = fields.nome?.trim().slice(0, LONGEST.nome)
  const testo = fields.testo?.trim().slice(0, LONGEST.testo)
  const stelle = Number(fields.stelle)
  // Text of blanks only is empty after trimming, and missing stars become NaN, so both are refused
  // before the book is touched.
  if (!nome || !testo || ![1, 2, 3, 4, 5].includes(stelle)) return { message: 'Manca ancora qualcosa.' }
  const all = book(to)
  // The first entry has the highest id, so the book needs at least one entry here.
  const ospite = { id: all[0].id + 1, nome, data: Math.floor(Date.now() / 1000), stelle, testo }
  all.unshift(ospite)
  return { message: 'ok', ospite }
})
