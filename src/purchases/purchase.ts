import { type LegacyFields, webserviceAsync } from '../kernel/legacy'
import { plainText } from '../kernel/markup'
import { list, number, optional, record, text } from '../kernel/records'
import type { RequestRecord } from '../kernel/types'
import type { Point } from '../widgets/geo'
import { byToken, PagedList } from '../widgets/pagedList'

/** An order of the shop window, as the list of all tells of it. Amounts are in euros. */
export type PurchaseEntry = {
  id: string
  num_ordine: string
  titolo: string
  negozioNome: string
  data: string
  totale: number
  stato: string
  img?: string
}

export type Note = {
  /** Greater than 0 for the shop's own. */
  mittente: number
  nota: string
  /** "14:05" */
  ora: string
}
/** `data` is "20/12/2026". */
export type NoteDay = { data: string; note: Note[] }

export type Purchase = {
  /** Where the server tells it: "the latest" may be another one by now. */
  id?: string
  negozioNome: string
  data: string
  num_ordine: string
  totale: number
  /** What has become of it, the latest last. */
  stati: { data: string; stato: string }[]
  carrello: PurchaseItem[]
  note: NoteDay[]
  indirizzoCliente?: string
  posizioneNegozio?: Point
}
/** `prezzo` is that of one. */
export type PurchaseItem = { id: string; nome: string; img?: string; attributi?: string; qnt: number; prezzo: number }

export const readEntry = record<PurchaseEntry>({
  id: text,
  num_ordine: text,
  titolo: plainText,
  negozioNome: plainText,
  totale: number,
  stato: plainText,
})

const readPurchase = record<Purchase>({
  id: optional(text),
  negozioNome: plainText,
  num_ordine: text,
  totale: number,
  stati: list(record<Purchase['stati'][number]>({ stato: plainText })),
  carrello: list(record<PurchaseItem>({ id: text, nome: plainText, attributi: plainText, qnt: number, prezzo: number })),
  note: list(record<NoteDay>({ note: list(record<Note>({ mittente: number, nota: text })) })),
  indirizzoCliente: plainText,
  posizioneNegozio: optional(record<Point>({ lat: number, lon: number })),
})

const SERVICE = 'ordine_web.php'

/** The customer's orders, page by page. */
export const purchaseList = () =>
  new PagedList<PurchaseEntry>(SERVICE, {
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
  return answer && readPurchase(answer.responseJSON)
}
