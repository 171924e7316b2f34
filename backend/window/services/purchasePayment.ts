/*
 * Takes payment for an order on a page of its own, in two rounds. The first request prices the
 * cart and shows a question, while the order waits in pending under a random key. The form posts
 * back only that key; the order is then judged again and becomes a purchase only if its sign is
 * still the one shown. Otherwise the question comes again with the new price.
 */
import { randomUUID } from 'node:crypto'
import { askerOf } from '../../card/delegations'
import { escaped } from '../../common/markup'
import { money } from '../../common/money'
import { type Account, accounts } from '../../people/accounts'
import { answerBefore, answerOnce } from '../../server/answered'
import { bankPage, cancelled } from '../../server/bankPage'
import { type Instance, perInstance, Refusal } from '../../server/registry'
import { nameOf } from '../../server/stores'
import { legacy } from '../../service'
import { judge, readOrder, type SentOrder } from '../purchasePrices'
import { takePurchase } from '../taking'

/** An order that waits for its money, and the request that it answers. */
type Pending = { order: SentOrder; customer: Account['id']; richiesta: string }

/**
 * Keyed by the chiave in the form. Payment does not delete an entry, so a form posted twice finds
 * its order again and reaches the check of answerBefore.
 */
const pending = perInstance(() => new Map<string, Pending & { sign: string }>())

const PAGE = 'ordine_checkout_paypal_1.2.php'
const paid = () => bankPage('Pagamento riuscito', '<script>location.replace("chiudi.html")</script>')

/** Shows what the order costs now, whatever the customer has seen before. */
function question(asked: Pending, { judged, changes, sign }: ReturnType<typeof judge>, to: Instance) {
  const key = randomUUID()
  pending(to).set(key, { ...asked, sign })
  const lines = judged.lines.map(
    ({ name, choice, quantity, price }) =>
      `<dt>${quantity} × ${escaped(`${name} ${choice}`)}<dd>${money(price * quantity)}`,
  )
  // What the lines above do not explain: goods of 2000 and a total of 2250 leave 250, and
  // discounts can make it negative. Zero gets no line.
  const others = judged.total - judged.goods
  if (others) lines.push(`<dt>Consegna, costi e sconti<dd>${money(others)}`)
  return bankPage(
    'Conferma il pagamento',
    `<div class="sum">${money(judged.total)}</div>
${changes.map(change => `<p><b>${escaped(change)}</b></p>`).join('')}
<dl><dt>A favore di<dd>${escaped(nameOf(to, judged.storeId))}${lines.join('')}</dl>
<form method="post" action="${PAGE}"><input type="hidden" name="chiave" value="${key}"><button>Paga</button></form>
<a href="annulla.html">Annulla</a>
<p><small>È una dimostrazione: nessun conto viene addebitato.</small>`,
  )
}

/** Stands for the page where customers pay from their account elsewhere. Its end is the order's beginning. */
legacy(PAGE, 'anybody', ({ account, carrello, richiesta, chiave = '' }, to, asking, { method }) => {
  const waiting = method === 'POST' ? pending(to).get(chiave) : undefined
  // The posted form says nothing of the customer but the key, so she is found through the waiting
  // order.
  const who = waiting ? accounts(to).find(({ id }) => id === waiting.customer) : asking
  if (!who) return cancelled('Accedi di nuovo, per pagare il tuo ordine.')
  const asked = waiting ?? { order: readOrder(carrello), customer: who.id, richiesta: richiesta || randomUUID() }
  const asker = () => askerOf(who.token, to)
  try {
    // This comes before judging: once the order is taken its voucher counts as used, and a
    // repeated post should see the paid page rather than a new judgement.
    if (answerBefore(asked.richiesta, asker, to)) return paid()
    // Checked in the first round only, as the form does not send account again.
    if (!waiting && (!account || account !== to.shop.opzioni.id_paypal))
      return cancelled('Questo conto non è del negozio.')
    const now = judge(asked.order, who, to)
    // In the first round there is no sign to match, so the question is shown. Later a different
    // sign means that she has not agreed to this outcome.
    if (now.sign !== waiting?.sign) return question(asked, now, to)
    answerOnce(asked.richiesta, asker, to, () => {
      takePurchase(now.judged, asked.richiesta, who, to)
      return 'ok'
    })
    return paid()
  } catch (error) {
    if (!(error instanceof Refusal)) throw error
    return cancelled(error.message)
  }
})
