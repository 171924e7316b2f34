import { recordOf, zeltoServerGet } from '../kernel/jsonApi'
import { currentPage } from '../nav/page'
import { redirect } from '../nav/pages'
import { NavigationService } from '../nav/stack'
import { readTotemConfig, totemSettings } from './runtime'

export const getTotemConfig = async () => readTotemConfig(recordOf(await zeltoServerGet('out/totem/config')))

const RETRY_MS = 10_000

/** Nobody may come by who tries again; whoever has, orders already. Answers how to stop that. */
export function startAnewWhenBack() {
  const stop = () => clearInterval(timer)
  const startAnew = () => (NavigationService.stack.length ? stop() : location.reload())
  const timer = setInterval(() => getTotemConfig().then(startAnew, console.warn), RETRY_MS)
  return stop
}

/** The screen on which every order begins. */
export async function openFirstScreen() {
  const before = currentPage()
  await redirect(totemSettings().action ?? '')
  // Else a message stands in its place.
  if (!currentPage() || currentPage() === before) startAnewWhenBack()
}
