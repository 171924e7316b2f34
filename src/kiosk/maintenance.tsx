/*
 * Serves those who run the kiosk rather than its customers. A password view leads to tools that
 * close the kiosk, start or stop Windows Explorer and show the device's id; another view asks for
 * a kiosk's name. The password view is opened by a run of taps on the logo, counted at module
 * level and so across screens.
 */
import { ialert } from '../kernel/dialogs'
import { host } from '../kernel/host'
import { getAndSaveDeviceUuid } from '../kernel/identity'
import { ModalView } from '../nav/modal'
import { NavigationService } from '../nav/stack'
import { TotemModal } from './frame'
import { KeyboardField } from './keyboard'
import { needsToStartAndStopExplorer, startWindowsExplorer, stopWindowsExplorer, totemSettings } from './runtime'

const CLOSING_MS = 600

export function closeTotem() {
  // Comes first, because the timer below closes the kiosk.
  if (needsToStartAndStopExplorer()) startWindowsExplorer()
  // The host is looked up when the timer fires; where it offers no kiosk interface, nothing
  // happens.
  setTimeout(() => host()?.kiosk?.close(), CLOSING_MS)
}

/** For the shop's staff, behind a password. */
export class TotemMaintenanceModal extends TotemModal(ModalView) {
  password = ''
  loggedIn = false

  checkLogin() {
    const expected = totemSettings().password
    // Where no password is set, nothing is accepted, not even an empty field.
    this.loggedIn = !!expected && this.password === expected
    // Emptied after every attempt, right or wrong, so the next one starts from nothing.
    this.password = ''
    if (!this.loggedIn) return ialert('Password errata')
  }

  content() {
    return (
      <div class="totem-form">
        <h2>Manutenzione</h2>
        {this.loggedIn ? this.tools() : this.lock()}
      </div>
    )
  }

  private lock() {
    return (
      <>
        <p>Inserisci la password</p>
        <KeyboardField view={this} name="password" label="Password" confirm={this.checkLogin} secret />
        {this.formSteps(this.checkLogin)}
      </>
    )
  }

  private tools() {
    const tools: [name: string, work: () => unknown][] = [
      ['Chiudi Totem', closeTotem],
      ['Avvia Windows Explorer', startWindowsExplorer],
      ['Chiudi Windows Explorer', stopWindowsExplorer],
      ['Avvia Console', () => host()?.kiosk?.openDevTools()],
      ['Visualizza Uuid Totem', () => ialert(getAndSaveDeviceUuid(), { title: 'Uuid' })],
      ['Indietro', this.goBack],
    ]
    return (
      <>
        <p>Login effettuato con successo</p>
        {tools.map(([name, work]) => (
          <button type="button" class="pulsante secondario" onClick={() => work()}>
            {name}
          </button>
        ))}
      </>
    )
  }

  override footer() {
    return undefined
  }
}

type NameParams = { title: string; resolve(name?: string): void }

/** Asks for the name of a new kiosk. */
export class TotemNameModal extends TotemModal(ModalView<NameParams>) {
  /**
   * Opening this view starts no inactivity timer, so waiting for a name does not itself lead to a
   * reset.
   */
  override disableAutomaticTimerPostpone = true
  deviceName = ''
  /**
   * Tells a confirmed name from a closed view: an empty name that was confirmed arrives as empty
   * text, not as undefined.
   */
  private isGiven = false

  private async give() {
    this.isGiven = true
    await this.goBack()
  }

  override onLeft() {
    // Answers on leaving rather than on confirming, so whoever asked also hears of a view that was
    // merely closed.
    this.params.resolve(this.isGiven ? this.deviceName : undefined)
  }

  content() {
    const { title } = this.params
    return (
      <div class="totem-form">
        <h2>{title}</h2>
        <KeyboardField view={this} name="deviceName" label={title} confirm={this.give} />
        {this.formSteps(this.give, 'OK')}
      </div>
    )
  }

  override footer() {
    return undefined
  }
}

const TAPS = 10
/**
 * Longest pause between two taps, in whole seconds.
 */
const PAUSE_S = 10
let clicks = 0
let lastClickTime = 0

/** Those who look after the kiosk tap the logo often enough for nobody to do so by chance. */
export function logoClicked() {
  const now = Math.floor(Date.now() / 1000)
  // Taps at seconds 100 and 110 make 2; one at 121 comes 11 seconds later and makes 1 again.
  clicks = now - lastClickTime > PAUSE_S ? 1 : clicks + 1
  lastClickTime = now
  if (clicks < TAPS) return
  // The tap after this finds a huge gap and counts as 1, so it takes ten more to open the view
  // again.
  clicks = lastClickTime = 0
  return NavigationService.push(TotemMaintenanceModal, '', {})
}
