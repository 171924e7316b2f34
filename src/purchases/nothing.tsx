import { controllo_login } from '../customer/signIn'
import { run } from '../kernel/actions'
import { state } from '../kernel/state'
import { l } from '../kernel/texts'
import { Nothing } from '../nav/results'
import { homeTiles, url2Area } from '../shop/areas'
import { Pulsante } from '../widgets/pulsante'

/** Leads to the sign-in, and from there back to this page. */
function signIn() {
  state.JS_REDIRECT = { do: 'page', url: state.ultima_area, title: state.ultimo_titolo }
  controllo_login()
}

/** Stands in place of orders that are not there, and leads on. `text` is for who is signed in. */
export function NoPurchases({ text }: { text: string }) {
  if (!state.LOGIN)
    return (
      <Nothing text={l.sign_in_to_see_orders}>
        <Pulsante azione={signIn}>{l.log_con_em_pwd}</Pulsante>
      </Nothing>
    )
  const shop = homeTiles().find(({ url }) => url?.startsWith('vetrina'))
  return <Nothing text={text}>{shop && <Pulsante azione={() => run(url2Area(shop))}>{l.order_now}</Pulsante>}</Nothing>
}
