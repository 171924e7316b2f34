import {
  defineComponent,
  nextTick,
  onBeforeUnmount,
  onMounted,
  ref,
  shallowReactive,
  TransitionGroup,
  type VNodeChild,
} from 'vue'
import { PopupPosition } from '../kernel/enums'
import { isInstalledTotemModeEnabled } from '../kernel/identity'
import { isPlain } from '../kernel/metrics'
import { on } from '../kernel/signals'
import { state } from '../kernel/state'
import { deepClone, wait } from '../kernel/util'
import { bar } from './bar'
import { isLayerShown } from './layer'
import { isOpening, openingView, whileOpening } from './opening'
import { currentPage, focusPage } from './page'
import { Screen } from './places'
import { NavigationService, type PopResult, type Stacked } from './stack'
import { slide_view, transition } from './transition'
import { View } from './view'

/** Each view lies above those built before it. */
let modalCount = 50

/**
 * A screen that covers the content area and is stacked over the page by `NavigationService`. Its hooks run in the order
 * in which they stand here; those that may return a promise are waited for.
 */
export abstract class ModalView<P extends object = object> extends View {
  /** Covers the screen from its very top and leaves by sliding down. */
  isFullScreen = false
  isTotemModal = false
  /** In a kiosk it lies on the plain colour of the theme. */
  isTextureOnly = false
  shown = false
  leaving = false
  readonly currentModalCount = modalCount++

  constructor(readonly params: P) {
    super()
  }

  onBuilding(): void | Promise<void> {}
  onBuilt() {}
  onShowing(): void | Promise<void> {}
  onHiding(): void | Promise<void> {}
  onReShowing() {}
  /** A rejection keeps the view open. `isReturning` tells that back was pressed. */
  beforeLeaving(_options: { isReturning: boolean }): void | Promise<void> {}
  /** Its result goes to whoever closed the view. */
  onLeaving(_options: { isReturning: boolean }): PopResult | Promise<PopResult> {
    return undefined
  }
  onLeft() {}
  onResize() {}
  onKeyDown?(keyCode: number, character: string | null): void

  footer(): VNodeChild {
    return undefined
  }

  /** For the view's own close buttons. */
  async goBack() {
    if (!NavigationService.isLeaving) await NavigationService.pop({ restoreBreadcrumb: true })
  }

  protected override wayOut() {
    return this.isFullScreen ? this.goBack : undefined
  }

  async initModalView() {
    await this.live(this.onBuilding())
    this.onBuilt()
  }

  async showModal(doTransition: boolean) {
    await this.live(this.onShowing())
    if (doTransition) slide_view('left')
    this.shown = true
    await nextTick()
    void this.begin()
  }

  async destroy(options: { isReturning: boolean }): Promise<PopResult> {
    try {
      return await this.onLeaving(options)
    } finally {
      this.end()
      this.onLeft()
    }
  }
}

/** A view that asks for a text begins in its field. */
const beginOf = (box?: HTMLElement | null) => box?.querySelector<HTMLElement>('[autofocus]') ?? box

/** What was blocked for a moment has lost the focus. */
export async function focusView() {
  await nextTick()
  if (document.activeElement === document.body)
    beginOf(document.querySelector<HTMLElement>('.modal-view:not([inert])'))?.focus({ preventScroll: true })
}

/** Keys and screen readers follow what opens, and come back to where they were. */
export function useFocus() {
  const box = ref<HTMLElement>()
  const before = document.activeElement
  onMounted(() => {
    // The content may have chosen a better place.
    if (!box.value?.contains(document.activeElement)) beginOf(box.value)?.focus({ preventScroll: true })
  })
  onBeforeUnmount(async () => {
    await nextTick()
    // A text field would bring the keyboard up again.
    if (before instanceof HTMLElement && before.matches('button, [readonly]')) before.focus({ preventScroll: true })
    focusPage()
  })
  return box
}

const shownViews = () => NavigationService.stack.map(entry => entry.viewInstance).filter(view => view.shown)

/** What lies under a view or a popup can be neither reached by keys nor read out. */
const isAllCovered = () => isLayerShown() || popups.length > 0
export const isPageCovered = () => isAllCovered() || isOpening() || shownViews().length > 0
/** The way back stays free while a view is on its way. */
export const isHeaderCovered = () => isAllCovered() || !!shownViews().at(-1)?.isFullScreen

export const screenOnTop = (): View | undefined => popups.at(-1) ?? shownViews().at(-1) ?? currentPage()

/** How many views and popups back closes, one after the other. */
export function openViews(): number {
  const views = NavigationService.stack.map(entry => entry.viewInstance as View)
  const open = new Set(views.concat(popups.filter(popup => !popup.answered)))
  const next = openingView()
  if (next) open.add(next)
  return open.size - Number(NavigationService.isLeaving)
}

/** The screen on top waits for what it shows, or a new one is on its way. */
export const isLoading = () => state.mainLoader || isOpening() || !!screenOnTop()?.loads

/** `load` of the screen on top, for services that several screens share. */
export const loadHere = <T,>(promise: Promise<T>): Promise<T> => screenOnTop()?.load(promise) ?? promise

/** The view or page whose title stands in the breadcrumb. */
export const screenUnderHeader = () => shownViews().findLast(view => !view.isFullScreen) ?? currentPage()

/** The class of the ground that a view lies on. */
function groundOf({ isTextureOnly }: Stacked) {
  if (isPlain()) return 'white-background'
  return isTextureOnly && isInstalledTotemModeEnabled() ? '' : 'texture-background'
}

const ModalLayer = defineComponent({
  props: { view: { type: Object as () => Stacked, required: true } },
  setup({ view }) {
    const box = useFocus()
    return () => (
      <section
        ref={box}
        tabindex={-1}
        aria-labelledby="briciola_label"
        class={['modal-view', 'colore', groundOf(view), { 'full-screen': view.isFullScreen, leaving: view.leaving }]}
        style={{ zIndex: view.currentModalCount, '--page-top': `${bar.bottom}px` }}
        inert={isAllCovered() || isOpening(view) || shownViews().at(-1) !== view}
      >
        <div class="content">
          <Screen draw={view.draw} />
        </div>
        <Screen draw={() => drawFooter(view)} />
      </section>
    )
  },
})

function drawFooter(view: Stacked) {
  const footer = view.footer()
  return footer && <div class="footer">{footer}</div>
}

export const ModalViews = () => (
  <TransitionGroup name={`page-${transition.direction}`} css={transition.direction !== 'no'}>
    {() => shownViews().map(view => <ModalLayer key={view.currentModalCount} view={view} />)}
  </TransitionGroup>
)

type PopupOptions<R> = {
  popupPosition?: number
  openingAnimationTime?: number
  closingAnimationTime?: number
  /** For popups that draw a heading. */
  title?: string
  hideCloseButton?: boolean
  confirmCallback?(result: R | false): void
}

const popups = shallowReactive<PopupModalView<object, unknown>[]>([])

/** A sheet that slides in over a shaded screen. It never enters the history: back closes it, and nothing else. */
export abstract class PopupModalView<P extends object = object, R = unknown> extends View {
  readonly popupId = modalCount++
  readonly params: P
  readonly options: Required<PopupOptions<R>>
  open = false
  answered = false

  constructor(params?: P, options: PopupOptions<R> = {}) {
    super()
    this.params = deepClone(params ?? ({} as P))
    this.options = {
      popupPosition: PopupPosition.bottom,
      openingAnimationTime: 400,
      closingAnimationTime: 400,
      title: '',
      hideCloseButton: false,
      confirmCallback: () => {},
      ...options,
    }
  }

  onBuilding(): void | Promise<void> {}
  onBuilt() {}
  onShowing(): void | Promise<void> {}
  onLeaving(): void | Promise<void> {}
  onLeft() {}

  protected override wayOut() {
    return this.closePopup
  }

  private async build() {
    await this.live(this.onBuilding())
    this.onBuilt()
    await this.live(this.onShowing())
  }

  async showPopup() {
    await whileOpening(this, this.build, () => this.options.confirmCallback(false))
    if (this.answered) return
    popups.push(this as never)
    await nextTick()
    requestAnimationFrame(() => {
      this.open = true
    })
    await wait(this.options.openingAnimationTime)
    await this.begin()
  }

  /** Shows the popup, and resolves with its answer; false when it was closed without one. */
  ask(): Promise<R | false> {
    return new Promise((resolve, reject) => {
      this.options.confirmCallback = resolve
      this.showPopup().catch(reject)
    })
  }

  /** Only the first answer counts. */
  async leave(result: R | false) {
    if (this.answered) return
    this.answered = true
    this.open = false
    await wait(this.options.closingAnimationTime)
    try {
      await this.onLeaving()
    } finally {
      this.end()
      const at = popups.indexOf(this as never)
      if (at >= 0) popups.splice(at, 1)
      this.onLeft()
    }
    this.options.confirmCallback(result)
  }

  closePopup() {
    return this.leave(false)
  }

  /** Another page takes the place of the one that it covers. */
  giveWay(): Promise<unknown> {
    return this.closePopup()
  }
}

/** Closes the popup on top. Answers whether there was one. */
export function closeTopPopup(): boolean {
  const top = popups.at(-1)
  void top?.closePopup()
  return !!top
}

// A popup asks for the screen that it covers.
on('pageOpening', () => {
  for (const popup of popups) void popup.giveWay()
})

const PopupLayer = defineComponent({
  props: { popup: { type: Object as () => PopupModalView, required: true } },
  setup({ popup }) {
    const box = useFocus()
    const name = ref<string>()
    onMounted(() => {
      name.value = box.value?.querySelector('h2')?.textContent
    })
    const { popupPosition, openingAnimationTime, closingAnimationTime } = popup.options
    return () => (
      <div
        class={['popup-shade', { open: popup.open, top: popupPosition === PopupPosition.top }]}
        style={{
          zIndex: popup.popupId,
          '--slide': `${popup.open ? openingAnimationTime : closingAnimationTime}ms`,
        }}
      >
        <div
          ref={box}
          class="popup-sheet"
          role="dialog"
          aria-modal="true"
          aria-label={name.value}
          tabindex={-1}
          inert={isLayerShown() || popups.at(-1) !== (popup as unknown)}
        >
          <Screen draw={popup.draw} />
        </div>
      </div>
    )
  },
})

export const Popups = defineComponent(
  () => () => popups.map(popup => <PopupLayer key={popup.popupId} popup={popup as PopupModalView} />),
)
