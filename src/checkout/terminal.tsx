import { cartRecord } from '../cart/record'
import { IngenicoPosHelper } from '../devices/ingenico'
import { readTallon, type TallonSettings } from '../devices/tallon'
import { dismissDialog, ialert } from '../kernel/dialogs'
import { htmlEntities } from '../kernel/format'
import { qstring2array } from '../kernel/query'
import { currency, getComposedString, l } from '../kernel/texts'
import { exception, wait } from '../kernel/util'
import { dialog } from '../nav/wait'
import { isRefused, notePayment, tellOfPayment, tellOfPayments } from './paid'
import type { Reply } from './sending'

/** How long somebody who has paid waits for a server that does not answer. */
const PATIENCE_MS = 15_000
const AGAIN_MS = 2_000

/** Tells the server that the money is there. Answers the receipt, where it has one for it. */
export async function posSuccess({ successUrl = '' }: Reply): Promise<TallonSettings | null> {
  const until = Date.now() + PATIENCE_MS
  for (;;) {
    try {
      const reply = await tellOfPayment<{ tallon?: unknown }>(successUrl)
      const { tallon } = Object(reply?.data)
      return tallon ? readTallon(tallon) : null
    } catch (failure) {
      if (isRefused(failure) || Date.now() > until) throw failure
      await wait(AGAIN_MS)
    }
  }
}

const say = (title: string, text: string, picture = false) =>
  dialog(() => (
    <div class="terminal-payment">
      <h2>{title}</h2>
      <p>{text}</p>
      {picture && <img src="images/contactless.svg" alt="" height="70" />}
    </div>
  ))

/**
 * Takes the money at the terminal that the order's answer names. Resolves when it is there: whatever fails after that, the
 * customer has paid. `late` is called when that turns out only after the payment has been given up.
 */
export async function handlePosPayment(reply: Reply, late: () => void): Promise<void> {
  const { paymentUrl = '' } = reply
  const [, ipAddress = ''] = /ingenico:\/\/([^?]*)/.exec(paymentUrl) ?? []
  const { port, posId, contractCode, amount, sandbox } = qstring2array(paymentUrl)
  let isOver = false
  async function goOnLate() {
    await confirm(reply)
    dismissDialog()
    late()
  }
  say(l.totem_pos_starting_title, l.totem_pos_started_message)
  try {
    if (sandbox !== '1') {
      IngenicoPosHelper.posStartedCallback = () =>
        say(
          getComposedString(l.totem_pos_started_title, currency(cartRecord.cart?.amount ?? 0)),
          l.totem_pos_started_message,
          true,
        )
      await IngenicoPosHelper.executePayment({
        ...{ ipAddress, port, posId, contractCode, amount },
        async approved() {
          await notePayment(reply.successUrl ?? '').catch(console.warn)
          if (isOver) void goOnLate()
        },
      })
    }
    await confirm(reply)
  } catch (failure) {
    isOver = true
    // What a network calls its troubles helps nobody.
    void ialert(typeof failure === 'string' ? htmlEntities(failure.trim()) : l.totem_pos_lost)
    throw exception('', undefined, undefined, { shown: true })
  } finally {
    dialog()
  }
}

/** A server that cannot be told now hears of it later. The customer is told what to do until then. */
async function confirm(reply: Reply) {
  try {
    reply.tallonSettings = (await posSuccess(reply)) ?? reply.tallonSettings
  } catch (failure) {
    console.warn('paid, but the server has not taken it', failure)
    reply.successMessage = `${reply.successMessage ?? ''}<p>${l.totem_paid_unconfirmed}</p>`
    void tellOfPayments()
  }
}
