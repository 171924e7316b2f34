/** The domains in their order: each imports only the folders before it. Only its `services` may ask all of them. */
export const DOMAINS = [
  'common',
  'map',
  'shop',
  'devices',
  'server',
  'people',
  'card',
  'coupons',
  'prizes',
  'desk',
  'restaurant',
  'window',
  'content',
]
