import { watch } from 'vue'
import { CartService } from '../cart/service'
import type { Checkout, Id, TableServiceDialog } from '../cart/types'
import type { AvailableCoupon } from '../coupons/changes'
import { ReedemCouponViaCodeModal } from '../coupons/codes'
import { ialert } from '../kernel/dialogs'
import { CouponProductChoice } from '../kernel/enums'
import { keepText, keptText } from '../kernel/files'
import { capitalize } from '../kernel/format'
import { recordOf, zeltoServerGet } from '../kernel/jsonApi'
import { state } from '../kernel/state'
import { currency, l } from '../kernel/texts'
import { deepClone, sameId } from '../kernel/util'
import { Flow } from '../nav/flow'
import { NavigationService } from '../nav/stack'
import { checkIfAppCanUseAndShowMessage } from '../shop/areas'
import { type Option, OptionsListModal, OptionsPopupModal } from '../widgets/options'
import { type CouponChoice, SelforderCouponProductController } from './couponProduct'
import { countDown, endOf } from './deadline'
import { CartEditor } from './editor'
import { InsertCoversNumberModal } from './numbers'
import { hasAll, hasTaken, type OneTimeOffer, OneTimeOfferDetailModal, readOffer, trackOf } from './oneTimeOffer'

const AREA = 'discount_codes_in_checkout'
/** A code that was typed before a sign-in. */
const CODE = 'discountCode'

export type Question = 'over' | 'offer' | 'gift' | 'table'

/** What can come with an order: a coupon with its gift, a laid table, and what the shop offers once. */
export abstract class CheckoutAddOns extends CartEditor {
  protected CouponController = SelforderCouponProductController
  couponCodeText = ''
  oto: OneTimeOffer | null = null
  /** Of the offer, as minutes and seconds; none where it does not end. */
  otoRemainingTime = ''
  /** Whether the offer can be opened again. */
  viewPromoOto = false
  private isLoadingOto = false
  /** Its time was up, and she has not heard of it yet. */
  private isOtoOver = false
  /** Whoever goes back within a question is still answering it. */
  private isAnswering = false
  /** What has been asked of the record on screen, and the offers that have opened by themselves. */
  private alreadyAsked: Question[] = []
  private seenOffers: Id[] = []
  private stopCountDown = () => {}

  abstract handleMandatoryLogin(): unknown

  override onBuilt() {
    super.onBuilt()
    void this.live(keptText(CODE)).then(code => {
      this.couponCodeText ||= code
      if (code) void keepText(CODE, '')
    })
    // One question after the other, and none over another screen.
    this.atEnd(watch(() => (this.isAtRest ? this.due() : undefined), this.askFor))
  }

  override setCheckout(checkout: Checkout, forced = false) {
    super.setCheckout(checkout, forced)
    this.alreadyAsked = []
    if (checkout.oneTimeOfferId) void this.loadOtoData(checkout.oneTimeOfferId)
    else this.hideOto()
  }

  /** What the record on screen wants to know. */
  protected due(): Question | undefined {
    const { cart, tableServiceDialog, isFirstOneTimeOffer } = this.draft.checkout ?? {}
    if (this.isLoadingOto || this.isAnswering || !cart?.items.some(item => !item.isStatic)) return undefined
    const isNew = this.viewPromoOto && isFirstOneTimeOffer && !this.seenOffers.some(id => sameId(id, this.oto?.id))
    const open: [Question, unknown][] = [
      ['over', this.isOtoOver],
      ['offer', isNew],
      ['gift', this.draft.gift?.show],
      ['table', tableServiceDialog?.show && !this.isFullScreen],
    ]
    return open.find(([question, isOpen]) => isOpen && !this.alreadyAsked.includes(question))?.[0]
  }

  private askFor(question?: Question) {
    if (!question) return
    this.alreadyAsked.push(question)
    if (question === 'over') void this.endOto()
    else if (question === 'offer') void this.selectOtoProducts()
    else if (question === 'gift') void this.handleCouponChoice()
    else void this.handleTableServiceDialog()
  }

  /** Whether coupons can be used here, and by whoever is there. If not, she knows why. A typed code waits for her sign-in. */
  private async mayUseCoupons(code = '') {
    if (!checkIfAppCanUseAndShowMessage(AREA)) return false
    if (state.LOGIN || this.draft.options.allowUnloggedCoupons) return true
    await keepText(CODE, code)
    await this.handleMandatoryLogin()
    return false
  }

  async selectCoupon(): Promise<unknown> {
    if (!(await this.mayUseCoupons())) return
    const { availableCoupons = [] } = this.draft.checkout ?? {}
    if (!availableCoupons.length) return this.redeemCouponViaCode(this.selectCoupon)
    const flow = new Flow()
    const picked = this.draft.checkout?.coupons ?? []
    const options = availableCoupons.map(({ id, coupon, creditoCaricato }) => {
      const mark = picked.some(one => sameId(one.id, id)) ? '✓ ' : ''
      const credit = creditoCaricato ? ` (${currency(creditoCaricato)})` : ''
      return { value: id as Id | null, label: mark + coupon.nome + credit }
    })
    return flow.push(OptionsListModal<Option<Id | null>>, l.coupon, {
      message: l.select_coupon_to_use,
      options: [...options, { value: null, label: l.dont_use_any_coupon }],
      confirmCallback: async (id: Id | null) => {
        await (id === null ? this.removeCouponFromCart() : this.addCouponToCart(id))
        await flow.close()
      },
    })
  }

  redeemCouponViaCode(callbackSuccess: () => unknown) {
    const flow = new Flow()
    return flow.push(ReedemCouponViaCodeModal, l.redeem_coupon, {
      confirmCallback: async (availableCoupons: AvailableCoupon[]) => {
        if (this.draft.checkout) this.draft.checkout.availableCoupons = availableCoupons
        await flow.close()
        await callbackSuccess()
      },
    })
  }

  /** Empties the field, whatever comes of it: a typed code goes before the order, and one that is refused would stop it. */
  async applyCouponCode() {
    const code = this.couponCodeText.trim()
    if (await this.mayUseCoupons(code)) {
      // The button is free again while the message is read.
      if (!code) return void ialert(l.no_code_entered)
      await this.addCouponToCartViaCode()
    }
    this.couponCodeText = ''
  }

  addCouponToCartViaCode() {
    return this.change(CartService.reedemAndPushCoupon(this.couponCodeText.trim(), this.times))
  }
  addCouponToCart(id: Id) {
    return this.change(CartService.pushCoupon(id, this.times))
  }
  async removeCouponFromCart() {
    const [first] = this.draft.checkout?.coupons ?? []
    if (first) await this.change(CartService.deleteCoupon(first.id, this.times))
  }

  couponClicked() {
    return this.draft.gift && this.handleCouponChoice()
  }

  /** Lets her choose what the coupon gives. Answers whether her choice has been taken. */
  async handleCouponChoice() {
    const { gift } = this.draft
    if (!gift || this.isAnswering) return false
    const controller = new this.CouponController({
      ...{ products: deepClone(gift.products), title: gift.title || l.coupon },
      take: this.sendCouponChoice,
    })
    this.isAnswering = true
    const isTaken = await this.live(controller.run())
    this.isAnswering = false
    return isTaken
  }

  /** Answers whether the choice has been taken. */
  async sendCouponChoice(choice: CouponChoice): Promise<boolean> {
    const { gift } = this.draft
    if (!gift) return choice.choice === CouponProductChoice.noProduct
    return this.change(CartService.pushCouponChoice(gift.issuedCouponId, { choices: [choice], getTimeslots: 1 }))
  }

  /** Asks whether the table is to be laid, and for how many. Closing the question means no. */
  async handleTableServiceDialog() {
    const dialog = this.draft.checkout?.tableServiceDialog
    if (!dialog || this.isAnswering) return
    this.isAnswering = true
    await this.live(this.askForTableService(dialog))
    this.isAnswering = false
  }

  private async askForTableService(dialog: TableServiceDialog): Promise<unknown> {
    const { message, yesButton, noButton, askForCoversNumber, coversNumber, coversModalTitle } = dialog
    const rows = [
      { description: yesButton, value: true },
      { description: noButton, value: false },
    ]
    const answer = await this.live(new OptionsPopupModal({ rows }, { title: message, hideCloseButton: true }).ask())
    if (dialog.show && (await this.isAnsweredByOthers())) return
    if (!Object(answer).value) return this.sendTableServiceChoice(false)
    if (!askForCoversNumber) return this.sendTableServiceChoice(true)
    return NavigationService.push(InsertCoversNumberModal, coversModalTitle, {
      ...{ coversNumber, bodyText: dialog.coversModalBody },
      confirmCallback: async (covers: number) => {
        if (await this.sendTableServiceChoice(true, covers)) await NavigationService.pop({ restoreBreadcrumb: true })
      },
    })
  }

  /** All who sit at the table are asked, and the first one answers. */
  private async isAnsweredByOthers() {
    if (!this.draft.cart?.isPartyModeEnabled) return false
    const latest = await this.read(this.live).catch(() => null)
    // Without a network nobody knows; without a cart there is nothing to answer.
    if (latest === null || latest?.tableServiceDialog?.show) return false
    if (latest) this.setCheckout(latest, true)
    return true
  }

  sendTableServiceChoice(choice: boolean, coversNumber?: number) {
    const fields = { choice, getTimeslots: 1, coversNumber: coversNumber || 1 }
    return this.change(CartService.pushTableServiceChoice(fields))
  }

  private hideOto() {
    this.stopCountDown()
    this.viewPromoOto = false
  }

  /** Reads the offer that goes with the order, and shows it as long as it lasts. */
  async loadOtoData(id: Id) {
    if (!sameId(this.oto?.id, id)) {
      this.isLoadingOto = true
      const asked = zeltoServerGet(`out/one-time-offers/${encodeURIComponent(id)}`)
      const offer = await this.live(asked.then(answer => readOffer(recordOf(answer))).catch(() => undefined))
      this.isLoadingOto = false
      if (!offer?.products.length) return
      this.oto = offer
    }
    const { checkout } = this.draft
    if (!checkout || !this.oto) return
    const end = endOf(this.oto.limitMinutesNumberOffer, trackOf(checkout).one_time_offer_shown_date_time)
    this.hideOto()
    if (end && end <= Date.now()) return
    this.viewPromoOto = true
    this.otoRemainingTime = ''
    if (end) this.setupCountDownOtoInterval(end)
  }

  private setupCountDownOtoInterval(end: number) {
    this.stopCountDown = countDown(
      this,
      end,
      (minutes, seconds) => {
        this.otoRemainingTime = `${minutes}:${seconds}`
      },
      () => {
        this.viewPromoOto = false
        // What she has taken in time is hers.
        this.isOtoOver = !!this.draft.checkout && !hasTaken(this.draft.checkout)
      },
    )
  }

  private async endOto() {
    this.isOtoOver = false
    await this.live(ialert(l.one_time_offer_expired, { button: l.ok_got_it }))
    // What she is ordering stays as it is.
    if (!this.isOrdering) await this.addChoiseToCart()
  }

  /** Tells the server that nothing was chosen of an offer whose time is up. */
  private async addChoiseToCart() {
    if (!this.oto) return
    const checkout = await this.live(CartService.pushOfferChoices(this.oto.id, []).catch(() => undefined))
    if (checkout) this.setCheckout(checkout)
  }

  /** Whether there is something left of it. */
  get canReopenOto() {
    const { oto, viewPromoOto } = this
    const { checkout } = this.draft
    return viewPromoOto && !!oto?.allowReopenPopup && !!checkout && !hasAll(checkout, oto)
  }

  getOtoReopenText() {
    return (this.oto?.reopenText ?? '').replaceAll('[tempo_residuo]', () => this.otoRemainingTime)
  }

  async selectOtoProducts() {
    const { oto } = this
    const { checkout } = this.draft
    if (!oto || !checkout) return
    this.seenOffers.push(oto.id)
    this.hideOto()
    const flow = new Flow()
    await flow.push(OneTimeOfferDetailModal, capitalize(l.ordine), {
      ...{ oto, checkout, addMoreProductsCallback: this.addMoreProducts },
      successCallback: async (latest: Checkout) => {
        this.setCheckout(latest)
        await flow.close()
      },
    })
  }
}
