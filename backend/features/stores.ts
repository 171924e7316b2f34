import { dayOf, daysOf, isOpen, kitchen, slotsOf } from '../kitchen'
import { api, type Instance } from '../registry'

/** The kinds of orders that the shop takes. */
api('GET', 'out/selforder/settings', (_, to) => {
  const at = kitchen(to)
  return { data: { ...at.kinds } }
})

/** The stores at which one can order, with the first time that is free. */
function storesFor(to: Instance) {
  const at = kitchen(to)
  return at.stores.flatMap(({ id }) => {
    const shop = to.shop.negozi?.find(one => Number(one.id) === id)
    const day = daysOf(at, id)[0]?.day
    if (!shop || !day) return []
    const time = slotsOf(at, id, day).find(({ soldOut }) => !soldOut)?.timeslot
    return [
      {
        id,
        nome: shop.nome,
        image: `${to.url}/shop/store-${id}.svg`,
        coordinateGps: shop.gps_coordinate,
        indirizzo: shop.indirizzo,
        citta: shop.citta,
        nextAvailableSlotLabel: `${day} ${time}:00`,
        isOpenForSelforder: isOpen(at, id),
        showAsBlackedOut: day !== dayOf(at.now()),
        selforderAction: { azione: 'selforder_catalog.html', catalogId: id },
      },
    ]
  })
}

for (const kind of ['preorder', 'takeaway', 'table-order', 'wishlist'])
  api('GET', `out/stores/${kind}`, (_, to) => ({ data: { list: storesFor(to) } }))
