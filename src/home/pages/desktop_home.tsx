/*
 * Draws the welcome page: the shop's own message if it has one, otherwise its icon and name. Below
 * stand two buttons, one to start an order and one to list earlier ones.
 */
import { apri, l, Markup, option, Page, state } from 'app'

/**
 * Both buttons pass it as title, the list of orders too.
 */
const TITLE = 'ORDINA SUBITO'

/** The welcome of the web version in a desktop browser. */
export default class DesktopHome extends Page {
  content() {
    const gruppo = state.GRUPPO
    const icon = option('lumenpass_icon')
    return (
      <div class="desktop-home">
        {gruppo?.mess_homepage_web ? (
          <Markup text={gruppo.mess_homepage_web} />
        ) : (
          <div class="welcome">
            {icon && <img src={icon} alt="" />}
            <strong>{gruppo?.nome_gruppo}</strong>
          </div>
        )}
        <button type="button" class="pulsante" onClick={() => apri('selforder_select_order_type.html', TITLE)}>
          {l.order_now}
        </button>
        <button type="button" class="pulsante secondario" onClick={() => apri('ordini.html', TITLE)}>
          {l.my_orders}
        </button>
      </div>
    )
  }
}
