/*
 * Fetches the offer when the page is shown and draws from it a page about Brezo+: the balance for
 * who is signed in, two rows of things to do, and one row for each association. Until the answer
 * is read there is no offer and `content` draws nothing. The rows share one helper, which takes
 * the click handler as a function, so each row decides for itself whether it goes through the
 * account check in `open`.
 */
import {
  apri,
  currency,
  formatCurrency,
  isForCustomer,
  type Known,
  list,
  Page,
  record,
  state,
  text,
  words,
  zeltoServerGet,
} from 'app'

const readOffer = record({ associations: list(record({ id: text, nome: words, about: words })) })

/** All that can be done with the credit for bottles and good deeds. */
export default class Brezo extends Page {
  offer?: Known<typeof readOffer>

  override async onShown() {
    this.offer = readOffer((await this.load(zeltoServerGet('out/shop/brezo'))).data)
  }

  /** Only who has an account has something to give. */
  open(url: string, title: string) {
    // Where `isForCustomer()` is falsy, `apri` isn't called. The receipt row calls `apri` directly
    // and so skips this check.
    return isForCustomer() && apri(url, title)
  }

  /**
   * The `text` parameter hides the imported reader of that name inside this method.
   */
  row(icon: string, title: string, text: string, open: () => unknown) {
    return (
      <button type="button" onClick={open}>
        <i class={`fa fa-${icon}`} />
        <span>
          <b>{title}</b>
          <small>{text}</small>
        </span>
      </button>
    )
  }

  content() {
    const { offer } = this
    if (!offer) return undefined
    return (
      <div class="brezo">
        <section class="scheda">
          <h2>Brezo+</h2>
          <p>
            Bottiglie rese, spesa al mercato dei contadini: ogni gesto buono vale Brezo+, e un Brezo+ vale {currency(1)}{' '}
            sul conto.
          </p>
          {state.LOGIN && (
            <p>
              Ne hai <strong>{formatCurrency(state.DATI?.saldo_credito_alt ?? 0)}</strong>
            </p>
          )}
        </section>
        <div class="scheda gift-rows">
          {this.row('recycle', 'Porta lo scontrino', 'del compattatore davanti al locale', () =>
            apri('eco_brezo.html', 'Scontrino Brezo+'),
          )}
          {this.row('share', 'Passali a qualcuno', 'sulla sua card', () =>
            this.open('trasferisci_credito_alternativo.html', 'Passa Brezo+'),
          )}
        </div>
        <h2>O donali</h2>
        <div class="scheda gift-rows">
          {offer.associations.map(({ id, nome, about }) =>
            this.row('heart', nome, about, () =>
              this.open(`donazione_associazione.html?associazioneCardId=${id}`, 'Dona Brezo+'),
            ),
          )}
        </div>
      </div>
    )
  }
}
