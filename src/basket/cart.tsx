import { run } from '../kernel/actions'
import { keepText, keptText } from '../kernel/files'
import { capitalize } from '../kernel/format'
import { whileBlocked } from '../kernel/guard'
import { host } from '../kernel/host'
import { randomUuid } from '../kernel/identity'
import { on } from '../kernel/signals'
import { addState, state } from '../kernel/state'
import { isOn, l, option } from '../kernel/texts'
import { storedJson } from '../kernel/util'
import { headerButton } from '../nav/bar'
import { hideLayer, type Movement } from '../nav/layer'
import { apri_briciola } from '../nav/pages'
import { FacebookEventsService } from '../shop/tracking'
import { forcedStore } from './choices'
import {
  type Attribute,
  attributesOf,
  type Cart,
  emptyCart,
  hasAttributes,
  type Line,
  linesOf,
  readCart,
  recounted,
} from './lines'
import './header.css'

declare module '../kernel/state' {
  interface State {
    /** The cart of the shop window, which the phone keeps. */
    CARRELLO: Cart
  }
}

addState(() => ({ CARRELLO: emptyCart() }))

const name = () => `carrello_${state.AREA_CLIENTI}`
/** Not among the customer's own files: what is in a cart stays when she signs out. */
const FOLDER = 'cart'

/** Keeps the cart after every change. Its totals follow from its lines. */
export function SALVA_CARRELLO() {
  recounted(state.CARRELLO)
  return keepText(name(), JSON.stringify(state.CARRELLO), FOLDER).catch(console.warn)
}

/** As it was kept last, perhaps by another window. */
export async function restoreCart() {
  const { negozio } = state.CARRELLO
  const text = await keptText(name(), FOLDER)
  // With a full disk only this run has a cart.
  if (!text) return
  const kept = readCart(storedJson(text))
  // Who gets the order is settled in each window.
  state.CARRELLO = { ...kept, negozio: forcedStore(kept) || negozio }
}

/** Whoever changes the cart waits for what the last run has left in it. */
export const cartReady = restoreCart()

// Another window of the web version has changed it.
if (!host()) addEventListener('storage', ({ key }) => key === name() && void restoreCart())

// The goods stay, but where she lives, and what only she gets, is for nobody else.
on('customerGone', () => {
  const { prodotti, negozio_forzato } = state.CARRELLO
  state.CARRELLO = { ...emptyCart(), prodotti, negozio_forzato }
  SALVA_CARRELLO()
})

/** For the products of another store, for one. */
export function emptyPhoneCart() {
  state.CARRELLO = emptyCart()
  SALVA_CARRELLO()
}

headerButton.value = () =>
  state.CARRELLO.battute > 0 && !option('useNewSelforderUx') ? (
    <button
      type="button"
      id="icona_carrello"
      aria-label={`${capitalize(l.carrello)}: ${state.CARRELLO.articoli}`}
      onClick={carrello_show}
    >
      <i class="fa fa-shopping-cart" />
      <span id="icona_carrello_contatore">{state.CARRELLO.articoli}</span>
    </button>
  ) : undefined

/** Opens the checkout over the whole app, from its beginning. */
export const carrello_show = () => run({ do: 'cart' })

export const carrello_hide = (movement: Movement = 'slide') => hideLayer(movement)

/** A product as a list or its own page offers it, with the price that it has there. */
export type Ware = Pick<Line, 'id' | 'nome' | 'prezzo' | 'attributi'> & { miniatura: string }

export type Adding = {
  /** From a list, which stays as it is, or from the product's own page. */
  mode?: 'dialog' | 'inline'
  qnt?: number
  /** Whose shop window it is in; nothing for all. */
  negozio?: string
}

/** Adds a product. One with attributes has to have them chosen first, or right afterwards when it comes from a list. */
export async function vetrina_ordina(ware: Ware, chosen: Attribute[] | null, adding: Adding = {}): Promise<unknown> {
  const { mode = 'dialog', qnt = 1, negozio } = adding
  await whileBlocked(cartReady)
  const needsChoice = hasAttributes(ware)
  if (needsChoice && !chosen) return attributi_show({ ware, adding })

  const cart = state.CARRELLO
  const store = negozio || undefined
  const before = mode === 'inline' && !needsChoice ? linesOf(cart, ware.id)[0] : undefined
  if (before) before.qnt++
  else {
    const { id, nome, prezzo, miniatura: img, attributi } = ware
    cart.prodotti.push({
      id,
      nome,
      prezzo,
      img,
      qnt,
      attributi: needsChoice ? attributi : '',
      ...attributesOf(chosen ?? []),
      negozio: store,
      riga: randomUuid(),
    })
    FacebookEventsService.addToCart({ content_name: nome, value: prezzo })
  }
  // What only one store has is not for another, whatever comes to it.
  if (store) cart.negozio_forzato = store
  SALVA_CARRELLO()

  if (mode === 'inline') return needsChoice && attributi_show({ line: cart.prodotti.at(-1), isInline: true })
  if (isOn('automaticallyOpenCartAfterProductAdded')) return carrello_show()
  await carrello_hide()
  return apri_briciola()
}

/** One piece more or less. A line stays when none is left: it is removed by its own button. */
export function carrello_qnt(sign: '+' | '-', line: Line) {
  line.qnt = Math.max(0, line.qnt + (sign === '+' ? 1 : -1))
  SALVA_CARRELLO()
}

export function carrello_canc(line: Line) {
  const { prodotti } = state.CARRELLO
  const at = prodotti.indexOf(line)
  // Another window may have been faster.
  if (at < 0) return
  prodotti.splice(at, 1)
  // Nothing is left that would belong to a store.
  if (!prodotti.length) return emptyPhoneCart()
  if (line.negozio) state.CARRELLO.negozio_forzato = prodotti.findLast(({ negozio }) => negozio)?.negozio
  SALVA_CARRELLO()
}

/** The same in a list, where a line without pieces has no place. */
export function vetrina_inline_remove(line: Line) {
  if (line.qnt <= 1) carrello_canc(line)
  else carrello_qnt('-', line)
}

/** Gives a line what has been chosen for it now. */
export function attributi_associa_prodotto(line: Line, chosen: Attribute[]) {
  const { prodotti } = state.CARRELLO
  const now = prodotti.includes(line) ? line : prodotti.find(({ riga }) => riga && riga === line.riga)
  if (!now) return
  Object.assign(now, attributesOf(chosen))
  SALVA_CARRELLO()
}

/**
 * Lets the customer choose what comes to a product that she adds, or to a line of the cart, and what is left out of it.
 * From a list the line is edited over it; else she goes on in the checkout, whatever becomes of the choice.
 */
export async function attributi_show(
  picking: { ware: Ware; adding: Adding } | { line?: Line; isInline?: boolean },
): Promise<unknown> {
  const { showPicker } = await import('./picker')
  if ('ware' in picking) {
    const { ware, adding } = picking
    return showPicker({ product: ware, qnt: adding.qnt, confirm: chosen => vetrina_ordina(ware, chosen, adding) })
  }
  const { line, isInline } = picking
  if (!line) return
  const leave = () => (isInline ? carrello_hide() : carrello_show())
  return showPicker({
    product: line,
    line,
    qnt: line.qnt,
    confirm(chosen) {
      attributi_associa_prodotto(line, chosen)
      return leave()
    },
    back: isInline ? undefined : leave,
  })
}
