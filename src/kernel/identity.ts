import { readFromDisk, writeToDisk } from './disk'
import { host } from './host'
import { state } from './state'
import { readKey, writeKey } from './storage'

/** Browsers all share one id here; `getAndSaveDeviceUuid` tells them apart. */
export const device_uuid = () => host()?.device.uuid ?? 'web'

export const device_platform = (): 'Android' | 'iOS' =>
  host()?.device.platform ?? (/android/i.test(globalThis.navigator?.userAgent) ? 'Android' : 'iOS')

const KEPT = 'currentDeviceUuid'
let made = ''

/** The id of this installation: of the device, or of the browser, which makes and keeps one. */
export function getAndSaveDeviceUuid(): string {
  const device = host()
  if (device) return device.device.uuid
  const known = state.MAIN_REQUEST.forcedDeviceUuid || readKey(KEPT) || made
  if (known) return known
  made = randomUuid()
  writeKey(KEPT, made)
  return made
}

/** By this id a shop knows what somebody without an account has ordered: a browser that is killed must not forget it. */
export async function keepDeviceUuid() {
  const onDisk = await readFromDisk<string>(KEPT).catch(() => undefined)
  if (onDisk && !readKey(KEPT)) writeKey(KEPT, onDisk)
  getAndSaveDeviceUuid()
  const uuid = readKey(KEPT)
  if (uuid && uuid !== onDisk) await writeToDisk(KEPT, uuid).catch(console.warn)
}

/** `crypto.randomUUID` is missing on pages without https. */
export function randomUuid(): string {
  const bytes = crypto.getRandomValues(new Uint8Array(16))
  bytes[6] = (bytes[6] & 0x0f) | 0x40
  bytes[8] = (bytes[8] & 0x3f) | 0x80
  return Array.from(bytes, byte => byte.toString(16).padStart(2, '0'))
    .join('')
    .replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-')
}

/** Whether this device is registered as a kiosk. */
export const isInstalledTotemModeEnabled = () => readKey('totem') === '1' || !!state.MAIN_REQUEST.installedTotem
export const isTotemModeEnabled = () => !!state.MAIN_REQUEST.totem || isInstalledTotemModeEnabled()
