/*
 * Decides whether the welcome guide is due, and notes under a key for each shop's pid that it has
 * been seen.
 */
import { state } from '../kernel/state'
import { readKey, writeKey } from '../kernel/storage'
import { option } from '../kernel/texts'

const seenKey = () => `guida_introduttiva_aperta${state.GRUPPO?.pid}`
export const noteGuideSeen = () => writeKey(seenKey(), '1')

/** Whoever comes by a link wants to see its page. */
export function haveToShowGuide() {
  const alias = option('gallery_guida')
  // With "sempre" the stored mark is not even read.
  const isNew = option('gallery_guida_mostra') === 'sempre' || readKey(seenKey()) !== '1'
  return !!alias && alias !== '0' && isNew && !state.MAIN_REQUEST.apri
}
