import type { VNodeChild } from 'vue'
import { ialert, unexpectedAnswer } from '../kernel/dialogs'
import { type LegacyFields, webservice } from '../kernel/legacy'
import { Markup } from '../kernel/markup'
import { l } from '../kernel/texts'
import { success_text } from '../nav/pages'

/** Has the link that completes a registration sent once more. */
export async function resendConfirmation(service: string, fields: LegacyFields, done: string) {
  const answer = await webservice(service, fields)
  if (answer === 'ok') success_text(done)
  else if (answer === 'no_unique_email') void ialert(l.no_unique_email)
  else void unexpectedAnswer(answer)
}

type Notice = { icon?: string; text?: string }

/** What a customer still waits for, over what she can do about it. The text is markup. */
export const ConfirmationNotice = (
  { icon = 'fa fa-envelope-o', text }: Notice,
  { slots }: { slots: { default?(): VNodeChild } },
) => (
  <div class="confirmation-notice">
    <i class={icon} />
    <Markup text={text} />
    {slots.default?.()}
  </div>
)
