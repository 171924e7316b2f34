/*
 * Shows one product, lets the customer choose its form and quantity, and orders it. `onShown`
 * reads the product and its shop and fills in the choices not made yet. From then on `form` turns
 * the two choices into a variant, on which pictures, description, price and order all rest.
 * `content` draws the product, `external_content` the section with the total and the order button.
 */
import {
  apri_pdf,
  capitalize,
  cartReady,
  chosenForm,
  euro,
  exception,
  getComposedString,
  isOn,
  kept,
  l,
  Markup,
  mayOrderFrom,
  Nothing,
  offerOf,
  option,
  Page,
  type ProductDetail,
  ProductPictures,
  ProgressCircle,
  Pulsante,
  parseJson,
  picturesOf,
  plainText,
  readProductDetail,
  type ShopWindow,
  Stepper,
  sameId,
  shopWindow,
  state,
  vetrina_ordina,
  webserviceAsync,
} from 'app'

/**
 * Ties the download to its circle: `apri_pdf` and `ProgressCircle` must get the same id.
 */
const CIRCLE = 'pdf_wrapper'

/** The shop that sells sizes by their names alone. */
const SIZE_WITHOUT_LABEL = '481'

/** A shop window may be gone, or never have been named: its products can still be bought. */
const shopOf = async (id?: string) =>
  id
    ? shopWindow(id).catch(reason => {
        // With status 200 the page goes on without a shop; any other failure is thrown on and
        // fails the whole load. `Object()` allows for a reason that is null or undefined.
        if (Object(reason).status !== 200) throw reason
        return undefined
      })
    : undefined

/** One product of a shop window, with all the forms that it has. */
export default class VetrinaProdotto extends Page<'vetrina_id' | 'id'> {
  /** Null when there is no such product any more. */
  product?: ProductDetail | null
  /**
   * Stays undefined when no shop was named or it is gone, so every use must do without it.
   */
  shop?: ShopWindow
  /** What the customer has made of it. */
  choice = kept('choice', (): { first?: string; second?: string; qnt: number } => ({ qnt: 1 }))

  override async onShown() {
    const { id, vetrina_id } = this.request
    // Both are asked at once, and the page waits for both: neither request needs the other's
    // answer.
    const [{ responseText }, shop] = await this.load(
      Promise.all([webserviceAsync('vetrina.php', { tipo: 'prodotto', prodotto: id }), shopOf(vetrina_id)]),
    )
    const answer = parseJson(responseText)
    // Text that cannot be parsed is an error, not a missing product. An empty response is not
    // thrown here; a falsy answer becomes null below, and `content` says that the product is gone.
    if (responseText && answer === undefined) throw exception()
    const product = answer ? readProductDetail(answer) : null
    // Only a choice still undefined or null takes the product's own value, so what she chose
    // before outlives another load.
    this.choice.first ??= product?.car_primaria?.val
    this.choice.second ??= product?.car_secondaria?.val
    this.shop = shop
    this.product = product
  }

  private isForSale() {
    return option('prodotti_ordinabili') !== '2'
  }

  /**
   * Worked out anew at each call and stored nowhere, so picture, price and order cannot drift
   * apart.
   */
  private form(product: ProductDetail) {
    return chosenForm(product, this.choice.first, this.choice.second)
  }

  increment() {
    this.choice.qnt++
  }
  decrement() {
    // The limit is needed here: at 1 the stepper's button is merely `aria-disabled` and still
    // calls this, and 1 - 1 = 0 is raised to 1 again.
    this.choice.qnt = Math.max(1, this.choice.qnt - 1)
  }

  async order() {
    // Taken before the waits below, so the order is for the product that stood here at the tap.
    const { product, shop, choice } = this
    if (!product) return
    const { variant } = this.form(product)
    // The cart gets the price divided by 100, 1250 as 12.5, while `euro` below is given it
    // undivided. The attributes come from the product, not from the variant.
    const ware = { ...variant, attributi: product.attributi, prezzo: offerOf(variant, true).price / 100 }
    await cartReady
    // Without a shop there is nothing to ask, and the order goes ahead.
    if (shop && !(await this.live(mayOrderFrom(shop)))) return
    await vetrina_ordina(ware, null, { qnt: choice.qnt, negozio: shop?.negozio })
  }

  content() {
    const { product } = this
    // Null means that the product is gone, undefined that it has not been read yet: only the first
    // gets a message.
    if (product === null) return <Nothing text={l.product_gone} />
    if (!product) return undefined
    const { variant } = this.form(product)
    // The product's `img` decides whether there are pictures at all, the chosen variant which
    // ones.
    const pictures = product.img ? picturesOf(variant) : []
    const { autore, taglia, stagione, venduto } = product
    const size = sameId(state.GRUPPO?.pid, SIZE_WITHOUT_LABEL) ? taglia : `${l.taglia}: ${taglia}`
    return (
      <article class="ware-page scheda">
        <Markup tag="h2" text={product.nome} />
        {pictures.length > 0 && (
          <ProductPictures
            key={variant.id}
            pictures={pictures}
            count={variant.gallery.length + 1}
            name={plainText(variant.nome)}
          />
        )}
        {this.forms(product)}
        <div class="ware-tools">
          {product.pdf && this.document(product.pdf, product.pdf_size)}
          {this.isForSale() && (
            <Stepper
              label={l.quantity}
              value={this.choice.qnt}
              decrement={this.decrement}
              increment={this.increment}
              isLeast={this.choice.qnt <= 1}
            />
          )}
        </div>
        {venduto && <p class="ware-facts">{getComposedString(l.bought_times, venduto)}</p>}
        <Markup text={variant.descrizione} />
        <div class="ware-facts">
          {autore && <p>{`${l.author}: ${autore}`}</p>}
          {taglia && <p>{size}</p>}
          {stagione && <p>{`${l.stagione}: ${stagione}`}</p>}
        </div>
      </article>
    )
  }

  private forms(product: ProductDetail) {
    const { car_primaria, car_secondaria } = product
    const { firsts, first, seconds, second } = this.form(product)
    const { choice } = this
    return (
      <div class="ware-forms">
        {this.question('car_primaria', car_primaria?.label, firsts, first, value => {
          // Setting the choice is enough: the next drawing asks `form` again and gets the second
          // answers that go with this one.
          choice.first = value
          // What else there is may be something else now.
          choice.second = ''
        })}
        {this.question('car_secondaria', car_secondaria?.label, seconds, second, value => {
          choice.second = value
        })}
      </div>
    )
  }

  /** Where there is but one answer nobody is asked. */
  private question(
    id: string,
    label = '',
    answers: { name: string }[],
    chosen: string | undefined,
    choose: (name: string) => void,
  ) {
    // `form` still settles on a variant without this field.
    if (answers.length < 2) return undefined
    return (
      <div class="field">
        <label for={id}>{capitalize(state.LINGUA[label] || plainText(label))}</label>
        <select id={id} value={chosen} onChange={event => choose((event.target as HTMLSelectElement).value)}>
          {answers.map(({ name }) => (
            <option key={name} value={name}>
              {plainText(name)}
            </option>
          ))}
        </select>
      </div>
    )
  }

  private document(address: string, size: string) {
    return (
      <div class="ware-document">
        <Pulsante class="secondario" azione={() => apri_pdf(address, { circle: CIRCLE, temporary: true })}>
          {`${this.shop?.anteprima || l.dettagli} ${size}`}
        </Pulsante>
        <ProgressCircle id={CIRCLE} />
      </div>
    )
  }

  override external_content() {
    const { product, choice } = this
    if (!product) return undefined
    // The price of the chosen variant for one piece; the quantity is multiplied in below, so 1250
    // three times is shown as `euro(3750)`.
    const { price, before } = offerOf(this.form(product).variant, true)
    const hasPrice = price > 0 && !isOn('nascondi_prezzi')
    // The section goes only when it would have neither price nor button. A product for sale at
    // price 0 keeps the button without a total.
    if (!hasPrice && !this.isForSale()) return undefined
    return (
      <section class="ware-order" aria-label={capitalize(l.ordina)}>
        {this.offer(product)}
        <div>
          {hasPrice && (
            <p role="status">
              {before !== undefined && <s>{euro(before * choice.qnt)}</s>}
              <b class={{ reduced: before !== undefined }}>{euro(price * choice.qnt)}</b>
            </p>
          )}
          {this.isForSale() && <Pulsante azione={this.order}>{capitalize(l.ordina)}</Pulsante>}
        </div>
      </section>
    )
  }

  /** Of the product as a whole, whatever its chosen form costs. */
  private offer(product: ProductDetail) {
    // `before` is undefined when no earlier price is struck out, and then there is no offer to
    // name.
    const { before, isForCard } = offerOf(product, true)
    if (before === undefined) return undefined
    const name = `${product.offerta_nome}${isForCard ? ' (card)' : ''}`
    const { offerta_al } = product
    return <p class="ware-offer">{offerta_al ? getComposedString(l.offer_until, name, offerta_al) : name}</p>
  }
}
