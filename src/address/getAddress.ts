import { state } from '../kernel/state'
import { l } from '../kernel/texts'
import { Flow } from '../nav/flow'
import { type AddressParams, forgetLastAddress, SelforderInsertAddressModal } from './insertAddress'
import type { DeliveryAddress, Destination, Position } from './records'
import { SelforderSelectDestinationModal } from './selectDestination'

type Taken<A> = { outcome: true; address: A }
export type AddressResult<A = Destination> = Taken<A> | { outcome: false }

/**
 * The one way to ask the customer for an address. `take` gets each one that she gives, and answers whether it will do: until
 * then the views stay, with what she has typed.
 */
export class SelforderGetDeliveryAddressController {
  protected flow = new Flow()
  private isClosing = false

  constructor(private take: (address: Destination) => Promise<boolean> = async () => true) {}

  /** Closes the views that it has opened. */
  async close() {
    this.isClosing = true
    await this.flow.close()
    this.isClosing = false
  }

  getAddress(): Promise<AddressResult> {
    return state.LOGIN
      ? this.selectDestination()
      : this.createNewAddress<DeliveryAddress>({ hideDestinationName: true })
  }

  createNewAddress<A extends DeliveryAddress | Position = DeliveryAddress>(
    params: AddressParams = {},
    take: (address: A) => Promise<boolean> = this.take as never,
  ): Promise<AddressResult<A>> {
    return this.ask(answer =>
      this.flow.push(SelforderInsertAddressModal, l.insert_an_address, {
        ...params,
        callbackSuccess: async address => {
          if (!(await take(address as A))) return
          if (!params.cart && !params.retreiveMethod) await forgetLastAddress()
          answer(address as A)
        },
      }),
    )
  }

  selectDestination(): Promise<AddressResult> {
    return this.ask(answer =>
      this.flow.push(SelforderSelectDestinationModal, l.select_an_address, {
        callbackSuccess: async ({ id: destinationId, ...destination }) => {
          const address = { ...destination, destinationId }
          const isTaken = await this.take(address)
          if (isTaken) answer(address)
          return isTaken
        },
        createNewAddress: save => this.createNewAddress({}, save),
      }),
    )
  }

  editAddress(params: AddressParams) {
    return this.createNewAddress<DeliveryAddress>(params)
  }

  /** Who leaves the view that she was asked in has given none. */
  private ask<A>(open: (answer: (address: A) => void) => ReturnType<Flow['push']>): Promise<AddressResult<A>> {
    return new Promise(resolve => {
      void open(address => resolve({ outcome: true, address })).then(view =>
        view.atEnd(() => {
          // The history forgets a view only after it has gone.
          if (!this.isClosing) setTimeout(() => resolve({ outcome: false }))
        }),
      )
    })
  }
}
