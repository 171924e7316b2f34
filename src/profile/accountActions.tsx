import type { VNodeChild } from 'vue'
import { logout } from '../customer/logout'
import { capitalize } from '../kernel/format'
import { isOn, l } from '../kernel/texts'
import { apri, mayLeaveAll } from '../nav/pages'
import { Pulsante } from '../widgets/pulsante'

/** What a customer can do about her account, under her data. */
export const AccountActions = (_: object, { slots }: { slots: { default?(): VNodeChild } }) => (
  <>
    <button
      type="button"
      class="pulsante secondario"
      onClick={() => apri('aggiorna_password.html', l.modifica_password)}
    >
      {capitalize(l.modifica_password)}
    </button>
    {slots.default?.()}
    {isOn('logout_abilitato') && (
      <Pulsante {...{ id: 'pulsanteLogout' }} class="sign-out" azione={async () => (await mayLeaveAll()) && logout()}>
        <i class="fa fa-sign-out" /> Logout
      </Pulsante>
    )}
  </>
)
