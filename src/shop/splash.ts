import { host } from '../kernel/host'
import { state } from '../kernel/state'
import { wantsNoMotion } from '../nav/scroll'

const FADE_MS = 1000

/** Fades out what covers the app while it starts: the shell's splash, or the loading page of the web version. */
export async function removeSplash() {
  host()?.hideSplash()
  const covers = ['splash', 'morvik-initial-loader'].map(id => document.getElementById(id)).filter(cover => !!cover)
  if (!covers.length) return
  const duration = wantsNoMotion() ? 0 : FADE_MS
  const fades = covers.map(cover => {
    // What already shows through can be tapped.
    cover.style.pointerEvents = 'none'
    return cover.animate({ opacity: 0 }, { duration, fill: 'forwards' }).finished
  })
  await Promise.allSettled(fades)
  for (const cover of covers) cover.remove()
}

/** The home page is there: the loader's watchdog rests, and actions from outside no longer have to wait. */
export function reportLoaded() {
  state.LOAD_COMPLETE = true
  if (window.shell) window.shell.loadComplete = true
}
