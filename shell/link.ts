import type { Host } from '../host/types'

const KEY = 'link'

/** A link may hold a sign-in, so it crosses a reload of the page only in protected form. */
export async function carryLink({ secrets }: Host, link: string) {
  if (link) sessionStorage.setItem(KEY, await secrets.protect(link))
}

export async function carriedLink({ secrets }: Host) {
  const stored = sessionStorage.getItem(KEY)
  sessionStorage.removeItem(KEY)
  return stored ? secrets.reveal(stored).catch(() => '') : ''
}
