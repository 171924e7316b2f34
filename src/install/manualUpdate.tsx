import { defineComponent, nextTick, onMounted, reactive, ref, Transition } from 'vue'
import { downloadArchive, unpackArchive } from '../../host/content'
import { startAnew } from '../../host/link'
import { ialert } from '../kernel/dialogs'
import { env } from '../kernel/env'
import { appRoot, whileMoving } from '../kernel/files'
import { device } from '../kernel/host'
import { webserviceAsync } from '../kernel/legacy'
import { Markup } from '../kernel/markup'
import { record, text } from '../kernel/records'
import { addState, state } from '../kernel/state'
import { readKey, writeKey } from '../kernel/storage'
import { l } from '../kernel/texts'
import { homeIsFree } from '../shop/links'
import { endSilentUpdate } from '../shop/silentUpdate'

declare module '../kernel/state' {
  interface State {
    /** The content comes from the staging server, until the app is loaded again. */
    IS_DEV: boolean
  }
}

addState(() => ({ IS_DEV: false }))

const LAST_DATE = 'data_utlimo_aggiornamento_app'
const RETRY_MS = 5_000
/** A server may take its time to pack the content. */
const STALLED_MS = 30_000

const update = reactive({
  running: false,
  /** The notice holds the app back until its update has been tried. */
  notice: 'no' as 'no' | 'asked' | 'tried',
})

const readDate = record({ message: text, data: text })

/** Asks for the day of the last required update until an answer comes, and tells the user of a new one. */
export async function check_data_ultimo_aggiornamento() {
  const answer = await webserviceAsync('data_aggiornamento.php', {}, { json: true }).catch(() => undefined)
  const { message, data: date } = readDate(answer?.responseJSON)
  if (message !== 'ok') {
    setTimeout(check_data_ultimo_aggiornamento, RETRY_MS)
    return
  }
  // The shop has never required one.
  if (!date) return
  const last = readKey(LAST_DATE)
  if (last && last !== date && state.APP_LITE) update.notice = 'asked'
  writeKey(LAST_DATE, date)
}

/** Opens or closes the bar that offers an update; without a wish it changes sides. */
export function slide_toggle(open = !state.updateBar) {
  state.updateBar = open
}

/** Installs the content again and starts it. Only one can run; taps meanwhile do nothing. */
export async function aggiornamento_app_exec_index() {
  if (update.running) return
  update.running = true
  state.blockingLayer = true
  slide_toggle(true)
  const failed = await aggiornamento_app_exec()
  if (failed === undefined) await startAnew(device(), window.shell?.link)
  else await aggiornamento_app_fail(failed)
}

function archiveAddress() {
  const [server, path] = state.IS_DEV
    ? [env.STAGING_HOST, '/zelto_3.0/area_clienti/mobile/lumenpass2015.9/zip.php']
    : [env.WEBSERVICE_ROOT, '/app/zip.php']
  return new URL(`${path}?a=${encodeURIComponent(state.NOME_APP_REMOTO)}`, server).href
}

const download = (root: string) =>
  whileMoving({}, options => downloadArchive(device(), root, archiveAddress(), options), STALLED_MS)

/** Answers the name that the user is told of the step that failed, and nothing when none did. */
async function aggiornamento_app_exec(): Promise<string | undefined> {
  const root = appRoot()
  await endSilentUpdate()
  await device().excludeFromBackup?.(root).catch(console.warn)
  let step = 'errore 4 '
  try {
    await download(root)
    step = ''
    await unpackArchive(device(), root)
  } catch (error) {
    console.warn(error)
    return step
  }
  return undefined
}

async function aggiornamento_app_fail(name: string) {
  update.running = false
  state.blockingLayer = false
  if (update.notice === 'asked') update.notice = 'tried'
  // Out of the layer first, so that it is seen to close.
  await nextTick()
  slide_toggle(false)
  await ialert(`Non è stato possibile completare l'aggiornamento.${name && JSON.stringify(name)}`)
}

const Notice = () => (
  <div id="aggiornamento_avviso" class="carta" role="alertdialog" aria-labelledby="aggiornamento_avviso_testo">
    <p id="aggiornamento_avviso_testo">
      Per continuare ad utilizzare correttamente l'applicazione è necessario effettuare un aggiornamento.
    </p>
    {!update.running && (
      <button type="button" id="pulsante_aggiorna" class="pulsante" onClick={aggiornamento_app_exec_index}>
        Aggiorna
      </button>
    )}
    {update.notice === 'tried' && !update.running && (
      <button
        type="button"
        class="pulsante secondario"
        onClick={() => {
          update.notice = 'no'
        }}
      >
        {l.chiudi}
      </button>
    )}
  </div>
)

const Bar = () => (
  <div id="div_aggiornamento_new" role="status">
    {update.running && <span class="preloader" />}
    <Markup
      {...{ id: 'div_aggiornamento_new_descrizione' }}
      text={update.running ? l.aggiornamento_in_corso : l.aggiornamento_new_descrizione}
    />
    {!update.running && [
      <button type="button" id="div_aggiornamento_new_ok" aria-label="Aggiorna" onClick={aggiornamento_app_exec_index}>
        <i class="fa fa-check" />
      </button>,
      <button type="button" id="div_aggiornamento_new_no" aria-label={l.chiudi} onClick={() => slide_toggle(false)}>
        <i class="fa fa-times" />
      </button>,
    ]}
  </div>
)

const parts = () => [
  update.notice !== 'no' && <Notice />,
  <Transition name="bar">{() => state.updateBar && <Bar />}</Transition>,
]

/** Darkens the window and keeps every tap and key from what lies below. */
const Layer = defineComponent(() => {
  const box = ref<HTMLDialogElement>()
  const hold = () => box.value?.showModal()
  onMounted(hold)
  return () => (
    <dialog
      ref={box}
      id="div_aggiornamento_fullscreen"
      onCancel={event => event.preventDefault()}
      // Browsers close a dialog at a second press of Escape all the same.
      onClose={hold}
    >
      {parts()}
    </dialog>
  )
})

/** The notice and the bar of an update. They are there with every start of the app, and then ask whether there is one. */
export const UpdateLayers = defineComponent(() => {
  void homeIsFree().then(check_data_ultimo_aggiornamento)
  return () => (update.running || update.notice === 'asked' ? <Layer /> : parts())
})
