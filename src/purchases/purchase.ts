import { type LegacyFields, webserviceAsync } from '../kernel/legacy'
import { amount, type Known, list, optional, record, text, words } from '../kernel/records'
import type { RequestRecord } from '../kernel/types'
import type { Point } from '../widgets/geo'
import { byToken, PagedList } from '../widgets/pagedList'

/** An order of the shop window, as the list of all tells of it. Amounts are in euros. */
const readEntry = record({
  id: text,
  num_ordine: text,
  titolo: words,
  negozioNome: words,
  data: text,
  totale: amount,
  stato: words,
  img: text,
})
export type PurchaseEntry = Known<typeof readEntry>

/** `mittente` is greater than 0 for the shop's own, and `ora` is "14:05". */
const readNote = record({ mittente: amount, nota: text, ora: text })
export type Note = Known<typeof readNote>
/** `data` is "20/12/2026". */
const readNoteDay = record({ data: text, note: list(readNote) })
export type NoteDay = Known<typeof readNoteDay>

/** `prezzo` is that of one. */
const readItem = record({ id: text, nome: words, img: text, attributi: words, qnt: amount, prezzo: amount })
export type PurchaseItem = Known<typeof readItem>

export const readPurchaseRecord = record({
  /** Where the server tells it: "the latest" may be another one by now. */
  id: text,
  negozioNome: words,
  data: text,
  num_ordine: text,
  totale: amount,
  /** What has become of it, the latest last. */
  stati: list(record({ data: text, stato: words })),
  carrello: list(readItem),
  note: list(readNoteDay),
  indirizzoCliente: words,
  posizioneNegozio: optional(record<Point>({ lat: amount, lon: amount })),
})
export type Purchase = Known<typeof readPurchaseRecord>

const SERVICE = 'ordine_web.php'

/** The customer's orders, page by page. */
export const purchaseList = () =>
  new PagedList(SERVICE, {
    item: readEntry,
    fields: { tipo: 'elenco' },
    paging: { ...byToken('elenco', null), endsEmpty: true },
  })

/** An order, by its id; `ultimo_ordine` is the latest. There may be none. */
export async function askPurchase(dettaglio: string): Promise<Purchase | undefined> {
  const fields: LegacyFields = { tipo: 'dettaglio', dettaglio }
  const asked = webserviceAsync(SERVICE, fields, { json: true })
  const answer = await asked.catch((failure: RequestRecord) => {
    if (failure.status === 200 && !failure.responseText) return undefined
    throw failure
  })
  return answer && readPurchaseRecord(answer.responseJSON)
}
