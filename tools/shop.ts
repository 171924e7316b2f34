import { readFileSync } from 'node:fs'
import type { Backend } from '../backend/index'
import { isOpen } from '../backend/restaurant/kitchen'

/** The usual ports, so that the installed app finds its server again after a restart; others when they are taken. */
export const orFree = async <T>(port: number, open: (port: number) => Promise<T>) => open(port).catch(() => open(0))

/** People take their time to find a card. */
const CARD_AFTER = 4_000

/** Whoever tries it out at night, or on a day off, finds the kitchen at work for some hours. */
function keepOpen({ kitchen }: Backend) {
  const now = new Date()
  const [from, to] = [now.getHours(), Math.min(24, now.getHours() + 4)].map(
    hour => `${String(hour).padStart(2, '0')}:00`,
  )
  const closed = kitchen.stores.filter(({ id }) => !isOpen(kitchen, id))
  for (const { id, hours } of closed) {
    hours[now.getDay()] = [[from, to]]
    for (const zone of kitchen.zones) if (zone.storeId === id) zone.hours = [...zone.hours, [from, to]]
  }
}

/** Gets the demo shop ready for people who try it out. `app` is the address of its installed app. */
export function prepareShop(backend: Backend, app: string) {
  const { shop, terminal } = backend
  // A change of the shop shows at the next start, not at the one after it.
  shop.opzioni.aggiornamento_app_veloce = '1'
  // The first start greets with the shop's pictures, and the "store" of the web version is the installed app.
  shop.opzioni.gallery_guida = 'benvenuto'
  // The home has something new for everybody, and a customer's card opens with the code for the till.
  shop.opzioni.slider_home = shop.negozio === 'lorvani' ? 'offerte_prodotti' : 'vetrina'
  shop.opzioni.hideCardImageInFidelitySection = '1'
  shop.androidUrl = shop.iosUrl = app
  terminal.cardAfter = CARD_AFTER
  keepOpen(backend)
}

/** What makes the installed app that of the delicatessen. */
export function delicatessenPackage() {
  const COLOURS = { b52d1c: '2f6a48', '8c2217': '24523a', e6d6c3: 'ddd2b2' }
  const look = readFileSync('shell/index.html', 'utf8')
    .replaceAll('Tarvello', 'Lorvani')
    .replace(new RegExp(Object.keys(COLOURS).join('|'), 'g'), colour => COLOURS[colour as keyof typeof COLOURS])
  return {
    build: {
      NOME_APP: 'lorvani',
      CUSTOM_URL_SCHEME: 'lorvani',
      AREA_CLIENTI: 'lorvani',
      NOME_NEGOZIO: 'LORVANI',
      PID: '31',
    },
    files: {
      'www/index.html': look,
      'www/img/logo.webp': readFileSync('backend/shop/pictures/lorvani/badge.webp'),
    },
  }
}
