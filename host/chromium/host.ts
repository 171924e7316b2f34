import { openPopup } from '../popup'
import type { Host, HostEvents } from '../types'
import { bridge, bridgeKey } from './bridge'
import { camera } from './camera'
import { files } from './files'
import { appleAccount, appleControls, facebookAccount, facebookControls } from './identity'
import * as push from './push'
import { secrets } from './secrets'
import type { DeviceControls } from './types'

const RECORD = 'device_record'

function storedRecord(): Host['device'] {
  try {
    const stored = localStorage.getItem(RECORD)
    if (stored) return JSON.parse(stored)
  } catch {}
  return keepRecord({
    uuid: crypto.randomUUID(),
    platform: 'Android',
    model: 'Chromium',
    manufacturer: 'Lumenpass',
    version: '14',
  })
}

/** A browser that refuses its storage still gets a device: the shell then says that it cannot start. */
function keepRecord(record: Host['device']) {
  try {
    localStorage.setItem(RECORD, JSON.stringify(record))
  } catch {}
  return record
}

/** Files have their addresses once the worker answers for this page. */
async function start() {
  const registered = navigator.serviceWorker.register('/sw.js', { updateViaCache: 'none' })
  // One that answers already goes on doing so while it is being renewed.
  if (navigator.serviceWorker.controller) return void registered.catch(console.warn)
  await registered
  const { active } = await navigator.serviceWorker.ready
  const controlled = new Promise(resolve =>
    navigator.serviceWorker.addEventListener('controllerchange', resolve, { once: true }),
  )
  active?.postMessage('claim')
  await controlled
}

const events = new EventTarget()
const calls: DeviceControls['calls'] = []
const key = bridgeKey()
let record = { ...storedRecord(), ...(key?.kiosk && { uuid: key.kiosk.uuid }) }
let offline = false

const device: DeviceControls = {
  get record() {
    return record
  },
  set record(changed) {
    record = keepRecord(changed)
  },
  get online() {
    return !offline && navigator.onLine
  },
  set online(value) {
    offline = !value
    push.follow(value)
  },
  language: navigator.language,
  calls,
  scan: () => prompt('Testo del codice:'),
  advertising: { limited: false, android: record.uuid, permission: 'decided' },
  allowsTracking: true,
  facebook: facebookControls,
  apple: appleControls,
  push: push.controls,
  opensFiles: true,
  fire: (event, ...data) => void events.dispatchEvent(new CustomEvent(event, { detail: data[0] })),
  openLink: url => window.handleOpenURL?.(url),
}

/** What was pushed before the app listens. */
let unheard: unknown[] | undefined = []

const host: Host = {
  ready: start(),
  get device() {
    return record
  },
  files,
  secrets,
  browser: { open: (url, _options, on) => openPopup(url, 'popup,width=390,height=844', on) },
  online: () => device.online,
  language: async () => device.language,
  openExternal(url) {
    calls.push({ name: 'openExternal', url })
    // Nobody could close what opens over it.
    if (host.kiosk) return
    if (/^https?:/i.test(url)) window.open(url, '_blank', 'noopener')
    else window.open(url, '_self')
  },
  openSettings: area => void calls.push({ name: 'openSettings', url: area }),
  closeKeyboard() {
    calls.push({ name: 'closeKeyboard' })
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
  },
  hideSplash: () => void calls.push({ name: 'hideSplash' }),
  exit: () => void calls.push({ name: 'exit' }),
  excludeFromBackup: async path => void calls.push({ name: 'excludeFromBackup', url: path }),
  camera,
  async scanner() {
    const code = device.scan()
    if (code === null) return { text: '', format: '', cancelled: true }
    if (typeof code !== 'string') return { ...code, cancelled: false }
    return { text: code, format: /^\d{13}$/.test(code) ? 'EAN_13' : 'QR_CODE', cancelled: false }
  },
  advertising: {
    info: async () => device.advertising,
    async request() {
      device.advertising = { ...device.advertising, permission: 'decided' }
      return device.allowsTracking ? 'authorised' : 'refused'
    },
  },
  async share({ message, subject, url }) {
    calls.push({ name: 'share', url: url ?? message })
    await navigator.share?.({ title: subject, text: message, url })
  },
  facebook: facebookAccount,
  get apple() {
    return record.platform === 'iOS' ? appleAccount : undefined
  },
  ...(key && bridge(key)),
  push: push.serviceFor((event, data) => {
    if (event === 'push' && unheard) unheard.push(data)
    else device.fire(event, data)
  }),
  async openFile(path) {
    calls.push({ name: 'openFile', url: path })
    if (!device.opensFiles || !window.open(files.url(path), '_blank')) throw new Error('no app can show this file')
  },
  on<E extends keyof HostEvents>(event: E, handler: (data: HostEvents[E]) => void) {
    const listener = (fired: Event) => handler((fired as CustomEvent).detail)
    events.addEventListener(event, listener)
    if (event === 'push') {
      const waiting = unheard ?? []
      unheard = undefined
      for (const one of waiting) device.fire('push', one)
    }
    return () => events.removeEventListener(event, listener)
  },
}

window.host = host
window.device = device

screen.orientation.addEventListener('change', () => device.fire('rotate'))
document.addEventListener('visibilitychange', () => {
  if (document.visibilityState === 'visible') device.fire('resume')
})

/** What has started the app stands in its address, once. */
const address = new URL(location.href)
const { link, push: tapped } = Object.fromEntries(address.searchParams)
if (link || tapped) {
  address.searchParams.delete('link')
  address.searchParams.delete('push')
  history.replaceState(null, '', address)
}
if (link) document.addEventListener('DOMContentLoaded', () => device.openLink(link))
if (tapped) push.open(JSON.parse(tapped))
