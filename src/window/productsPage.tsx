import { cartReady } from '../basket/cart'
import { on } from '../kernel/signals'
import { l } from '../kernel/texts'
import { kept } from '../nav/kept'
import { Page } from '../nav/page'
import { apri, apri_briciola, type OpenOptions } from '../nav/pages'
import { type Product, type ShopWindow, shopWindow } from './products'
import { mayOrderFrom } from './stores'
import { PhoneCartStatus, ProductTile } from './tile'

/** Whoever has ordered begins a shop window anew. */
let orders = 0
on('ordered', () => {
  orders++
})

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

  row(product: Product) {
    return this.shop && <ProductTile product={product} shop={this.shop} onOpen={this.openProduct} />
  }

  override external_content() {
    return <PhoneCartStatus />
  }
}
