import type { Checkout } from '../src/cart/types'
import { CartType } from '../src/kernel/enums'
import type { Backend } from './index'
import type { Account } from './people/accounts'

type Answer<T> = { data: T; message?: string; status?: number }

/** One customer's app, as far as the ordering services hear of it. */
export function client({ url }: Backend, who?: Account) {
  const common = { deviceUuid: crypto.randomUUID(), customerToken: who?.token ?? '', currentCartUuid: '' }

  async function call<T = Checkout>(method: string, path: string, fields: object = {}): Promise<Answer<T>> {
    const isGet = method === 'GET'
    const sent = { ...common, ...fields }
    const query = isGet ? `?${new URLSearchParams(sent)}` : ''
    const answer = await fetch(`${url}/zelto-server/public/api/out/selforder/${path}${query}`, {
      method: isGet ? 'GET' : 'POST',
      headers: { 'X-HTTP-Method-Override': method, 'Content-Type': 'application/json' },
      body: isGet ? undefined : JSON.stringify(sent),
    })
    return answer.json()
  }

  return {
    common,
    call,
    /** Begins a cart, which all further calls are about. */
    async open(type: number, storeId = 1) {
      const at = type === CartType.delivery && { road: 'Via Zamboni', houseNumber: '10', lat: 44.4955, lon: 11.3495 }
      const { data } = await call('POST', 'cart', { storeId, type, ...at })
      common.currentCartUuid = data.cart.uuid
    },
  }
}
