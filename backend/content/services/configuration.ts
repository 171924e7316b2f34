/*
 * Serves the shop's configuration, whole or as options only, and the theme made from it. For an
 * operator configurationFor puts the desk's tiles before those of the home, in a new object, so
 * the shop's record stays as it is for everybody else. dati_gruppo.php first looks at its file
 * field, which can ask for movements or ordered prizes instead.
 */
import type { Gruppo } from '../../../src/kernel/types'
import { collectorOf } from '../../card/delegations'
import { movementsOf } from '../../card/movements'
import { cardOf } from '../../desk/desk'
import type { Account } from '../../people/accounts'
import { orderedPrizesOf } from '../../prizes/prizes'
import { theme } from '../../server/pictures'
import type { Instance } from '../../server/registry'
import { legacy } from '../../service'
import { OPERATORS } from '../../shop/desk'
import { deskButtons, deskTiles } from '../../shop/tarvello'

/** Whoever stands at the till has other things to do first. The card is only said to be hers: each service asks again. */
function configurationFor({ shop, url }: Instance, who?: Account): Gruppo {
  const operator = OPERATORS[String(who?.id)]
  if (!operator) return shop
  const desk = deskTiles(url, operator.rights)
  // The tile list is JSON text inside the options, so it has to be parsed, extended and turned
  // back into text.
  const tiles = [...desk, ...JSON.parse(String(shop.opzioni.collegamenti_home_loggato))]
  const opzioni = { ...shop.opzioni, collegamenti_home_loggato: JSON.stringify(tiles) }
  // On a desktop the home has a text in place of tiles.
  const mess_homepage_web = `<h2>${shop.nome_gruppo}</h2>${deskButtons(desk)}`
  return { ...shop, mess_area_card: '', mess_homepage_web, opzioni }
}

function optionsFor(to: Instance, who?: Account) {
  const { lingua_json, lingua, opzioni } = configurationFor(to, who)
  // A lingua_json that is set goes before lingua: with none and lingua "it", the version looked up
  // is that of morvik/lingua/it.lang.json.
  return {
    lastLocalizationUpdateDate: to.content.versions()[`morvik/lingua/${lingua_json || lingua}.lang.json`],
    ...opzioni,
  }
}

legacy('dati_gruppo.php', 'anybody', ({ file, token, card }, to, customer) => {
  const collector = collectorOf(token, to)
  if (file === 'transazioni') return collector ? movementsOf(collector, to) : 'errore'
  if (file === 'premi_ordinati') return orderedPrizesOf(customer, to)
  // The account comes from the card field here, while the options service below takes the one
  // handed to its handler.
  const who = cardOf(card, to)
  return { ...configurationFor(to, who), client_ip_address: '127.0.0.1', opzioni: optionsFor(to, who) }
})

legacy('dati_gruppo_opzioni.php', 'anybody', (_, to, who) => optionsFor(to, who))

legacy('app_tema.css.php', 'anybody', (_, { shop }) => theme(shop))
