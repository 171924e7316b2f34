import { ialert } from '../kernel/dialogs'
import { l } from '../kernel/texts'
import { ModalView } from '../nav/modal'
import { Form } from '../widgets/form'
import { Pulsante } from '../widgets/pulsante'
import { PrivacyLink } from './consents'
import { DynamicCustomerFormHandler } from './customerFormHandler'
import type { FormValue } from './formDefinition'

type Question = {
  message?: string
  confirmButtonText?: string
  /** Closes the view, too. */
  confirmCallback?(output: FormValue[], form: DynamicCustomerFormHandler): unknown
}

/** Asks somebody who has no account for the little that an order needs. */
export class InsertCustomerDataModal extends ModalView<Question> {
  handler = new DynamicCustomerFormHandler({
    isForQuickRegistration: true,
    additionalLabelClass: 'light-container-text',
  })

  confirm() {
    const { valid, message } = this.handler.validateForm()
    // The button is free again while the message is read.
    if (!valid) return void ialert(message)
    return this.params.confirmCallback?.(this.handler.getOutput(), this.handler)
  }

  content() {
    return (
      <Form>
        <p>{this.params.message}</p>
        <div class="formWrapper">{this.handler.buildForm()}</div>
        <div class="privacy-line">
          <i class="fa fa-info-circle" /> <PrivacyLink />
        </div>
        <Pulsante type="submit" azione={this.confirm}>
          {this.params.confirmButtonText ?? l.conferma}
        </Pulsante>
      </Form>
    )
  }
}
