/*
 * Works out the rider's position from the clock alone, between the store's coordinates and the
 * customer's.
 */
import { kitchen, storeOf } from '../kitchen'
import { dueOf, ON_THE_WAY, ordersOf } from '../orders'
import { legacy } from '../registry'
import { spotOf } from '../zones'

/** Where the rider is with an order: on a straight way from the store to the customer. */
legacy('ordine_recupera_posizione.php', ({ ordine, token, uuid }, to) => {
  const order = ordersOf({ customerToken: token, deviceUuid: uuid }, to).find(({ id }) => String(id) === ordine)
  const door = order && spotOf(order.cart)
  const [lat = '', lon = ''] = storeOf(to, order?.cart.storeId ?? 0)?.gps_coordinate?.split(',') ?? []
  const store = spotOf({ lat, lon })
  if (!order || !door || !store) return { esito: false }
  const now = kitchen(to).now()
  // This is 0 on leaving and 1 when due: with 20 minutes on the way, 5 minutes before due gives
  // 0.75.
  const way = (now - dueOf(order) + ON_THE_WAY) / ON_THE_WAY
  // Keeps an early rider at the store and a late one at the door.
  const part = Math.min(1, Math.max(0, way))
  const [latitude, longitude] = store.map((from, axis) => from + part * (door[axis] - from))
  return {
    esito: true,
    nascondiMarkerFattorino: way < 0,
    posizione: { lat: latitude, lon: longitude, ultimoAggiornamento: new Date(now).toISOString() },
  }
})
