const HOUR_MS = 3_600_000
const hour = Math.floor(Date.now() / HOUR_MS) * HOUR_MS

/**
 * Keeps every cache away from a request. Pictures are `persistent`: who starts the app again within the hour, on a poor line
 * perhaps, does not wait for them again.
 */
export const nocache = (address: string, persistent?: 1): string =>
  address && `${address}${address.includes('?') ? '&' : '?'}var=${persistent ? hour : Date.now()}`

/** A shop replaces a picture under its old address, and servers let browsers keep it for weeks. */
export const freshPicture = (address: string) =>
  /^https?:/i.test(address) && !address.includes('var=') ? nocache(address, 1) : address
