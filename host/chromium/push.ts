import type { PushService } from '../types'
import type { DeviceControls, Notice } from './types'

const TOKEN = 'push_token'
const LIST = 'push_list'

type Sent = { at: number; notice: Notice }

/** The list outlives the app, as on a phone. */
const readList = (): Notice[] => JSON.parse(localStorage.getItem(LIST) ?? '[]')
const keepList = (list: Notice[]) => localStorage.setItem(LIST, JSON.stringify(list))

/** Shown by the system too, where the browser lets us. */
const inSystem = async () => (Notification.permission === 'granted' ? navigator.serviceWorker.ready : undefined)

async function show(notice: Notice) {
  if (!controls.allowed) return
  keepList([notice, ...readList()])
  const { title = document.title, message = '' } = notice
  const body = message.replace(/<[^>]*>/g, '')
  await (await inSystem())?.showNotification(title, { body, icon: '/www/img/logo.webp', data: notice })
}

async function closeInSystem(isMeant = (_: Notice) => true) {
  const shown = (await (await inSystem())?.getNotifications()) ?? []
  for (const one of shown) if (isMeant(one.data)) one.close()
}

export const controls: DeviceControls['push'] = {
  kind: 'usual',
  allowed: true,
  fails: false,
  get list() {
    return readList()
  },
  tap(place = 0) {
    const tapped = readList()[place]
    if (tapped) open(tapped)
  },
}

/** The older service has one record for all, with names of its own. */
function inItsForm({ title, message: alert, additionalData }: Notice) {
  return controls.kind === 'older' ? { ...additionalData, title, alert } : { title, message: alert, additionalData }
}

type Hand = (...told: ['push', unknown] | ['pushToken', string | null]) => void
let hand: Hand

/** The app gets what was tapped. */
export function open(tapped: Notice) {
  const same = JSON.stringify(tapped)
  void closeInSystem(one => JSON.stringify(one) === same)
  keepList(readList().filter(one => JSON.stringify(one) !== same))
  hand('push', inItsForm(tapped))
}

function take({ at, notice }: Sent) {
  // What was sent before this start has been lying in the list since then.
  if (document.visibilityState === 'hidden' || at < performance.timeOrigin) return show(notice)
  hand('push', inItsForm({ ...notice, additionalData: { ...notice.additionalData, foreground: true } }))
}

let service: EventSource | undefined
let token = ''

/** The service host plays the phone maker's push service. */
function connect() {
  service?.close()
  const address = new URL('/push', BUILD.SERVICE_HOST)
  address.search = String(
    new URLSearchParams({ token: localStorage.getItem(TOKEN) ?? '', app: `${location.origin}/www/index.html` }),
  )
  service = new EventSource(address)
  service.addEventListener('token', ({ data }) => {
    if (data === token) return
    token = data
    localStorage.setItem(TOKEN, token)
    hand('pushToken', token)
  })
  service.addEventListener('push', ({ data }) => take(JSON.parse(data)))
}

/** Nothing comes while the device has no network, and all of it afterwards. */
export function follow(isOnline: boolean) {
  if (!isOnline) service?.close()
  else if (service?.readyState === EventSource.CLOSED) connect()
}

export function serviceFor(given: Hand): PushService {
  hand = given
  navigator.serviceWorker?.addEventListener('message', ({ data }) => data.tapped && open(data.tapped))
  return {
    get kind() {
      return controls.kind
    },
    async register() {
      if (!controls.fails) return connect()
      if (controls.kind !== 'huawei') throw { message: 'SERVICE_NOT_AVAILABLE' }
      hand('pushToken', null)
    },
    async isAllowed() {
      if (controls.fails) throw new Error('no answer')
      return controls.allowed
    },
    askUser: async () => Notification.requestPermission(),
    clear() {
      keepList([])
      void closeInSystem()
    },
  }
}
