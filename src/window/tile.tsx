import { defineComponent, nextTick, type PropType, ref, shallowReactive, watch } from 'vue'
import { attributi_show, carrello_qnt, vetrina_inline_remove, vetrina_ordina } from '../basket/cart'
import { euro } from '../basket/choices'
import { chosenIn, goodsOf, hasAttributes, type Line, linePrice } from '../basket/lines'
import { capitalize } from '../kernel/format'
import { nocache } from '../kernel/http'
import { Markup, plainText } from '../kernel/markup'
import { state } from '../kernel/state'
import { isOn, l } from '../kernel/texts'
import { Stepper } from '../widgets/stepper'
import { offerOf, type Product, type ShopWindow } from './products'
import { mayOrderFrom } from './stores'
import './tile.css'

/** The lines of the cart by their products. Whoever asks for one product hears of no other. */
const inCart = shallowReactive(new Map<string, Line[]>())

watch(
  () => state.CARRELLO.prodotti.map(line => [String(line.id), line] as const),
  lines => {
    const now = new Map<string, Line[]>()
    for (const [id, line] of lines) now.set(id, [...(now.get(id) ?? []), line])
    for (const id of inCart.keys()) if (!now.has(id)) inCart.delete(id)
    for (const [id, own] of now) {
      const before = inCart.get(id)
      if (own.length !== before?.length || own.some((line, i) => line !== before[i])) inCart.set(id, own)
    }
  },
  { immediate: true },
)

/** Tells who does not see it what is in the cart now. */
export const PhoneCartStatus = () => (
  <p class="spoken" role="status">
    {state.CARRELLO.articoli > 0 &&
      `${capitalize(l.carrello)}: ${state.CARRELLO.articoli}, ${euro(goodsOf(state.CARRELLO))}`}
  </p>
)

const GONE_MS = 500

const edit = (line: Line) => attributi_show({ line, isInline: true })

type RowProps = { line: Line; name: string; hasPrice: boolean; leave(): void }

/** What is in the cart of a product without attributes. */
const Pieces = ({ line, name, hasPrice, leave }: RowProps) => (
  <li>
    <Stepper
      label={name}
      value={line.qnt}
      decrement={() => {
        if (line.qnt <= 1) leave()
        vetrina_inline_remove(line)
      }}
      increment={() => carrello_qnt('+', line)}
    />
    {hasPrice && <span class="ware-amount">{euro(linePrice(line))}</span>}
  </li>
)

/** One that was put together, with what was chosen for it. */
const Choice = ({ line, name, hasPrice, leave }: RowProps) => {
  const chosen = chosenIn(line)
  return (
    <li>
      <button type="button" aria-label={`${capitalize(l.modifica)}: ${name} ${chosen}`} onClick={() => edit(line)}>
        <i class="fa fa-pencil" />
      </button>
      <span class="ware-choice">
        {line.qnt !== 1 && `${line.qnt} × `}
        {chosen || name}
      </span>
      {hasPrice && <span class="ware-amount">{euro(linePrice(line))}</span>}
      <button
        type="button"
        aria-label={`${capitalize(l.rimuovi)}: ${name} ${chosen}`}
        onClick={() => {
          if (line.qnt <= 1) leave()
          vetrina_inline_remove(line)
        }}
      >
        <i class="fa fa-trash-o" />
      </button>
    </li>
  )
}

/**
 * A product in a list, with what is in the cart of it. It looks up by itself what changes about it: whatever comes into
 * the cart redraws one tile, however long the list.
 */
export const ProductTile = defineComponent({
  props: {
    product: { type: Object as PropType<Product>, required: true },
    shop: { type: Object as PropType<ShopWindow>, required: true },
    onOpen: { type: Function as PropType<(product: Product) => unknown>, required: true },
  },
  setup(props) {
    const adding = ref<HTMLButtonElement>()

    const add = async (price: number) =>
      // Another window may have put something else into the cart since.
      (await mayOrderFrom(props.shop)) &&
      vetrina_ordina({ ...props.product, prezzo: price / 100 }, [], { mode: 'inline', negozio: props.shop.negozio })

    /** Where a row has gone, its place stays for a moment: a second tap must not take away what comes up there. */
    const gone = ref(-1)
    async function leave(row: number) {
      gone.value = row
      setTimeout(() => {
        gone.value = -1
      }, GONE_MS)
      await nextTick()
      // Keys go on from what is still there.
      adding.value?.focus({ preventScroll: true })
    }

    return () => {
      const { id, nome, miniatura, stagione, descrizione, offerta_nome } = props.product
      const { price, before, isForCard } = offerOf(props.product)
      const hasPrice = price > 0 && !isOn('nascondi_prezzi')
      const name = plainText(nome)
      const { inlinecart } = props.shop
      const lines = inlinecart ? (inCart.get(id) ?? []) : []
      const rows = lines.map((line, index) => {
        const Row = hasAttributes(line) ? Choice : Pieces
        return <Row key={index} line={line} name={name} hasPrice={hasPrice} leave={() => leave(index)} />
      })
      if (gone.value >= 0) rows.splice(gone.value, 0, <li key="gone" />)
      return (
        <article class="ware-tile scheda">
          <div class="ware-top">
            {miniatura && <img src={nocache(miniatura, 1)} alt="" loading="lazy" decoding="async" />}
            <div class="ware-text">
              <button type="button" class="ware-name" onClick={() => props.onOpen(props.product)}>
                <Markup tag="span" text={nome} />
              </button>
              {stagione && (
                <small>
                  {l.teacher}: {stagione}
                </small>
              )}
              {descrizione && <Markup class="ware-description" text={descrizione} />}
              {before !== undefined && offerta_nome && (
                <span class="ware-offer">
                  {offerta_nome}
                  {isForCard && ' (card)'}
                </span>
              )}
            </div>
            {hasPrice && (
              <div class="ware-price">
                {before !== undefined && <s>{euro(before)}</s>}
                {inlinecart ? (
                  <button
                    ref={adding}
                    type="button"
                    class="pulsante"
                    aria-label={`${euro(price)}, ${l.aggiungi_al_carrello}: ${name}`}
                    onClick={() => add(price)}
                  >
                    {euro(price)} <i class="fa fa-cart-plus" />
                  </button>
                ) : (
                  <strong>{euro(price)}</strong>
                )}
              </div>
            )}
          </div>
          {rows.length > 0 && <ul class="ware-lines">{rows}</ul>}
        </article>
      )
    }
  },
})
