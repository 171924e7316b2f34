/*
 * The page on which the staff admit kiosks and mark gift vouchers and cash orders as paid. Each
 * waiting thing is a small form that posts back to this same page, which acts on it and then draws
 * all three lists anew.
 */
import { keepPromise, promisedPoints } from '../../card/movements'
import { escaped, keyField, pageOf } from '../../common/markup'
import { payVoucher, unpaidVouchers } from '../../coupons/codes'
import { legacy } from '../../service'
import { admit } from '../kiosks'
import { kitchen } from '../kitchen'

/** What only somebody of the shop can say: which devices are its own, and what it has been paid for. */
legacy('negozio.php', 'shop', ({ totem, buono, ordine }, to, _who, { method }) => {
  // Done before the lists are read, so that the page answered already shows the outcome. The
  // button pressed sends its own field, so one form sets off one of the three.
  if (method === 'POST' && totem) admit(totem, to)
  if (method === 'POST' && buono) payVoucher(buono, to)
  if (method === 'POST' && ordine) keepPromise(ordine, to)
  // Text and value are escaped here, so callers pass them raw. The label goes in as it is and must
  // stay a fixed word of ours.
  const entry = (text: string, field: string, value: string, label: string) => `<article><p>${escaped(text)}
<form method="post" action="negozio.php">${keyField(to.key)}
<button name="${field}" value="${escaped(value)}">${label}</button></form></article>`
  // The staff see the name and the code, while the button sends the device, which is the key of
  // the map.
  const kiosks = [...kitchen(to).waitingKiosks].map(([device, { name, code }]) =>
    entry(`${name}, codice ${code}`, 'totem', device, 'È nostro'),
  )
  const vouchers = unpaidVouchers(to).map(({ code, unpaid }) => entry(`${code}: ${unpaid}`, 'buono', code, 'È pagato'))
  // The note of the movement stands for the order: it is shown, and sent back to keepPromise.
  const orders = promisedPoints(to).map(({ who, points, about }) =>
    entry(`${about.note}: ${who.nome} ${who.cognome}, ${points} punti`, 'ordine', about.note, 'È pagato'),
  )
  return pageOf(
    'In negozio',
    `<h2>Totem da ammettere</h2>${kiosks.join('') || '<p>Nessuno.'}
<h2>Buoni regalo da pagare</h2>${vouchers.join('') || '<p>Nessuno.'}
<h2>Ordini da pagare in contanti</h2>${orders.join('') || '<p>Nessuno.'}`,
  )
})
