import type { Azione } from '../kernel/actions'
import { htmlAlert } from '../kernel/dialogs'
import { decoded } from '../kernel/query'
import { list, optional, record, text, words } from '../kernel/records'
import { state } from '../kernel/state'
import { option } from '../kernel/texts'
import type { AreaRecord, LinkRecord } from '../kernel/types'
import { isExecutable, isYes, parseJson } from '../kernel/util'

const getAreaConfig = (area: string): AreaRecord | undefined => state.GRUPPO?.opzioni?.appAreas?.[area]

/** An area without a record may be used everywhere. */
export function canAppUse(area: string): boolean {
  const config = getAreaConfig(area)
  return !config || (state.EMULATORE ? config.enable_in_web_app : config.enable_in_app)
}

export const onlyInApp = () =>
  `Per entrare nel fantastico mondo di ${state.GRUPPO?.app_nome} e provare questa funzionalità e tante altre scarica l'app`

/** A refusal shows the shop's message; `ko` does not wait for it to be read. */
export function checkIfAppCanUseAndShowMessage(area: string, ko?: () => unknown): boolean {
  if (canAppUse(area)) return true
  void htmlAlert(getAreaConfig(area)?.errorMessage[state.LANGUAGE] || onlyInApp())
  if (isExecutable(ko)) ko()
  return false
}

const readLink = record<LinkRecord>({
  url: text,
  url_ext: text,
  descrizione: optional(words),
  remoto: text,
  img: text,
  colore: text,
})

/** The links that an option holds as the JSON text of a list. */
export const listOption = <T extends LinkRecord>(name: string) =>
  list(link => link && readLink(link))(parseJson(option(name))).filter(Boolean) as T[]

/** The tiles of the home screen: a visitor's, or a signed-in customer's. */
export const homeTiles = () => listOption<LinkRecord>(state.LOGIN ? 'collegamenti_home_loggato' : 'collegamenti_home')

/** The title that the home tiles give to a page, whatever its query; the last tile counts. */
export function area2titolo(page: string): string {
  const name = page.split('.html')[0]
  const tile = homeTiles().findLast(({ url }) => url?.includes('.html') && url.split('.html')[0] === name)
  return tile?.descrizione ?? ''
}

/** For a page that is opened without a title, as by a link: what its tile calls it, else the shop's name. */
export function titleOfPage(url: string): string | undefined {
  const tiles = homeTiles()
  const [page] = url.split('?', 1)
  const tile = tiles.find(tile => tile.url === url) ?? tiles.find(tile => tile.url === page)
  return tile?.descrizione || state.GRUPPO?.nome_gruppo
}

/** What a tap on a home tile or a category does. */
export function url2Area({ url, url_ext, remoto, descrizione }: LinkRecord): Azione {
  if (url_ext) return { do: 'external', url: decoded(url_ext) }
  if (!url || url === 'tag_card') return { do: 'none' }
  if (url === 'offerte.html') return { do: 'flyer' }
  if (url.includes('logout.html')) return { do: 'logout' }
  return { do: 'page', url, title: descrizione, remote: isYes(remoto) }
}
