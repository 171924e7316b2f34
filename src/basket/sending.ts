import { nextTick } from 'vue'
import { ialert, iconfirmPromise } from '../kernel/dialogs'
import { inputWarn } from '../kernel/guard'
import { state } from '../kernel/state'
import { l } from '../kernel/texts'
import { deepClone } from '../kernel/util'
import { paypalConfigurato } from '../once/paypal'
import { placeOrder } from './changes'
import { ecommerce_check_orario } from './checks'
import { choices, totalsOf } from './choices'
import { toSend } from './lines'
import { type Lack, lacksOf, missingChoice, orderOf } from './order'
import { signInToOrder } from './signIn'
import { goToStep, steps } from './steps'
import { zoneChecked } from './zones'

/** Leads to what is missing, and says so. */
async function leadTo(lacks: Lack[]) {
  const [{ step, field = '' }] = lacks
  if (step !== steps.now) goToStep(step)
  await nextTick()
  const at = document.getElementById(field)
  if (at instanceof HTMLInputElement) inputWarn(at)
  else at?.scrollIntoView({ block: 'center' })
  for (const { text, title } of lacks) void ialert(text, { title })
}

/** The last button of the checkout: looks once more at everything, asks, and sends the order. */
export async function controllo_conclusione_ordine(): Promise<unknown> {
  const missing = missingChoice()
  if (missing) return leadTo([missing])
  if (!state.LOGIN) return signInToOrder()
  await zoneChecked()
  const lacks = lacksOf(state.CARRELLO)
  if (lacks.length) return leadTo(lacks)

  const now = () => deepClone(orderOf(state.CARRELLO))
  const order = now()
  const { total } = totalsOf(choices, state.CARRELLO)
  const { method } = choices
  if (!(await iconfirmPromise(l.sicuro_completa_ordine))) return
  const isPaypal = order.pagamento?.pagamento_nome === 'paypal'
  const account = isPaypal ? paypalConfigurato() : undefined
  if (account !== '') await placeOrder({ order, now, total, account, method })
}

/** The short way: sends the cart as it is. */
export async function completa_ordine(): Promise<unknown> {
  if (!ecommerce_check_orario()) return
  if (!state.CARRELLO.articoli) return ialert(l.ordine_nessun_prodotto)
  if (!state.LOGIN) return signInToOrder()
  // A coupon that she does not see here is none.
  const now = () => deepClone({ ...toSend(state.CARRELLO), coupon: '' })
  return placeOrder({ order: now(), now })
}
