/*
 * Draws the rows by which ingredients are taken out of a dish and additions put into it. The rows
 * keep no state: they read quantity, status and price from the `DishChoices` they are handed, and
 * a tap goes back to it through `editVariation`, after which the row is drawn anew. Ingredients
 * and additions share the same row and button, and differ in which buttons they show and when
 * these are dimmed.
 */
import { defineComponent, nextTick, type PropType, type VNodeChild } from 'vue'
import type { Variation, VariationCategory } from '../cart/types'
import { VariationStatus, VariationType } from '../kernel/enums'
import { isInstalledTotemModeEnabled } from '../kernel/identity'
import { Markup } from '../kernel/markup'
import { currency, l } from '../kernel/texts'
import { zoom_image } from '../widgets/viewer'
import type { DishChoices } from './variations'

const { added, removed } = VariationStatus

/** A tap shows it on the whole screen, except in the kiosk. */
export function picture(url: string | undefined, name: string, layout: string) {
  if (!url) return undefined
  const image = <img src={url} alt="" loading="lazy" decoding="async" />
  // In the kiosk the picture is a plain span with the same layout class, so it neither reacts to a
  // tap nor takes the focus.
  if (isInstalledTotemModeEnabled()) return <span class={layout}>{image}</span>
  return (
    <button type="button" class={layout} aria-label={name} onClick={() => zoom_image(url, name)}>
      {image}
    </button>
  )
}

type Choice = { dish: DishChoices; variation: Variation }

const choiceProps = {
  dish: { type: Object as PropType<DishChoices>, required: true },
  variation: { type: Object as PropType<Variation>, required: true },
} as const

/**
 * `status` is what a tap asks for: `added` gives a plus, `removed` a minus. Dimming sets only
 * `aria-disabled`, so a dimmed button keeps the focus and its tap still reaches `editVariation`.
 */
function button({ dish, variation }: Choice, status: number, isDimmed: boolean) {
  const tap = async ({ currentTarget }: MouseEvent) => {
    // Both are read before the wait: the browser clears `currentTarget` once the event is over,
    // and a button that was taken out has no parent any more.
    const tapped = currentTarget as HTMLElement
    const row = tapped.parentElement
    dish.editVariation(status, variation)
    // Vue redraws later; until then the tapped button would still count as connected.
    await nextTick()
    // The last piece takes its minus with it; who uses the keys stays in the row.
    if (!tapped.isConnected) row?.querySelector<HTMLElement>(':scope > button:last-child')?.focus()
  }
  return (
    <button
      type="button"
      aria-disabled={isDimmed}
      aria-label={`${status === added ? '+' : '−'} ${variation.nome}`}
      onClick={tap}
    >
      <i class={`fa fa-${status === added ? 'plus' : 'minus'}`} />
    </button>
  )
}

/**
 * `mark` is shown only while the variation is added. An undefined price draws nothing; a price
 * above zero gets a plus in front, others go to `currency` as they are.
 */
function row({ dish, variation }: Choice, mark: string, buttons: VNodeChild) {
  const { nome, description, imageUrl, allergenList } = variation
  const status = dish.working(variation)?.status
  const price = dish.getRowPrice(variation)
  return (
    <li class={{ chosen: status, 'left-out': status === removed }}>
      {picture(imageUrl, nome, 'variation-picture')}
      <div>
        <span class="variation-name">
          <span>
            {status === added && `${mark} `}
            {description ? <b>{nome}</b> : nome}
          </span>
          {price !== undefined && <span class="dish-price">{`${price > 0 ? '+' : ''}${currency(price)}`}</span>}
        </span>
        {allergenList && <Markup tag="span" text={allergenList} />}
        {description && <Markup tag="small" text={description} />}
      </div>
      {buttons}
    </li>
  )
}

const isCounted = ({ type }: Variation) => type === VariationType.addableInQuantity

const Ingredient = defineComponent({
  props: choiceProps,
  // The props are read inside the drawing function, so that a new dish or variation is noticed;
  // taken out in `setup` they would stay the first ones.
  setup: props => () => {
    const { dish, variation } = props
    const { addLabel = '' } = dish.product.variations
    // Two pieces give "2x". With nothing chosen the quantity is missing, but `row` then leaves the
    // mark out.
    const mark = isCounted(variation) ? `${dish.working(variation)?.quantity}x` : addLabel
    return row(props, mark, [
      button(props, removed, dish.getRemoveIngredientButtonIsDisabled(variation)),
      button(props, added, dish.getAddIngredientButtonIsDisabled(variation)),
    ])
  },
})

const Addition = defineComponent({
  props: choiceProps,
  setup: props => () => {
    const { dish, variation } = props
    const chosen = dish.working(variation)
    const isAdded = chosen?.status === added
    const isDimmed = dish.needsToDisableAddButton(variation)
    // A counted addition has its minus only while it is added, so the button can vanish under the
    // finger that tapped it.
    if (isCounted(variation))
      return row(props, `${chosen?.quantity}x`, [
        isAdded && button(props, removed, false),
        button(props, added, isDimmed),
      ])
    // One button switches between the two states. Dimming concerns the plus alone: what is already
    // added can be given up however the limits stand.
    return row(props, '✓', button(props, isAdded ? removed : added, !isAdded && isDimmed))
  },
})

function additions(dish: DishChoices, category: VariationCategory) {
  const { id, description, config, items } = category
  const offered = items.filter(one => dish.isOffered(one))
  // A category with nothing on offer leaves no section and no heading behind.
  if (!offered.length) return undefined
  return (
    <section id={`variations${id}`}>
      {description && config.showTitleInApp && <h4>{dish.getFullDescription(category)}</h4>}
      <ul class="variations additions">
        {offered.map(variation => (
          <Addition key={variation.id} dish={dish} variation={variation} />
        ))}
      </ul>
    </section>
  )
}

/** Everything that can be taken out of a dish or added to it. A choice redraws its own row. */
export const Choices = ({ dish }: { dish: DishChoices }) => {
  const { ingredients, addable } = dish.product.variations
  return (
    <>
      {ingredients.length > 0 && (
        <section class="dish-choices">
          <h3>{l.edit_ingredients}</h3>
          <ul class="variations">
            {ingredients
              .filter(one => dish.isVisible(one))
              .map(variation => (
                <Ingredient key={variation.id} dish={dish} variation={variation} />
              ))}
          </ul>
        </section>
      )}
      {addable.some(({ items }) => items.length > 0) && (
        <section class="dish-choices">
          <h3>{l.add_ingredients}</h3>
          {addable.map(category => additions(dish, category))}
        </section>
      )}
    </>
  )
}
