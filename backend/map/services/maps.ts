/*
 * Answers the demo's map requests over HTTP by handing them to the geocoder: one service finds an
 * address, the other suggests some.
 */
import { spotOf } from '../../restaurant/zones'
import { Refusal } from '../../server/registry'
import { api } from '../../service'
import { findAddress, findPlace, predictions } from '../geocoder'

/** Place ids of the demo are addresses. */
api('GET', 'out/geocode', 'anybody', ({ address, placeId, lat, lon }) => {
  const text = String(address || placeId || '')
  // Text wins over coordinates. Without either, the coordinates are NaN, which is near no house,
  // and the answer is 422.
  const result = text ? findAddress(text) : findPlace([Number(lat), Number(lon)])
  if (!result)
    throw new Refusal('Non troviamo questo indirizzo. Controlla via, numero e città.', 422, {
      errorMessageTitle: 'Indirizzo non trovato',
    })
  return { data: { result } }
})

/** For the online maps of the demo. */
api('GET', 'out/places', 'anybody', ({ input, lat, lon }) => ({
  data: { predictions: predictions(String(input ?? ''), spotOf({ lat, lon })) },
}))
