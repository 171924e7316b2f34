import { error_text, Page, timeToDate, webserviceAsync } from 'app'

type Guest = { id: number; nome: string; data: number; stelle: number; testo: string; risposta?: string }

/** One entry of the guest book. */
export default class Ospite extends Page<'id', { guest: Guest }> {
  guest = this.requestObject.guest

  /** A link to an entry brings only its number. */
  override async onShown() {
    if (this.guest) return
    type Answer = { message: string; ospite?: Guest }
    const { responseJSON } = await this.load(
      webserviceAsync<Answer>('ospite.php', { id: this.request.id }, { json: true }),
    )
    const { message, ospite } = responseJSON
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
