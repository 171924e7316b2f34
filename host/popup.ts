import type { Host } from './types'

const LOOK_EVERY = 500

/** A browser window whose pages are followed. One of another origin can only report its address, with `postMessage`. */
export const openPopup: Host['browser']['open'] = (url, options, on) => {
  const opened = window.open(url, '_blank', options)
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
  // It may have slipped behind another window, and what waits for it takes no other tap.
  const bringBack = () => opened.focus()
  window.addEventListener('click', bringBack)
  const end = () => {
    clearInterval(timer)
    window.removeEventListener('click', bringBack)
    window.removeEventListener('message', listen)
  }
  const timer = setInterval(() => {
    if (opened.closed) {
      end()
      on.exit()
      return
    }
    try {
      report(opened.location.href)
    } catch {
      // a page of another origin
    }
  }, LOOK_EVERY)
  return {
    close() {
      end()
      opened.close()
    },
  }
}
