import { nextTick, ref } from 'vue'
import type { Azione } from '../kernel/actions'
import { run } from '../kernel/actions'
import { iconfirm, iconfirmPromise, openDialogs } from '../kernel/dialogs'
import { env } from '../kernel/env'
import { DOMErrorHandler } from '../kernel/errorLog'
import { capitalize } from '../kernel/format'
import { host } from '../kernel/host'
import { isConnected, nocache } from '../kernel/http'
import { device_platform, isInstalledTotemModeEnabled } from '../kernel/identity'
import { decoded, partPeople, qstring2array } from '../kernel/query'
import { answers, emit } from '../kernel/signals'
import { state } from '../kernel/state'
import { l } from '../kernel/texts'
import type { HistoryEntry, PageEntry } from '../kernel/types'
import { deepClone } from '../kernel/util'
import {
  bar,
  executeOnLeaveCallbacks,
  hideBriciola,
  mostra_solo_header,
  nascondi_header,
  setLabel,
  shorten,
  showBriciola,
} from './bar'
import { startWebAnew } from './browserBack'
import { layer_opaco_hide } from './dimmer'
import { keepTyped } from './kept'
import { LATE, loadPage, lookFor, type PageClass, STUCK } from './load'
import { giveUpOpening } from './opening'
import { currentPage, focusPage, innerStep, Page, setCurrentPage } from './page'
import { empty, place } from './places'
import { errorPage, noConnectionPage, successPage, updatePage } from './results'
import {
  forget,
  HOME,
  haveToHideBriciola,
  isModalEntry,
  isPageEntry,
  type ModalClass,
  NavigationService,
  type PopResult,
  resetCronologia,
  restoreTitle,
} from './stack'
import { type Direction, slide_view } from './transition'
import { writtenOver } from './written'

export interface OpenOptions {
  /** The id of the place; the content area when none is given. */
  luogo?: string
  salva_cronologia?: 'no'
  /** Adds a history entry even when the page is already on top. */
  force?: boolean
  transition_direction?: Direction
  /** For the opened page, which gets this very record again when it is reached by back. */
  requestObject?: Record<string, unknown>
  /** The entry whose place the page takes. */
  replaces?: HistoryEntry
  /** Treats the home page like any other for the breadcrumb. */
  ignoreHome?: boolean
}

const CONTENT = 'content'

/** Whoever has signed in has no way back to this form. */
const NEVER_KEPT = 'login_card.html'

/** Every place shows what was asked for last: whatever else comes late is dropped. */
let openings = 0
const latest = new Map<string, number>()

/** Answers whether something newer has been asked for since. */
function claim(luogo: string): () => boolean {
  const opening = ++openings
  latest.set(luogo, opening)
  return () => latest.get(luogo) !== opening
}

/** The page asked for has no history entry yet, or never gets one: back leads to the entry that is still on top. */
const isMissing = ref(false)

/** The label's title, for the page to be opened again with it; none when the page left the label as it was. */
let labelTitle: string | undefined

/** Opens a page. Resolves once it, or the page that tells of its failure, is on screen. */
export async function apri(opened: string, titolo?: string, given: OpenOptions = {}): Promise<void> {
  const { address: url, people } = partPeople(opened)
  const options = people ? { ...given, requestObject: { ...people, ...given.requestObject } } : given
  const { luogo = CONTENT, requestObject } = options
  if (luogo === CONTENT && answers('isHeldBack', url, titolo, requestObject).includes(true)) return
  const isLate = claim(luogo)

  layer_opaco_hide()
  readRequest(url, requestObject)
  const request = state.REQUEST
  state.ultima_area = url
  state.ultimo_luogo = luogo
  if (titolo) state.ultimo_titolo = titolo

  if (luogo === CONTENT) {
    const top = state.CRONOLOGIA.at(-1)
    isMissing.value = isPageEntry(top) && top.url !== url
    slide_view(options.transition_direction)
  }
  // What lies above the page keeps the focus.
  if (!openDialogs()) host()?.closeKeyboard()
  if (host()) mostra_solo_header()
  empty(luogo)
  state.mainLoader = true
  if (luogo === CONTENT) {
    leavePage()
    emit('pageOpening', url)
  }
  const loading = loadPage(url)
  titleFor(url, titolo, options.ignoreHome)

  let PageClass: Awaited<typeof loading>
  try {
    PageClass = await loading
  } catch (error) {
    console.error(error)
    // What is missing from the installed content comes with an update, for which there has to be a network.
    const isOnline = isConnected() && navigator.onLine
    const isSlow = error === LATE || error === STUCK
    const found = isOnline && !isSlow ? await lookFor(url) : 'unknown'
    if (isLate()) return
    if (found === 'missing') return updatePage(luogo)
    const retry = () => (error === STUCK && !host() ? startWebAnew() : apri(url, titolo, options))
    if (found === 'unknown') return noConnectionPage(luogo, retry)
    PageClass = found
  }
  if (isLate()) return
  state.mainLoader = false
  if (luogo === CONTENT) {
    isMissing.value &&= url === NEVER_KEPT
    scrollToStart()
    remember(url, titolo, options)
  }
  state.sharing_url = url
  if (titolo) state.sharing_titolo = capitalize(titolo)
  await show(luogo, PageClass, request, requestObject)
}

/** What is still sliding away stays where it was. */
function scrollToStart() {
  const scroller = document.getElementById('page-scroller')
  scroller?.style.setProperty('--scrolled', `${-scroller.scrollTop}px`)
  scroller?.scrollTo(0, 0)
}

/** Pages get the values of their address as they were before they were encoded. */
const readable = (request: Record<string, string>) =>
  Object.freeze(Object.fromEntries(Object.entries(request).map(([key, value]) => [key, decoded(value)])))

/** Puts a page on screen. One that fails says so in its place. */
async function show(
  luogo: string,
  PageClass: PageClass,
  request: Record<string, string>,
  requestObject: Record<string, unknown> = {},
) {
  try {
    const page = new PageClass(readable(request), requestObject)
    keepTyped(page)
    if (luogo === CONTENT) setCurrentPage(page)
    place(luogo, page.draw, page.end)
    await nextTick()
    void page.begin()
    // With what it takes off the screen, the page may have taken the focus.
    await nextTick()
    focusPage()
  } catch (error) {
    DOMErrorHandler(error)
    errorPage(luogo, l.servizio_non_disponibile)
  }
}

function readRequest(url: string, requestObject: Record<string, unknown> | null = null) {
  state.REQUEST = qstring2array(url)
  state.QUERY_STRING = url.includes('?') ? url.slice(url.indexOf('?') + 1) : ''
  state.REQUEST_OBJECT = requestObject
}

function leavePage() {
  executeOnLeaveCallbacks()
  setCurrentPage(undefined)
}

function remember(url: string, titolo: string | undefined, options: OpenOptions) {
  const { salva_cronologia, force, replaces, requestObject } = options
  if (replaces) forget(replaces)
  const top = state.CRONOLOGIA.at(-1)
  const isNew = force || !isPageEntry(top) || top.url !== url
  if (!isNew || salva_cronologia === 'no' || url === NEVER_KEPT) return
  // Nothing lies under the home page.
  if (url === HOME) state.CRONOLOGIA.filter(isPageEntry).forEach(forget)
  // A page without a title of its own goes by the one that it was opened under.
  state.CRONOLOGIA.push({ url, titolo: titolo || bar.label || undefined, requestObject })
}

/** The breadcrumb is set before the page has come. */
function titleFor(url: string, titolo = '', ignoreHome = false) {
  const isHome = url === HOME && !ignoreHome
  labelTitle = undefined
  if (!isHome) showBriciola()
  else if (state.APP_LITE || state.EMULATORE) return hideBriciola()
  const title = titolo || (bar.label ? '' : state.HOME_TITLE)
  if (!title) return
  labelTitle = isHome ? title : shorten(title)
  setLabel(labelTitle)
}

/** Opens a page of the server's page folder. */
export const apri_remoto = (url: string, titolo?: string, options?: OpenOptions) =>
  apri(env.ROOT_APP_REMOTA + url, titolo, options)

/** The same with one record, which is copied; `redirectMode` lets the page take the place of the one now shown. */
export function openPage(
  params: OpenOptions & { url: string; titolo?: string; remoto?: boolean; redirectMode?: boolean },
) {
  const { url, titolo, remoto, redirectMode, requestObject, ...options } = params
  const replaces = redirectMode ? state.CRONOLOGIA.at(-1) : undefined
  const open = remoto ? apri_remoto : apri
  return open(url, titolo, { ...options, replaces, requestObject: requestObject && deepClone(requestObject) })
}

/** Opens a page by its name alone; the home page comes back from the left, if anything was there before it. */
export function navigate(name: string, transition_direction?: Direction) {
  const home: Direction | undefined =
    name !== 'home' ? undefined : [HOME, ''].includes(state.ultima_area) ? 'no' : 'right'
  return apri(`${name}.html`, undefined, { transition_direction: transition_direction ?? home })
}

/** Puts a page into the last place, without a trace in the history. It gets the record of the one before it, or its own. */
export async function redirect(
  url: string,
  titolo?: string,
  requestObject = state.REQUEST_OBJECT ?? undefined,
): Promise<void> {
  const luogo = lastPlace()
  const isLate = claim(luogo)
  readRequest(url, requestObject)
  const request = state.REQUEST
  let PageClass: PageClass
  try {
    PageClass = await loadPage(url)
  } catch (error) {
    console.error(error)
    if (!isLate()) noConnectionPage(luogo, () => redirect(url, titolo))
    return
  }
  if (isLate()) return
  state.mainLoader = false
  if (titolo) {
    setLabel(titolo)
    state.ultimo_titolo = titolo
  }
  await show(luogo, PageClass, request, requestObject)
}

export const redirect_remoto = (url: string, titolo?: string) => redirect(env.ROOT_APP_REMOTA + url, titolo)

/** Opens the current page again, without a second entry. */
export async function ricarica(options: Pick<OpenOptions, 'salva_cronologia' | 'transition_direction'> = {}) {
  if (!state.ultima_area) return
  const top = state.CRONOLOGIA.at(-1)
  const requestObject = isPageEntry(top) ? top.requestObject : undefined
  await apri(state.ultima_area, labelTitle, { luogo: state.ultimo_luogo, requestObject, ...options })
}

/** How many pages back leads through, down to the home page. */
export const pagesBack = () => pagesBelow() + Number(!!innerStep())

function pagesBelow(): number {
  const pages = state.CRONOLOGIA.filter(isPageEntry).length
  if (!pages || isMissing.value) return pages
  // A message in place of the home page gives way to it.
  const isMessage = !currentPage() && !state.mainLoader
  return Math.max(pages - 1, Number(isMessage))
}

/** One step back: the view on top, else the page before this one; on the home page, out of the app. */
export async function apri_briciola({ skipAnimation = false } = {}): Promise<void> {
  const top = state.CRONOLOGIA.at(-1)
  const below = state.CRONOLOGIA.at(-2)
  if (!top) return
  if (state.VISIONE_WEB && isPageEntry(below) && below.url.includes('selforder_quick_start.html')) return
  if (isModalEntry(top)) return closeView(top, below, skipAnimation)
  if (isMissing.value) return reopen(top, skipAnimation)
  // A message may stand in the place of the home page: back takes only that away.
  if (top.url === HOME && host() && currentPage()) return leaveHome(skipAnimation)

  if (below) state.CRONOLOGIA.pop()
  else if (state.GRUPPO) resetCronologia()
  const entry = state.CRONOLOGIA.at(-1)
  if (isPageEntry(entry)) await reopen(entry, skipAnimation)
}

/** A press of back. While a screen is on its way out it does nothing: it would skip the next one. */
export function pressBack() {
  if (NavigationService.isLeaving || giveUpOpening()) return
  const close = NavigationService.getLast() ? undefined : innerStep()
  if (close) close()
  // Several presses may come at once: nothing is waited for unless there is a question.
  else if (NavigationService.getLast() || !hasWritten()) void apri_briciola()
  else void mayDiscard().then(may => void (may && apri_briciola()))
}

const reopen = (entry: PageEntry, skipAnimation: boolean) =>
  apri(entry.url, entry.titolo, {
    salva_cronologia: 'no',
    transition_direction: skipAnimation ? 'no' : 'right',
    requestObject: Object.assign(entry.requestObject ?? {}, { isReturning: true }),
  })

/** A page with fewer texts than that is written again in no time: a sign-in, or a search. */
const FORM = 3

/** Whether something would be lost with the screen on top, or with all of them. */
function hasWritten(everywhere = false): boolean {
  if (writtenOver(everywhere ? '.modal-view' : '.modal-view:not([inert])').length) return true
  if (NavigationService.getLast() && !everywhere) return false
  const texts = writtenOver('#content')
  // Where there was something before, it is her data.
  return texts.length >= FORM || texts.some(text => text.trim())
}

const mayDiscard = () => iconfirmPromise(l.discard_written)

/** Whether she gives up what she has written. She might believe that it has been taken over. */
export const mayLeaveAll = async () => !hasWritten(true) || (await mayDiscard())

async function closeView(top: HistoryEntry, below: HistoryEntry | undefined, skipAnimation: boolean) {
  // Whoever presses back twice must not find the view still there.
  if (hasWritten() && !(await mayDiscard())) return
  const open = NavigationService.stack.length
  let result: PopResult
  try {
    result = await NavigationService.pop({ isReturning: true, doTransition: !skipAnimation, popCronologia: false })
  } catch (reason) {
    // A view may refuse to be left.
    if (NavigationService.stack.length === open) return
    DOMErrorHandler(reason)
  }
  forget(top)
  if (isModalEntry(below)) {
    if (result?.restoreBreadcrumb) showBriciola()
    return
  }
  if (result?.restoreBreadcrumb !== false || haveToHideBriciola(below)) restoreTitle(below)
  currentPage()?.isReturningFromModalCallback()
}

async function leaveHome(skipAnimation: boolean) {
  if (!state.APP_LITE) return location.assign(new URL('portfolio.html', document.baseURI))
  if (device_platform() !== 'Android') {
    if (state.GRUPPO) await reopen({ url: HOME }, skipAnimation)
    return
  }
  const { answer } = await iconfirm(l.sicuri_uscire_app, { title: l.chiudi_app, buttons: [l.no, l.chiudi] })
  if (answer !== 1) host()?.exit()
}

/** Takes the page now shown out of the history and opens the one below it, under the view that comes in its place. */
async function softBackForNavigationService() {
  // Without a page below, the one shown stays: the history never runs empty.
  if (state.CRONOLOGIA.length > 1) state.CRONOLOGIA.pop()
  // Views may lie between the two.
  const below = state.CRONOLOGIA.findLast(isPageEntry)
  if (!below) return
  await apri(below.url, undefined, {
    salva_cronologia: 'no',
    transition_direction: 'no',
    ignoreHome: true,
    requestObject: Object.assign(below.requestObject ?? {}, { isReturning: false }),
  })
}

/** Lets a page address stand for a modal view: links, tiles and pushes open views like pages. */
export async function redirectToNavigationService<P extends object>(
  view: ModalClass<P>,
  params?: P,
  options: { doTransition?: boolean } = { doTransition: false },
) {
  state.mainLoader = false
  const title = state.ultimo_titolo
  await Promise.all([NavigationService.push(view, title, params, options), softBackForNavigationService()])
}

/** A page file that only opens a view: `export default modalPage(NotesModal, request => ({ id: request.id }))`. */
export const modalPage = <P extends object>(view: ModalClass<P>, params: (request: Record<string, string>) => P) =>
  class extends Page {
    override onShown() {
      return redirectToNavigationService(view, params(this.request as Record<string, string>))
    }
    content() {
      return undefined
    }
  }

/** A page file that only leads to the server's copy of another page, which gets its query. */
export const remotePage = (name: string) =>
  class extends Page {
    override onShown() {
      return redirect_remoto(nocache(`${name}.html?${state.QUERY_STRING}`))
    }
    content() {
      return undefined
    }
  }

const lastPlace = () => state.ultimo_luogo || CONTENT

/** Puts a page into a place of another page: no history, no title. */
export async function risultati(url: string, luogo: string) {
  const isLate = claim(luogo)
  const PageClass = await loadPage(url)
  if (!isLate()) await show(luogo, PageClass, qstring2array(url))
}
export const risultati_remoto = (url: string, luogo: string) => risultati(env.ROOT_APP_REMOTA + url, luogo)

/** A message takes the place of the page, and of one that is still on its way. */
function replacePage(luogo: string) {
  claim(luogo)
  if (luogo === CONTENT) leavePage()
}

export function success_text(
  text: string,
  options: { luogo?: string; onContinue?: Azione | (() => unknown); icon?: string } = {},
) {
  const { luogo = CONTENT, onContinue = { do: 'home' }, icon } = options
  replacePage(luogo)
  if (isInstalledTotemModeEnabled()) nascondi_header()
  successPage(luogo, text, typeof onContinue === 'function' ? onContinue : () => run(onContinue), icon)
}

/** With `leadsTo`, a button leads back: to the page whose place the message has taken, or to the one before it. */
export function error_text(text: string, luogo = CONTENT, leadsTo?: 'page' | 'before') {
  replacePage(luogo)
  isMissing.value ||= leadsTo === 'page'
  errorPage(luogo, text, leadsTo && (() => apri_briciola()))
}

/** May stand as the handler of a failure, which is no place. */
export const no_connection_text = (luogo?: unknown, retry: () => unknown = ricarica) =>
  noConnectionPage(typeof luogo === 'string' ? luogo : lastPlace(), retry)
export const update_text = () => updatePage(lastPlace())
export const errore_passaggioDati = () => error_text(l.servizio_non_disponibile)

/** Whether the device is online; with 1, a page that lets the user try again says that it is not. */
export function controlla_connessione(check?: 1): boolean {
  const online = isConnected()
  if (!online && check) no_connection_text()
  return online
}
