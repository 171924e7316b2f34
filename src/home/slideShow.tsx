import { defineComponent, type PropType, type VNodeChild } from 'vue'
import { state } from '../kernel/state'
import { useSlides } from '../widgets/slides'

export type Slide = {
  picture: string
  /** Of its corners, in pixels. */
  radius?: number
  /** The ground of a picture that does not fill its slide. */
  isOnBlack?: boolean
  caption: VNodeChild
  open?(): unknown
}

/** Pictures that lead somewhere, each with its caption under it. */
export const SlideShow = defineComponent({
  props: {
    slides: { type: Array as PropType<Slide[]>, required: true },
    /** How many entries the server has named: their number decides how large the slides are. */
    count: { type: Number, required: true },
  },
  setup({ slides, count }) {
    const captionId = (at: number) => `sliderEventi_testo_${at}`
    function panel(at: number) {
      const { picture, radius, isOnBlack, open } = slides[at]
      const image = <img src={picture} alt="" style={{ borderRadius: radius === undefined ? '' : `${radius}px` }} />
      const look = ['slide', { black: isOnBlack }]
      return open ? (
        <button type="button" class={look} aria-labelledby={captionId(at)} onClick={open}>
          {image}
        </button>
      ) : (
        <div class={look} role="img" aria-labelledby={captionId(at)}>
          {image}
        </div>
      )
    }
    const { box, index, size, draw } = useSlides(slides.length, count, panel)

    return () => {
      const { perView, height } = size()
      return (
        <div ref={box} class="home-slides" style={{ '--slides': perView, '--shape': 1 / state.IMAGES_RATIO }}>
          <div id="sliderEventi" style={{ height: `${height}px` }}>
            {draw()}
          </div>
          {/* All of them take their room, so that nothing moves below. The slides are read out by them. */}
          <div id="sliderEventi_testo" aria-hidden="true">
            {slides.map(({ caption, open }, at) => {
              const column = at - index.value
              const isShown = column >= 0 && column < perView
              return (
                <div
                  id={captionId(at)}
                  class={{ shown: isShown }}
                  style={{ gridColumn: isShown ? column + 1 : 1 }}
                  onClick={open}
                >
                  {caption}
                </div>
              )
            })}
          </div>
        </div>
      )
    }
  },
})
