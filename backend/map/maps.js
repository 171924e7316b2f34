// The online maps of the demo: a geocoder, and what somebody who types an address may mean. They ask the demo's own server.
{
  // The browser sets currentScript only while this script first runs, so the address is read here
  // and not in a later call. It gives both the server to ask and the name of the callback.
  const { origin, searchParams } = new URL(document.currentScript.src)
  const api = `${origin}/zelto-server/public/api/out/`
  const ask = (name, fields) => fetch(`${api}${name}?${new URLSearchParams(fields)}`)

  // Fields without a value drop out, so a street found without its house number has no
  // street_number part. lat and lng are functions here, as callers of the Google maps expect.
  const toResult = ({ houseNumber, road, city, province, nation, postalCode, formattedAddress, lat, lon }) => ({
    address_components: Object.entries({
      street_number: houseNumber,
      route: road,
      locality: city,
      administrative_area_level_2: province,
      country: nation,
      postal_code: postalCode,
    })
      .filter(([, name]) => name)
      .map(([type, name]) => ({ types: [type], long_name: name, short_name: name })),
    formatted_address: formattedAddress,
    geometry: { location: { lat: () => lat, lng: () => lon } },
  })

  class Geocoder {
    async geocode({ location, ...request }, answer) {
      try {
        const response = await ask('geocode', location ? { lat: location.lat, lon: location.lng } : request)
        // The service answers 422 for an address that it does not find; that is an empty result,
        // while other failing statuses are errors.
        if (response.ok) answer([toResult((await response.json()).data.result)], 'OK')
        else answer([], response.status === 422 ? 'ZERO_RESULTS' : 'UNKNOWN_ERROR')
      } catch {
        answer(null, 'ERROR')
      }
    }
  }

  class AutocompleteService {
    async getPlacePredictions({ input, locationBias }, answer) {
      const { lat, lng } = locationBias?.center ?? {}
      try {
        const response = await ask('places', { input, ...(lat && { lat, lon: lng }) })
        // The maps are no service of the shop, whatever that speaks.
        const predictions = Object.values((await response.json()).data.predictions ?? [])
        answer(predictions, predictions.length ? 'OK' : 'ZERO_RESULTS')
      } catch {
        answer(null, 'ERROR')
      }
    }
  }

  window.google = { maps: { Geocoder, places: { AutocompleteService } } }
  // The page's callback may use google.maps at once, so it runs only after window.google is set.
  window[searchParams.get('callback')]()
}
