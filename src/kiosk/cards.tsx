/*
 * Draws tappable cards and the two-column screen of the kiosk. ProductCard fills a Card with a
 * dish's details, while columns sets the entries on the left beside the products that its caller
 * has already rendered. No selection is kept here: taps go to the callbacks, and the caller has to
 * render again with a new selected value.
 */
import { defineComponent, type FunctionalComponent, Transition, type VNodeChild } from 'vue'
import type { CatalogueProduct } from '../cart/types'
import { DishLabel, isSoldOut, StockLabel } from '../catalogue/dishCard'
import { Markup, plainText } from '../kernel/markup'
import { state } from '../kernel/state'
import { currency, option } from '../kernel/texts'
import { Room } from './frame'

/** A picture with a name, to be tapped. */
type CardProps = { name: string; picture?: string; price?: string; class?: unknown; onTap(): unknown }

export const Card = ({ name, picture, price, onTap }: CardProps, { slots }: { slots: { default?(): VNodeChild } }) => (
  <button type="button" class="totem-card scheda" onClick={onTap}>
    {picture && <img src={picture} alt="" decoding="async" />}
    <b>{name}</b>
    {price && <span class="dish-price">{price}</span>}
    {slots.default?.()}
  </button>
)
// Vue keeps declared props off the button; an undeclared onTap would also be bound there as a
// listener. The class is not listed, so it falls through and joins the button's own classes, as
// "sold-out" does.
Card.props = ['name', 'picture', 'price', 'onTap']

/**
 * An empty address counts as missing too, so the miniature steps in.
 */
export const pictureOf = ({ totemImageUrl, miniatureImageUrl }: CatalogueProduct) => totemImageUrl || miniatureImageUrl

type ProductProps = { product: CatalogueProduct; price?: string; onOpen(product: CatalogueProduct): unknown }

export const ProductCard = defineComponent({
  props: ['product', 'price', 'onOpen'],
  // The props are read inside the render function, so a new product or price redraws the card.
  // Taken apart in setup, they would keep their first values.
  setup: (props: ProductProps) => () => {
    const { product, price, onOpen } = props
    const { nome, descrizione, labels = [], allergenList } = product
    return (
      <Card
        class={{ 'sold-out': isSoldOut(product) }}
        name={nome}
        picture={pictureOf(product)}
        price={price}
        onTap={() => onOpen(product)}
      >
        {/* What it costs stands there. */}
        {!price && descrizione && <small>{plainText(descrizione)}</small>}
        <StockLabel product={product} />
        {labels.map(label => (
          <DishLabel label={label} />
        ))}
        {allergenList && <Markup tag="span" class="dish-allergens" text={allergenList} />}
      </Card>
    )
  },
})

/**
 * Declares no props, so the class given by columns lands on the outer div beside "totem-reach".
 * The tabindex lets that div take the focus.
 */
const Reach: FunctionalComponent<{ class?: string }> = (_, { slots }) => (
  <div class="totem-reach" tabindex={0}>
    <Room />
    <div class="totem-list">{slots.default?.()}</div>
  </div>
)

/**
 * The text in chosen is shown beside a check mark and also switches on the class; an empty one
 * does neither.
 */
export type Entry<E> = { value: E; name: string; picture?: string; chosen?: string }

type Columns<E> = {
  title?: string
  entries: Entry<E>[]
  selected?: E
  select(value: E): unknown
  products: VNodeChild
  heading?: VNodeChild
  onLogo?(): unknown
}

/** What there is on the left, and on the right the dishes of what is selected. */
export function columns<E>({ title, entries, selected, select, products, heading, onLogo }: Columns<E>) {
  // Compared by identity, so selected has to be the very value from entries, not an equal copy.
  // With the third entry selected this is 2: that button is marked as current and the right side
  // gets the key 2. Another index means another key, so Vue replaces the list and the fade runs;
  // under the same key the products are updated in place. Without a match it is -1, and no entry
  // is marked.
  const at = entries.findIndex(({ value }) => value === selected)
  return (
    <div class="totem-columns">
      <header>
        <img class="totem-logo" src={option('lumenpass_icon') || state.GRUPPO?.logo} alt="" onClick={onLogo} />
        <h2>{title}</h2>
      </header>
      <Reach class="totem-entries">
        {entries.map(({ value, name, picture, chosen }, i) => (
          <button
            key={i}
            type="button"
            class={['totem-entry', { chosen }]}
            aria-current={i === at}
            onClick={() => select(value)}
          >
            {picture && <img src={picture} alt="" />}
            <span>{name}</span>
            {chosen && (
              <small>
                <i class="fa fa-check-circle" /> {chosen}
              </small>
            )}
          </button>
        ))}
      </Reach>
      <Transition name="fade" mode="out-in">
        {() => (
          <Reach key={at} class="totem-products">
            {heading && <div class="totem-heading">{heading}</div>}
            <div class="totem-grid">{products}</div>
          </Reach>
        )}
      </Transition>
    </div>
  )
}

/**
 * Zero and a missing amount give an empty text instead of "0,00 €"; a ProductCard with an empty
 * price shows the description.
 */
export const priceOf = (amount?: number) => (amount ? currency(amount) : '')
