/*
 * Shows the saved addresses of a customer and lets her pick one, delete one or add another. The
 * list is loaded when the view is shown, and both loading and deleting pass through the same
 * setter, so an empty list leads straight to the form for a new address. A picked address goes
 * directly to the caller's `callbackSuccess`; a new one is posted first and then offered to the
 * same callback, whose answer decides whether the customer is done or returns to this list.
 */
import { iconfirmPromise } from '../kernel/dialogs'
import { htmlEntities } from '../kernel/format'
import { getComposedString, l } from '../kernel/texts'
import { sameId } from '../kernel/util'
import { ModalView } from '../nav/modal'
import { NavigationService } from '../nav/stack'
import { Pulsante } from '../widgets/pulsante'
import { deleteDestination, postDestination } from './changes'
import { type DeliveryAddress, type Destination, getFullAddress } from './records'
import { DestinationService } from './services'

type DestinationParams = {
  /** Answers whether it will do. Whoever asked closes the view. */
  callbackSuccess(destination: Destination): Promise<boolean>
  /** Asks for a new address until `save` takes one. */
  createNewAddress(save: (address: DeliveryAddress) => Promise<boolean>): unknown
}

/** The addresses that a customer has saved, and the way to a new one. */
export class SelforderSelectDestinationModal extends ModalView<DestinationParams> {
  /**
   * Null until the list has been loaded, and `content` draws nothing so long; an empty array means
   * that she has none.
   */
  destinations: Destination[] | null = null

  override async onShown() {
    this.setDestinations((await this.load(DestinationService.getList())).list)
  }

  /** Who has none is asked for one at once. */
  private setDestinations(list: Destination[]) {
    this.destinations = list
    if (!list.length) void this.createNewAddress()
  }

  private pickDestination(destination: Destination) {
    return this.params.callbackSuccess({ ...destination, isNew: false })
  }

  private async removeDestination(destination: Destination) {
    const { id = '', description } = destination
    const name = htmlEntities(description || getFullAddress(destination))
    const question = getComposedString(l.are_you_sure_you_want_to_delete_destination, name)
    if (!(await this.live(iconfirmPromise(question)))) return
    const left = await this.live(deleteDestination({ id }))
    // An empty array is truthy, so deleting the last address still gets here and opens the form;
    // without a list the old one stays.
    if (left) this.setDestinations(left)
  }

  private createNewAddress() {
    return this.params.createNewAddress(this.save)
  }

  private async save(address: DeliveryAddress) {
    const destination = await postDestination(address)
    // False keeps the form open with what she has typed, since its own callback then stops before
    // it answers.
    if (!destination) return false
    // Fields that came back from the post win over the typed ones; the rest stay as typed.
    const saved = { ...address, ...destination }
    if (await this.params.callbackSuccess({ ...saved, isNew: true })) return true
    // It is saved now: another try begins from the list.
    const others = (this.destinations ?? []).filter(({ id }) => !sameId(id, saved.id))
    // The saved one goes first and replaces an entry with its id: 4, 7 and a saved 7 give 7, 4.
    this.destinations = [saved, ...others]
    await NavigationService.pop({ restoreBreadcrumb: true })
    return false
  }

  content() {
    if (!this.destinations) return undefined
    return (
      <div class="address-list">
        <Pulsante azione={this.createNewAddress}>{l.new_address}</Pulsante>
        {this.destinations.length > 0 && <p>{l.or_select_a_saved_address}</p>}
        {this.destinations.map(this.box)}
      </div>
    )
  }

  private box(destination: Destination) {
    const { id, description } = destination
    const address = getFullAddress(destination)
    return (
      <div key={id} class="scheda">
        <Pulsante class="address-saved" azione={() => this.pickDestination(destination)}>
          <b>{address}</b>
          {description && <small>{description}</small>}
        </Pulsante>
        <button
          type="button"
          aria-label={`${l.elimina} ${address}`}
          onClick={() => this.removeDestination(destination)}
        >
          <i class="fa fa-trash" />
        </button>
      </div>
    )
  }
}
