/*
 * Fetches and opens the PDF in the option `pdf` once the page is shown, with a download circle
 * meanwhile and then a button that runs `open` again.
 */
import { apri_pdf, capitalize, Downloading, l, option, Page } from 'app'

const CIRCLE = 'offerte_progress'

/** The shop's flyer, for links and pushes that lead to it. */
export default class Offerte extends Page {
  loading = true

  override onShown() {
    return this.open()
  }

  async open() {
    this.loading = true
    // A failed download answers false instead of throwing, so `loading` still ends and the button
    // offers another try.
    if (option('pdf')) await this.live(apri_pdf(option('pdf'), { circle: CIRCLE }))
    this.loading = false
  }

  content() {
    if (!option('pdf')) return <p class="result">Risorsa non disponibile..</p>
    return (
      <div class="result">
        {this.loading ? (
          <Downloading circle={CIRCLE} />
        ) : (
          <>
            <i class="fa fa-file-pdf-o" />
            <button type="button" class="pulsante" onClick={this.open}>
              {capitalize(l.scarica)}
            </button>
          </>
        )}
      </div>
    )
  }
}
