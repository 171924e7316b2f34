import { recordOf, zeltoServerGet } from '../kernel/jsonApi'
import { currentPage } from '../nav/page'
import { redirect } from '../nav/pages'
import { readTotemConfig, type TotemConfig, totemSettings } from './runtime'

export const getTotemConfig = async () =>
  readTotemConfig(recordOf(await zeltoServerGet<TotemConfig>('out/totem/config')))

const RETRY_MS = 10_000

/** Nobody may come by who tries again. Answers how to stop that. */
export function startAnewWhenBack() {
  const timer = setInterval(() => getTotemConfig().then(() => location.reload(), console.warn), RETRY_MS)
  return () => clearInterval(timer)
}

/** The screen on which every order begins. */
export async function openFirstScreen() {
  const before = currentPage()
  await redirect(totemSettings().action ?? '')
  // Else a message stands in its place.
  if (!currentPage() || currentPage() === before) startAnewWhenBack()
}
