import { emptyPhoneCart } from '../basket/cart'
import { forcedStore } from '../basket/choices'
import { iconfirm } from '../kernel/dialogs'
import { capitalize } from '../kernel/format'
import { state } from '../kernel/state'
import { l } from '../kernel/texts'
import { sameId } from '../kernel/util'
import type { ShopWindow } from './products'

/** What only one store has does not go with what is from another: it has to leave the cart first. */
export async function mayOrderFrom({ negozio }: Pick<ShopWindow, 'negozio'>): Promise<boolean> {
  const forced = forcedStore(state.CARRELLO)
  if (!forced || !negozio || sameId(forced, negozio)) return true
  const { answer } = await iconfirm(state.GRUPPO?.mess_ordina_due_negozi || l.selforder_cart_gives_way, {
    title: capitalize(l.warning),
    buttons: [l.empty_cart, capitalize(l.annulla)],
  })
  if (answer !== 1) return false
  emptyPhoneCart()
  return true
}
