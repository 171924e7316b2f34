import type { Host } from './types'

const KEY = 'link'

/** Loads the page again. The link that opened the app may hold a sign-in, so it crosses only in protected form. */
export async function startAnew(host?: Pick<Host, 'secrets'>, link = '') {
  try {
    if (host && link) sessionStorage.setItem(KEY, await host.secrets.protect(link))
  } catch {
    // The link is lost, the start is not.
  }
  location.reload()
}

export async function carriedLink({ secrets }: Pick<Host, 'secrets'>) {
  const stored = sessionStorage.getItem(KEY)
  sessionStorage.removeItem(KEY)
  return stored ? secrets.reveal(stored).catch(() => '') : ''
}
