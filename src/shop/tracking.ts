import { getAdvertisingId } from '../kernel/device'
import { env } from '../kernel/env'
import { file_leggi, file_scrivi } from '../kernel/files'
import { host } from '../kernel/host'
import { makeAjaxRequest } from '../kernel/http'
import { state } from '../kernel/state'
import { option } from '../kernel/texts'

type Params = Record<string, unknown>
type Amount = { value: number | string }

/** The pixel's command function. Its script, once loaded, takes over `callMethod` and works through the queue. */
interface Pixel {
  (...command: unknown[]): void
  callMethod?(...command: unknown[]): void
  queue: unknown[][]
  push: Pixel
  loaded: boolean
  version: string
}

interface Analytics {
  logEvent(name: string, params: Params): void
}

declare global {
  interface Window {
    fbq?: Pixel
    _fbq?: Pixel
    analytics?: Analytics
  }
}

const currency = 'EUR'
const TIMEOUT_MS = 35_000

const analytics = () => window.analytics ?? host()?.analytics

let permission: Promise<boolean> | undefined

/** Phones that know such a permission ask the customer for it. */
const isPermitted = () =>
  (permission ??= getAdvertisingId().then(
    id => id !== undefined,
    () => false,
  ))

function installPixel(): Pixel {
  const pixel = ((...command) => {
    if (pixel.callMethod) pixel.callMethod(...command)
    else pixel.queue.push(command)
  }) as Pixel
  Object.assign(pixel, { push: pixel, loaded: true, version: '2.0', queue: [] })
  window.fbq = window._fbq = pixel
  // The script reads the address of the page, where a signed-in customer's card and PIN stand: the app reports alone.
  if (!state.MAIN_REQUEST.numerocarta)
    document.head.append(Object.assign(document.createElement('script'), { async: true, src: env.PIXEL_URL }))
  return pixel
}

/** Reports the steps of a purchase to the services that the shop has chosen. Nobody waits for them. */
export const FacebookEventsService = {
  facebookPixelId: '',

  initialize(appId: string, pixelId: string) {
    this.facebookPixelId = pixelId
    const pixel = window.fbq ?? installPixel()
    host()?.facebook?.setAdvertiserTrackingEnabled?.(true).catch(console.warn)
    pixel('init', pixelId)
    if (`fbmq_${appId}` in window) pixel('set', 'mobileBridge', pixelId, appId)
    this.viewItem({ content_name: 'Homepage' })
  },

  logEvent(event: string, params: Params) {
    if (!window.fbq) return
    const eventID = `${event}.${Date.now()}`
    window.fbq('track', event, params, { eventID })
    this.sendFbConversionApiEvent(event, params, eventID)
  },

  /** The same event from the app itself, for browsers that stop the pixel; the id tells that the two are one. */
  sendFbConversionApiEvent(event_name: string, custom_data: Params, event_id: string) {
    const token = option('facebook_access_token')
    if (!token) return
    const { client_ip_address } = state.GRUPPO ?? {}
    const event = {
      event_name,
      event_time: Math.floor(Date.now() / 1000),
      event_id,
      custom_data,
      user_data: { client_ip_address, client_user_agent: navigator.userAgent },
      // The query may hold a card and its PIN.
      event_source_url: location.origin + location.pathname,
      action_source: 'website',
    }
    makeAjaxRequest({
      url: `${env.GRAPH_URL}v13.0/${this.facebookPixelId}/events?access_token=${encodeURIComponent(token)}`,
      method: 'POST',
      data: { data: [event] },
      timeout: TIMEOUT_MS,
    }).catch(() => {})
  },

  checkFirebaseInitialized: () => !!analytics(),

  async logFirebaseEvent(event: string, params: Params) {
    if (analytics() && (await isPermitted())) analytics()?.logEvent(event, params)
  },

  viewItem({ content_name }: { content_name: string }) {
    this.logEvent('ViewContent', { content_name })
    void this.logFirebaseEvent('view_item', { item_name: content_name })
  },

  addToCart({ content_name, value }: Amount & { content_name: string }) {
    this.logEvent('AddToCart', { content_name, value, currency })
    void this.logFirebaseEvent('add_to_cart', { currency, item_name: content_name, value })
  },

  initiateCheckout({ value }: Amount) {
    this.logEvent('InitiateCheckout', { value, currency })
    void this.logFirebaseEvent('begin_checkout', { currency, value })
  },

  addPaymentInfo({ value, payment_type }: Amount & { payment_type: string }) {
    this.logEvent('AddPaymentInfo', { value, payment_type, currency })
    void this.logFirebaseEvent('add_payment_info', { currency, value, payment_type })
  },

  purchase({ value, num_items }: Amount & { num_items: number }) {
    this.logEvent('Purchase', { value, num_items, currency })
    void this.logFirebaseEvent('purchase', { currency, quantity: num_items, value })
  },

  completeRegistration() {
    if (!this.checkFirebaseInitialized()) return
    this.logEvent('CompleteRegistration', { currency, value: 0 })
    void this.logFirebaseEvent('login', {})
  },
}

/** Answers whether the pixel is on: the shop has one, and the customer allows it. */
export async function setupFacebookPixel(): Promise<boolean> {
  const appId = option('id_app_facebook')
  const pixelId = option('facebookPixelId')
  if (!appId || !pixelId || !(await isPermitted())) return false
  FacebookEventsService.initialize(appId, pixelId)
  return true
}

const FIRST_OPENING = 'prima_apertura.txt'

/** Keeps the time of the first start on the device. */
export const logAperturaApp = () =>
  file_leggi(FIRST_OPENING, 'app').catch(() => file_scrivi(FIRST_OPENING, String(Math.floor(Date.now() / 1000)), 'app'))
