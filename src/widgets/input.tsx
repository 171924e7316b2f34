import { l } from '../kernel/texts'
import { ModalView } from '../nav/modal'
import { field } from '../nav/view'
import { Pulsante } from './pulsante'

type Input = {
  message?: string
  text?: string
  maxlength?: number
  /** Whoever asked closes the view. */
  confirmCallback?(text: string): unknown
}

/** Asks for a line of text. */
export class InputModal extends ModalView<Input> {
  text = this.params.text ?? ''

  confirm() {
    return this.params.confirmCallback?.(this.text)
  }

  /** What ties the text field to the view. */
  box() {
    return {
      'aria-label': this.params.message,
      autofocus: true,
      maxlength: this.params.maxlength ?? 1000,
      ...field(this, 'text'),
    }
  }

  input() {
    return <input type="text" autocomplete="off" {...this.box()} />
  }

  content() {
    return (
      <form class="ask" onSubmit={event => event.preventDefault()}>
        <p>{this.params.message}</p>
        {this.input()}
        <Pulsante type="submit" azione={this.confirm}>
          <i class="fa fa-check" /> {l.conferma}
        </Pulsante>
      </form>
    )
  }
}

/** Asks for a longer text. */
export class PromptModal extends InputModal {
  override input() {
    return <textarea rows={10} {...this.box()} />
  }
}
