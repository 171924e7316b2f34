import { legacy } from '../../service'

/** An icon, and the words that go with a page that a customer shares. */
legacy('sharing.php', 'anybody', ({ url = '', titolo = '' }, to) => {
  const address = new URL(to.url)
  address.hostname = `tarvello.${address.hostname}`
  address.search = String(new URLSearchParams({ apri: url, menu: titolo }))
  return `${to.shop.app_icona}[]${titolo}: ${address}`
})
