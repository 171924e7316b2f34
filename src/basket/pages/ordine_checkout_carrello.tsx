/*
 * Shows the lines of the cart with their prices, and lets her open, change, count or remove them.
 * The page keeps nothing of its own: it reads the shared cart when it renders and hands the
 * changes to the functions that it imports.
 */
import {
  apri,
  attributi_show,
  capitalize,
  carrello_canc,
  carrello_qnt,
  chosenIn,
  euro,
  hasAttributes,
  type Line,
  l,
  linePrice,
  Markup,
  Nothing,
  Page,
  plainText,
  Stepper,
  state,
} from 'app'

/** What is in the cart, the newest first. */
export default class OrdineCheckoutCarrello extends Page {
  openProduct({ id, nome }: Line) {
    // Encoded, so that a character such as & in the id does not end the parameter.
    return apri(`vetrina_prodotto.html?id=${encodeURIComponent(id)}`, nome)
  }

  /**
   * The focus moves to the step without scrolling, so the list stays where she was looking.
   */
  remove(line: Line) {
    carrello_canc(line)
    // The button has gone with its line.
    document.getElementById('step-cart')?.focus({ preventScroll: true })
  }

  row(line: Line) {
    const { img, qnt } = line
    // Without markup, for the labels that are read aloud; the visible name keeps its own.
    const nome = plainText(line.nome)
    return (
      <li class="scheda">
        <button type="button" class="product" onClick={() => this.openProduct(line)}>
          {img && <img src={img} alt="" />}
          <span>
            <Markup tag="b" text={line.nome} /> <small>{chosenIn(line)}</small>
          </span>
          <b class="price">{euro(linePrice(line))}</b>
        </button>
        <div class="controls">
          <button type="button" class="text-button" onClick={() => this.remove(line)}>
            {capitalize(l.rimuovi)} <span class="spoken">{nome}</span>
          </button>
          {hasAttributes(line) && (
            <button type="button" class="text-button" onClick={() => attributi_show({ line })}>
              {capitalize(l.modifica)} <span class="spoken">{nome}</span>
            </button>
          )}
          <Stepper
            label={nome}
            value={qnt}
            isLeast={!qnt}
            decrement={() => carrello_qnt('-', line)}
            increment={() => carrello_qnt('+', line)}
          />
        </div>
      </li>
    )
  }

  content() {
    const { prodotti } = state.CARRELLO
    if (!prodotti.length) return <Nothing text={l.nessun_prodotto} />
    // reverse() turns an array round in place, so it gets a copy; otherwise the cart itself would
    // change its order with every render.
    return <ul class="goods">{[...prodotti].reverse().map(this.row)}</ul>
  }
}
