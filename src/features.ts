/** The features in their order: each imports only the folders before it. A new one has its line here. */
export const FEATURES = [
  'customer',
  'profile',
  'access',
  'info',
  'card',
  'notifications',
  'push',
  'coupons',
  'prizes',
  'home',
  'cart',
  'catalogue',
  'orders',
  'checkout',
  'kiosk',
]
