import { defineComponent, nextTick, onBeforeUnmount, onMounted, ref, type VNodeChild } from 'vue'
import { on } from '../kernel/signals'
import { state } from '../kernel/state'
import { l } from '../kernel/texts'
import { wait } from '../kernel/util'
import { focusView, type ModalView } from '../nav/modal'
import { wantsNoMotion } from '../nav/scroll'
import { postponeTotemUsageTimeout } from './idle'
import { getTotemBannerClass } from './runtime'

const SLIDE_MS = 500

/** So far somebody has pulled down what she reaches only there. Every screen begins like that then. */
let pulled = 0
let customer = 0
on('customerGone', () => {
  pulled = 0
  customer++
})
/** A list that bounces has not been pulled. */
const LEAST = 100

/**
 * Room above what scrolls: who sits in a wheelchair pulls down what stands at the top, to where her hand is. At first
 * nobody sees it.
 */
export const Room = defineComponent(() => {
  const room = ref<HTMLElement>()
  const before = customer
  const endOfRoom = () => (room.value?.offsetTop ?? 0) + (room.value?.offsetHeight ?? 0)
  onMounted(() => room.value?.parentElement?.scrollTo({ top: endOfRoom() - pulled, behavior: 'instant' }))
  onBeforeUnmount(() => {
    // Her screens close after she has gone.
    if (before !== customer) return
    const way = endOfRoom() - (room.value?.parentElement?.scrollTop ?? 0)
    pulled = way > LEAST ? way : 0
  })
  return () => <div ref={room} class="totem-room" />
})

// biome-ignore lint/suspicious/noExplicitAny: the compiler asks for it where a class is made out of another
type AnyView = abstract new (...params: any[]) => ModalView

/** The same view as it stands in a kiosk: it covers everything, comes up from below, and can be closed at its top. */
export function TotemModal<V extends AnyView>(Base: V) {
  abstract class Totem extends Base {
    static isTotem = true
    override isTotemModal = true
    override isFullScreen = true
    /** Steps of the order have ways on and back of their own. */
    skipCloseButton = false
    /** Nobody is there yet. */
    disableAutomaticTimerPostpone = false

    /** What back does where there is nothing to go back to. */
    inPlaceOfBack?(): unknown

    override beforeLeaving(options: { isReturning: boolean }) {
      if (!options.isReturning || !this.inPlaceOfBack) return super.beforeLeaving(options)
      void this.inPlaceOfBack()
      throw new Error('it stays')
    }

    override async showModal() {
      await this.live(this.onShowing())
      if (!this.disableAutomaticTimerPostpone) postponeTotemUsageTimeout()
      state.blockingLayer = true
      this.shown = true
      await nextTick()
      await wait(wantsNoMotion() ? 0 : SLIDE_MS)
      state.blockingLayer = false
      await focusView()
      void this.begin()
    }

    /** It has its own. */
    protected override wayOut() {
      return undefined
    }

    override draw(): VNodeChild {
      const body = <div class="totem-body">{super.draw()}</div>
      if (this.skipCloseButton) return body
      return [
        <Room />,
        <button type="button" class={['totem-close', getTotemBannerClass()]} onClick={this.goBack}>
          <i class="fa fa-times" /> {l.chiudi}
        </button>,
        body,
      ]
    }

    /** What stands at the top, not everybody can reach. */
    override footer(): VNodeChild {
      const footer = super.footer()
      return this.skipCloseButton ? footer : [this.backButton(), footer]
    }

    /** The end of what is typed or scanned. */
    formSteps(confirm: () => unknown, text = l.conferma) {
      return (
        <div class="totem-steps">
          {this.backButton()}
          <button type="button" class="pulsante" onClick={() => confirm()}>
            {text}
          </button>
        </div>
      )
    }

    backButton() {
      return (
        <button type="button" class="pulsante secondario totem-back" onClick={this.goBack}>
          {l.go_back}
        </button>
      )
    }
  }
  return Totem
}

const made = new Map<unknown, unknown>()

/** What the app opens, as the kiosk shows it. */
export function inKiosk<C>(view: C): C {
  if ((view as { isTotem?: boolean }).isTotem) return view
  if (!made.has(view)) made.set(view, TotemModal(view as unknown as AnyView))
  return made.get(view) as C
}

/** The kiosk has a view of its own in the place of this one. */
export const replaceView = (ordinary: unknown, own: unknown) => void made.set(ordinary, own)
