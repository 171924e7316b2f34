/*
 * Finds an address from text or, when neither `address` nor `placeId` is given, from coordinates;
 * no result is refused with 422.
 */
import { findAddress, findPlace } from '../map/geocoder'
import { api, Refusal } from '../registry'

/** Place ids of the demo are addresses. */
api('GET', 'out/geocode', ({ address, placeId, lat, lon }) => {
  const text = String(address || placeId || '')
  const result = text ? findAddress(text) : findPlace([Number(lat), Number(lon)])
  if (!result)
    throw new Refusal('Non troviamo questo indirizzo. Controlla via, numero e città.', 422, {
      errorMessageTitle: 'Indirizzo non trovato',
    })
  return { data: { result } }
})
