import { defineComponent, nextTick, onBeforeUnmount, onMounted, ref, shallowReactive, watch } from 'vue'
import { capitalize } from './format'
import { Markup, plainText } from './markup'
import { text } from './records'
import { l } from './texts'
import type { ExceptionRecord } from './types'

/** How a dialog ended: the button that was tapped, or none when it was dismissed. */
type Ending = { button?: number; text?: string }
type Dialog = {
  id: number
  title: string
  message: string
  buttons: string[]
  input?: 'text' | 'secret'
  /** What stands in the field already. */
  text?: string
  icon?: 'warning'
  sent?: AbortSignal
  end(ending: Ending): void
}

/** Dialogs wait for each other: the first is on screen. */
const queue = shallowReactive<Dialog[]>([])
let count = 0

function ask(dialog: Omit<Dialog, 'id' | 'end'>): Promise<Ending> {
  return new Promise(resolve => {
    const waiting: Dialog = {
      ...dialog,
      id: ++count,
      end(ending) {
        const at = queue.indexOf(waiting)
        if (at < 0) return
        queue.splice(at, 1)
        resolve(ending)
      },
    }
    dialog.sent?.addEventListener('abort', () => waiting.end({}))
    queue.push(waiting)
  })
}

export async function ialert(
  message: unknown,
  /** For a text that was `sent` to the customer, the signal tells that she has gone. */
  { title, button = 'OK', sent }: { title?: string | null; button?: string; sent?: AbortSignal } = {},
): Promise<void> {
  const text = String(message ?? '')
  if (text && text !== 'null')
    await ask({ title: title ?? capitalize(l.warning), message: text, buttons: [button], sent })
}

/** 1 for the first button, 3 for the second and for a dismissal, 2 for the third. */
export type ConfirmAnswer = { answer: 1 | 2 | 3; dismissed: boolean }

export async function iconfirm(
  message: string,
  /** `dismiss` names one more button, which does what a tap beside the dialog does. */
  options: { title?: string; buttons?: string[]; dismiss?: string; icon?: 'warning' } = {},
): Promise<ConfirmAnswer> {
  const { title = capitalize(l.conferma), buttons = [l.si, l.no], dismiss = [], icon } = options
  const choices = buttons.slice(0, 3)
  const { button = choices.length } = await ask({ title, message, buttons: choices.concat(dismiss), icon })
  const dismissed = button === choices.length
  return { answer: button === 0 ? 1 : button === 2 && !dismissed ? 2 : 3, dismissed }
}

export const iconfirmPromise = async (message: string, title?: string, buttons?: string[]) =>
  (await iconfirm(message, { title, buttons })).answer === 1

export async function iprompt(
  message: string,
  /** What is `secret` is not for others who see the screen, nor for the next who types there. */
  options: { title?: string; buttons?: string[]; secret?: boolean; text?: string } = {},
): Promise<{ buttonIndex: 1 | 2; input1?: string }> {
  const { title = l.insert || 'Inserisci', buttons = ['OK', l.annulla], secret } = options
  const input = secret ? 'secret' : 'text'
  const { button, text } = await ask({ title, message, buttons, input, text: options.text })
  return button === 0 ? { buttonIndex: 1, input1: text ?? '' } : { buttonIndex: 2 }
}

const withBreaks = (text: unknown) => String(text ?? '').replaceAll('\n', '<br>')

/** A native dialog lies above everything else, keeps the focus inside, and gives it back when it closes. */
function useModal() {
  const box = ref<HTMLDialogElement>()
  onMounted(() => box.value?.showModal())
  onBeforeUnmount(() => {
    box.value?.close()
    // A field gets the focus back without its cursor, and would take no typing.
    const field = document.activeElement
    if (!(field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement)) return
    field.blur()
    field.focus({ preventScroll: true })
  })
  return box
}

const DialogBox = defineComponent({
  props: { dialog: { type: Object as () => Dialog, required: true } },
  setup({ dialog }) {
    const box = useModal()
    const text = ref(dialog.text ?? '')
    let pressedOutside = false
    const tap = (button: number) => dialog.end({ button, text: text.value })
    // A panel that opens later comes to lie under the dialog all the same.
    watch(
      () => panel.shown,
      async () => {
        await nextTick()
        box.value?.close()
        box.value?.showModal()
      },
    )
    return () => (
      <dialog
        ref={box}
        class="dialog"
        data-sent={dialog.sent && ''}
        aria-labelledby={`dialog-${dialog.id}`}
        aria-describedby={`dialog-text-${dialog.id}`}
        onCancel={event => {
          event.preventDefault()
          dialog.end({})
        }}
        // The end of a text selection is no tap outside.
        onPointerdown={event => {
          pressedOutside = event.target === box.value
        }}
        onClick={event => pressedOutside && event.target === box.value && dialog.end({})}
      >
        <form
          class="dialog-card"
          onSubmit={event => {
            event.preventDefault()
            tap(0)
          }}
        >
          {dialog.icon && <i class="fa fa-exclamation-triangle dialog-icon" />}
          {dialog.title && <h2 id={`dialog-${dialog.id}`}>{plainText(dialog.title)}</h2>}
          <Markup {...{ id: `dialog-text-${dialog.id}` }} text={withBreaks(dialog.message)} class="dialog-text" />
          {dialog.input && (
            <input
              type="text"
              class={dialog.input}
              autocapitalize="off"
              autocomplete="off"
              autofocus
              aria-labelledby={`dialog-text-${dialog.id}`}
              value={text.value}
              onInput={event => {
                text.value = (event.target as HTMLInputElement).value
              }}
            />
          )}
          <div class="dialog-buttons">
            {dialog.buttons.map((name, i) => (
              <button
                type={i ? 'button' : 'submit'}
                class={i ? 'pulsante secondario btn btn-danger' : 'pulsante colore_pulsante'}
                onClick={i ? () => tap(i) : undefined}
              >
                {plainText(name)}
              </button>
            ))}
          </div>
        </form>
      </dialog>
    )
  },
})

/** The message panel, for long or rich texts that may bring their own buttons. */
type Panel = { id: number; markup: string; button: string | false; closed(): void }
const panel = shallowReactive<{ shown?: Panel }>({})

/** Resolves when a button has closed the panel. A second panel replaces the first, which then never resolves. */
export function htmlAlert(markup = '', button: string | false = 'OK'): Promise<void> {
  return new Promise(resolve => {
    panel.shown = { id: ++count, markup, button: button === '' ? 'OK' : button, closed: resolve }
  })
}

export function htmlAlertClose() {
  panel.shown = undefined
}

function closePanel(closed: Panel) {
  htmlAlertClose()
  closed.closed()
}

export const openDialogs = () => queue.length + Number(!!panel.shown)

/** What the device's back button does to a dialog or panel on screen. Answers whether there was one. */
export function dismissDialog(): boolean {
  const dialog = queue.at(0)
  const { shown } = panel
  if (dialog) dialog.end({})
  else if (shown && shown.button !== false) closePanel(shown)
  return !!(dialog || shown)
}

const PanelBox = defineComponent({
  props: { panel: { type: Object as () => Panel, required: true } },
  setup(props) {
    const box = useModal()
    const close = (event: Event) => {
      const button = (event.target as Element).closest?.('.pulsante')
      if (!button || /nojs/.test(button.className)) return
      closePanel(props.panel)
    }
    /** Enter on the text is for the button below it. */
    const confirm = (event: KeyboardEvent) => {
      if (event.key !== 'Enter' || event.repeat || event.target !== event.currentTarget) return
      // Else the key would also press what has the focus next.
      event.preventDefault()
      if (props.panel.button !== false) closePanel(props.panel)
    }
    return () => (
      <dialog
        ref={box}
        id="htmlAlert"
        aria-labelledby="htmlAlertContent"
        onCancel={event => {
          event.preventDefault()
          dismissDialog()
        }}
        // Browsers let nobody hold a dialog open against a second press of Escape.
        onClose={() => panel.shown === props.panel && box.value?.showModal()}
        onClick={close}
      >
        {/* Else the focus would go to the first link and take a long text down to it. */}
        <div id="htmlAlertScroll" tabindex={0} {...{ autofocus: true }} onKeydown={confirm}>
          <Markup {...{ id: 'htmlAlertContent' }} text={props.panel.markup} />
        </div>
        {props.panel.button !== false && (
          <div id="htmlAlertFooter">
            <button type="button" id="htmlAlertButton" class="pulsante titoli">
              <Markup tag="span" text={props.panel.button} />
            </button>
          </div>
        )}
      </dialog>
    )
  },
})

/** Stands once in the main page. */
export const Dialogs = defineComponent(() => () => [
  panel.shown && <PanelBox key={panel.shown.id} panel={panel.shown} />,
  queue[0] && <DialogBox key={`d${queue[0].id}`} dialog={queue[0]} />,
])

export const nessunServizio = () => ialert(l.servizio_non_disponibile)

/** For the answer of a service, or none, that a screen has no word for. */
export const unexpectedAnswer = (answer: unknown) =>
  ialert(answer ? l.servizio_non_disponibile : l.controlla_connessione)

/** What the user is told of a failure. An `Error` speaks to developers only. */
export function whyOf(failure: unknown): { text: string; title?: string } {
  const { message, data } = Object(failure)
  const said = failure instanceof Error ? '' : text(message)
  return {
    text: withBreaks(said || l.servizio_non_disponibile),
    title: text(Object(data).errorMessageTitle) || undefined,
  }
}

/** A failure that has already been shown to the user carries the mark `shown`. */
async function showFailure(failure: ExceptionRecord | string | undefined) {
  console.warn(failure)
  const { text, title } = whyOf(typeof failure === 'string' ? { message: failure } : failure)
  if (!Object(failure).shown) await ialert(text, { title })
}

export const handleException = (failure?: ExceptionRecord) => showFailure(failure)
export const showErrorMessageFromServer = (failure?: ExceptionRecord | string) => showFailure(failure)
