import { defineComponent, type PropType } from 'vue'
import { getProductStockLabel, getProductStockStatus } from '../cart/lines'
import type { CatalogueProduct, ProductLabel, StockProduct } from '../cart/types'
import { ProductStyle } from '../kernel/enums'
import { maxLength } from '../kernel/format'
import { Markup, plainText } from '../kernel/markup'
import { currency } from '../kernel/texts'
import { formatCurrency } from '../kernel/util'

const DESCRIPTION = 110

export const DishLabel = ({ label: { color, text_color, icon, content } }: { label: ProductLabel }) => (
  <span class="dish-label" style={{ backgroundColor: color, color: text_color }}>
    {icon && <i class={icon} />} {content}
  </span>
)

/** What the shop says when little of a dish is left. */
export const StockLabel = ({ product }: { product: StockProduct }) => {
  const label = getProductStockLabel(getProductStockStatus(product), product)
  return label ? <DishLabel label={label} /> : null
}

/** When or how a dish can be had. */
export const Availability = ({ lines = [] }: { lines?: { icon: string; label: string }[] }) => (
  <>
    {lines
      .filter(({ label }) => label)
      .map(({ icon, label }) => (
        <span class="dish-availability">
          <i class={`fas fa-${icon}`} /> <Markup tag="span" text={label} />
        </span>
      ))}
  </>
)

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

function prices(product: CatalogueProduct) {
  const { isComposition, normalPrice, labels, labelsHtml, style } = product
  const isShown =
    !Number(isComposition) &&
    Number(normalPrice) !== 0 &&
    style?.properties.price_view_type !== ProductStyle.PriceViewType.atTheEndOfTheDescription
  if (!isShown && !labels) return null
  return (
    <span class="dish-prices">
      {isShown && <span class="dish-price">{currency(normalPrice)}</span>}
      {labels && (
        <span class="dish-labels">
          {labelsHtml && <Markup tag="span" text={labelsHtml} />}
          {labels.map(label => (
            <DishLabel label={label} />
          ))}
        </span>
      )}
    </span>
  )
}

/** A dish in a list, with how many of it have been ordered. Each is drawn by itself, so that a change redraws only one. */
export const DishCard = defineComponent({
  props: {
    product: { type: Object as PropType<CatalogueProduct>, required: true },
    ordered: { type: Number, default: 0 },
    onOpen: { type: Function as PropType<() => unknown>, required: true },
  },
  setup: props => () => {
    const { product, ordered, onOpen } = props
    const { nome, miniatureImageUrl, availabilityLabel, allergenList } = product
    return (
      <button type="button" class="dish scheda" onClick={onOpen}>
        <span class="dish-body">
          <StockLabel product={product} />
          <b>{nome}</b>
          {description(product)}
          <Availability lines={availabilityLabel} />
          {prices(product)}
          {allergenList && <Markup tag="span" class="dish-allergens" text={allergenList} />}
        </span>
        {miniatureImageUrl && <img src={miniatureImageUrl} alt="" loading="lazy" decoding="async" />}
        {ordered > 0 && <span class="dish-ordered">{ordered}</span>}
      </button>
    )
  },
})
