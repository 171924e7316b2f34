import { defineComponent, type PropType } from 'vue'
import { useSlides } from '../widgets/slides'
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
    const { box, size, draw } = useSlides(pictures.length, count, at => (
      <button type="button" aria-label={name} onClick={() => zoom_image(pictures[at], name)}>
        <img src={pictures[at]} alt="" />
      </button>
    ))
    return () => {
      const { perView, height } = size()
      return (
        <div ref={box} class="ware-pictures" style={{ height: `${height}px` }}>
          {draw(pictures.length > perView ? 'dots' : undefined)}
        </div>
      )
    }
  },
})
