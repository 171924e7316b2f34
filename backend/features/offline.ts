import { legacy } from '../registry'

legacy('cms_offline.php', () => ({ cms: { articoli: [], gallery: [] } }))

/** Every picture that the configuration names, tile lists included, is kept on the device. */
legacy('immagini_offline.php', (_, { url, shop }) => {
  const addresses = JSON.stringify(shop).match(new RegExp(`${url}/shop/[\\w.-]+`, 'g'))
  return { images: [...new Set(addresses)].map(address => `${address}|1`) }
})
