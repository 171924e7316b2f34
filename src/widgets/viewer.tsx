/*
 * Shows pictures in a layer over the whole screen, one at a time in a carousel, and lets each be
 * zoomed and moved. `zoom_image` brings its input into one form and opens the layer with a
 * `Viewer`. The viewer holds the index of the current picture, which keys and swipes both set, and
 * tells each `Zoomable` whether it is in view. A `Zoomable` leaves the zooming to Panzoom, learns
 * the scale from its events, and reports single taps back to the viewer, which then shows or hides
 * the controls.
 */
import type { PanzoomEventDetail, PanzoomObject } from '@panzoom/panzoom'
import { defineComponent, onBeforeUnmount, onMounted, type PropType, ref, Transition, watch } from 'vue'
import { host } from '../kernel/host'
import { plainText } from '../kernel/markup'
import { on } from '../kernel/signals'
import { l } from '../kernel/texts'
import { hideLayer, showLayer } from '../nav/layer'
import { arrowStep, Carousel } from './carousel'

type Picture = { src: string; descrizione?: string }

/**
 * Also how long every single tap waits, since only then is it sure that no second one follows.
 */
const DOUBLE_TAP_MS = 250
const CLOSE_UP = 2.5

/** One picture, as large as the screen allows. Fingers, wheel, double tap and the keys + and - zoom it. */
export const Zoomable = defineComponent({
  props: {
    src: { type: String, required: true },
    alt: { type: String, required: true },
    inView: { type: Boolean, required: true },
    onTap: { type: Function as PropType<() => void>, required: true },
  },
  setup(props) {
    const block = ref<HTMLElement>()
    const isLoaded = ref(false)
    const isZoomed = ref(false)
    // Undefined until the library has arrived, and for good if it cannot be loaded: hence the `?.`
    // wherever it is used.
    let zoom: PanzoomObject | undefined
    let tap: ReturnType<typeof setTimeout> | undefined
    let tapped = 0
    let pressed = { x: 0, y: 0 }

    onMounted(async () => {
      document.addEventListener('keydown', onKeydown)
      try {
        const { default: Panzoom } = await import('@panzoom/panzoom')
        // The picture may have been unmounted during the import. Its cleanup has then run already,
        // and nothing would destroy a zoom made now.
        if (!block.value) return
        zoom = Panzoom(block.value, {
          minScale: 1,
          maxScale: 5,
          step: 0.5,
          contain: 'outside',
          panOnlyWhenZoomed: true,
          cursor: '',
          touchAction: '',
          // Panzoom's own handler prevents the default of the event and stops it from bubbling.
          // This empty one lets it through to the carousel, which needs it for swipes.
          handleStartEvent: () => {},
        })
      } catch (error) {
        // Without it the pictures can still be looked at.
        console.warn(error)
      }
    })
    // A tap still waiting for its double must not toggle the controls after the picture is gone.
    onBeforeUnmount(() => {
      document.removeEventListener('keydown', onKeydown)
      clearTimeout(tap)
      zoom?.destroy()
    })
    // Held to its frame, a picture whose last zoom is still being drawn would stay larger.
    const whole = (animate = false) => zoom?.reset({ animate, contain: undefined })
    // A picture that is left goes back to its whole size, so that it is not found zoomed on
    // return.
    watch(
      () => props.inView,
      inView => !inView && whole(),
    )
    // What `on` returns is run at unmount. Position and scale belonged to the old size of the
    // frame, so they are dropped.
    onBeforeUnmount(on('resized', () => whole()))

    // The listener sits on the document, and every mounted picture has one: `inView` lets only the
    // current one answer.
    function onKeydown({ key }: KeyboardEvent) {
      if (props.inView && key === '+') zoom?.zoomIn()
      if (props.inView && key === '-') zoom?.zoomOut()
    }

    function onWheel(event: WheelEvent) {
      // The rest of a turn must not zoom what is already on its way out.
      if (!props.inView) return
      // Sideways it moves to the next picture.
      const isSwipe = !isZoomed.value && Math.abs(event.deltaX) > Math.abs(event.deltaY)
      // Once zoomed, a sideways turn is no swipe any more and goes to Panzoom too.
      if (!isSwipe) zoom?.zoomWithWheel(event)
    }

    function onClick(event: MouseEvent) {
      // The end of a drag.
      if (Math.hypot(event.clientX - pressed.x, event.clientY - pressed.y) > 10) return
      // The second tap of a pair cancels the first one's timer, so a double tap never toggles the
      // controls.
      clearTimeout(tap)
      const isDouble = event.timeStamp - tapped < DOUBLE_TAP_MS
      // Taps at 1000 and 1200 ms are 200 apart and make a double. Back at 0, a third at 1300
      // counts as a first one again, not as another double.
      tapped = isDouble ? 0 : event.timeStamp
      if (isDouble) zoomTo(event)
      else tap = setTimeout(props.onTap, DOUBLE_TAP_MS)
    }

    function zoomTo({ clientX, clientY }: MouseEvent) {
      // On a zoomed picture a double tap leads back to the whole. Below this line the scale is
      // therefore about 1, which the sums rely on.
      if (isZoomed.value || !block.value) return whole(true)
      const { left, top, width, height } = block.value.getBoundingClientRect()
      // The distance of the tap from the picture's middle, at the scale to come: 100 px to the
      // right of it gives x = 250. It makes the zoom close in on the tapped spot instead of the
      // middle.
      const focal = { x: (clientX - left - width / 2) * CLOSE_UP, y: (clientY - top - height / 2) * CLOSE_UP }
      zoom?.zoom(CLOSE_UP, { animate: true, focal })
    }

    return () => (
      <div
        ref={block}
        class={['zoomable', { zoomed: isZoomed.value }]}
        onPointerdown={event => {
          // Kept for `onClick`, which tells a drag from a tap by the way covered since then.
          pressed = { x: event.clientX, y: event.clientY }
        }}
        // Two fingers never swipe.
        onTouchstart={event => event.touches.length > 1 && event.cancelable && event.preventDefault()}
        onWheel={onWheel}
        onClick={onClick}
        {...{
          onPanzoomchange: (event: CustomEvent<PanzoomEventDetail>) => {
            // The whole picture may measure a hair more than 1.
            isZoomed.value = event.detail.scale > 1.01
          },
        }}
      >
        <img
          class={['zoomable_img_element', { loaded: isLoaded.value }]}
          src={props.src}
          alt={props.alt}
          draggable={false}
          onLoad={() => {
            isLoaded.value = true
          }}
        />
      </div>
    )
  },
})

const Viewer = defineComponent({
  props: { pictures: { type: Array as PropType<Required<Picture>[]>, required: true } },
  // `pictures` is taken out of the props once, so a list passed later would not be seen.
  setup({ pictures }) {
    const gallery = ref<HTMLElement>()
    const current = ref(0)
    const hasControls = ref(true)

    function zoom_image_toggle_done() {
      hasControls.value = !hasControls.value
    }

    function onKeydown(event: KeyboardEvent) {
      const step = arrowStep(event)
      if (event.defaultPrevented) return
      // There is no picture before the first or after the last, so a step beyond either end finds
      // undefined and is ignored.
      if (pictures[current.value + step]) current.value += step
    }
    // The keys are heard on the gallery itself, so it needs the focus from the start; its
    // `tabindex` of -1 makes that possible.
    onMounted(() => gallery.value?.focus())

    return () => (
      <div ref={gallery} id="zoom_gallery" tabindex={-1} onKeydown={onKeydown}>
        <Carousel
          count={pictures.length}
          index={current.value}
          onMoved={index => {
            current.value = index
          }}
          slideMs={200}
          lazy
          marks="count"
          panel={index => (
            <Zoomable
              {...{ id: `zoomable_img_${index}` }}
              src={pictures[index].src}
              alt={pictures[index].descrizione}
              inView={index === current.value}
              onTap={zoom_image_toggle_done}
            />
          )}
        />
        <Transition name="fade">
          {() =>
            hasControls.value && (
              <div class="zoom_image_toggle">
                <button type="button" id="zoom_image_done" aria-label={l.chiudi} onClick={close}>
                  <i class="fa fa-times" />
                </button>
                <p id="zoom_image_descrizione" class="picture-caption" aria-live="polite">
                  {pictures[current.value].descrizione}
                </p>
              </div>
            )
          }
        </Transition>
      </div>
    )
  },
})

const close = () => hideLayer('fade')

/** Shows one picture, or several to swipe through, on the whole screen. */
export function zoom_image(images: string | Picture | (string | Picture)[], descrizione = '') {
  // A single image and a list, strings and objects, all end up as one flat list of objects. The
  // common `descrizione` serves only those that bring none of their own.
  const list = [images].flat().map(image => (typeof image === 'string' ? { src: image } : image))
  const pictures = list.map(picture => ({
    src: picture.src,
    descrizione: plainText(picture.descrizione ?? descrizione),
  }))
  // The viewer reads the caption of the current picture without a check, so it must not open on an
  // empty list.
  if (!pictures.length) return Promise.resolve()
  try {
    // Anything else than a text field gets the focus back afterwards.
    if (document.activeElement?.matches('input, textarea')) host()?.closeKeyboard()
  } catch (error) {
    // Trouble with the keyboard must not keep the pictures from opening.
    console.warn(error)
  }
  return showLayer({ draw: () => <Viewer pictures={pictures} />, close }, 'fade')
}
