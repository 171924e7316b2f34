import { Page, redirect, state } from 'app'

/** The card request for links in the shop's own content: it opens on the request, with the consents ticked. */
export default class RichiediCardAllinoneRedir extends Page {
  override onShown() {
    return redirect(`richiedi_card_allinone.html?${state.QUERY_STRING}`, undefined, { isForRequest: true })
  }

  content() {
    return undefined
  }
}
