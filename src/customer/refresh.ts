import { isConnected } from '../kernel/http'
import { type LegacyFields, webservice, webserviceAsync } from '../kernel/legacy'
import { state } from '../kernel/state'
import { l } from '../kernel/texts'
import type { Dati, RequestRecord } from '../kernel/types'
import { exception } from '../kernel/util'
import { showErrorMessage, showRenewal } from './banner'
import { keepCardPicture, keepPhoto } from './photo'
import {
  cardSummary,
  NO_CARD,
  newRecord,
  renewedRecord,
  SALVA_CARD,
  SALVA_DATI,
  sameCustomer,
  updateLocalLoginDataFromRemote,
} from './record'
import { greeted, handleExpiredConsent } from './signIn'
import { forgetCustomer } from './signOut'

/** Asks for the current record of the signed-in customer. */
function question(updateTransactions?: boolean) {
  const before: Partial<Dati> = state.DATI ?? {}
  // Who has no card is known by her e-mail address alone.
  const hasCard = !!before.codice_chiaro && before.tipo_card !== NO_CARD
  const fields: LegacyFields = {
    email: hasCard ? '' : before.email,
    card: hasCard || !before.email ? before.codice_chiaro : '',
    password: before.password,
    updateTransactions: updateTransactions ? 1 : undefined,
  }
  const isStill = sameCustomer()
  const isNews = newRecord()

  /** Puts the answer in place, unless a newer one is there. Gives nothing for one that is no record, or not hers. */
  function take(answer: string | null | undefined): Dati | undefined {
    const record = renewedRecord(answer)
    if (!record || !isStill()) return undefined
    if (!isNews()) return state.DATI ?? undefined
    state.DATI = record
    state.CARD.cliente = cardSummary(record, 'refresh')
    showErrorMessage()
    keepCardPicture(record, before.tipo_card_grafica_data).catch(console.warn)
    return record
  }

  /**
   * Her password or her card may have been replaced elsewhere: who she is her token tells all the same. Answers whether it
   * is worth asking again.
   */
  async function hasLearned(answer?: string | null): Promise<boolean> {
    if ((answer !== 'no_password' && answer !== 'no_card') || !isStill()) return false
    const known = await updateLocalLoginDataFromRemote().catch(() => undefined)
    return !!known && (known.password !== before.password || known.codice_chiaro !== before.codice_chiaro)
  }
  return { before, fields, isStill, take, hasLearned }
}

/** Brings the customer's record up to date while she goes on. Signs her out when she no longer exists. */
export async function dati_cliente_online() {
  if (!state.LOGIN) return
  const { before, fields, isStill, take, hasLearned } = question()
  const { responseText } = await webserviceAsync('login.php', fields).catch((failure: RequestRecord) => failure)
  if (responseText === 'unexisting_customer' && isStill()) return forgetCustomer()
  if (await hasLearned(responseText)) return dati_cliente_online()
  const record = take(responseText)
  if (!record) return
  void SALVA_DATI().catch(console.warn)
  if (record.ultima_modifica_foto !== before.ultima_modifica_foto) void keepPhoto(record)
  void handleExpiredConsent()
}

function keep() {
  showRenewal()
  greeted()
  void SALVA_DATI().catch(console.warn)
  void SALVA_CARD().catch(console.warn)
}

/** The same for a page that waits for the current balances. Rejects when they do not come. */
export async function updateCustomerDataIfPossible(updateTransactions?: boolean): Promise<void> {
  const { fields, take, hasLearned } = question(updateTransactions)
  const answer = isConnected()
    ? await webserviceAsync('login.php', fields, { timeout: 35_000 }).catch(() => undefined)
    : undefined
  if (await hasLearned(answer?.responseText)) return updateCustomerDataIfPossible(updateTransactions)
  if (!take(answer?.responseText)) throw exception(l.controlla_connessione)
  keep()
}

/** The same for a screen that goes on without an answer: the record then stays as it is. */
export async function dati_cliente(updateTransactions?: boolean): Promise<void> {
  if (!state.LOGIN || !isConnected()) return
  const { fields, take, hasLearned } = question(updateTransactions)
  const answer = await webservice('login.php', fields, { quiet: true })
  if (await hasLearned(answer)) return dati_cliente(updateTransactions)
  if (take(answer)) keep()
}
