/*
 * Serves the page on which something that waits for money is paid: an order of the kitchen or,
 * when no order has that key, a coupon. Both take the one shape of a Payment, so the handler need
 * not know which it holds. Opening the page shows the sum and a button; the POST of that form
 * calls pay(), and the browser then moves on to the closing page with the query that pay()
 * answered.
 */
import { escaped } from '../../common/markup'
import { money } from '../../common/money'
import { couponPayment } from '../../coupons/coupons'
import { bankPage, cancelled } from '../../server/bankPage'
import { type Instance, Refusal } from '../../server/registry'
import { nameOf } from '../../server/stores'
import { legacy } from '../../service'
import { kitchen } from '../kitchen'
import { payOrder } from '../orders'
import { totalsOf } from '../prices'

/** Something that waits for its money. */
type Payment = {
  isPaid: boolean
  /** In cents. */
  amount: number
  payee: string
  reason: string
  /** Takes the money. Answers the query of the page that ends the payment, and nothing when there is none to take. */
  pay(): string | undefined
}

/**
 * Undefined when no order has the key, which lets the handler look among the coupons next.
 */
function orderPayment(key: string | undefined, to: Instance): Payment | undefined {
  const order = kitchen(to).orders.find(one => one.key === key)
  if (!order) return undefined
  const { paid, cart, id } = order
  // The amount is reckoned from the cart at each request: dishes of 2000 cents with 300 off, 200
  // of credit and 250 for the delivery leave 1750 to pay.
  return {
    isPaid: paid,
    amount: totalsOf(cart).toPay,
    payee: nameOf(to, cart.storeId),
    reason: `Ordine ${id}`,
    // Must answer a string: the handler takes undefined to mean that there was nothing to pay.
    pay() {
      payOrder(order, to)
      return ''
    },
  }
}

function question({ amount, payee, reason }: Payment, key: string) {
  return bankPage(
    'Conferma il pagamento',
    `<div class="sum">${money(amount)}</div>
<dl><dt>A favore di<dd>${escaped(payee)}<dt>Causale<dd>${escaped(reason)}</dl>
<div class="card"><span>Carta di prova</span><b>•••• •••• •••• 2701</b></div>
<form method="post" action="paga.php"><input type="hidden" name="ordine" value="${escaped(key)}"><button>Paga ${money(amount)}</button></form>
<a href="annulla.html">Annulla</a>
<p><small>È una dimostrazione: nessuna carta viene addebitata.</small>`,
  )
}

/** Stands for the page of a bank. */
legacy('paga.php', 'anybody', ({ ordine = '' }, to, _who, { method }) => {
  const payment = orderPayment(ordine, to) ?? couponPayment(ordine, to)
  if (!payment) return cancelled('Questo ordine è cambiato, o l’hai annullato.')
  // What is paid already skips the question and goes to pay() even on a GET, so opening the page
  // again leads to the outcome instead of a second form.
  if (method !== 'POST' && !payment.isPaid) return question(payment, ordine)
  try {
    const query = payment.pay()
    if (query === undefined) return cancelled('È finito proprio adesso, o lo hai già.')
    return bankPage('Pagamento riuscito', `<script>location.replace("chiudi.html${query}")</script>`)
  } catch (error) {
    // A Refusal is an expected no, shown with its own message and status. Any other error is
    // thrown on, so that a failure does not look like a cancelled payment.
    if (!(error instanceof Refusal)) throw error
    return cancelled(error.message, { message: error.message, status: error.status })
  }
})
