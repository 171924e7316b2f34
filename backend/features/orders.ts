/*
 * Serves a customer's orders and the page on which one is paid. The two API routes search what
 * `ordersOf` finds for the request, while the payment page finds its order by key.
 */
import { totalsOf } from '../carts'
import { kitchen } from '../kitchen'
import { accept, orderRecord, ordersOf } from '../orders'
import { euros } from '../prices'
import { api, legacy, Refusal } from '../registry'
import { pageOf } from '../web'

api('GET', 'out/selforder/orders', (fields, to) => ({
  data: { list: ordersOf(fields, to).map(order => orderRecord(order, fields, to)) },
}))

api('GET', 'out/selforder/orders/:id', (fields, to, _call, { id }) => {
  // The id in the path is text, so the order's own is compared as text.
  const order = ordersOf(fields, to).find(one => String(one.id) === id)
  if (!order) throw new Refusal('Questo ordine non c’è.', 404, null, 404)
  return { data: { order: orderRecord(order, fields, to) } }
})

/** Stands for the bank's page. */
legacy('paga.php', ({ ordine = '', esito }, to) => {
  const order = kitchen(to).orders.find(({ key }) => key === ordine)
  if (!order) return pageOf('Questo pagamento non è più aperto', '<p>Torna all’app e riprova.')
  // The first visit has no `esito` and gets the form below, which comes back here with "ok" and
  // the same key.
  if (esito === 'ok') {
    accept(order, to)
    return pageOf('Pagamento riuscito', '<script>location.replace("chiudi.html")</script>')
  }
  const { dishes, delivery } = totalsOf(order.cart)
  // Written the Italian way: 12.5 becomes "12,50".
  const amount = euros(dishes + delivery)
    .toFixed(2)
    .replace('.', ',')
  return pageOf(
    'Banca di prova',
    `<p>Tarvello ti chiede <b>${amount} €</b> per l’ordine ${order.id}.
<form action="paga.php"><input type="hidden" name="ordine" value="${order.key}"><input type="hidden" name="esito" value="ok">
<p><button>Paga ${amount} €</button></form>
<p><a href="annulla.html">Annulla il pagamento</a>`,
  )
})
