/*
 * Answers a fixed list of two banners, with pictures under the instance's own address, and
 * acknowledges ad registrations.
 */
import { legacy } from '../registry'

legacy('banner.php', (_, { url }) => [
  { img: `${url}/shop/banner-dove.webp`, azione: 'dove_siamo.html', azione_titolo: 'Dove siamo' },
  { img: `${url}/shop/banner-eventi.webp`, azione: 'eventi.html', azione_titolo: 'Eventi' },
])

legacy('adRegister.php', () => ({ message: 'ok' }))
