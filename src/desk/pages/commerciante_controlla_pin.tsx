/*
 * Asks for the PIN of the card in state.DATI and loads the home page once checkPin has accepted
 * it. The logout button stands in the form only where logout_abilitato is on.
 */
import { carica_home, checkPin, ialert, isOn, Page, PinForm, Pulsante, run, setLabel, state } from 'app'

/** Stands before everything else where an account asks for its PIN at every start. */
export default class CommercianteControllaPin extends Page {
  override onShown() {
    setLabel('Inserisci il PIN')
  }

  async controllaPin(pin: string) {
    const answer = await checkPin(state.DATI?.codice_chiaro ?? '', pin, this.live)
    // A refused PIN and a failed request both end here; checkPin has shown the reason already.
    if (!answer) return
    state.PIN_INSERITO = true
    // Not awaited: the home page loads behind the open alert.
    void ialert(answer.alert)
    await carica_home()
  }

  content() {
    return (
      <div class="desk">
        <p>Per motivi di sicurezza, devi inserire il tuo pin prima di poter utilizzare l'app.</p>
        <PinForm button="Login" check={this.controllaPin}>
          {isOn('logout_abilitato') && (
            <Pulsante class="secondario" azione={() => run({ do: 'logout' })}>
              Logout
            </Pulsante>
          )}
        </PinForm>
      </div>
    )
  }
}
