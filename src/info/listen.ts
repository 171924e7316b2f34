/*
 * After the start, opens the guide if it is due, then calls `dati_offline` under `host()`.
 */
import { host } from '../kernel/host'
import { on } from '../kernel/signals'
import { haveToShowGuide } from './greeting'

on('started', async () => {
  if (haveToShowGuide()) void (await import('./guide')).carica_guida_introduttiva()
  if (host()) void (await import('./offline')).dati_offline()
})
