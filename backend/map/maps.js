// The online maps of the demo: a geocoder that asks the demo's own server.
{
  const { origin, searchParams } = new URL(document.currentScript.src)
  const service = `${origin}/zelto-server/public/api/out/geocode`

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
      const query = new URLSearchParams(location ? { lat: location.lat, lon: location.lng } : request)
      try {
        const response = await fetch(`${service}?${query}`)
        if (response.ok) answer([toResult((await response.json()).data.result)], 'OK')
        else answer([], response.status === 422 ? 'ZERO_RESULTS' : 'UNKNOWN_ERROR')
      } catch {
        answer(null, 'ERROR')
      }
    }
  }

  window.google = { maps: { Geocoder } }
  window[searchParams.get('callback')]()
}
