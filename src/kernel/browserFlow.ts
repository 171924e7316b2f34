import { openPopup } from '../../host/popup'
import type { BrowserWindow } from '../../host/types'
import { ialert, iconfirmPromise } from './dialogs'
import { capitalize } from './format'
import { host } from './host'
import { isConnected } from './http'
import { type LegacyFields, webservice_componi } from './legacy'
import { parseUrl, qstring2array, urlToJson } from './query'
import { l } from './texts'
import { exception } from './util'

/** What a finished flow answers, as its caller asked for it. */
type Results = {
  /** Nothing; the whole last address when it belongs to the top-up or renewal of a card. */
  none: string | undefined
  /** The query of the last address. */
  query: Record<string, string>
  /** The record behind "?data=", or null. */
  json: unknown
}
type Events = { start(address: string): void; exit(): void }

const APP_OPTIONS = 'location=no,enableViewportScale=yes,closebuttoncaption=Chiudi'
const WEB_OPTIONS = 'width=450px,height=500px,top=100px,left=300px'

/**
 * Opens a server page and follows it to its end: "chiudi.html" for done, "annulla.html" for cancelled. Closing the
 * window is a cancel too, whose record carries the mark `closed`.
 */
export function browser<R extends keyof Results = 'none'>(
  url: string,
  { options, result }: { options?: string; result?: R } = {},
): Promise<Results[R]> {
  const flow = new Promise<unknown>((resolve, reject) => {
    if (!/^https?:$/.test(parseUrl(url, document.baseURI)?.protocol ?? '')) {
      reject(exception(l.servizio_non_disponibile))
      return
    }
    if (url.startsWith('http') && !isConnected()) {
      ialert('Impossibile proseguire.\nControllare la connessione ad internet e riprovare.')
      reject(exception('', 0, undefined, { shown: true }))
      return
    }
    let opened: BrowserWindow | null = null
    let ended = false
    const end = () => {
      ended = true
      opened?.close()
    }
    const events: Events = {
      start(address) {
        if (ended) return
        // A payment page may carry the address of its end in its query.
        const page = address.split(/[?#]/, 1)[0]
        if (page.includes('chiudi.html')) {
          end()
          resolve(success(address, result))
        } else if (page.includes('annulla.html')) {
          end()
          reject(result === 'json' ? urlToJson(address) : null)
        }
      },
      exit() {
        if (ended) return
        end()
        reject(exception(l.operation_canceled, undefined, undefined, { closed: true }))
      },
    }
    open(url, options, events).then(found => {
      opened = found
      // Who has been asked and did not want it knows that there is none.
      if (!found) reject(exception(l.operation_canceled, undefined, undefined, { shown: true }))
      // The first page may have been the last one.
      else if (ended) found.close()
    }, reject)
  })
  // Who only shows a page does not care how it ends.
  flow.catch(() => {})
  return flow as Promise<Results[R]>
}

function success(address: string, result?: keyof Results): unknown {
  if (address.includes('ricaricard')) return address
  if (result === 'json') return urlToJson(address)
  return result === 'query' ? qstring2array(address) : undefined
}

/** Browsers only open a window soon after a tap; when the tap was too long ago, the user is asked for another. */
async function open(url: string, options: string | undefined, events: Events): Promise<BrowserWindow | null> {
  const app = host()
  if (app) return app.browser.open(url, options ?? APP_OPTIONS, events)
  for (;;) {
    const opened = openPopup(url, options ?? WEB_OPTIONS, events)
    if (opened || !(await iconfirmPromise(l.window_blocked, undefined, [capitalize(l.continua), l.annulla])))
      return opened
  }
}

export const openBrowser = (url: string, options?: string) => browser(url, { options, result: 'json' })

/** Shows a page of a legacy service. */
export const openService = (service: string, fields?: LegacyFields) => browser(webservice_componi(service, fields))

/** Pages, calls, mail, maps, stores, messages and networks. Whatever else there is may run or read something. */
const OUTSIDE =
  /^(https?|tel|callto|facetime(-audio)?|mailto|sms(to)?|mms|webcal|geo|maps|comgooglemaps|waze|market|itms(-appss?)?|whatsapp|tg|viber|skype|line|fb|fb-messenger|instagram|twitter|tiktok|linkedin|pinterest|(vnd\.)?youtube|spotify):/i

/** Shops write the addresses of their sites without a scheme, or paste them whole. */
export function siteAddress(text: string): string {
  const address = text.trim()
  return address && (/^https?:/i.test(address) ? address : `http://${address}`)
}

/** Hands an address to the system: its browser, dialler, mail, maps or store. */
export function apri_ext(address: string) {
  const url = address.trim()
  if (!OUTSIDE.test(url)) return console.warn(`no address for another program: ${url}`)
  const app = host()
  if (app) app.openExternal(url)
  else window.open(url, '_blank', 'noopener')
}
