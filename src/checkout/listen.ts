import { watch } from 'vue'
import { cartRecord } from '../cart/record'

// Whoever has a dish in her cart wants to order it soon, perhaps with a poor connection.
watch(
  () => !!cartRecord.cart?.items.length,
  hasDishes => hasDishes && import('./checkout').catch(() => {}),
)
