/*
 * Greets a customer at a table and offers two ways on: to order, or to see her orders. Ordering
 * carries the storeId, guid and placeholder of this page's own request over to the page that
 * selects the table.
 */
import { apri, Markup, option, Page, state } from 'app'

const TITLE = 'ORDINA SUBITO'

/** What somebody at a table sees first in her browser. */
export default class TableHome extends Page<'storeId' | 'guid' | 'placeholder'> {
  private order() {
    const { storeId = '', guid = '', placeholder = '' } = this.request
    // Values are encoded, so that an "&" within a placeholder does not end it early: "A&B" goes as
    // "A%26B". Missing ones are sent with nothing after the "=".
    const query = Object.entries({ storeId, guid, placeholder }).map(
      ([key, value]) => `${key}=${encodeURIComponent(value)}`,
    )
    return apri(`selforder_select_table.html?${query.join('&')}`, TITLE)
  }

  content() {
    // The shop's own text, where there is one, takes the place of both icon and name.
    const text = state.GRUPPO?.mess_homepage_web
    const icon = option('lumenpass_icon')
    return (
      <div class="order-table no_scroll_h">
        {text ? (
          <Markup text={text} />
        ) : (
          <>
            {icon && <img src={icon} alt="" />}
            <h2>{state.GRUPPO?.nome_gruppo}</h2>
          </>
        )}
        <button type="button" class="pulsante" onClick={this.order}>
          Ordina subito
        </button>
        <button type="button" class="pulsante secondario" onClick={() => apri('ordini.html', TITLE)}>
          I miei ordini
        </button>
      </div>
    )
  }
}
