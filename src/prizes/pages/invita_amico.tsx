/*
 * Shows the shop's invitation and, at a press, asks the server for a text to pass on. The answer
 * decides what follows: "ok" brings a success message, "sms::KO" a warning, and a text behind "::"
 * goes to the device's sharing sheet.
 */
import { controlla_connessione, host, ialert, l, Markup, Page, Pulsante, state, success_text, webservice } from 'app'

const NO_SMS =
  'ATTENZIONE! Impossibile inviare SMS per problemi tecnici.\nSi prega di contattare l`Amministratore dell`APP.'

/** Hands an invitation in the shop's words to the device's sharing sheet. */
export default class InvitaAmico extends Page {
  content() {
    const text = state.GRUPPO?.mess_invita_amico
    return (
      <div class="ask prizes-page">
        {text && [<Markup text={text} />, <hr />]}
        <Pulsante azione={this.invite}>{l.invita}</Pulsante>
      </div>
    )
  }

  async invite() {
    if (!controlla_connessione(1)) return
    const subject = state.GRUPPO?.nome_gruppo ?? ''
    const own = { zelto: subject, modalita: 'sharing', cardpadre: state.DATI?.codice_chiaro }
    const answer = await this.live(webservice('invita_amico.php', { ...own, nome: '', cognome: '', email: '' }))
    if (answer === 'ok') return success_text(l.alert_invito_inviato_correttamente)
    if (answer === 'sms::KO') return ialert(NO_SMS)
    // An answer such as "a::b" gives "b". Without "::" there is no second part and the method ends
    // silently; a further "::" would cut the text short.
    const message = answer?.split('::')[1]
    if (message === undefined) return
    // Who closes the list of apps has changed her mind.
    await (host()?.share?.({ message, subject }).catch(console.warn) ?? ialert('plugin non presente..'))
  }
}
