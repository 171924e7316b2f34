/*
 * Asks for an address and, when several stores fit the cart, for one of them, then completes the
 * order. The two fields are filled from her record and the cart when the page is shown, and go
 * into the shared cart only when she submits.
 */
import {
  checkFields,
  completa_ordine,
  Form,
  forcedStore,
  getCurrentCartStores,
  ialert,
  l,
  Page,
  Pulsante,
  SALVA_CARRELLO,
  SelectField,
  sameId,
  state,
  storeOptions,
  TextField,
} from 'app'

/** The short way to order: an address, perhaps a store, and it is sent. */
export default class CarrelloIndirizzo extends Page {
  /**
   * The form finds both fields by name, so they must match the names in content().
   */
  carrello_indirizzo = ''
  carrello_select_negozio = ''

  override onShown() {
    const { indirizzo, citta } = state.DATI ?? {}
    this.carrello_indirizzo = indirizzo ? [indirizzo, citta].filter(Boolean).join(', ') : ''
    // The first store that fits goes before the one in the cart, which counts only when none is
    // left.
    this.carrello_select_negozio = this.stores()[0]?.id ?? state.CARRELLO.negozio
  }

  /** What only one store has is not for the others. */
  private stores() {
    const forced = forcedStore(state.CARRELLO)
    return getCurrentCartStores().filter(({ id }) => !forced || sameId(id, forced))
  }

  async salva_indirizzo() {
    // Without an address it ends here, and the cart stays as it was.
    if (!checkFields({ carrello_indirizzo: this.carrello_indirizzo })) return ialert(l.inserisci_un_indirizzo)
    // For this run only: her record is the shop's.
    if (state.DATI && !state.DATI.indirizzo) state.DATI.indirizzo = this.carrello_indirizzo
    Object.assign(state.CARRELLO, { indirizzo: this.carrello_indirizzo, negozio: this.carrello_select_negozio })
    // The cart has to hold the address and store by now, and the order waits for the save: if that
    // rejects, nothing is completed.
    await SALVA_CARRELLO()
    await completa_ordine()
  }

  content() {
    const stores = this.stores()
    return (
      <Form>
        <TextField
          view={this}
          name="carrello_indirizzo"
          label={l.inserisci_indirizzo}
          placeholder={l.address_example}
          autocomplete="street-address"
        />
        {stores.length > 1 && (
          <SelectField
            view={this}
            name="carrello_select_negozio"
            label={l.seleziona_punti_vendita}
            options={storeOptions(stores)}
          />
        )}
        <Pulsante type="submit" azione={this.salva_indirizzo}>
          {l.completa_ordine}
        </Pulsante>
      </Form>
    )
  }
}
