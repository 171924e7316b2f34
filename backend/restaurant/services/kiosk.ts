import { TILL_TOKEN } from '../../devices'
import { accounts } from '../../people/accounts'
import { api } from '../../service'
import { askedBy } from '../asked'
import { openCartOf } from '../carts'
import { soonestAt, visitor } from '../kiosk'
import { register } from '../kiosks'
import { takenAtTerminal } from '../orders'

api('POST', 'out/totem/register', 'anybody', ({ name, clientUuid }, to) => ({
  message: register(clientUuid, name, to),
}))

const PICTURES = ['totem-pizza', 'totem-pasta', 'totem-dolce']

/** How the kiosks of the shop work. */
api('GET', 'out/totem/config', 'kiosk', (_, to) => {
  return {
    data: {
      settings: {
        action: 'totem_start.html?storeId=1',
        localizations: [
          { code: 'it', description: 'Italiano' },
          { code: 'en', description: 'English' },
          { code: 'de', description: 'Deutsch' },
          { code: 'fr', description: 'Français' },
          { code: 'es', description: 'Español' },
        ],
        slider: PICTURES.map(name => `${to.url}/shop/${name}.webp`),
        enableEatHere: 1,
        enableTakeAway: 1,
        showTimeslotToCustomer: 1,
        counterShowcaseId: '1-totem',
        takeawayShowcaseId: '1-totem',
        password: process.env.KIOSK_PASSWORD || 'forno',
        scanBannerLeftMargin: 360,
        getTotemBannerColorsFromButton: 1,
        posPrinterToken: TILL_TOKEN,
      },
      overrideZeltoServerUrl: '',
    },
  }
})

api('GET', 'out/selforder/totem-settings', 'kiosk', (_, to) => ({ data: { firstAvailableSlot: soonestAt(to) } }))

/** Finds who holds a card to the kiosk's scanner: by its whole number, so that nobody comes upon somebody else. */
api('GET', 'pos/clienti', 'kiosk', (fields, to) => {
  const asked = askedBy(undefined, fields, to)
  const cart = openCartOf(asked, to)
  const number = String(fields.search ?? '').trim()
  const found = accounts(to).filter(
    ({ codice_chiaro, stato }) => !stato && codice_chiaro && String(codice_chiaro) === number,
  )
  return { data: { list: found.map(who => visitor(cart, who, asked, to)) } }
})

/** The kiosk tells that the terminal has taken the money; more than once, when an answer gets lost. */
api('GET', 'out/selforder/terminal-payments/:key', 'kiosk', (fields, to, _who, { key }) => ({
  data: { tallon: takenAtTerminal(key, fields, to) },
}))
