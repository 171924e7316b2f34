import type { Instance } from '../../server/registry'
import { legacy } from '../../service'
import type { Account } from '../accounts'
import { belongTo, type Phone, phones } from '../phones'

/** One that belongs to somebody only she tells of. */
const phoneOf = (uuid: string | undefined, who: Account | undefined, to: Instance): Phone | undefined =>
  phones(to).find(phone => uuid && phone.uuid === uuid && (!phone.customer || phone.customer === who?.id))

legacy('push_register.php', 'anybody', ({ push_token, consenso, uuid }, to, who) => {
  const phone = phones(to).find(one => one.token === push_token)
  if (!phone) return 'no_token'
  phone.uuid = uuid
  phone.isAllowed = consenso === '1'
  belongTo(phone, who?.id as string | undefined)
  return 'ok'
})

/** A device that has not registered yet tells it again: the app does so until it hears "ok". */
const confirm = (phone?: Phone) => ({ message: phone ? 'ok' : 'no_token' })

legacy('notifica_visualizzata.php', 'anybody', ({ id_notifica = '', uuid }, to, who) => {
  const phone = phoneOf(uuid, who, to)
  phone?.read.add(id_notifica)
  return confirm(phone)
})

legacy('current_position.php', 'anybody', ({ latitude = '', longitude = '', uuid }, to, who) => {
  const phone = phoneOf(uuid, who, to)
  if (phone) phone.place = { latitude, longitude }
  return confirm(phone)
})

/** Lets the shop send its notifications to this device first. */
legacy('imposta_test_device.php', 'anybody', ({ pid, uuid }, to, who) => {
  if (pid !== to.shop.pid) return 'ko'
  const phone = phoneOf(uuid, who, to)
  if (!phone) return 'no_token'
  phone.isForTests = true
  return 'ok'
})
