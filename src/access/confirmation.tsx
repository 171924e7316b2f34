import type { VNodeChild } from 'vue'
import { Markup } from '../kernel/markup'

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
