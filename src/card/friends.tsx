/*
 * Loads the cards of the friends a customer has brought and draws them as a list or, for one card
 * named in the address, with its transactions. The flag isOld picks the set of words, and that set
 * also decides which service is asked. Both views load the whole list; the detail view then
 * filters it. Once friends is filled, content builds the rows through friend and value and adds
 * the invitation.
 */
import { dati_cliente } from '../customer/refresh'
import { env } from '../kernel/env'
import { arrotonda, number_format } from '../kernel/format'
import { asincrono } from '../kernel/http'
import { amount, type Known, list, record, text, words } from '../kernel/records'
import { state } from '../kernel/state'
import { l } from '../kernel/texts'
import { sameId } from '../kernel/util'
import { Page } from '../nav/page'
import { apri, controlla_connessione } from '../nav/pages'
import { Nothing } from '../nav/results'
import { scrollToTop } from '../nav/scroll'
import { isForCustomer } from '../profile/customerData'
import { CommunityTabs } from './movementsPage'
import { CustomerSummary } from './summary'

/** The card of somebody whom the signed-in customer has brought. */
const readFriend = record({
  CAR_VCH_CODICECARTACHIARO: text,
  CLI_VCH_COGNOME: text,
  CLI_VCH_NOME: text,
  TIP_VCH_DESCRIZIONE: words,
  CAR_INT_PUNTICARICATI: amount,
  CAR_INT_PUNTIUTILIZZATI: amount,
  numero_transazioni: amount,
  transazioni: list(record({ datat: text, TRA_INT_PUNTI: amount, maturato_punti: amount })),
})
type Friend = Known<typeof readFriend>

export const readFriends = record({ numero_cardslave: amount, card_slave: list(readFriend) })

/** One shop has copies of its own, in words that are in no language table. */
const OLD_SHOP = '386'
/**
 * Not all of this is wording: service is the script that loadFriends asks, and end goes into the
 * address of the detail page, so changing either changes where requests or taps lead.
 */
const OLD = {
  service: 'pos_Verdalia.php',
  end: '_Verdalia',
  title: 'MOVIMENTI',
  tabs: ['i miei movimenti', 'la mia community'],
  detailTabs: ['i miei movimenti', 'porta un amico'],
  none: 'nessuna card amico..',
  // Takes a count only for the type: texts must match typeof OLD, and its heading needs the
  // number.
  heading: (_count: number) => 'Elenco CARD Amici',
  card: 'Card Amico',
  kind: 'tipologia',
  transactions: 'Elenco Transazioni',
  points: 'Punti',
  matured: 'Maturati',
  invite: 'Invita un Amico!',
}

/**
 * Built anew on each call, so it reads l as it stands then. The type makes both sets keep the same
 * keys.
 */
const texts = (): typeof OLD => ({
  service: 'pos.php',
  end: '',
  title: l.movimenti,
  tabs: [l.i_miei_movimenti, l.la_mia_community],
  detailTabs: [l.i_miei_movimenti, l.porta_un_amico],
  none: l.nessuna_card_amico,
  heading: count => `${l.elenco_card_amici} (${count})`,
  card: l.card_amico,
  kind: l.tipologia,
  transactions: l.elenco_transazioni,
  points: l.punti,
  matured: l.maturati,
  invite: l.invitaunamico,
})

/** The service is none of the app's others: it knows a customer by her card and her password. */
async function loadFriends(service: string) {
  const { codice_chiaro = '', password = '' } = state.DATI ?? {}
  // Only pos.php is told the shop; for the other service the spread gets false and adds no field.
  const fields = new URLSearchParams({
    ...(service === 'pos.php' && { areaclientiapp: String(state.GRUPPO?.pid) }),
    azione: 'portaUnAmico',
    username: codice_chiaro,
    password,
    pagina: '1',
  })
  const { responseJSON } = await asincrono(`${env.FRIENDS_ROOT}${service}?${fields}`, { json: true })
  const { numero_cardslave, card_slave } = readFriends(responseJSON)
  // The count caps the list: with numero_cardslave 2 and three cards the third is dropped, and 0
  // leaves none.
  return card_slave.slice(0, numero_cardslave)
}

/** Sums of decimals get a tail of their own. */
const plain = (points: number) => String(arrotonda(points, 2))

/** The cards of friends, or all about the one that the address names. */
export const friendsPage = ({ isDetail = false, isOld = false }) =>
  class extends Page<'amicoselezionato'> {
    /**
     * Undefined until loaded, and content draws nothing then; an empty array brings the text for
     * no cards.
     */
    friends?: Friend[]

    override async onShown() {
      if (!isForCustomer() || !controlla_connessione(1)) return
      // Awaited first, because loadFriends takes card number and password from state.DATI when it
      // starts. The detail view shows no summary and skips this.
      if (!isDetail) await this.load(dati_cliente())
      this.friends = await this.load(loadFriends(this.words().service))
      void scrollToTop(1000)
    }

    words() {
      return isOld ? OLD : texts()
    }

    content() {
      const { friends } = this
      if (!friends) return undefined
      const { tabs, detailTabs, none, heading, card } = this.words()
      const shown = isDetail
        ? friends.filter(one => sameId(one.CAR_VCH_CODICECARTACHIARO, this.request.amicoselezionato))
        : friends
      return (
        <div class="card-friends">
          <CommunityTabs active={1} titles={isDetail ? detailTabs : tabs} />
          {!isDetail && <CustomerSummary />}
          <h2>{isDetail ? card : heading(friends.length)}</h2>
          {friends.length ? (
            <div class="scheda card-movements">{shown.map(this.friend)}</div>
          ) : (
            <Nothing text={none}>{!isDetail && this.invitation()}</Nothing>
          )}
          {!isDetail && friends.length > 0 && this.invitation()}
        </div>
      )
    }

    /**
     * Accumulated points are those loaded less those used, so 120.5 and 20.25 give 100.25. Matured
     * points are summed over own alone: with numero_transazioni 2 and 10, 5 and 20 matured, the
     * sum is 15. It uses this yet goes to map bare, so it works only while it stays bound to the
     * page.
     */
    friend(friend: Friend) {
      const { kind, title, end, points, matured, transactions } = this.words()
      const number = friend.CAR_VCH_CODICECARTACHIARO
      const own = friend.transazioni.slice(0, friend.numero_transazioni)
      // From the older list of details, the way leads on to the newer one.
      const page = `transazioni_amico_dettagli${isDetail ? '' : end}.html`
      return (
        <>
          <div class="card-movement">
            <button
              type="button"
              class="movement-what"
              onClick={() => apri(`${page}?amicoselezionato=${encodeURIComponent(number)}`, title)}
            >
              <strong>
                {friend.CLI_VCH_COGNOME} {friend.CLI_VCH_NOME}
              </strong>
              <span>
                card n°: <b>{number}</b>
              </span>
              <span>
                {kind}: {friend.TIP_VCH_DESCRIZIONE}
              </span>
            </button>
            {this.value(
              isOld ? `${points} Accumulati` : l.punti_accumulati,
              plain(friend.CAR_INT_PUNTICARICATI - friend.CAR_INT_PUNTIUTILIZZATI),
            )}
            {this.value(
              isOld ? `${points} Maturati` : l.punti_maturati,
              plain(own.reduce((sum, { maturato_punti }) => sum + maturato_punti, 0)),
            )}
          </div>
          {isDetail && <h3>{transactions}</h3>}
          {isDetail &&
            own.map(({ datat, TRA_INT_PUNTI, maturato_punti }) => (
              <div class="card-movement">
                <div class="movement-what">{datat}</div>
                {this.value(points, number_format(TRA_INT_PUNTI, 0, ',', '.'))}
                {this.value(matured, number_format(maturato_punti, 0, ',', '.'))}
              </div>
            ))}
        </>
      )
    }

    /**
     * Takes finished text, as the callers format differently: totals keep up to two decimals,
     * single transactions are shown with none.
     */
    value(label: string, value: string) {
      return (
        <div class="movement-value">
          <span>{label}</span>
          <b>{value}</b>
        </div>
      )
    }

    invitation() {
      const { invite } = this.words()
      // With the words of texts, the shop OLD_SHOP gets no button; with those of OLD the shop is
      // not looked at.
      if (!isOld && sameId(state.GRUPPO?.pid, OLD_SHOP)) return undefined
      return (
        <button type="button" class="pulsante" onClick={() => apri('invita_amico.html', invite)}>
          {invite}
        </button>
      )
    }
  }
