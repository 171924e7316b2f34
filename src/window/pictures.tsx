import { defineComponent, type PropType, ref } from 'vue'
import { getInnerW } from '../kernel/metrics'
import { state } from '../kernel/state'
import { Carousel } from '../widgets/carousel'
import { usePlay } from '../widgets/play'
import { slideSize } from '../widgets/slideSize'
import { zoom_image } from '../widgets/viewer'
import './detail.css'

/** The pictures of a product, side by side where there is room. A tap shows one on the whole screen. */
export const ProductPictures = defineComponent({
  props: {
    pictures: { type: Array as PropType<string[]>, required: true },
    /** How many the server has named: their number decides how large they are. */
    count: { type: Number, required: true },
    name: { type: String, required: true },
  },
  setup({ pictures, count, name }) {
    const index = ref(0)
    const size = () => slideSize(count, getInnerW(), state.IMAGES_RATIO)
    const box = usePlay(() => {
      const last = pictures.length - size().perView
      index.value = index.value < last ? index.value + 1 : 0
    })
    const panel = (at: number) => (
      <button type="button" aria-label={name} onClick={() => zoom_image(pictures[at], name)}>
        <img src={pictures[at]} alt="" />
      </button>
    )
    return () => {
      const { perView, height } = size()
      return (
        <div ref={box} class="ware-pictures" style={{ height: `${height}px` }}>
          <Carousel
            panel={panel}
            count={pictures.length}
            perView={perView}
            index={index.value}
            onMoved={at => {
              index.value = at
            }}
            slideMs={200}
            marks={pictures.length > perView ? 'dots' : undefined}
            lazy
          />
        </div>
      )
    }
  },
})
