import type { Host } from '../types'

const LOOK_EVERY = 100

/** The in-app browser is a window of its own. A page of another origin can report its address with `postMessage`. */
export const openBrowser: Host['browser']['open'] = (url, _options, on) => {
  const opened = window.open(url, '_blank', 'popup,width=390,height=844')
  if (!opened) return null
  let address = ''
  const report = (found: string) => {
    if (found === address || found === 'about:blank') return
    address = found
    on.start(found)
  }
  const listen = ({ source, data }: MessageEvent) => {
    if (source === opened && typeof data?.address === 'string') report(data.address)
  }
  report(new URL(url, document.baseURI).href)
  window.addEventListener('message', listen)
  const timer = setInterval(() => {
    if (opened.closed) {
      clearInterval(timer)
      window.removeEventListener('message', listen)
      on.exit()
      return
    }
    try {
      report(opened.location.href)
    } catch {
      // a page of another origin
    }
  }, LOOK_EVERY)
  return { close: () => opened.close() }
}
