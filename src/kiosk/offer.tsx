/*
 * Draws a one-time offer as a grid of cards, while choosing, counting and the way into the cart
 * come from the ordinary offer view it extends. A tap on a card opens the product's details, and
 * the number on it tells how many were chosen. Closing with nothing chosen takes the same path as
 * the button at the bottom.
 */
import { currencyOrFree } from '../checkout/couponProduct'
import { OneTimeOfferDetailModal } from '../checkout/oneTimeOffer'
import { OtoPromoType } from '../kernel/enums'
import { capitalize } from '../kernel/format'
import { Markup } from '../kernel/markup'
import { l } from '../kernel/texts'
import { Pulsante } from '../widgets/pulsante'
import { Card } from './cards'
import { TotemModal } from './frame'

/** What the shop offers once, on cards. */
export class TotemOneTimeOfferDetailModal extends TotemModal(OneTimeOfferDetailModal) {
  /** Who closes it wants nothing of it; whoever has chosen something is asked. */
  override async goBack() {
    // An empty choice goes through addChoiceToCart too, so closing and declining end alike. With
    // something chosen, the inherited way back runs.
    await (this.choices.length ? super.goBack() : this.addChoiceToCart())
  }

  private get noThanks() {
    // A simple cross-sell gets the word for going on, any other type the one for maybe later.
    const isCrossSell = this.params.oto.promoType === OtoPromoType.simpleCrossSell
    return capitalize(isCrossSell ? l.continua : l.forse_piu_tardi)
  }

  override content() {
    const { popupContent, products } = this.params.oto
    return (
      <div class="totem-offer">
        {this.timeLeft()}
        <Markup class="totem-title" text={popupContent} />
        <div class="totem-grid">
          {products.map(product => {
            // An original price of 5 against a discounted 3 shows both, the 5 struck through;
            // equal prices show only once.
            const { productId, description, miniatureImageUrl, originalPrice, discountedPrice } = product
            // Above 0 it puts the count on the card and, where there is a choice, a remove button
            // below. That button stands outside the card, so tapping it does not open the details.
            const chosen = this.chosenQuantity(productId)
            return (
              <div key={productId} class="totem-offered">
                <Card
                  name={description}
                  picture={miniatureImageUrl}
                  onTap={() => this.executeProductDetailOpen(product)}
                >
                  <span>
                    {originalPrice !== discountedPrice && <s>{currencyOrFree(originalPrice)}</s>}{' '}
                    <b>{currencyOrFree(discountedPrice)}</b>
                  </span>
                  {this.isChoice && !this.isUnlimited && (
                    <small>
                      {l.getting_quantity}: {this.quantityAvailability()}
                    </small>
                  )}
                  {chosen > 0 && <span class="count">{chosen}</span>}
                </Card>
                {this.isChoice && chosen > 0 && (
                  <button type="button" class="text-button" onClick={() => this.removeProduct(product)}>
                    {capitalize(l.rimuovi)}
                  </button>
                )}
              </div>
            )
          })}
        </div>
      </div>
    )
  }

  override footer() {
    // The action is the same with or without choices; only the text changes. The mixin's back
    // button is left out here, its close button at the top remains.
    return (
      <Pulsante class="confirm" azione={this.addChoiceToCart}>
        {this.choices.length ? capitalize(l.aggiungi_al_carrello) : this.noThanks}
      </Pulsante>
    )
  }
}
