/*
 * Fills the places of a menu or of a dish with several tastes, in a view with the places on one
 * side and the products on the other. `TotemComposer` adds to a base composer what both views
 * share: the selected place, the question before leaving and the footer. A tap on a product goes
 * through `choose`, which asks for its variations and opens its detail view; the `take` callback
 * then stores the result and moves the selection with `nextPlace`. The controller at the end
 * covers what comes before and after the tastes.
 */
import { buildCartItemDetailFromDetails } from '../cart/lines'
import type { CatalogueProduct, Id, ItemDetails, MandatoryVariation, MenuGroup, Product } from '../cart/types'
import { isSoldOut } from '../catalogue/dishCard'
import { loadChoices } from '../catalogue/dishesList'
import type { Composer } from '../composed/composer'
import { DishComposerController } from '../composed/dishComposer'
import { SelforderMenuComposerModal } from '../composed/menuComposer'
import { SelforderDishTastesSelector } from '../composed/tastes'
import { ialert, iconfirmPromise } from '../kernel/dialogs'
import { capitalize } from '../kernel/format'
import { currency, getComposedString, l } from '../kernel/texts'
import { NavigationService } from '../nav/stack'
import type { View } from '../nav/view'
import { Pulsante } from '../widgets/pulsante'
import { columns, ProductCard, pictureOf, priceOf } from './cards'
import { TotemModal } from './frame'
import { postponeTotemUsageTimeout } from './idle'
import { logoClicked } from './maintenance'
import { TotemProductDetailModal, TotemVariationGroupController } from './product'

/** Where to go on after a choice: to the first place that is still open, else to the one after it. */
export function nextPlace<P extends { item?: unknown }>(places: P[], at: number): number {
  // An open place at index 0 is not jumped to: both 0 and -1 (nothing open) fall through to `at +
  // 1`. With places 0 and 2 filled, choosing at 2 goes back to 1. With only place 1 of three
  // filled, choosing there goes on to 2. Past the end the selection stays where it is.
  const open = places.findIndex(({ item }) => !item)
  const next = open > 0 ? open : at + 1
  return next < places.length ? next : at
}

/**
 * Apart from `take`, which `choose` calls itself, these fields go unchanged into the parameters of
 * the detail view.
 */
type Choice = {
  confirmText: string
  hidePrices: boolean
  forcedFormatId?: Id
  forcedCompositionId?: Id
  menuGroupId?: Id
  take(details: ItemDetails, product: Product): unknown
}

/** Leads through the questions of a dish to the dish itself, for a place of something larger. */
async function choose(view: View, product: CatalogueProduct, { take, ...how }: Choice) {
  // Checked before any question is asked, so nobody answers variations for a dish that cannot be
  // had.
  if (isSoldOut(product)) return ialert(l.product_sold_out_error_message)
  const variationsToAdd: MandatoryVariation[] | undefined = await view.live(
    new TotemVariationGroupController(product).run(),
  )
  // Undefined means that the questions were not finished. An empty list means there was nothing to
  // add, and the detail view still opens.
  if (!variationsToAdd) return
  await NavigationService.push(TotemProductDetailModal, '', {
    ...{ productId: product.id, known: { ...product, miniatureImageUrl: pictureOf(product) }, variationsToAdd },
    ...{ ...how, showQuantity: false },
    confirmCallback: async (details: ItemDetails, whole: Product) => {
      // The place is filled before the detail view goes, so the composer comes back with the
      // choice in it and the next place selected.
      take(details, whole)
      await NavigationService.pop()
    },
  })
}

// biome-ignore lint/suspicious/noExplicitAny: the compiler asks for it where a class is made out of another
type AnyComposer = abstract new (...params: any[]) => Composer

/** Its places stand on the left, and on the right what can be chosen for one of them. */
function TotemComposer<V extends AnyComposer>(Base: V) {
  // Abstract, because the base class stays a parameter: `content` and `chooseMissing` come from
  // the two views built on it.
  abstract class Totem extends TotemModal(Base) {
    override skipCloseButton = true
    /** The place that is being chosen for. */
    selected = 0
    /** What has been chosen since would be lost. */
    protected isChanged = false

    override async goBack() {
      // Until something has been chosen, leaving needs no question. After that, a refusal keeps
      // the view as it is.
      if (!this.isChanged || (await iconfirmPromise(l.leave_choices))) await super.goBack()
    }

    override footer() {
      // After a failure only the way back is drawn. Otherwise the confirm button stays tappable
      // even when dimmed: it then leads to a place that still lacks a choice instead of
      // confirming.
      const { canConfirm, params } = this
      const { quantity, amount } = this.cartItem
      if (this.failure) return this.backButton()
      return (
        <div class="totem-steps">
          {this.backButton()}
          <Pulsante
            class={['confirm', { dimmed: !canConfirm }]}
            azione={canConfirm ? this.confirmTastes : this.chooseMissing}
          >
            <span>{getComposedString(params.confirmText || l.add_to_cart, quantity)}</span>
            {amount > 0 && <span>{currency(amount)}</span>}
          </Pulsante>
        </div>
      )
    }
  }
  return Totem
}

/** A menu, group by group. */
export class TotemMenuComposerModal extends TotemComposer(SelforderMenuComposerModal) {
  override afterShowing() {
    postponeTotemUsageTimeout()
  }

  private goToNextStep() {
    // Looks at the groups as they are now, so it has to run after the choice has been stored.
    this.selected = nextPlace(this.groups, this.selected)
  }

  private selectProduct(group: MenuGroup, product: CatalogueProduct) {
    return choose(this, product, {
      ...{ confirmText: this.getDetailConfirmText(group), hidePrices: true, menuGroupId: group.id },
      ...{ forcedFormatId: product.forcedFormatId ?? -1, forcedCompositionId: -1 },
      take: (details, whole) => {
        // Stored first, then the selection moves. Say group 0 of three is filled and group 1 is
        // being chosen: once stored, the first open group is 2. Moving before that would find
        // group 1 still open and stay on it.
        this.handleBuiltCartItemDetail(group, buildCartItemDetailFromDetails(details, whole), details, whole)
        this.isChanged = true
        this.goToNextStep()
      },
    })
  }

  override content() {
    // Undefined when there is no group at this index, hence the optional access below. A choice
    // can be removed only from a group that is not mandatory; in a mandatory one it can be
    // replaced.
    const group = this.groups[this.selected]
    return columns({
      title: this.menu?.description,
      entries: this.groups.map(({ description, item }, value) => ({
        ...{ value, name: description },
        chosen: item?.details.map(detail => detail.description).join(', '),
      })),
      selected: this.selected,
      // The value of an entry is its index in `groups`, the same number that `nextPlace` works
      // with.
      select: value => {
        this.selected = value
      },
      heading: [
        <h3>{group?.description}</h3>,
        group?.item && !group.mandatory && (
          <button type="button" class="pulsante secondario" onClick={() => this.removeGroupItem(group)}>
            {capitalize(l.rimuovi)}
          </button>
        ),
      ],
      products: group?.products?.map(product => (
        <ProductCard
          key={product.id}
          product={product}
          price={product.priceToShow ? `+ ${currency(product.priceToShow)}` : ''}
          onOpen={() => this.selectProduct(group, product)}
        />
      )),
    })
  }

  protected override chooseMissing(): unknown {
    // Optional groups are passed over: with a filled mandatory group, an open optional one and an
    // open mandatory one, index 2 is selected. If no mandatory group is open, `findIndex` gives
    // -1, which is raised to 0.
    this.selected = Math.max(
      0,
      this.groups.findIndex(({ mandatory, item }) => mandatory && !item),
    )
    return undefined
  }
}

/** A dish of several tastes, one after the other. */
export class TotemDishComposerModal extends TotemComposer(SelforderDishTastesSelector) {
  /**
   * Empty until `onShown` has loaded it. One list serves all the places, so changing the place
   * loads nothing.
   */
  products: CatalogueProduct[] = []

  override async onShown() {
    const { category, pluId, format, composition } = this.params
    this.products = (await this.load(loadChoices({ categoryId: category?.id, pluId, format, composition }))).products
  }

  private get places() {
    // Wraps each taste in the shape that `nextPlace` reads; a null taste counts as an open place.
    return this.itemDetails.map(item => ({ item }))
  }

  private selectProduct(product: CatalogueProduct) {
    const { format, composition } = this.params
    // Held from the moment of the tap, so that the taste lands in the place it was chosen for,
    // whatever `selected` says when `take` runs.
    const place = this.selected
    return choose(this, product, {
      ...{ confirmText: l.totem_choose_taste, hidePrices: false },
      ...{ forcedFormatId: product.forcedFormatId ?? format.id, forcedCompositionId: composition.id },
      take: (details, whole) => {
        // Each taste carries the base portion of the composition, which overrides a portion that
        // came with the built detail.
        const detail = { ...buildCartItemDetailFromDetails(details, whole), portion: composition.basePortionId }
        this.handleBuiltCartItemDetail(place, detail, details, whole)
        this.isChanged = true
        this.selected = nextPlace(this.places, place)
      },
    })
  }

  override content() {
    // Places count from 0 and titles from 1: place 0 is called taste 1.
    const title = (index: number) => getComposedString(l.selforder_pick_taste, index + 1)
    return columns({
      title: getComposedString(l.selforder_pick_tastes_and_continue, this.itemDetails.length),
      entries: this.itemDetails.map((taste, value) => ({
        ...{ value, name: title(value), chosen: taste?.description },
      })),
      selected: this.selected,
      select: value => {
        this.selected = value
      },
      heading: <h3>{title(this.selected)}</h3>,
      onLogo: logoClicked,
      products: this.products.map(product => (
        <ProductCard
          key={product.id}
          product={product}
          price={priceOf(product.compositionPrice)}
          onOpen={this.selectProduct}
        />
      )),
    })
  }

  protected override chooseMissing(): unknown {
    // Open places hold null, and `indexOf` compares strictly, so an undefined place would not be
    // found. With the first of three tastes chosen, index 1 is selected.
    this.selected = this.itemDetails.indexOf(null)
    return undefined
  }
}

type Options = DishComposerController['options'] & { confirmCallback(): unknown }

/** Asks for the size and the number of tastes where they are open; the kiosk's own view takes the tastes. */
export class TotemDishComposerController extends DishComposerController {
  /**
   * Only narrows the type, so that `confirmCallback` is known here; no field is created that could
   * replace the options set by the base constructor.
   */
  declare readonly options: Options

  constructor(options: Options) {
    super(options)
  }

  protected override async exit() {
    // The callback waits for the base class to finish its exit. If that fails, the callback is not
    // called and nothing is announced as added.
    await super.exit()
    await this.options.confirmCallback()
  }
}
