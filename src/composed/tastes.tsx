/*
 * Puts one dish together from a fixed number of tastes, each chosen in a dishes list of its own.
 * The composition says how many places there are, and itemDetails keeps the tastes by place, with
 * null where one is open. The first choice also yields the cart line for the whole dish. When
 * every place is filled, push joins that line, the reckoned quantity and sums, and the tastes into
 * a single item.
 */
import { buildCartItemFromDetails, buildCartItemSortDetails } from '../cart/lines'
import { DetailView } from '../cart/lineView'
import { CartService } from '../cart/service'
import type { CartDetail, CartLine, Id, ItemDetails, Product } from '../cart/types'
import { SelforderCategoryDishesList } from '../catalogue/dishesList'
import { currency, getComposedString, l } from '../kernel/texts'
import { Flow } from '../nav/flow'
import { Composer, type ComposerParams } from './composer'

export type Format = { id: Id; name: string; compositions: Composition[] }
export type Composition = {
  id: Id
  description: string
  /** How many tastes. */
  parts: number
  basePortionId: Id
}

/**
 * The amount is obligatory here, because the sums and the price shown at each place read it.
 */
type Taste = CartDetail & { amount: number }

type TastesParams = ComposerParams & {
  format: Format
  composition: Composition
  /** Its dishes are the tastes. */
  category?: { id: Id }
  pluId?: Id
  /** The product of the catalogue that began it. */
  compositeProductId?: Id | null
}

/** One dish of several tastes, each with its own additions. */
export class SelforderDishTastesSelector extends Composer<TastesParams> {
  /** A place for each taste, in their order. */
  itemDetails: (Taste | null)[] = Array(this.params.composition?.parts ?? 0).fill(null)
  /** What the first taste that was chosen tells of the whole dish. */
  private line: CartLine | null = null

  protected chosen() {
    // Keeps the order of the places and drops the open ones, so a half-chosen dish can be reckoned
    // too.
    return this.itemDetails.filter(taste => taste !== null)
  }

  addTaste(index: number) {
    const { format, composition, category } = this.params
    const flow = new Flow()
    return flow.push(SelforderCategoryDishesList, getComposedString(l.selforder_pick_taste, index + 1), {
      ...{ format, composition, categoryId: category?.id },
      confirmCallback: (detail: CartDetail, details: ItemDetails, product: Product) => {
        this.handleBuiltCartItemDetail(index, detail, details, product)
        return flow.close()
      },
    })
  }

  handleBuiltCartItemDetail(index: number, detail: CartDetail, details: ItemDetails, product: Product) {
    // Happens once only. Later choices, even a new one for the same place, leave the line and a
    // quantity set with the stepper alone.
    if (!this.line) {
      this.line = buildCartItemFromDetails(details, product)
      this.cartItem.quantity = details.quantity
    }
    // The line is copied with this detail as its only one, so the first result belongs to this
    // taste and the stored line keeps its details.
    const [sorted] = buildCartItemSortDetails({ ...this.line, details: [detail] }, product).details
    // With three parts each taste reads "1/3" before its name, whichever place it has.
    const description = `  1/${this.params.composition.parts} ${detail.description}`
    this.itemDetails[index] = { ...sorted, description, amount: details.amount }
    this.updateCanConfirm()
    this.calculateFinalPrice()
  }

  updateCanConfirm() {
    // Relies on the places being filled with null: every skips the holes of a bare array and would
    // find an untouched dish complete.
    this.canConfirm = this.itemDetails.every(taste => taste)
  }

  protected push() {
    const { compositeProductId } = this.params
    // The order matters: the line's own quantity and details stem from the first taste, and are
    // replaced by those of the whole dish. The line is set by then, as canConfirm needs a choice
    // in each place.
    const line = { ...(this.line as CartLine), ...this.cartItem, details: this.chosen() }
    // The key is left out altogether when there is no such product.
    return CartService.pushItem({ ...line, ...(compositeProductId && { compositeProductId }) })
  }

  protected override chooseMissing(): unknown {
    // With the first of three places filled, this opens index 1, which the title counts as 2.
    return this.addTaste(this.itemDetails.indexOf(null))
  }

  content() {
    const { composition, format } = this.params
    return (
      <div class="composed-dish">
        <p>{getComposedString(l.selforder_pick_tastes_and_continue, composition.parts)}</p>
        <h2>{getComposedString(l.format_name, format.name)}</h2>
        {this.itemDetails.map((taste, index) => (
          <button
            type="button"
            class={['composed-place', taste ? 'scheda' : 'empty']}
            onClick={() => this.addTaste(index)}
          >
            {taste ? (
              <>
                <DetailView detail={taste} />
                <b>{currency(taste.amount)}</b>
              </>
            ) : (
              `${index + 1}° ${l.taste}`
            )}
          </button>
        ))}
        {this.stepper()}
      </div>
    )
  }
}
