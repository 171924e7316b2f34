import { defineComponent, nextTick, shallowReactive, TransitionGroup, type VNodeChild } from 'vue'
import { PopupPosition } from '../kernel/enums'
import { state } from '../kernel/state'
import { deepClone } from '../kernel/util'
import { Screen } from './areas'
import { NavigationService, type PopResult } from './stack'
import { transition } from './transition'
import { View } from './view'

/** Each view lies above those built before it. */
let modalCount = 50
const FIRST_ORDER = 800

async function withLoader<T>(work: () => T | Promise<T>): Promise<T> {
  state.blockingLoader = true
  try {
    return await work()
  } finally {
    state.blockingLoader = false
  }
}

/**
 * A screen that covers the content area and is stacked over the page by `NavigationService`. Its hooks run in the order
 * in which they stand here; those that may return a promise are waited for.
 */
export abstract class ModalView<P extends object = object> extends View {
  autoManageBriciola = true
  /** Covers the screen from its very top and leaves by sliding down. */
  isFullScreen = false
  isTotemModal = false
  shown = false
  leaving = false
  readonly currentModalCount = modalCount++

  constructor(readonly params: P) {
    super()
  }

  onBuilding(): void | Promise<void> {}
  onBuilt() {}
  onShowing(): void | Promise<void> {}
  onShown(): void | Promise<void> {}
  onHiding(): void | Promise<void> {}
  onReShowing() {}
  /** A rejection keeps the view open. */
  beforeLeaving(): void | Promise<void> {}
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
  goBack() {
    return NavigationService.isLeaving ? undefined : NavigationService.pop()
  }

  async initModalView() {
    await this.onBuilding()
    this.onBuilt()
  }

  async showModal() {
    await withLoader(() => this.onShowing())
    this.shown = true
    await nextTick()
    void this.onShown()
  }

  async destroy(options: { isReturning: boolean }): Promise<PopResult> {
    const result = await this.onLeaving(options)
    this.end()
    this.onLeft()
    return result
  }
}

const ModalLayer = defineComponent({
  props: { view: { type: Object as () => ModalView, required: true } },
  setup({ view }) {
    return () => (
      <section
        class={['modal-view', 'colore', { 'full-screen': view.isFullScreen, leaving: view.leaving }]}
        style={{ zIndex: FIRST_ORDER + view.currentModalCount }}
        hidden={!view.shown}
      >
        <div class="content">
          <Screen draw={view.content} />
        </div>
        <Screen draw={() => drawFooter(view)} />
      </section>
    )
  },
})

function drawFooter(view: ModalView) {
  const footer = view.footer()
  return footer && <div class="footer">{footer}</div>
}

export const ModalViews = () => (
  <TransitionGroup name={`page-${transition.direction}`} css={transition.direction !== 'no'}>
    {() =>
      NavigationService.stack.map(({ viewInstance }) => (
        <ModalLayer key={viewInstance.currentModalCount} view={viewInstance} />
      ))
    }
  </TransitionGroup>
)

type PopupOptions<R> = {
  popupPosition?: number
  openingAnimationTime?: number
  closingAnimationTime?: number
  confirmCallback?(result: R | false): void
}

const popups = shallowReactive<PopupModalView<object, unknown>[]>([])

/** A sheet that slides in over a shaded screen. It never enters the history: back closes it, and nothing else. */
export abstract class PopupModalView<P extends object = object, R = unknown> extends View {
  readonly popupId = modalCount++
  readonly params: P
  readonly options: Required<PopupOptions<R>>
  open = false
  private answered = false

  constructor(params?: P, options: PopupOptions<R> = {}) {
    super()
    this.params = deepClone(params ?? ({} as P))
    this.options = {
      popupPosition: PopupPosition.bottom,
      openingAnimationTime: 400,
      closingAnimationTime: 400,
      confirmCallback: () => {},
      ...options,
    }
  }

  onBuilding(): void | Promise<void> {}
  onBuilt() {}
  onShowing(): void | Promise<void> {}
  onShown(): void | Promise<void> {}
  onLeaving(): void | Promise<void> {}
  onLeft() {}

  async showPopup() {
    await this.onBuilding()
    this.onBuilt()
    await withLoader(() => this.onShowing())
    popups.push(this as never)
    await nextTick()
    requestAnimationFrame(() => {
      this.open = true
    })
    await new Promise(resolve => setTimeout(resolve, this.options.openingAnimationTime))
    await this.onShown()
  }

  /** Only the first answer counts. */
  async leave(result: R | false) {
    if (this.answered) return
    this.answered = true
    this.open = false
    await new Promise(resolve => setTimeout(resolve, this.options.closingAnimationTime))
    await this.onLeaving()
    this.end()
    popups.splice(popups.indexOf(this as never), 1)
    this.onLeft()
    this.options.confirmCallback(result)
  }

  closePopup() {
    return this.leave(false)
  }
}

/** Closes the popup on top. Answers whether there was one. */
export function closeTopPopup(): boolean {
  const top = popups.at(-1)
  void top?.closePopup()
  return !!top
}

const PopupLayer = defineComponent({
  props: { popup: { type: Object as () => PopupModalView, required: true } },
  setup({ popup }) {
    const { popupPosition, openingAnimationTime, closingAnimationTime } = popup.options
    return () => (
      <div
        class={['popup-shade', { open: popup.open, top: popupPosition === PopupPosition.top }]}
        style={{
          zIndex: FIRST_ORDER + popup.popupId,
          '--slide': `${popup.open ? openingAnimationTime : closingAnimationTime}ms`,
        }}
      >
        <div class="popup-sheet" role="dialog" aria-modal="true">
          <Screen draw={popup.content} />
        </div>
      </div>
    )
  },
})

export const Popups = defineComponent(
  () => () => popups.map(popup => <PopupLayer key={popup.popupId} popup={popup as PopupModalView} />),
)
