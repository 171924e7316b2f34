/*
 * Sends the device's latitude and longitude to the server, asking for permission first on iOS when
 * no answer is stored.
 */
import { device_platform } from '../kernel/identity'
import { webserviceAsync } from '../kernel/legacy'
import { readKey, writeKey } from '../kernel/storage'
import { getCurrentPosition, showLocationPermissionPrompt } from '../widgets/geo'

const PERMISSION = 'location_permission'
const AGAIN_MS = 5_000

/** Tells the shop where the device is, until it knows. */
export async function sendCurrentPosition() {
  if (device_platform() === 'iOS' && !['ok', 'no'].includes(readKey(PERMISSION) ?? '')) {
    await showLocationPermissionPrompt()
    writeKey(PERMISSION, 'ok')
  }
  const position = await getCurrentPosition().catch(() => undefined)
  // Without a position the attempt ends here, with no further try set.
  if (!position) return
  const { latitude, longitude } = position.coords
  const answer = await webserviceAsync('current_position.php', { latitude, longitude }, { json: true }).catch(
    () => null,
  )
  // A failed request gives null, which Object turns into an empty record, so it is tried again
  // too.
  if (Object(answer?.responseJSON).message !== 'ok') setTimeout(sendCurrentPosition, AGAIN_MS)
}
