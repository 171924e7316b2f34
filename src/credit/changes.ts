import { doneBy, downloadTransactions } from '../card/movements'
import { dati_cliente } from '../customer/refresh'
import { htmlEntities } from '../kernel/format'
import { amount, flag, record, text } from '../kernel/records'
import { state } from '../kernel/state'
import { l } from '../kernel/texts'
import { formatCurrency, sameId } from '../kernel/util'
import { defineChange } from '../once/change'

const movements = () => ({ url: 'transazioni.html', title: l.movimenti })

export const readGiven = record({ data: record({ esito: flag, message: text }) })
export type Gift = { fields: Record<string, string> /** In short, as markup. */; about: string }

/** Gives away some of the signed-in customer's other credit. */
const giving = (kind: string, service: string) =>
  defineChange<Gift>({
    kind: `credit.${kind}`,
    title: () => 'Brezo+',
    service,
    fields: ({ fields }) => fields,
    read(answer) {
      const { esito, message } = readGiven(answer).data
      if (!message) return undefined
      return esito ? { yes: message } : { no: { text: message } }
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

/** A service that loads credit onto a card knows it by this name: `token` is said again by who is signed in. */
export const forCard = (service: string, token: string) =>
  `${service}?${new URLSearchParams({ ecotoken: token, token })}`

export const readCollected = record({ message: text, brezo_caricati: amount })

/** Loads other credit onto a card, for the receipt of a machine that takes back bottles. */
export const collectReceipt = defineChange<Receipt>({
  kind: 'credit.receipt',
  title: () => 'Brezo+',
  service: ({ token }) => forCard('ecocompattatori/check_barcode.php', token),
  fields: ({ barcode, author }) => ({ barcode, card_autore_id: author }),
  same: ({ barcode, card }) => [barcode, card],
  read(answer) {
    const { message, brezo_caricati } = readCollected(answer)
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
