/*
 * Shows the kiosk's slideshow and turns a tap on it into a new cart and an open catalogue. One
 * flag, isChoosing, decides which of two faces the start screen draws: the greeting with its
 * pictures, or the choice of language and way to order. When there is nothing to choose, the tap
 * goes from the greeting straight to the order. Both ways to order meet in openTotemSelforder,
 * which picks the showcase, has newOrder replace the cart, and pushes the catalogue over this
 * screen. In test mode openTotemStart leaves the screen out and opens a fixed showcase.
 */
import { CartService } from '../cart/service'
import type { Id, Showcase } from '../cart/types'
import { readShowcase } from '../catalogue/answers'
import { dismissDialog, handleException, ialert } from '../kernel/dialogs'
import { CART_TYPE } from '../kernel/enums'
import { whileBlocked } from '../kernel/guard'
import { recordOf, zeltoServerGet } from '../kernel/jsonApi'
import { Markup } from '../kernel/markup'
import { record, text } from '../kernel/records'
import { state } from '../kernel/state'
import { isOn, l } from '../kernel/texts'
import type { ExceptionRecord } from '../kernel/types'
import { focusView, ModalView, screenOnTop } from '../nav/modal'
import { NavigationService } from '../nav/stack'
import { quickSelectLanguage } from '../shop/language'
import { Carousel } from '../widgets/carousel'
import { Pulsante } from '../widgets/pulsante'
import { TotemCatalogModal } from './catalogue'
import { TotemModal } from './frame'
import { postponeTotemUsageTimeout } from './idle'
import { isTestMode, setTotemCustomer, totemSettings } from './runtime'

/**
 * Must stay well above SLIDE_MS, so that a picture rests before the next one moves in: 5000 - 600
 * leaves 4400 ms.
 */
const SLIDE_EVERY_MS = 5_000
const SLIDE_MS = 600
/** Nobody reads what the last customer has left on screen. */
const CLEAR_EVERY_MS = 20_000

/** Of those who only try the catalogue out. */
const TEST_SHOWCASE = 15
const TEST_CUSTOMER = { nome: 'Prova', cognome: 'Totem', codiceChiaro: '', token: '' }

const readSoonest = record({ firstAvailableSlot: text })

const getShowcase = async (id: Id): Promise<Showcase> =>
  readShowcase(recordOf(await zeltoServerGet(`out/selforder/showcases/${encodeURIComponent(id)}`)))

export async function openTotemStart(storeId?: Id) {
  if (!isTestMode()) return NavigationService.push(TotemStartModal, '', { storeId })
  setTotemCustomer(TEST_CUSTOMER)
  // A cart that is already there is kept here, while newOrder replaces it for each order.
  if (!state.cart.uuid) await CartService.requestNewCart(storeId ?? '', CART_TYPE.normal)
  // The showcase is fetched before the view is pushed. A failure goes to the caller: unlike
  // openTotemSelforder, nothing here catches it.
  return NavigationService.push(TotemCatalogModal, '', { data: await getShowcase(TEST_SHOWCASE) })
}

/** Greets with the shop's pictures. A tap leads to the languages, and to the ways to order. */
export class TotemStartModal extends TotemModal(ModalView<{ storeId?: Id }>) {
  override skipCloseButton = true
  override disableAutomaticTimerPostpone = true
  isChoosing = false
  slide = 0
  /** When an order could be ready. */
  firstAvailableSlot = ''

  override onShowing() {
    // Italian wins if it is among the loaded languages, otherwise the first of them. With a single
    // configured language nothing is switched.
    const languages = Object.keys(state.LINGUE)
    // Whatever the last customer spoke.
    if (this.languages.length > 1) this.selectLanguage(languages.includes('it') ? 'it' : languages[0])
  }

  override async onShown() {
    this.every(SLIDE_EVERY_MS, this.showNext)
    // Dialogs are cleared only over the greeting, and only with this screen on top; whoever is
    // choosing keeps hers. The ticks do not count from a dialog's opening, so it may go well
    // before 20 seconds are over.
    this.every(CLEAR_EVERY_MS, () => !this.isChoosing && screenOnTop() === this && dismissDialog())
  }

  /** To the pictures: every order begins here. */
  override inPlaceOfBack() {
    // The slide and the time last loaded stay. The next tap shows that old time until loadTimeslot
    // has a new one.
    this.isChoosing = false
  }

  private get languages() {
    return totemSettings().localizations ?? []
  }
  private get pictures() {
    return totemSettings().slider ?? []
  }

  private showNext() {
    // With three pictures the slide runs 0, 1, 2, 0. Without any, the divisor 1 keeps it at 0,
    // where a remainder by 0 would give NaN.
    this.slide = (this.slide + 1) % (this.pictures.length || 1)
  }

  /** There is only one way to order, or none. */
  private get hasOneButton() {
    const { enableEatHere, enableTakeAway } = totemSettings()
    return !enableEatHere || !enableTakeAway
  }

  selectOrderType(): unknown {
    postponeTotemUsageTimeout()
    const { enableEatHere, enableTakeAway, showTimeslotToCustomer } = totemSettings()
    // One way to order still needs the choice if there are several languages or a time to show.
    // With take-away alone, one language and no time, the tap orders at once; with neither way
    // enabled it does nothing.
    if (!this.hasOneButton || this.languages.length > 1 || showTimeslotToCustomer) {
      // Not awaited: the tiles appear at once, and the line with the time follows when the answer
      // is there.
      if (showTimeslotToCustomer) void this.loadTimeslot()
      this.isChoosing = true
      void focusView()
    } else if (enableTakeAway) return this.selectTakeAway()
    else if (enableEatHere) return this.selectStoreOrder()
  }

  async loadTimeslot() {
    const asked = zeltoServerGet('out/selforder/totem-settings')
    // The caller does not wait, so a failed request is turned into an answer without data instead
    // of a rejection nobody handles.
    const { data } = await this.live(asked.catch(() => ({ data: undefined })))
    this.firstAvailableSlot = readSoonest(data).firstAvailableSlot
  }

  selectLanguage(code: string) {
    quickSelectLanguage(code)
  }

  selectStoreOrder() {
    return this.openTotemSelforder(CART_TYPE.normal)
  }
  selectTakeAway() {
    return this.openTotemSelforder(CART_TYPE.takeAway)
  }

  /** What is eaten where is for the server to know: a kiosk's order is always one at the counter. */
  async openTotemSelforder(cartType: number) {
    const { counterShowcaseId, takeawayShowcaseId } = totemSettings()
    const showcaseId = cartType === CART_TYPE.normal ? counterShowcaseId : takeawayShowcaseId
    // Checked before newOrder, so a missing showcase leaves the cart as it was.
    if (!showcaseId) return ialert(`Errore: per cart type ${cartType} non è stato configurato un catalogo`)
    try {
      const data = await this.live(whileBlocked(this.newOrder(cartType, showcaseId)))
      // Set before the catalogue is pushed, so that it opens with the stock of this showcase.
      CartService.setStockAvailability(data.stockAvailability)
      await NavigationService.push(TotemCatalogModal, '', { data })
    } catch (failure) {
      void handleException(failure as ExceptionRecord)
    }
  }

  private async newOrder(requestedCartType: number, showcaseId: Id) {
    // Strictly in this order: the old cart goes before the new one is requested. If the showcase
    // then fails to load, the new cart remains, and the next tap resets it again.
    await CartService.resetCart()
    // The customer's choice travels only here. For take-away the showcase is the take-away one and
    // requestedCartType is CART_TYPE.takeAway, yet the cart itself is requested as normal.
    const sessionData = JSON.stringify({ requestedCartType })
    await CartService.requestNewCart(this.params.storeId ?? '', CART_TYPE.normal, { sessionData })
    return getShowcase(showcaseId)
  }

  private picture(index: number) {
    return <img class="totem-slide" src={this.pictures[index]} alt="" draggable={false} />
  }

  content() {
    return this.isChoosing ? this.choice() : this.greeting()
  }

  /** A tap anywhere begins. */
  private greeting() {
    // The button below has no handler of its own: its click bubbles up to this one.
    return (
      <div class="totem-greeting" onClick={this.selectOrderType}>
        {this.pictures.length > 0 && (
          <Carousel
            panel={this.picture}
            count={this.pictures.length}
            index={this.slide}
            slideMs={SLIDE_MS}
            onMoved={(index: number) => {
              // When the carousel reports a move, showNext goes on from there: from picture 2 of
              // four to 3, then to 0.
              this.slide = index
            }}
          />
        )}
        <button type="button" class="pulsante totem-begin">
          {l.order_now}
        </button>
      </div>
    )
  }

  private choice() {
    const { enableEatHere, enableTakeAway } = totemSettings()
    // The slide timer runs on behind the choice, so the picture above the tiles keeps changing
    // too.
    const { hasOneButton, firstAvailableSlot } = this
    return (
      <div class="totem-choice">
        {this.pictures.length > 0 && <img class="totem-hero" src={this.pictures[this.slide]} alt="" />}
        <h2>{hasOneButton ? l.totem_are_you_ready_to_order : l.totem_start_title}</h2>
        {!hasOneButton && <Markup text={l.totem_start_subtitle} />}
        <div class="totem-kinds">
          {enableEatHere && (
            <Pulsante class="totem-tile" azione={this.selectStoreOrder}>
              <i class="fa fa-cutlery" /> {hasOneButton ? l.order_now : l.totem_start_eat_here}
            </Pulsante>
          )}
          {enableTakeAway && (
            <Pulsante class="totem-tile" azione={this.selectTakeAway}>
              <i class="fa fa-shopping-bag" /> {hasOneButton ? l.order_now : l.totem_start_take_away}
            </Pulsante>
          )}
        </div>
        {firstAvailableSlot && (
          <p class="totem-time">
            <i class="fa fa-clock-o" /> {l.totem_time_est_start} <b>{firstAvailableSlot}</b>
          </p>
        )}
        {this.languages.length > 1 && <div class="totem-languages">{this.languages.map(this.language)}</div>}
      </div>
    )
  }

  private language({ code, description }: { code: string; description: string }) {
    const isChosen = state.LANGUAGE === code
    const colours = isOn('useBackgroundTextureForTotem') ? 'colore' : 'colori_pulsante'
    return (
      <button
        type="button"
        class={['totem-language', isChosen && colours]}
        lang={code}
        aria-pressed={isChosen}
        onClick={() => this.selectLanguage(code)}
      >
        {description}
      </button>
    )
  }
}
