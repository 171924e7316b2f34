/*
 * Draws a dish as a card to tap, with its stock label, text, prices, picture and the number
 * chosen, and a smaller card for a recommended dish. Stock status decides both the label and the
 * sold-out look, while the number comes from `countOf`, which sums up cart lines unless the list
 * brings its own. The cards only report a tap: a sold-out one does so too, and whoever receives it
 * has to refuse.
 */
import { computed, defineComponent, type PropType } from 'vue'
import { getProductStockLabel, getProductStockStatus } from '../cart/lines'
import { cartRecord } from '../cart/record'
import type { CatalogueProduct, Id, ProductLabel, StockProduct } from '../cart/types'
import { ProductStyle } from '../kernel/enums'
import { maxLength } from '../kernel/format'
import { Markup, plainText } from '../kernel/markup'
import { currency } from '../kernel/texts'
import { formatCurrency, sameId } from '../kernel/util'

/**
 * Longest description and longest recommended name, in characters.
 */
const DESCRIPTION = 110
const RECOMMENDED_NAME = 17

export const DishLabel = ({ label: { color, text_color, icon, content } }: { label: ProductLabel }) => (
  <span class="dish-label" style={{ backgroundColor: color, color: text_color }}>
    {icon && <i class={icon} />} {content}
  </span>
)

/** What the shop says when little of a dish is left. */
export const StockLabel = ({ product }: { product: StockProduct }) => {
  // A status without a label of its own draws nothing.
  const label = getProductStockLabel(getProductStockStatus(product), product)
  return label ? <DishLabel label={label} /> : null
}

/** When or how a dish can be had. */
export const Availability = ({ lines = [] }: { lines?: { icon: string; label: string }[] }) => (
  <>
    {lines
      .filter(({ label }) => label)
      .map(({ icon, label }) => (
        <span>
          <i class={`fas fa-${icon}`} /> <Markup tag="span" text={label} />
        </span>
      ))}
  </>
)

/**
 * Without a style the text is cut to 110 characters and loses its markup; `cut_long_description:
 * false` keeps it whole, markup included. A price that belongs at the end is drawn here even if
 * there is no description, so null needs both to be missing.
 */
function description({ descrizione = '', style, normalPrice }: CatalogueProduct) {
  const { cut_long_description = true, price_view_type } = style?.properties ?? {}
  const price =
    price_view_type === ProductStyle.PriceViewType.atTheEndOfTheDescription ? ` · ${formatCurrency(normalPrice)}` : ''
  if (!descrizione && !price) return null
  return (
    <span class="dish-text">
      {cut_long_description ? maxLength(plainText(descrizione), DESCRIPTION) : <Markup tag="span" text={descrizione} />}
      {price}
    </span>
  )
}

/**
 * The counterpart of `description`: a price already shown at the end of the text is left out here.
 * A composition or a price of 0 shows none either, yet `priceToShow` stands by itself: with
 * `normalPrice` 0 and `priceToShow` 2 the card says just "+" and the 2.
 */
function prices({ isComposition, normalPrice, priceToShow, labels, labelsHtml, style }: CatalogueProduct) {
  const hasPrice =
    !isComposition &&
    normalPrice !== 0 &&
    style?.properties?.price_view_type !== ProductStyle.PriceViewType.atTheEndOfTheDescription
  if (!hasPrice && !labels && !priceToShow) return null
  return (
    <span class="dish-prices">
      {!!priceToShow && <span class="dish-price">+ {currency(priceToShow)}</span>}
      {hasPrice && <span class="dish-price">{currency(normalPrice)}</span>}
      {labels && labelsHtml && <Markup tag="span" text={labelsHtml} />}
      {labels?.map(label => (
        <DishLabel label={label} />
      ))}
    </span>
  )
}

/**
 * The lists ask this before they open a dish, so card and tap agree on what is sold out.
 */
export const isSoldOut = (product: StockProduct) => getProductStockStatus(product) === 1

/** Pieces in the cart. A line of several dishes counts for what began it, and for none of them. */
const orderedPieces = (id: Id) =>
  (cartRecord.cart?.items ?? [])
    .filter(({ productId, compositeProductId, details }) =>
      sameId(details.length === 1 ? productId : compositeProductId, id),
    )
    .reduce((sum, { quantity }) => sum + quantity, 0)

const picture = (url?: string) => url && <img src={url} alt="" loading="lazy" decoding="async" />

/**
 * A dish in a list. It looks up by itself what changes about it: whatever comes into the cart redraws one card, however
 * long the list. `onOpen` also gets the card, and should stay the same function.
 */
export const DishCard = defineComponent({
  props: {
    product: { type: Object as PropType<CatalogueProduct>, required: true },
    onOpen: { type: Function as PropType<(product: CatalogueProduct, card: HTMLElement) => unknown>, required: true },
    /** How many are chosen, where that is not a matter of the cart. */
    countOf: { type: Function as PropType<(id: Id) => number>, default: orderedPieces },
  },
  // `onOpen` gets `currentTarget`, which is the whole button even if the picture inside it was
  // tapped; the catalogue measures the card's position by it.
  setup(props) {
    // By default a single-dish line of 2 for this dish and a line of several dishes with this
    // `compositeProductId` and quantity 1 give 3. A dish that is merely one part of such a line
    // adds nothing.
    const ordered = computed(() => props.countOf(props.product.id))
    const soldOut = computed(() => isSoldOut(props.product))
    return () => {
      const { product, onOpen } = props
      const { nome, miniatureImageUrl, availabilityLabel, allergenList } = product
      return (
        <button
          type="button"
          class={['dish scheda', { 'sold-out': soldOut.value }]}
          onClick={event => onOpen(product, event.currentTarget as HTMLElement)}
        >
          <span class="dish-body">
            {StockLabel({ product })}
            <b>{nome}</b>
            {description(product)}
            {availabilityLabel && <Availability lines={availabilityLabel} />}
            {prices(product)}
            {allergenList && <Markup tag="span" class="dish-allergens" text={allergenList} />}
          </span>
          {picture(miniatureImageUrl)}
          {ordered.value > 0 && <span class="count dish-ordered">{ordered.value}</span>}
        </button>
      )
    }
  },
})

/** A dish that goes well with another. */
export const RecommendedDish = ({ product, open }: { product: CatalogueProduct; open(): unknown }) => (
  <button type="button" class={['recommended scheda', { 'sold-out': isSoldOut(product) }]} onClick={open}>
    {picture(product.miniatureImageUrl)}
    <span>
      <b>{maxLength(product.nome, RECOMMENDED_NAME)}</b>
      <span class="dish-price">{currency(product.normalPrice)}</span>
    </span>
  </button>
)
