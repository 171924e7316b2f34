/*
 * Answers the app's requests around an order from the shop windows, from the ways and times of
 * delivery to the notes written on it later. The order requests share ordine_web.php, where tipo
 * picks the list, the details or a note, and anything else counts as a new order. That one goes
 * through readOrder and judge before takePurchase stores it in the instance's purchases, where
 * later requests look among the customer's own. Progress is not stored but worked out from the
 * kitchen's clock when asked for.
 */
import { CartType } from '../../../src/kernel/enums'
import { dayOf, timeOf } from '../../common/clock'
import { escaped } from '../../common/markup'
import { money } from '../../common/money'
import type { Account } from '../../people/accounts'
import { kitchen } from '../../restaurant/kitchen'
import { spotOf } from '../../restaurant/zones'
import { type Instance, Refusal } from '../../server/registry'
import { nameOf, storeOf } from '../../server/stores'
import { legacy } from '../../service'
import type { Purchase } from '../purchase'
import { CLOSED, judge, PAYPAL, readOrder } from '../purchasePrices'
import { findPurchase, notesOf, purchases, purchasesOf, stepsOf, timesOf, vouchersOf } from '../purchases'
import { takePurchase } from '../taking'
import { amount } from '../wares'

type Fields = Partial<Record<string, string>>

legacy('get_delivery_settings.php', 'anybody', (_, to) => ({
  data: purchases(to).deliveries.map(({ alias, name, about, price, payments, points, areas, thanks }) => ({
    ...{ alias, name, additionalInfo: about, price: amount(price), payments, successMessage: thanks },
    addresses: points?.map(point => ({
      ...{ name: point.name, indirizzo: point.street, citta: point.city, cap: point.postalCode },
    })),
    zones: areas.map(String),
  })),
}))

legacy('get_delivery_timeslots.php', 'anybody', ({ cart_type, store_id, json_ordine }, to) => {
  // Without a store_id the store forced by the cart counts. What is no number ends as 0, which
  // timesOf reads as any store.
  const storeId = Number(store_id || readOrder(json_ordine).negozio_forzato) || 0
  const timeslots = timesOf(Number(cart_type) === CartType.takeAway, storeId, to)
  return timeslots.length
    ? { esito: true, errorMessage: '', timeslots }
    : {
        esito: false,
        errorMessage: 'Per ora qui non prendiamo ordini: prova un altro modo, o un altro negozio.',
        timeslots,
      }
})

const cornersOf = (area: [number, number][]) => area.map(([lat, lng]) => ({ lat, lng }))

// Without the kml option the app gets an empty text instead of corners.
legacy('ordine_web_zone.php', 'anybody', (_, to) => (to.shop.opzioni.kml ? cornersOf(purchases(to).courierArea) : ''))

legacy('get_zones_kml.php', 'anybody', ({ zones = '' }, to) => ({
  data: zones.split(',').flatMap(id => {
    // Ids that match no area are skipped, so the answer may hold fewer zones than were asked for,
    // and none for an empty text.
    const zone = purchases(to).areas.find(one => String(one.id) === id)
    return zone ? [cornersOf(zone.area)] : []
  }),
}))

legacy('ottieniStimaTempoConsegna.php', 'anybody', (_, to) => ({ stima: purchases(to).minutes }))

// A percentage goes before a fixed amount: percent 10 is shown as "10%", while 500 cents without a
// percentage become "5.00". Used vouchers are already left out by vouchersOf.
legacy(
  'carrello_coupon.php',
  'customer',
  (_, to, who) => ({
    message: 'ok',
    coupon: vouchersOf(who, to).map(({ id, name, amount: off, percent, minimum }) => ({
      ...{ id: String(id), nome: name, sconto: percent ? `${percent}%` : amount(off), spesa_minima: amount(minimum) },
    })),
  }),
  { message: 'ok', coupon: [] },
)

/** Takes an order, unless something is no longer as the customer has seen it: then she is told, and may send it again. */
function send({ json_ordine, richiesta = '', totale, accettato }: Fields, to: Instance, who: Account) {
  const order = readOrder(json_ordine)
  // Such an order has to come through the payment page, which stores it only after the customer
  // has confirmed.
  if (order.pagamento?.pagamento_nome === PAYPAL) throw new Refusal('Questo ordine va pagato con PayPal.')
  const { judged, changes, sign } = judge(order, who, to)
  // A coupon is named by its number only, and may have another worth by now.
  const isOther = totale !== undefined && totale !== amount(judged.total)
  // If she sent "20.00" and the total is now "21.50", she gets a message, and the sign comes along
  // as accettato for her next request. That one passes although its totale is still "20.00", as
  // long as judge gives the same sign; if it gives another, she is asked again. A request without
  // totale is held back only by changes.
  if ((changes.length || isOther) && accettato !== sign) {
    const now = `Il totale è ora <b>${money(judged.total)}</b>. Se va bene così, invia di nuovo l’ordine.`
    return { message: [...changes.map(escaped), now].join('<br>'), queryStringAddition: `&accettato=${sign}` }
  }
  takePurchase(judged, richiesta, who, to)
  return 'ok'
}

/** "02/01/2027" */
const dateOf = (time: number) => dayOf(time).split('-').reverse().join('/')

const PAGE = 10

/** The latest first. A page goes on after the last order that she has seen, whatever she has ordered meanwhile. */
function listOf({ paginazione }: Fields, to: Instance, who: Account) {
  // Reversing in place is fine here, since purchasesOf gives a new array and the stored list keeps
  // its order.
  const own = purchasesOf(who, to).reverse()
  if (!own.length) return ''
  // The token is the id of the last order shown, not a position, because new orders push the
  // others back. With 25 orders the first page ends at index 9, and its id starts the next page at
  // index 10. An id that is not found gives -1 + 1, so the first page again.
  const from = paginazione ? own.findIndex(({ id }) => String(id) === paginazione) + 1 : 0
  const page = own.slice(from, from + PAGE)
  return {
    elenco: page.map(one => ({
      ...{ id: String(one.id), num_ordine: String(one.id), titolo: titleOf(one), negozioNome: nameOf(to, one.storeId) },
      ...{
        data: `${dateOf(one.time)} ${timeOf(one.time)}`,
        totale: amount(one.total),
        stato: stepsOf(one, to).at(-1)?.name,
      },
      ...{ img: one.lines[0].picture, richiesta: one.richiesta },
    })),
    paginazione: from + PAGE < own.length ? String(page.at(-1)?.id) : 'no',
  }
}

/**
 * One line gives its name alone, two add "un altro prodotto", and four add "altri 3 prodotti".
 * Lines are counted here, not quantities.
 */
function titleOf({ lines: [first, ...others] }: Purchase) {
  if (!others.length) return first.name
  return `${first.name} e ${others.length === 1 ? 'un altro prodotto' : `altri ${others.length} prodotti`}`
}

function detailsOf({ dettaglio }: Fields, to: Instance, who: Account) {
  const one = findPurchase(dettaglio, who, to)
  if (!one) return ''
  // A store without coordinates leaves both undefined. The position is left out of the answer when
  // spotOf gives nothing for them.
  const [lat, lon] = storeOf(to, one.storeId)?.gps_coordinate?.split(',').map(Number) ?? []
  const notes = notesOf(one, to).map(({ time, text, isShop }) => ({
    ...{ day: dateOf(time), mittente: isShop ? 1 : 0, nota: text, ora: timeOf(time) },
  }))
  // Notes are grouped by day: the Set keeps the days in the order in which they first appear, and
  // each note loses its own day, which its group now carries. The shop's answers come from notesOf
  // and are marked with mittente 1.
  return {
    ...{ id: String(one.id), num_ordine: String(one.id), negozioNome: nameOf(to, one.storeId) },
    ...{ data: `${dateOf(one.time)} ${timeOf(one.time)}`, totale: amount(one.total) },
    stati: stepsOf(one, to).map(({ at, name }) => ({ data: `${dateOf(at)} ${timeOf(at)}`, stato: name })),
    carrello: [
      ...one.lines.map(({ id, name, picture, choice, quantity, price }) => ({
        ...{ id, nome: name, img: picture, attributi: choice, qnt: String(quantity), prezzo: amount(price) },
      })),
      // Goods alone would not make up the total.
      ...(one.more ?? []).map(({ name, price }) => ({ id: '', nome: name, img: '', qnt: '1', prezzo: amount(price) })),
    ],
    note: [...new Set(notes.map(({ day }) => day))].map(data => ({
      data,
      note: notes.filter(({ day }) => day === data).map(({ day: _, ...note }) => note),
    })),
    ...(one.address && { indirizzoCliente: one.address }),
    ...(spotOf({ lat, lon }) && { posizioneNegozio: { lat, lon } }),
  }
}

/**
 * The purchase found is the stored object itself, so the push is enough to keep the note. The
 * shop's answer is not stored; notesOf adds it once its time has come. An empty note, or an order
 * that is not hers, changes nothing.
 */
function takeNote({ dettaglio, nota }: Fields, to: Instance, who: Account) {
  const one = findPurchase(dettaglio, who, to)
  if (!one || !nota) return 'errore'
  one.notes.push({ time: kitchen(to).now(), text: nota })
  return 'ok'
}

/** What each kind of question to `ordine_web.php` says to who has not signed in. */
const refusedTo = ({ tipo }: Fields) => {
  // The shapes match what a signed-in customer gets when nothing is found or a note fails, so the
  // app needs no further case.
  if (tipo === 'elenco' || tipo === 'dettaglio') return ''
  return tipo === 'nota' ? 'errore' : 'mess_errore:Per effettuare un ordine è necessario effettuare il login.'
}

legacy(
  'ordine_web.php',
  'customer',
  (fields, to, who) => {
    if (fields.tipo === 'elenco') return listOf(fields, to, who)
    if (fields.tipo === 'dettaglio') return detailsOf(fields, to, who)
    if (fields.tipo === 'nota') return takeNote(fields, to, who)
    try {
      return send(fields, to, who)
    } catch (error) {
      // Only a Refusal is meant for the customer; other errors go on to the caller.
      if (!(error instanceof Refusal)) throw error
      const { message } = error
      // CLOSED goes out bare, without the prefix and the escaping that other refusals get.
      return message === CLOSED ? CLOSED : `mess_errore:${escaped(message)}`
    }
  },
  refusedTo,
)
