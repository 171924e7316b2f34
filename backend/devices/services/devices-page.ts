/*
 * Shows the shop's card terminal and printer and lets the reader set how they behave. A POST
 * writes the chosen settings straight into the device objects and then goes on to the same
 * rendering as a GET, so the answer already shows them. Payments and receipts are read from the
 * devices' own lists, which end with the newest, then cut to the last few and turned round.
 */
import { formatCurrency } from '../../../src/kernel/util'
import { escaped, keyField, pageOf } from '../../common/markup'
import { legacy } from '../../service'
import { draw } from '../paper'
import { PAPER } from '../printer'
import { BEHAVIOURS, type Behaviour } from '../terminal'

/** How many receipts and payments are shown. */
const LAST = 5

const choices = (names: Record<string, string>, chosen: string) =>
  Object.entries(names)
    .map(([value, name]) => `<option value="${value}"${value === chosen ? ' selected' : ''}>${escaped(name)}</option>`)
    .join('')

/**
 * The keys are the values of a payment's `outcome`, so a new outcome needs a label here too.
 */
const OUTCOMES = { none: 'senza esito', approved: 'approvato', declined: 'rifiutato' }

const timeOf = (time: number) => new Date(time).toLocaleTimeString('it')

legacy(
  'dispositivi.php',
  'shop',
  (given, { key, devices: { terminal, printer, terminalAt, printerAt } }, _who, { method }) => {
    if (method === 'POST') {
      const { terminale = '', secondi, stampante = '' } = given
      // A missing field has become '', which is no key, so the old setting stays. `hasOwn` also
      // keeps out inherited names such as "toString".
      if (Object.hasOwn(BEHAVIOURS, terminale)) terminal.behaviour = terminale as Behaviour
      if (Object.hasOwn(PAPER, stampante)) printer.state = stampante as keyof typeof PAPER
      // The form counts in seconds and the terminal in milliseconds: "3" gives 3000. "0" is a
      // filled string and does set zero, an empty field changes nothing, and text or a negative
      // number ends as 0.
      if (secondi) terminal.cardAfter = 1000 * Math.max(0, Number(secondi) || 0)
    }
    const payments = terminal.payments.slice(-LAST).map(({ amount, outcome, isConfirmed, time }) => {
      const end = outcome === 'approved' && !isConfirmed ? ', non confermato dal totem' : ''
      // The amount is a string of cents with zeros in front: "00001250" becomes 12.5 before it is
      // formatted.
      return `<li>${timeOf(time)}: € ${formatCurrency(Number(amount) / 100)}, ${OUTCOMES[outcome]}${end}`
    })
    const receipts = printer.receipts
      .slice(-LAST)
      .map(receipt => `<article><h2>${timeOf(receipt.time)}</h2>${draw(receipt)}</article>`)
    const isOther = terminalAt.port !== terminal.port || printerAt.port !== printer.port
    return pageOf(
      'Dispositivi del negozio',
      `<style>svg{display:block;width:20rem;max-width:100%;filter:drop-shadow(0 1px 4px #0004)}</style>
${isOther ? `<p>In uso: POS ${escaped(`${terminalAt.host}:${terminalAt.port}`)}, stampante ${escaped(`${printerAt.host}:${printerAt.port}`)}` : ''}
<form method="post" action="dispositivi.php">${keyField(key)}
<p><label>Il POS<select name="terminale">${choices(BEHAVIOURS, terminal.behaviour)}</select></label>
<p><label>Secondi prima che si avvicini la carta<input name="secondi" type="number" min="0" value="${terminal.cardAfter / 1000}"></label>
<p><label>La stampante<select name="stampante">${choices(PAPER, printer.state)}</select></label>
<p><button>Salva</button></form>
<h1>Pagamenti</h1>${payments.length ? `<ul>${payments.reverse().join('')}</ul>` : '<p>Nessun pagamento.'}
<h1>Scontrini</h1>${receipts.reverse().join('') || '<p>Nessuno scontrino.'}`,
    )
  },
)
