import { doneBy, downloadTransactions } from '../card/movements'
import { dati_cliente } from '../customer/refresh'
import { htmlEntities } from '../kernel/format'
import { state } from '../kernel/state'
import { l } from '../kernel/texts'
import { formatCurrency, isYes, sameId } from '../kernel/util'
import { defineChange } from '../once/change'

const movements = () => ({ url: 'transazioni.html', title: l.movimenti })

type Given = { data?: { esito?: unknown; message?: string } }
export type Gift = { fields: Record<string, string> /** In short, as markup. */; about: string }

/** Gives away some of the signed-in customer's other credit. */
const giving = (kind: string, service: string) =>
  defineChange<Gift>({
    kind: `credit.${kind}`,
    title: () => 'Brezo+',
    service,
    fields: ({ fields }) => fields,
    read({ data: { esito, message } = {} }: Given) {
      if (!message) return undefined
      return isYes(esito) ? { yes: message } : { no: { text: message } }
    },
    about: ({ about }) => about,
    page: movements,
    look: entry => doneBy(entry, downloadTransactions()),
    after: () => dati_cliente(),
  })

export const transferCredit = giving('transfer', 'trasferisci_credito_alternativo.php')
export const donateCredit = giving('donation', 'donazione_associazione.php')

type Receipt = {
  barcode: string
  /** Whose card gets the credit: she need not be signed in. */
  card: string
  token: string
  author?: string
}

/** Loads other credit onto a card, for the receipt of a machine that takes back bottles. */
export const collectReceipt = defineChange<Receipt>({
  kind: 'credit.receipt',
  title: () => 'Brezo+',
  service: 'ecocompattatori/check_barcode.php',
  // The services know the card that gets the credit by its own name: `token` may be that of who is signed in.
  fields: ({ barcode, author, token }) => ({ barcode, card_autore_id: author, ecotoken: token, token }),
  same: ({ barcode, card }) => [barcode, card],
  read({ message, brezo_caricati = 0 }: { message?: string; brezo_caricati?: number | string }) {
    if (!message) return undefined
    if (message !== 'ok') return { no: { text: message } }
    const loaded = formatCurrency(brezo_caricati)
    return { yes: `Operazione completata con successo !<br />Hai appena ottenuto <b>${loaded}</b> Brezo+` }
  },
  token: ({ token }) => token,
  about: ({ barcode }) => htmlEntities(barcode),
  page: asked => (asked && !sameId(asked.token, state.DATI?.token) ? undefined : movements()),
  look: (entry, asked) => doneBy(entry, downloadTransactions(asked?.token)),
  after: () => dati_cliente(),
  isUnique: true,
})
