import type { Host } from './types'

const LOOK_EVERY = 500

/**
 * A browser window whose pages are followed. One of another origin can only report its address, with `postMessage`. It
 * talks to an empty frame: a page can lead away the window that has opened it.
 */
export const openPopup: Host['browser']['open'] = (url, options, on) => {
  const name = `popup${Date.now()}`
  const opened = window.open('', name, options)
  if (!opened) return null
  const frame = document.createElement('iframe')
  frame.hidden = true
  document.body.append(frame)
  const opener = frame.contentWindow as Window
  let address = ''
  const report = (found: string) => {
    if (found === address || found === 'about:blank') return
    address = found
    on.start(found)
  }
  opener.addEventListener('message', ({ source, origin, data }: MessageEvent) => {
    if (source === opened && String(data?.address).startsWith(`${origin}/`)) report(data.address)
  })
  const first = new URL(url, document.baseURI).href
  opener.open(first, name)
  report(first)
  // It may have slipped behind another window, and what waits for it takes no other tap.
  const bringBack = () => opened.focus()
  const bringBackByKey = ({ key }: KeyboardEvent) => [' ', 'Enter'].includes(key) && bringBack()
  window.addEventListener('click', bringBack)
  window.addEventListener('keydown', bringBackByKey, true)
  const end = () => {
    clearInterval(timer)
    window.removeEventListener('click', bringBack)
    window.removeEventListener('keydown', bringBackByKey, true)
    frame.remove()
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
      opened.close()
      end()
    },
  }
}
