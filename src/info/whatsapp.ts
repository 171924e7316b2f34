import { apri_ext } from '../kernel/browserFlow'
import { host } from '../kernel/host'
import { device_platform } from '../kernel/identity'
import { webservice_componi } from '../kernel/legacy'

/** Opens a chat with a prepared text; without a number the customer chooses the contact. */
export function apriWhatsapp(phone = '', text = '') {
  const number = phone.replace(/[^\d+]/g, '')
  if (host() && device_platform() !== 'Android')
    // The system's browser remembers the addresses that it has opened: none may hold the customer's token.
    return apri_ext(
      webservice_componi('whatsapp_share.php', { text, phone: number, buttonText: 'Invia', token: undefined }),
    )
  const query = [text && `text=${encodeURIComponent(text)}`, number && `&phone=${encodeURIComponent(number)}`]
  apri_ext(`whatsapp://send?${query.filter(Boolean).join('')}`)
}
