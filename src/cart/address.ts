import type { Address } from './types'

/** An address in one line, as people and maps read it. */
export function fullAddress({ road, houseNumber, postalCode, city, province }: Address): string {
  const street = [road, houseNumber].filter(Boolean).join(' ')
  const town = [postalCode, city, province && `(${province})`].filter(Boolean).join(' ')
  return [street, town].filter(Boolean).join(', ')
}
