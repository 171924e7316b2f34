/*
 * Lets the customer add and take away the attributes of one product in a sheet, and hands the
 * outcome to `confirm`. The groups are read from the server once the sheet is mounted; until then
 * a preloader stands in the list and the button to confirm is disabled. A tap changes `action` on
 * the attribute itself, and rows, price and confirmation all read from these same objects. A
 * failed read shows the failure, whose retry runs the same `read` again.
 */
import { defineComponent, nextTick, onMounted, type PropType, reactive, shallowRef } from 'vue'
import { capitalize } from '../kernel/format'
import { webserviceAsync } from '../kernel/legacy'
import { Markup, plainText } from '../kernel/markup'
import { isOn, l } from '../kernel/texts'
import { cents } from '../kernel/util'
import { Failure } from '../nav/message'
import { Nothing } from '../nav/results'
import { Pulsante } from '../widgets/pulsante'
import { overlayShow } from '../widgets/sheet'
import { type AttributeGroup, plainGroups, tapped, variationGroups } from './attributes'
import { euro } from './choices'
import { type Attribute, attributesOf, type Line, unitPrice } from './lines'
import './picker.css'

type Picking = {
  product: Pick<Line, 'id' | 'nome' | 'prezzo' | 'attributi'>
  /** Where it is in the cart already. */
  line?: Line
  /**
   * Only shown before the price, as in `3 × `, when above 1. The price beside it stays that of one
   * piece, and `confirm` is not given the quantity.
   */
  qnt?: number
  /**
   * Gets the attributes of all groups, the untouched ones too: `action` on each tells what was
   * chosen.
   */
  confirm(chosen: Attribute[]): unknown
  /** Brings back what the picker has taken the place of. */
  back?(): unknown
}

async function readGroups({ product, line }: Picking, hasHeadings: boolean): Promise<AttributeGroup[]> {
  const { id, attributi } = product
  if (hasHeadings) {
    const { responseJSON } = await webserviceAsync('variations.php', { productId: id }, { json: true })
    return variationGroups(responseJSON, line)
  }
  const { responseJSON } = await webserviceAsync('attributi.php', { id: attributi, productId: id }, { json: true })
  return plainGroups(responseJSON, line)
}

/** What the choice makes of the price: nothing where it is free. */
function priceLabel({ action, prezzo, prezzo_meno }: Attribute) {
  // An added attribute with price 0 fails this test and falls through to the empty string below.
  if (action === 'add' && prezzo) return `+ ${euro(cents(prezzo))}`
  return action === 'rem' && prezzo_meno > 0 ? `- ${euro(cents(prezzo_meno))}` : ''
}

const Picker = defineComponent({
  props: { picking: { type: Object as PropType<Picking>, required: true } },
  // The fields are taken out once, so a picker serves one product for as long as it lives.
  setup({ picking }) {
    const { product, line, qnt = 1, confirm } = picking
    const hasHeadings = isOn('useAdvancedVariationPicker')
    const groups = shallowRef<AttributeGroup[]>()
    const failure = shallowRef<{ reason: unknown }>()

    async function read() {
      failure.value = undefined
      try {
        // `shallowRef` notices only a new value. `reactive` is what makes a tap on a single
        // attribute, deep inside the groups, redraw its row and the price.
        groups.value = reactive(await readGroups(picking, hasHeadings))
      } catch (reason) {
        // Wrapped in an object, so that the failure shows even if the reason itself is undefined.
        failure.value = { reason }
      }
    }
    onMounted(read)

    // An attribute that stands in several groups counts once in the price and in what is
    // confirmed. Before the groups are there this gives an empty list.
    const attributes = () => [...new Set(groups.value?.flatMap(group => group.attributes))]
    const price = () => {
      // Before the groups have come, the price rests on what the cart line already has, or on 0
      // for a product without a line: `line` is spread last and so wins over the 0.
      const { prezzo_attributi } = groups.value ? attributesOf(attributes()) : { prezzo_attributi: 0, ...line }
      return unitPrice({ prezzo: product.prezzo, prezzo_attributi })
    }

    async function tap(attribute: Attribute, button: 'add' | 'rem', { currentTarget }: MouseEvent) {
      // Button and row have to be taken before the wait: the browser clears `currentTarget` after
      // the event, and a button that has been removed no longer has a parent.
      const pressed = currentTarget as HTMLElement
      const row = pressed.parentElement
      attribute.action = tapped(attribute.action, button, hasHeadings)
      await nextTick()
      // The minus may go with what it has taken back; who uses the keys stays in the row.
      if (!pressed.isConnected) row?.querySelector<HTMLElement>('button')?.focus()
    }

    const button = (attribute: Attribute, index: number, action: 'add' | 'rem') => (
      <button
        type="button"
        id={`attributo_${action}_${index}`}
        aria-label={`${action === 'add' ? '+' : '−'} ${plainText(attribute.nome)}`}
        aria-pressed={attribute.action === action}
        onClick={event => tap(attribute, action, event)}
      >
        <i class={`fa fa-${action === 'add' ? 'plus' : 'minus'}`} />
      </button>
    )

    const row = (attribute: Attribute, index: number, isRemovable: boolean) => (
      <li class={attribute.action}>
        <span class="attribute-name">{plainText(attribute.nome)}</span>
        {!attribute.action && attribute.prezzo > 0 && (
          <span class="attribute-price">{`+ ${euro(cents(attribute.prezzo))}`}</span>
        )}
        <span id={`attributo_prezzo_${index}`} class="attribute-price">
          {priceLabel(attribute)}
        </span>
        {/* Without headings only the minus takes back what has been added. */}
        {(isRemovable || (attribute.action === 'add' && !hasHeadings)) && button(attribute, index, 'rem')}
        {button(attribute, index, 'add')}
      </li>
    )

    function list(all: AttributeGroup[]) {
      if (!all.some(group => group.attributes.length)) return <Nothing text={l.nothing_here} />
      // Runs on through all groups, so that the ids made from it stay unique: groups of 2 and 3
      // attributes get 0 to 1 and 2 to 4.
      let index = 0
      return all.map(({ heading, title, attributes, isRemovable }) => (
        <section>
          {heading && <h3>{heading}</h3>}
          {title && <h4>{title}</h4>}
          <ul>{attributes.map(one => row(one, index++, isRemovable))}</ul>
        </section>
      ))
    }

    const confirmText = () => (hasHeadings ? l.conferma : line ? l.modifica : l.aggiungi_al_carrello)

    return () => [
      <div class="attribute-list">
        {failure.value ? (
          <Failure {...failure.value} retry={read} />
        ) : groups.value ? (
          list(groups.value)
        ) : (
          <div class="preloader" role="status" aria-label={l.caricamento_in_corso} />
        )}
      </div>,
      <div id="carrello_footer" class="attribute-footer">
        <div>
          <Markup tag="h2" text={product.nome} />
          <p role="status">
            {qnt > 1 && `${qnt} × `}
            <b id="attributi_prodotto_totale">{euro(price())}</b>
          </p>
        </div>
        <Pulsante class="confirm" disabled={!groups.value} azione={() => confirm(attributes())}>
          <span>{capitalize(confirmText())}</span>
        </Pulsante>
      </div>,
    ]
  },
})

/** What can be added to a product and left out of it. Nothing has happened before the customer confirms. */
export const showPicker = (picking: Picking) =>
  overlayShow({ html: () => <Picker picking={picking} />, offset_top: 60, back: picking.back })
