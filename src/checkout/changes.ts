import { cartRecord } from '../cart/record'
import { CartService } from '../cart/service'
import type { Cart, Id } from '../cart/types'
import { ialert } from '../kernel/dialogs'
import { flag, idOrNone, record, text } from '../kernel/records'
import { state } from '../kernel/state'
import { l } from '../kernel/texts'
import { parseJson } from '../kernel/util'
import { defineChange } from '../once/change'

/** What the server remembers of a cart, which some write as a text. */
export const sessionOf = (cart: Cart | null): object =>
  Object(typeof cart?.sessionData === 'string' ? parseJson(cart.sessionData) : cart?.sessionData)

/** Says in the open cart who orders without an account. */
export function nameGuest(customerId: Id, fields: Record<string, unknown> = {}) {
  const sessionData = { ...sessionOf(cartRecord.cart), quickRegisterCustomerId: customerId }
  return CartService.updateCheckoutCart({ ...fields, sessionData })
}

export const readRegistered = record({ success: flag, customerId: idOrNone, message: text })

/** `goOn` is what tells her that it has worked. */
type Guest = { formOutput: string; goOn(customerId: Id): Promise<unknown> }

/** Tells the shop the little that it needs to know of who has no account. */
export const registerGuest = defineChange<Guest, Id>({
  kind: 'checkout.guest',
  title: () => l.insert_data,
  service: 'quick_register.php',
  fields: ({ formOutput }) => ({ formOutput }),
  mark: () => state.cart.uuid,
  read(answer) {
    const { success, customerId, message } = readRegistered(answer)
    if (success && customerId) return { yes: customerId }
    return message ? { no: { text: message } } : undefined
  },
  goesOn: true,
  async show(customerId, asked, { mark }) {
    if (asked) return asked.goOn(customerId)
    // The order that needed it may be over, or somebody else's.
    if (!mark || mark !== state.cart.uuid) return
    await nameGuest(customerId)
    await ialert(l.dati_salvati_correttamente, { title: l.insert_data })
  },
  isValue: true,
})
