/*
 * Brings a customer from a table's code to an order at that table. The code comes from the link,
 * from the cart or from a scan, and each way ends in checkTableUuid, which asks the server for the
 * store and notes table, store and time in the cart. A name is then needed: it is taken from her
 * record, from the cart or from an input modal. startOrder adds it, with the device, before the
 * order itself begins.
 */
import { cartRecord } from '../cart/record'
import { CartService } from '../cart/service'
import { leggi_barcode } from '../kernel/device'
import { handleException, ialert } from '../kernel/dialogs'
import { CartType } from '../kernel/enums'
import { env } from '../kernel/env'
import { capitalize } from '../kernel/format'
import { getAndSaveDeviceUuid } from '../kernel/identity'
import { handleCanaryOverride, recordOf, zeltoServerGet } from '../kernel/jsonApi'
import { decoded, qstring2array } from '../kernel/query'
import { record, text } from '../kernel/records'
import { state } from '../kernel/state'
import { getComposedString, l } from '../kernel/texts'
import type { ExceptionRecord } from '../kernel/types'
import { ModalView } from '../nav/modal'
import { NavigationService } from '../nav/stack'
import { InputModal } from '../widgets/input'
import { Pulsante } from '../widgets/pulsante'
import { handleSelforderAction, readStore, type StoreResult, tableAtHand } from './newOrder'

const LONGEST_NAME = 150

const readTable = record({ store: readStore, overrideZeltoServerUrl: text })

/** Takes the code of a table, scanned or from its link, and lets the customer order there. */
export class SelectTableModal extends ModalView<{ storeId?: string; guid?: string }> {
  /**
   * Starts with the store of the link; a scanned code that names a store replaces it, and one that
   * names none leaves it.
   */
  private storeId = this.params.storeId

  override async onShown() {
    // Without a guid in the link the modal waits for a button, even if the cart still knows a
    // table.
    if (this.params.guid) await this.goOn().catch(this.explain)
  }

  /** What is wrong with a code stays so: only a lost connection is worth another try. */
  private explain(failure: ExceptionRecord) {
    // A 503 is thrown on out of onShown, while a 404, or a failure without any status, is told in
    // a dialog here.
    if (failure.lost || Number(failure.status) >= 500) throw failure
    void handleException(failure)
  }

  /** The table whose code has led here, or at which she still sits. */
  private get known() {
    // A link's guid goes before the table in the cart, so a new link wins over the old table.
    return this.params.guid || tableAtHand().tableUuid
  }
  private async goOn() {
    if (this.known) await this.checkTableUuid(this.known)
  }

  async readQrCode() {
    const scanned = await this.live(leggi_barcode())
    if (!scanned || scanned.cancelled) return
    // parseGuid runs first and may change `storeId`, which checkTableUuid then sends along with
    // the guid.
    await this.checkTableUuid(this.parseGuid(scanned.text)).catch(handleException)
  }

  /** Within a link to the web version, "ECMMRCL" stands for "&". */
  parseGuid(text: string): string {
    // The "&" must be back before the query is taken apart, since it is what parts storeId from
    // guid.
    const link = env.WEB_DOMAIN && text.includes(env.WEB_DOMAIN) ? text.replaceAll('ECMMRCL', '&') : text
    const { storeId, guid = '' } = qstring2array(link)
    if (storeId) this.storeId = decoded(storeId)
    return decoded(guid)
  }

  async checkTableUuid(guid: string) {
    // Taken out before the reset below, because the old table and name are still compared further
    // down.
    const { tableUuid, customerName } = cartRecord.tableServiceCartInfo
    await CartService.resetTableServiceCartInfo()
    // Blanks are no code.
    if (guid && !guid.trim()) return
    const asked = zeltoServerGet('out/table/by-guid', { storeId: this.storeId, guid })
    const { store, overrideZeltoServerUrl } = readTable(recordOf(await this.load(asked)))
    handleCanaryOverride(overrideZeltoServerUrl)
    await CartService.fillTableServiceCartInfo('tableUuid', guid)
    // The store is the one that the server names for the table, not the one from the link.
    await CartService.fillTableServiceCartInfo('storeId', String(store.id))
    await CartService.fillTableServiceCartInfo('time', String(Date.now()))
    const { nome = '', cognome = '' } = (state.LOGIN && state.DATI) || {}
    // A signed-in customer goes by her record; if that holds no name, she is asked. Any other
    // keeps the name she gave before only at the same table: after moving from table A to table B
    // she is asked again.
    const name = state.LOGIN ? `${nome} ${cognome}`.trim() : tableUuid === guid && customerName
    if (name) await this.startOrder(name, store)
    else await this.askForName(store)
  }

  private askForName(store: StoreResult) {
    // The order goes on from the callback, once she has confirmed, and not from what this method
    // returns.
    return NavigationService.push(InputModal, l.insert_your_name_title, {
      message: l.insert_your_name_message,
      maxlength: LONGEST_NAME,
      confirmCallback: async (name: string) => {
        // A name of blanks leaves the input open, so that she can correct it.
        if (!name.trim()) return void ialert(getComposedString(l.field_is_mandatory, l.insert_your_name_title))
        // The input is closed before the order starts, so that it does not lie on top of what
        // opens next.
        await NavigationService.pop({ restoreBreadcrumb: true })
        await this.startOrder(name.trim(), store)
      },
    })
  }

  private async startOrder(name: string, store: StoreResult) {
    // Name and device have to be in the cart before the order is handled below.
    await CartService.fillTableServiceCartInfo('customerName', name)
    await CartService.fillTableServiceCartInfo('deviceUuid', getAndSaveDeviceUuid())
    try {
      const close = () => NavigationService.pop({ restoreBreadcrumb: true })
      await handleSelforderAction(store, CartType.table, undefined, undefined, close)
    } catch (failure) {
      // Told here and not thrown on, so callers see this method end normally even when the order
      // could not start.
      void handleException(failure as ExceptionRecord)
    }
  }

  content() {
    // The button to continue appears only while a table is known. An emulator gets a hint to use a
    // phone in place of the scan button.
    return (
      <div class="order-table">
        <i class="fa fa-qrcode" />
        <p>{l.scan_table_qrcode}</p>
        {this.known && <Pulsante azione={() => this.goOn().catch(handleException)}>{capitalize(l.continua)}</Pulsante>}
        {state.EMULATORE ? (
          <p>{l.scan_with_phone}</p>
        ) : (
          <Pulsante azione={this.readQrCode}>
            <i class="fa fa-camera" /> {l.leggi_qrcode}
          </Pulsante>
        )}
      </div>
    )
  }
}
