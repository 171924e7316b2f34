import { DOMErrorHandler } from '../kernel/errorLog'
import { capitalize } from '../kernel/format'
import { makeAjaxRequest } from '../kernel/http'
import { randomUuid } from '../kernel/identity'
import { Markup } from '../kernel/markup'
import { byName, flag, type Known, optional, record, words } from '../kernel/records'
import { state } from '../kernel/state'
import { readKey } from '../kernel/storage'
import { getComposedString, l } from '../kernel/texts'
import { wait } from '../kernel/util'
import { dialog } from '../nav/wait'
import type { TallonSettings } from './tallon'

const ORDER_TIMEOUT = 25_000
const STATUS_TIMEOUT = 1_000
const POLL_EVERY = 500
/** The next customer waits for the kiosk, whatever has become of this receipt. */
const GIVES_UP_AFTER = 120_000

export function buildQuintaroPosPrinterUrl({ pos, printer }: TallonSettings) {
  const id = encodeURIComponent(printer.id)
  if (readKey('QUINTARO_DEBUG') === '1') return `http://localhost:37150/printers/${id}`
  return `http://${pos.ip_address}:37150/printer/${id}`
}

/** Only a kiosk of the shop is told it. Where a browser plays the kiosk, it is set there by hand. */
const accessToken = () => String(state.TOTEM_CONFIG.settings?.posPrinterToken || readKey('POS_PRINTER_TOKEN') || '')

type Shown = { title: string; text: string; icon?: string; order?: string; retry?(): void }

const show = ({ title, text, icon, order, retry }: Shown) =>
  dialog(() => (
    <div class="till-printing">
      {icon ? <i class={`fa ${icon}`} /> : <span class="preloader" />}
      <h2>{title}</h2>
      <p>{text}</p>
      {order && <Markup class="till-order" text={order} />}
      {retry && (
        <button type="button" class="pulsante colore_pulsante" onClick={retry}>
          {l.totem_try_again}
        </button>
      )}
    </div>
  ))

/** What the till says of each of its devices. */
const readStatus = record({ data: record({ status: optional(byName(record({ status: flag, message: words }))) }) })

/** Resolves with the till's last answer, once all its devices are ready. */
export async function handleQuintaroPosPolling(
  settings: TallonSettings,
  signal?: AbortSignal,
  order?: string,
): Promise<Known<typeof readStatus> | undefined> {
  const request = {
    url: `${buildQuintaroPosPrinterUrl(settings)}/status`,
    method: 'GET',
    timeout: STATUS_TIMEOUT,
    headers: [
      { key: 'Auth-Token', value: accessToken() },
      { key: 'Client-Uuid', value: settings.pos.uuid },
    ],
  }
  while (!signal?.aborted) {
    const answer = readStatus(await makeAjaxRequest(request))
    const { status } = answer.data
    const problems = Object.values(status ?? {}).filter(({ status }) => !status)
    if (status && !problems.length) return answer
    if (problems.length && !signal?.aborted) {
      const messages = problems.map(({ message }) => message).join(', ')
      const text = getComposedString(l.totem_print_problem, messages)
      show({ title: capitalize(l.warning), text, icon: 'fa-exclamation-triangle', order })
    }
    await wait(POLL_EVERY)
  }
  return undefined
}

/** `name` tells a till that knows it that the same order comes again. */
export function sendToTill(settings: TallonSettings, name = randomUuid()): Promise<unknown> {
  const { payload: data, headers } = settings
  return makeAjaxRequest({
    ...{ url: `${buildQuintaroPosPrinterUrl(settings)}/order?richiesta=${name}`, method: 'POST' },
    ...{ data, headers, timeout: ORDER_TIMEOUT },
  })
}

/**
 * The till prints the receipt. Resolves once it has, or when nobody can wait for it any longer. Where that takes a while,
 * the customer reads at least what is said of her order.
 */
export async function handleQuintaroPosReceipt(settings: TallonSettings, order?: string): Promise<void> {
  const over = new AbortController()
  const { signal } = over

  const name = randomUuid()
  let isTaken = false
  const attempt = async () => {
    show({ title: l.totem_pos_starting_title, text: l.totem_printing })
    // What the till has taken it would print once more.
    if (!isTaken) await sendToTill(settings, name)
    isTaken = true
    await handleQuintaroPosPolling(settings, signal, order)
  }
  const askAgain = (failure: unknown) =>
    new Promise<void>(retry => {
      const { message = '' } = Object(failure) as { message?: string }
      const text = `${l.totem_print_failed}${message && ` ${message}`}`
      show({ title: l.totem_error, text, icon: 'fa-times-circle', order, retry })
    })
  const print = async () => {
    while (!signal.aborted) {
      try {
        return await attempt()
      } catch (failure) {
        DOMErrorHandler(failure ?? 'The till does not answer.')
        if (!signal.aborted) await askAgain(failure)
      }
    }
  }

  let timer: ReturnType<typeof setTimeout> | undefined
  const givenUp = new Promise<void>(resolve => {
    timer = setTimeout(resolve, GIVES_UP_AFTER)
  })
  await Promise.race([print(), givenUp])
  clearTimeout(timer)
  over.abort()
  dialog()
}
