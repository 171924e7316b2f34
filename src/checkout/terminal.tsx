import { cartRecord } from '../cart/record'
import { IngenicoPosHelper } from '../devices/ingenico'
import type { TallonSettings } from '../devices/tallon'
import { handleException } from '../kernel/dialogs'
import { htmlEntities } from '../kernel/format'
import { isRefused } from '../kernel/jsonApi'
import { qstring2array } from '../kernel/query'
import { currency, getComposedString, l } from '../kernel/texts'
import type { ExceptionRecord } from '../kernel/types'
import { exception, wait } from '../kernel/util'
import { dialog } from '../nav/wait'
import { beginPayment, notePayment, type Payment, tellOfPayment, tellOfPayments } from './paid'
import { printReceipt, successMessageOf } from './receipt'
import type { Reply } from './sending'

/** How long somebody who has paid waits for a server that does not answer. */
const PATIENCE_MS = 15_000
const AGAIN_MS = 2_000

/** Tells the server that the money is there. Answers the receipt, where it has one for it. */
export async function posSuccess(payment: Payment): Promise<TallonSettings | null> {
  const until = performance.now() + PATIENCE_MS
  for (;;) {
    try {
      return await tellOfPayment(payment)
    } catch (failure) {
      if (isRefused(failure) || performance.now() > until) throw failure
      await wait(AGAIN_MS)
    }
  }
}

/** In the customer's language, as far as the terminal has not found words of its own. */
function wordsFor(failure: string) {
  const known: Record<string, string> = {
    'Carta non presente': l.totem_pos_no_card,
    'Tempo massimo di 120 secondi superato': l.totem_pos_timeout,
  }
  const isOurs = /\bPOS\b|comando|TAG/.test(failure)
  const why = known[failure] ?? (isOurs ? l.totem_pos_trouble : htmlEntities(failure.trim()))
  return `${why}\n\n${l.totem_pos_retry}`
}

const say = (title: string, text: string, picture = false) =>
  dialog(() => (
    <div class="terminal-payment">
      <h2>{title}</h2>
      <p>{text}</p>
      {picture && <img src="images/contactless.svg" alt="" height="70" />}
    </div>
  ))

type Late = (paid?: Reply) => boolean

/**
 * Takes the money at the terminal that the order's answer names. Resolves when it is there: a server that is out of reach
 * then changes nothing about it. `late` gets the order whose payment is approved only after it has been given up, if there
 * is one, and answers whether its customer is still there.
 */
export async function handlePosPayment(reply: Reply, late: Late): Promise<void> {
  const { paymentUrl = '', successUrl = '' } = reply
  const [, ipAddress = ''] = /ingenico:\/\/([^?]*)/.exec(paymentUrl) ?? []
  const { port, posId, contractCode, amount, sandbox } = qstring2array(paymentUrl)
  let isOver = false
  const payment = await beginPayment(successUrl)
  say(l.totem_pos_starting_title, l.totem_pos_started_message)
  try {
    if (sandbox !== '1') {
      IngenicoPosHelper.posStartedCallback = () =>
        say(
          getComposedString(l.totem_pos_started_title, currency(cartRecord.cart?.amount ?? 0)),
          l.totem_pos_started_message,
          true,
        )
      const { isConfirmed } = await IngenicoPosHelper.executePayment({
        ...{ ipAddress, port, posId, contractCode, amount },
        async approved() {
          if (!isOver) say(l.totem_pos_approved, l.totem_pos_starting_title)
          await notePayment(payment, isOver && !late() ? 'unwanted' : 'paid')
          if (isOver) void confirmLate(payment, reply, late)
        },
      }).catch(failure => {
        isOver = true
        // What a network calls its troubles helps nobody.
        throw exception(typeof failure === 'string' ? wordsFor(failure) : l.totem_pos_lost)
      })
      if (!isConfirmed) addDoubt(reply)
    }
    await confirm(payment, reply)
  } finally {
    dialog()
  }
}

/** Whoever has paid is served, but somebody should look. */
const addDoubt = (reply: Reply) => {
  const text = successMessageOf(reply)
  if (!text.includes(l.totem_paid_unconfirmed)) reply.successMessage = `${text}<p>${l.totem_paid_unconfirmed}</p>`
}

/** A server that cannot be told now hears of it later. The customer is told what to do until then. */
async function confirm(payment: Payment, reply: Reply) {
  try {
    reply.tallonSettings = (await posSuccess(payment)) ?? reply.tallonSettings
  } catch (failure) {
    // It gives the money back: there is no such order.
    if (isRefused(failure)) throw failure
    addDoubt(reply)
    await notePayment(payment, 'printed')
    void tellOfPayments(payment)
  }
}

/** The order counts where it can still be had; else the money goes back. */
async function confirmLate(payment: Payment, reply: Reply, late: Late) {
  try {
    reply.tallonSettings = (await posSuccess(payment)) ?? reply.tallonSettings
    // Who has left may still be near.
    if (!late(reply)) await printReceipt(reply, true)
  } catch (failure) {
    if (!late()) void tellOfPayments(payment)
    // She has changed it since, and sees at the terminal that she has paid.
    else if (isRefused(failure)) void handleException(failure as ExceptionRecord)
    else await confirmLate(payment, reply, late)
  }
}
