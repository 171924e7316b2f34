/*
 * Lets a customer put together a gift voucher and order it, or redeem a code that somebody gave.
 * The draft in `gift` is shared by everything here: the amount is edited in place, and the `ask`
 * methods each fill one field from a modal. `next` looks at the draft and gives the order button
 * its label and its work, so the same button leads through the missing fields to `order`. The
 * wrappings and deliveries come from the server in `onShown`, and until then their two buttons are
 * disabled.
 */
import {
  type AvailableCoupon,
  amount,
  currency,
  defineChange,
  formatCurrency,
  getCurrencyLabel,
  htmlEntities,
  InputModal,
  InsertFriendReferralCodeModal,
  ialert,
  importo_scrivi_facile,
  type Known,
  kept,
  list,
  MandatoryVariationPopupModal,
  NavigationService,
  type Option,
  OptionsListModal,
  Page,
  PromptModal,
  Pulsante,
  priceLabel,
  ReedemCouponViaCodeModal,
  record,
  text,
  type VariationGroup,
  words,
  zeltoServerGet,
} from 'app'

const readWrapping = record({ id: amount, nome: words, addPrice: amount })
type Wrapping = Known<typeof readWrapping>
const readOffer = record({
  wrapping: record<VariationGroup<Wrapping>>({ description: words, variations: list(readWrapping) }),
  deliveries: list(record<Option<string>>({ value: text, label: words, class: text })),
})
type Offer = Known<typeof readOffer>

/**
 * Whole numbers, while the draft holds its amount as text; `content` converts it with `Number`, so
 * "30.00" marks the button for 30 as pressed.
 */
const AMOUNTS = [20, 30, 50, 100]

/**
 * A function, so that each draft is an object of its own. The amount is text because the input
 * field edits it.
 */
const newGift = () => ({
  amount: '30.00',
  name: '',
  greeting: '',
  wrapping: undefined as Wrapping | undefined,
  delivery: undefined as Option<string> | undefined,
})

type Gift = ReturnType<typeof newGift>
/**
 * `Number` is needed because the amount is text: "30.00" with a wrapping at 4 gives 34, where a
 * bare plus would join the two as text. No wrapping adds 0.
 */
const totalOf = ({ amount, wrapping }: Gift) => Number(amount) + (wrapping?.addPrice ?? 0)

const readVoucher = record({ code: text, name: text, next: words })
type Voucher = Known<typeof readVoucher>

const orderGift = defineChange<Gift, Voucher>({
  kind: 'regali.voucher',
  title: () => 'Regali e codici',
  service: 'POST out/shop/gifts',
  // Wrapping and delivery go out as id and value, not as whole objects. `total` comes from the
  // same function as the price on the button, so the server receives the sum that the customer
  // saw.
  fields: gift => ({
    amount: Number(gift.amount),
    name: gift.name,
    greeting: gift.greeting,
    wrapping: gift.wrapping?.id,
    delivery: gift.delivery?.value,
    total: totalOf(gift),
  }),
  read(answer) {
    const { data } = record({ data: readVoucher })(answer)
    // A voucher without a code doesn't count as a success.
    return data.code ? { yes: data } : undefined
  },
  // The result is HTML, so the name that was typed and the texts of the server are escaped one by
  // one.
  words: ({ name, next, code }) =>
    `<h2>Il regalo per ${htmlEntities(name)} è in preparazione</h2>
    <p>${htmlEntities(next)}</p><p>Il codice del buono: <b>${htmlEntities(code)}</b></p>`,
  about: ({ name }) => `Il regalo per ${htmlEntities(name)}`,
})

const closeView = () => NavigationService.pop({ restoreBreadcrumb: true })

/** Gift vouchers, and the codes that somebody has received. */
export default class Regali extends Page {
  gift = kept('gift', newGift)
  /**
   * The list sits inside an object so that `redeem` can replace it while the kept object stays the
   * same.
   */
  coupons = kept('coupons', () => ({ list: [] as AvailableCoupon[] }))
  offer?: Offer

  override async onShown() {
    const { data } = await this.live(zeltoServerGet('out/shop/gifts'))
    this.offer = readOffer(data)
    // It may have another price by now.
    const { gift } = this
    // The draft may be older than this offer, so its wrapping is looked up again by id and brings
    // the new price with it. If it is no longer offered, the field becomes undefined and `next`
    // asks for it again.
    gift.wrapping = this.offer.wrapping.variations.find(({ id }) => id === gift.wrapping?.id)
  }

  askName() {
    return NavigationService.push(InputModal, 'Per chi è?', {
      message: 'Come si chiama chi lo riceve?',
      text: this.gift.name,
      maxlength: 40,
      confirmCallback: name => {
        // A name of nothing but spaces ends up empty, and `next` goes on asking for it.
        this.gift.name = name.trim()
        return closeView()
      },
    })
  }

  askGreeting() {
    return NavigationService.push(PromptModal, 'Due righe', {
      message: 'Le scriviamo a mano sul biglietto.',
      text: this.gift.greeting,
      maxlength: 200,
      confirmCallback: greeting => {
        this.gift.greeting = greeting.trim()
        return closeView()
      },
    })
  }

  askWrapping() {
    // The row is disabled without an offer, but the order button can lead here too, as soon as
    // there is a name.
    if (!this.offer) return
    // `false` means that nothing was chosen, and the earlier wrapping stays. Unlike the others
    // this callback doesn't call `closeView`, since the popup isn't pushed by `askWrapping` but
    // shows itself.
    const confirmCallback = (chosen: Wrapping | false) => {
      if (chosen) this.gift.wrapping = chosen
    }
    return new MandatoryVariationPopupModal({ variationGroup: this.offer.wrapping }, { confirmCallback }).showPopup()
  }

  askDelivery() {
    if (!this.offer) return
    return NavigationService.push(OptionsListModal<Option<string>>, 'La consegna', {
      message: 'Come lo consegniamo?',
      options: this.offer.deliveries,
      // The second argument is the chosen option itself, kept whole: the row shows its label and
      // the order sends its value.
      confirmCallback: (_, delivery) => {
        this.gift.delivery = delivery
        return closeView()
      },
    })
  }

  /** What the button does next: it asks for what is missing, and then orders. */
  next(): [label: string, work: () => unknown] {
    // The order of the checks is the order of the questions. With a name and no wrapping the
    // button reads "Scegli la confezione"; with all three, an amount of "30.00" and a wrapping at
    // 4, it offers the order for 34. The methods are returned without being called, so they need
    // to be bound to the page.
    const { name, wrapping, delivery } = this.gift
    if (!name) return ['Scrivi per chi è', this.askName]
    if (!wrapping) return ['Scegli la confezione', this.askWrapping]
    if (!delivery) return ['Scegli la consegna', this.askDelivery]
    return [`Ordina per ${currency(totalOf(this.gift))}`, this.order]
  }

  async order() {
    // A falsy result means the order didn't go through, and the page is refreshed without waiting
    // for it.
    if (!(await orderGift(this.gift))) void this.refresh()
  }

  redeem() {
    return NavigationService.push(ReedemCouponViaCodeModal, 'Riscatta', {
      confirmCallback: coupons => {
        this.coupons.list = coupons
        return closeView()
      },
    })
  }

  thankFriend() {
    return NavigationService.push(InsertFriendReferralCodeModal, 'Il codice di un amico', {
      confirmCallback: async ({ message }) => {
        // The modal is closed first, so that the alert comes up over the page and isn't caught up
        // in the closing.
        await closeView()
        void ialert(message, { title: 'Benvenuto' })
      },
    })
  }

  voucher() {
    // The field is as wide as its text: "30.00" has five characters and gets 4.6ch. It writes
    // straight into the draft, so there is nothing to confirm.
    const { gift } = this
    return (
      <section class={['voucher', gift.wrapping && `wrapping-${gift.wrapping.id}`]}>
        <h2>Una cena da Tarvello</h2>
        <label class="voucher-amount">
          <input
            aria-label="Importo del buono in euro"
            style={{ width: `${gift.amount.length - 0.4}ch` }}
            {...importo_scrivi_facile(gift, 'amount')}
            data-kept
            onFocus={event => (event.target as HTMLInputElement).select()}
          />
          <span aria-hidden="true">{formatCurrency(gift.amount)}</span>
          {getCurrencyLabel()}
        </label>
        <button type="button" class="voucher-name" onClick={this.askName}>
          {gift.name ? `per ${gift.name}` : 'per…'} <i class="fa fa-pencil" />
        </button>
        <button type="button" class="voucher-greeting" onClick={this.askGreeting}>
          {gift.greeting || 'Aggiungi due righe di auguri'} <i class="fa fa-pencil" />
        </button>
      </section>
    )
  }

  choices() {
    const { wrapping, delivery } = this.gift
    // Asked anew at each drawing, so label and work match the draft as it is then.
    const [label, work] = this.next()
    return (
      <>
        <div class="gift-rows scheda">
          <button type="button" disabled={!this.offer} onClick={this.askWrapping}>
            <i class="fa fa-gift" />
            <span>{wrapping?.nome ?? 'La confezione'}</span>
            {wrapping && <small>{priceLabel(wrapping) || 'compresa'}</small>}
          </button>
          <button type="button" disabled={!this.offer} onClick={this.askDelivery}>
            <i class="fa fa-truck" />
            <span>{delivery?.label ?? 'La consegna'}</span>
          </button>
        </div>
        <Pulsante class="gift-order" azione={work}>
          {label}
        </Pulsante>
      </>
    )
  }

  content() {
    const { coupons } = this
    return (
      <div class="gifts">
        {this.voucher()}
        <div class="gift-amounts">
          {AMOUNTS.map(amount => (
            <button
              type="button"
              aria-pressed={Number(this.gift.amount) === amount}
              onClick={() => {
                // Two decimals, as in a new draft: 50 becomes "50.00".
                this.gift.amount = amount.toFixed(2)
              }}
            >
              {amount} {getCurrencyLabel()}
            </button>
          ))}
        </div>
        {this.choices()}
        <h2>Hai ricevuto un codice?</h2>
        {coupons.list.length > 0 && (
          <ul class="gift-coupons" aria-live="polite">
            {coupons.list.map(({ coupon, creditoCaricato }) => (
              <li>
                <b>{coupon.nome}</b>
                {Number(creditoCaricato) > 0 && currency(Number(creditoCaricato))}
              </li>
            ))}
          </ul>
        )}
        <div class="gift-rows scheda">
          <button type="button" onClick={this.redeem}>
            <i class="fa fa-ticket" />
            <span>Riscatta un buono o un coupon</span>
          </button>
          <button type="button" onClick={this.thankFriend}>
            <i class="fa fa-heart" />
            <span>Mi ha portato qui un amico</span>
          </button>
        </div>
      </div>
    )
  }
}
