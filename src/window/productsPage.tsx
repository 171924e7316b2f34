import { cartReady, emptyPhoneCart } from '../basket/cart'
import { forcedStore } from '../basket/choices'
import { iconfirm } from '../kernel/dialogs'
import { capitalize } from '../kernel/format'
import { on } from '../kernel/signals'
import { state } from '../kernel/state'
import { l } from '../kernel/texts'
import { sameId } from '../kernel/util'
import { kept } from '../nav/kept'
import { Page } from '../nav/page'
import { apri, apri_briciola, type OpenOptions } from '../nav/pages'
import { type Product, type ShopWindow, shopWindow } from './products'
import { PhoneCartStatus, ProductTile } from './tile'

/** Whoever has ordered begins a shop window anew. */
let orders = 0
on('ordered', () => {
  orders++
})

/** What only one store has does not go with what is from another: it has to leave the cart first. */
export async function mayOrderFrom({ negozio }: Pick<ShopWindow, 'negozio'>): Promise<boolean> {
  const forced = forcedStore(state.CARRELLO)
  if (!forced || !negozio || negozio === '0' || sameId(forced, negozio)) return true
  const { answer } = await iconfirm(state.GRUPPO?.mess_ordina_due_negozi || l.selforder_cart_gives_way, {
    title: capitalize(l.warning),
    buttons: [l.empty_cart, capitalize(l.annulla)],
  })
  if (answer !== 1) return false
  emptyPhoneCart()
  return true
}

/** Products of a shop window. Back from one of them leads to where it was chosen, without asking for anything again. */
export abstract class ProductsPage<K extends string = never> extends Page<K> {
  shop: ShopWindow | null = null

  protected abstract shopId(): string | undefined

  protected kept<T extends object>(name: string, make: () => T): T {
    return kept(`${name}${orders}`, make)
  }

  override async onShown() {
    const [shop] = await this.load(Promise.all([shopWindow(this.shopId() ?? ''), cartReady]))
    if (!(await this.live(mayOrderFrom(shop)))) return apri_briciola()
    this.prepare(shop)
    this.shop = shop
  }

  /** Runs before anything is drawn. */
  protected prepare(_shop: ShopWindow) {}

  openProduct({ id }: Product) {
    const address = `vetrina_prodotto.html?vetrina_id=${encodeURIComponent(this.shopId() ?? '')}&id=${encodeURIComponent(id)}`
    return apri(address, l.dettaglio)
  }

  search(text: string, options?: OpenOptions) {
    const address = `vetrina_cerca.html?vetrina=${encodeURIComponent(this.shopId() ?? '')}&query=${encodeURIComponent(text)}`
    return apri(address, text, options)
  }

  row(product: object) {
    return this.shop && <ProductTile product={product} shop={this.shop} onOpen={this.openProduct} />
  }

  override external_content() {
    return <PhoneCartStatus />
  }
}
