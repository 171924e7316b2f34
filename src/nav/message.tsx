import type { FunctionalComponent } from 'vue'
import { whyOf } from '../kernel/dialogs'
import { Markup, plainText } from '../kernel/markup'
import { state } from '../kernel/state'
import { l } from '../kernel/texts'

type MessageProps = {
  icon: string
  /** What comes from outside is markup of the shop or the server. */
  text: string
  onTap?: () => unknown
  /** Stands in the icon's own button. */
  caption?: string
  button?: string
}

/** Says something in the place of a screen, or of a part of it. */
export const Message: FunctionalComponent<MessageProps> = ({ icon, text, onTap, caption, button }, { slots }) => (
  <div class="result totalW">
    {onTap ? (
      <button
        type="button"
        class="result-icon"
        aria-label={caption ? undefined : plainText(text)}
        // The named button does the same.
        aria-hidden={!!button}
        tabindex={button ? -1 : 0}
        onClick={onTap}
      >
        <i class={icon} />
        {caption}
      </button>
    ) : (
      <i class={icon} />
    )}
    <Markup {...{ role: 'alert' }} class="descrizione" text={text} />
    {button && (
      <button type="button" class="pulsante titoli" onClick={onTap}>
        {button}
      </button>
    )}
    {slots.default?.()}
  </div>
)
Message.props = ['icon', 'text', 'onTap', 'caption', 'button']

/** A call has failed without a word of the server that could be shown. */
function hasNoAnswer(reason: unknown) {
  const { lost, status, responseText } = Object(reason)
  return reason === undefined || lost || status === 0 || responseText !== undefined
}

const noConnection = () => state.GRUPPO?.mess_connessione_assente || l.controlla_connessione

type FailureProps = {
  /** What the call was rejected with; nothing where no answer has come. */
  reason?: unknown
  retry(): unknown
  /** For a screen that covers the way back. */
  close?(): unknown
}

/** Why a screen, or a part of it, could not be read. */
export const Failure: FunctionalComponent<FailureProps> = ({ reason, retry, close }, { slots }) => {
  const { title, text } = whyOf(reason)
  const why = title ? `<b>${title}</b><br>${text}` : text
  return (
    <Message
      icon="fa fa-refresh"
      text={hasNoAnswer(reason) ? noConnection() : why}
      onTap={() => {
        // The button goes with the message: keys go on in the screen that it was in.
        const screen = document.activeElement?.closest<HTMLElement>('[tabindex]:not(button)')
        screen?.focus({ preventScroll: true, focusVisible: false })
        return retry()
      }}
      caption={l.retry}
    >
      {close && (
        <button type="button" class="pulsante secondario" onClick={close}>
          {l.chiudi}
        </button>
      )}
      {slots.default?.()}
    </Message>
  )
}
Failure.props = ['reason', 'retry', 'close']
