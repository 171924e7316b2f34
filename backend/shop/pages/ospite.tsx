/*
 * Shows one guest book entry with its stars, text, signature and the answer, if there is one. The
 * entry comes ready with the request object, or else is fetched by the id of the request.
 */
import { amount, error_text, type Known, optional, Page, record, text, timeToDate, webserviceAsync, words } from 'app'

const readGuest = record({ id: amount, nome: text, data: amount, stelle: amount, testo: text, risposta: text })
/**
 * An answer may come without an entry; `message` is then what the customer gets to read.
 */
const readAnswer = record({ message: words, ospite: optional(readGuest) })

/** One entry of the guest book. */
export default class Ospite extends Page<'id', { guest?: Known<typeof readGuest> }> {
  /**
   * Set before the first drawing when the opener hands the entry over, as the list of guests does;
   * `onShown` then asks the server for nothing.
   */
  guest = this.requestObject.guest

  /** A link to an entry brings only its number. */
  override async onShown() {
    if (this.guest) return
    const { responseJSON } = await this.load(webserviceAsync('ospite.php', { id: this.request.id }, { json: true }))
    const { message, ospite } = readAnswer(responseJSON)
    if (ospite) this.guest = ospite
    else error_text(message)
  }

  content() {
    const { guest } = this
    return (
      guest && (
        <article class="guest-page scheda">
          <span class="stars" role="img" aria-label={`${guest.stelle} stelle su 5`}>
            {'★'.repeat(guest.stelle)}
          </span>
          <blockquote>{guest.testo}</blockquote>
          <p class="signed">
            <b>{guest.nome}</b>
            <time>{timeToDate(guest.data * 1000, 'no')}</time>
          </p>
          {guest.risposta && (
            <section class="guest-answer">
              <h2>La risposta di Tarvello</h2>
              <p>{guest.risposta}</p>
            </section>
          )}
        </article>
      )
    )
  }
}
