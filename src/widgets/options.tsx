import { toRaw } from 'vue'
import { Markup } from '../kernel/markup'
import { l } from '../kernel/texts'
import { deepClone, formatCurrency } from '../kernel/util'
import { ModalView, PopupModalView } from '../nav/modal'
import { Pulsante } from './pulsante'

export type Option<V = unknown> = { value: V; label?: string; class?: string }

type Choice<O extends Option> = {
  /** Markup. */
  message?: string
  options?: O[]
  /** Whoever asked closes the view. */
  confirmCallback?(value: O['value'], option: O): unknown
}

/** One button for every option. */
export class OptionsListModal<O extends Option> extends ModalView<Choice<O>> {
  choose(option: O) {
    // The one who asked gets his own record back, not the live one.
    return this.params.confirmCallback?.(toRaw(option).value, toRaw(option))
  }

  content() {
    const { message, options = [] } = this.params
    return (
      <div class="ask">
        <Markup text={message} />
        {options.map(option => (
          <Pulsante class={option.class || 'secondary-button totalPulsante'} azione={() => this.choose(option)}>
            {option.label ?? String(option.value ?? '')}
          </Pulsante>
        ))}
      </div>
    )
  }
}

export const PopupHeading = ({ title, close }: { title: string; close?: () => unknown }) => (
  <header class="popup-heading">
    <h2>{title}</h2>
    {close && (
      <button type="button" aria-label={l.chiudi} onClick={close}>
        <i class="fa fa-times" />
      </button>
    )}
  </header>
)

/** One of several rows, in a sheet that closes itself; false when it is closed without a choice. */
export class OptionsPopupModal<R extends { description: string }> extends PopupModalView<{ rows?: R[] }, R> {
  content() {
    const { title, hideCloseButton } = this.options
    return (
      this.params.rows && (
        <>
          <PopupHeading title={title} close={hideCloseButton ? undefined : this.closePopup} />
          <div class="popup-rows">
            {this.params.rows.map(row => (
              <button type="button" onClick={() => this.leave(deepClone(row))}>
                {row.description}
              </button>
            ))}
          </div>
        </>
      )
    )
  }
}

export type GroupVariation = { nome: string; addPrice?: number; isIngredient?: boolean }
export type VariationGroup<V extends GroupVariation = GroupVariation> = { description: string; variations: V[] }

/** What a variation adds to the price; ingredients have their price elsewhere. */
export const priceLabel = ({ addPrice, isIngredient }: GroupVariation) =>
  addPrice && !isIngredient ? `${addPrice > 0 ? '+' : ''}${formatCurrency(addPrice)}` : ''

/** One variation of a group that the customer has to choose from. */
export class MandatoryVariationPopupModal<V extends GroupVariation> extends PopupModalView<
  { variationGroup: VariationGroup<V> },
  V
> {
  content() {
    const { description, variations } = this.params.variationGroup
    return (
      <>
        <PopupHeading title={description} close={this.closePopup} />
        <div class="popup-rows">
          {variations.map(variation => (
            <button type="button" onClick={() => this.leave(deepClone(variation))}>
              <span>{variation.nome}</span>
              <span class="price">{priceLabel(variation)}</span>
            </button>
          ))}
        </div>
      </>
    )
  }
}
