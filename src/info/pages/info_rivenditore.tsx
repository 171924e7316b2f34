/*
 * Shows the shop's text and, below it, the dealer's logo and the version. The text also listens
 * for two gestures: repeated taps fetch the content anew, and a long press asks for a command,
 * which is looked up in `COMMANDS`. In debug mode a row of test buttons is added, some of which
 * share their functions with the commands.
 */
import {
  apri,
  apri_ext,
  backup_path,
  carica_guida_introduttiva,
  env,
  host,
  ialert,
  iprompt,
  Markup,
  nocache,
  Page,
  pushSuffix,
  readKey,
  remindPushNotificationIfNeeded,
  run,
  siteAddress,
  slide_toggle,
  state,
  webservice,
  writeKey,
  zeltoServerBaseUrl,
} from 'app'

const aggiorna_app = () => run({ do: 'updateContent' })

/**
 * The name of the remote app is switched before the update is started, so that the state already
 * names the chosen one when it runs.
 */
function takeContentOf(isDev: boolean) {
  state.IS_DEV = isDev
  state.NOME_APP_REMOTO = isDev ? env.NOME_APP_REMOTO_DEV : env.NOME_APP_REMOTO_PROD
  return aggiorna_app()
}

const set_test = async () =>
  ialert(await webservice('imposta_test_device.php', { pid: state.GRUPPO?.pid, ...pushSuffix() }))

function set_log() {
  // Anything but `1` counts as off, also a key that was never written, so the first call turns the
  // log on.
  const on = readKey('LOG_ERRORS') !== '1'
  writeKey('LOG_ERRORS', on ? '1' : '0')
  alert(on ? 'LOG ATTIVATI' : 'LOG DISATTIVATI')
}

function set_inglese(code: string) {
  // Written before the reload, since the reload ends the running code.
  writeKey('fakeLang', code)
  location.reload()
}

/** The next start takes it for a new version of the app, and installs the content again. */
const versionReset = () => writeKey('lumenpassVersion', 'fratm')

async function appleSingIngTest() {
  // Without a host, or without this plugin, the answer is undefined and the alert says just that.
  const answer = await host()?.apple?.signin({ requestedScopes: [0, 1] })
  alert(JSON.stringify(answer))
}

/** What the developers' console understands. */
const COMMANDS = new Map<string | undefined, () => unknown>([
  ['dev', () => takeContentOf(true)],
  ['prod', () => takeContentOf(false)],
  ['test', set_test],
  ['totem', () => run({ do: 'kiosk', register: true })],
  ['server', () => alert(zeltoServerBaseUrl())],
  ['log', set_log],
  ['share', () => host()?.share?.({ subject: state.GRUPPO?.nome_gruppo ?? '', message: 'prova' })],
  ['info', () => ialert(JSON.stringify(host()?.device))],
  ['aggiorna', aggiorna_app],
  ['slog', () => run({ do: 'logout' })],
  ['logout', () => run({ do: 'logout' })],
  ['guida', carica_guida_introduttiva],
])

const TEST_BUTTONS: [label: string, work: () => unknown][] = [
  ['Selforder 2.0', () => apri('selforder_select_order_type.html', 'ORDINA SUBITO')],
  ['push check', remindPushNotificationIfNeeded],
  ['Apple sign in', appleSingIngTest],
  ['Prova', () => apri('prova.html', 'Tastiera')],
  ['Reset versione', versionReset],
  ['Completa dati', () => apri('complete_unlogged_dynamic_customer_data.html', 'Completa dati')],
  ['SET TEST', set_test],
  ['SET inglese', () => set_inglese('en')],
  ['SET italiano', () => set_inglese('it')],
]

/** About the shop, with tools for those who look after the app behind taps that nobody makes by chance. */
export default class InfoRivenditore extends Page {
  /**
   * Counted over the whole visit, with no limit on the time between two taps.
   */
  private taps = 0
  private timer?: ReturnType<typeof setTimeout>

  override onShown() {
    // A press still held when the page ends must not open the prompt on another page.
    this.atEnd(this.countClear)
  }

  controlla_debug({ target }: MouseEvent) {
    // Who uses the links of the text, or the web version, has nothing to install.
    if (!host() || (target as Element).closest('a, button, [role]')) return
    // Taps count only while this page is the last area opened. The fifth starts the update, and so
    // does each one after it.
    if (state.ultima_area === 'info_rivenditore.html' && ++this.taps >= 5) aggiorna_app()
  }

  countStart() {
    // A second finger would otherwise start a second timer, and lifting it would stop only the
    // later one.
    this.countClear()
    // The press must last ten seconds, or three in debug mode. Lifting the finger, leaving the
    // text or a cancelled touch stops the timer.
    this.timer = setTimeout(this.countEnd, env.DEBUG_MODE ? 3_000 : 10_000)
  }

  countClear() {
    clearTimeout(this.timer)
  }

  async countEnd() {
    const { input1 } = await iprompt('Inserire un comando da eseguire', {
      title: 'Sviluppatore',
      buttons: ['Ok', 'Annulla'],
    })
    // The input must match a key exactly. An unknown word, or no input at all, finds no entry and
    // does nothing.
    COMMANDS.get(input1)?.()
  }

  content() {
    return (
      <div
        class="info-text"
        onClick={this.controlla_debug}
        onPointerdown={this.countStart}
        onPointerup={this.countClear}
        onPointercancel={this.countClear}
        onPointerleave={this.countClear}
      >
        <Markup text={state.GRUPPO?.mess_info} />
        {env.DEBUG_MODE &&
          TEST_BUTTONS.map(([label, work]) => (
            <button type="button" class="pulsante" onClick={work}>
              {label}
            </button>
          ))}
      </div>
    )
  }

  override external_content() {
    const { rivenditore_logo, rivenditore_sito } = state.GRUPPO ?? {}
    // Only the end of the name is shown: `lumenpass2015` gives `ver.5`. A name that starts
    // otherwise appears whole.
    const version = `ver.${state.NOME_APP_REMOTO.replace(/^lumenpass201/, '')}`
    return (
      <div class="info-bar">
        {rivenditore_logo && (
          <button
            type="button"
            class="dealer"
            onClick={() => rivenditore_sito && apri_ext(siteAddress(rivenditore_sito))}
          >
            <img src={nocache(backup_path(rivenditore_logo), 1)} alt={rivenditore_sito} />
          </button>
        )}
        {env.DEBUG_MODE ? (
          <button type="button" class="version" onClick={() => slide_toggle()}>
            {version}
          </button>
        ) : (
          <span class="version">{version}</span>
        )}
      </div>
    )
  }
}
