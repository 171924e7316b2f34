import { run } from '../kernel/actions'
import { dismissDialog, openDialogs } from '../kernel/dialogs'
import { DOMErrorHandler } from '../kernel/errorLog'
import { host } from '../kernel/host'
import { emit } from '../kernel/signals'
import { state } from '../kernel/state'
import { linkAction } from '../kernel/textActions'
import { followBrowserBack } from '../nav/browserBack'
import { closeCover, isCovered } from '../nav/cover'
import { closeLayer, layerDepth } from '../nav/layer'
import { closeTopPopup, openViews } from '../nav/modal'
import { currentPage } from '../nav/page'
import { pagesBack, pressBack } from '../nav/pages'
import { ancora_j } from '../nav/scroll'
import { forwardKeys } from '../nav/stack'
import { followWriting } from '../nav/written'
import { fetchIconsWhenNamed } from './icons'

const isHeldBack = () => state.blockingLayer || state.blockingLoader > 0

/** What lies on top goes first. Answers whether there was anything, or something that takes no press now. */
const closeTop = () => dismissDialog() || closeCover() || isHeldBack() || closeLayer() || closeTopPopup()

/** The device's back button. */
function onBack() {
  if (closeTop()) return
  const page = currentPage()
  if (state.EXECUTE_APRI_BRICIOLA) pressBack()
  page?.customBackButtonHandler()
  if (!state.FORCE_SKIP_APRI_BRICIOLA) state.EXECUTE_APRI_BRICIOLA = true
}

/** Roughly, with a label over the field. */
const HEADERS = 160

function onKeyboard(keyboardHeight: number) {
  if (keyboardHeight) state.KEYBOARD_HEIGHT = keyboardHeight
  document.documentElement.style.setProperty('--keyboard-h', `${keyboardHeight}px`)
  // The keyboard must not cover what is being written, nor what sends it where there is room for both.
  const field = document.activeElement
  const button = field?.closest('form')?.querySelector('[type=submit]')
  const height = Number(button?.getBoundingClientRect().bottom) - Number(field?.getBoundingClientRect().top)
  if (height < state.SCREEN_H - state.KEYBOARD_HEIGHT - HEADERS) button?.scrollIntoView({ block: 'nearest' })
  field?.scrollIntoView({ block: 'nearest' })
}

/** A browser has a back of its own, which does what the arrow on screen does. */
const listenToBrowser = () =>
  followBrowserBack(
    () => openDialogs() + Number(isCovered()) + layerDepth() + openViews() + pagesBack(),
    () => closeTop() || pressBack(),
  )

function listenToDevice() {
  const device = host()
  if (!device) return listenToBrowser()
  device.on('back', onBack)
  device.on('resume', () =>
    setTimeout(() => {
      currentPage()?.customOnResumeHandler()
      void emit('resumed')
    }),
  )
  device.on('keyboardWillShow', event => {
    onKeyboard(event.keyboardHeight)
    currentPage()?.customKeyboardShowHandler(event)
  })
  device.on('keyboardWillHide', () => {
    onKeyboard(0)
    currentPage()?.customKeyboardHideHandler()
  })
  window.addEventListener('error', ({ message, filename, lineno }) => {
    // A size that changes twice in one frame is seen to in the next: browsers report it, but nothing is wrong.
    if (!message.startsWith('ResizeObserver loop')) DOMErrorHandler(message, filename, lineno)
  })
  window.addEventListener('unhandledrejection', ({ reason }) => DOMErrorHandler(reason))
}

/** The second tap of a double tap must not answer what the first one has brought up under the finger. */
function dropStrayTaps() {
  let tapped: EventTarget | null
  function drop(event: MouseEvent) {
    const target = (event.target as Element).closest('button, a, [role]') ?? event.target
    if (event.detail < 2) tapped = target
    else if (target !== tapped) {
      event.preventDefault()
      event.stopImmediatePropagation()
    }
  }
  // Its press alone would take the focus out of a field that has just opened.
  document.addEventListener('mousedown', drop, true)
  document.addEventListener('click', drop, true)
}

/** In place of a picture that does not come, browsers show a broken one. Where it has a name, that is worth reading. */
function hideMissingPictures() {
  function onEnd({ type, target }: Event) {
    if (!(target instanceof HTMLImageElement) || target.alt) return
    target.hidden = type === 'error'
    // Hidden, it would never come into view, should it get another address.
    if (target.hidden) target.loading = 'eager'
  }
  document.addEventListener('error', onEnd, true)
  document.addEventListener('load', onEnd, true)
}

export function listen() {
  hideMissingPictures()
  dropStrayTaps()
  listenToDevice()
  forwardKeys()
  followWriting()
  void fetchIconsWhenNamed()
  // Keys must not reach what a layer covers; a dialog above the layer keeps them.
  document.addEventListener(
    'keydown',
    event => {
      if (!isHeldBack() || (event.target as Element).closest?.('dialog')) return
      event.preventDefault()
      event.stopImmediatePropagation()
    },
    true,
  )
  document.addEventListener('keydown', event => {
    if (event.key !== 'Escape' || (event.target as Element).closest?.('dialog')) return
    // Else the key would also close the question that it has just opened.
    if (closeLayer() || closeTopPopup()) event.preventDefault()
  })
  // A followed link would leave the app.
  document.addEventListener('click', event => {
    const href = (event.target as Element).closest?.('a[href]')?.getAttribute('href')
    if (!href) return
    event.preventDefault()
    if (href.startsWith('#')) return ancora_j(href)
    const azione = linkAction(href)
    if (azione) run(azione)
  })
}
