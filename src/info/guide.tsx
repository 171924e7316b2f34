/*
 * Shows the welcome guide as a modal dialog over the page. Opening sets the shared `guide` value
 * and the cover at once, so a preloader is seen while the pictures load; they are then put into
 * the same value, and the dialog draws itself again. Closing clears both and notes the guide as
 * seen.
 */
import { defineComponent, onMounted, onUnmounted, ref, shallowRef } from 'vue'
import { logo_path } from '../kernel/files'
import { capitalize } from '../kernel/format'
import { nocache } from '../kernel/http'
import { state } from '../kernel/state'
import { l, option } from '../kernel/texts'
import { setCover } from '../nav/cover'
import { focusPage } from '../nav/page'
import { arrowStep, Carousel } from '../widgets/carousel'
import { loadGallery, photosOf } from './gallery'
import { noteGuideSeen } from './greeting'

/** Its pictures are missing while they are on their way. */
const guide = shallowRef<{ pictures?: string[] }>()

/** Greets with the shop's welcome pictures, over everything else, until the customer skips them. */
export async function carica_guida_introduttiva() {
  const opened = { pictures: undefined }
  guide.value = opened
  setCover({ draw: () => <Guide />, close: nascondi_guida_introduttiva })
  const pictures = await welcomePictures(option('gallery_guida'))
  // The customer may have closed the guide during the wait, or it may have been opened anew. Only
  // the opening that is still current takes the pictures; otherwise a late answer would fill a
  // guide that is gone.
  if (guide.value === opened) guide.value = { pictures }
}

/**
 * Serves the button, the cover and the dialog's own close event, which Escape sets off too. The
 * guide counts as seen only from here on, not from its opening.
 */
export function nascondi_guida_introduttiva() {
  guide.value = undefined
  setCover()
  noteGuideSeen()
}

async function welcomePictures(alias: string): Promise<string[]> {
  // A failed load becomes an empty list, for which the logo is shown; without the catch the
  // preloader would stay.
  const gallery = await loadGallery(alias, 'cms.php').catch(() => undefined)
  return gallery ? (await photosOf(alias, gallery)).map(({ shown }) => shown) : []
}

function colour(name: string) {
  const value = option(name)
  return /^[0-9a-f]{6}$/i.test(value) ? `#${value}` : undefined
}

const Picture = defineComponent({
  props: { src: { type: String, required: true } },
  setup(props) {
    const waits = ref(true)
    // Called on an error too, or the preloader would turn forever beside a broken picture.
    const end = () => {
      waits.value = false
    }
    return () => [waits.value && <div class="preloader" />, <img src={props.src} alt="" onLoad={end} onError={end} />]
  },
})

const Guide = defineComponent(() => {
  const box = ref<HTMLDialogElement>()
  const index = ref(0)
  onMounted(() => {
    box.value?.showModal()
    // Else the focus would mark the button that skips the guide.
    box.value?.focus()
  })
  onUnmounted(focusPage)

  function onKeydown(event: KeyboardEvent) {
    // With three pictures `last` is 2, and a step to 3 is cut back to 2. An empty list gives -1,
    // which the outer bound lifts to 0.
    const last = (guide.value?.pictures?.length ?? 1) - 1
    // The carousel hears the arrow keys only while it has the focus itself.
    if (event.target === box.value) index.value = Math.max(0, Math.min(last, index.value + arrowStep(event)))
  }

  function content() {
    const pictures = guide.value?.pictures
    if (!pictures) return <div class="preloader" />
    if (!pictures.length) return <img src={nocache(logo_path(), 1)} alt="" />
    return (
      <Carousel
        count={pictures.length}
        panel={at => <Picture src={pictures[at]} />}
        index={index.value}
        onMoved={at => {
          index.value = at
        }}
        slideMs={200}
        marks="dots"
        lazy
      />
    )
  }

  return () => (
    <dialog
      ref={box}
      id="initSlide"
      aria-label={state.GRUPPO?.nome_gruppo}
      style={{ background: colour('gallery_guida_colore'), '--marker': colour('gallery_guida_marker') }}
      tabindex={-1}
      onKeydown={onKeydown}
      onClose={nascondi_guida_introduttiva}
    >
      <button type="button" id="salta_guida" onClick={nascondi_guida_introduttiva}>
        <span id="lang_skip">{capitalize(l.salta)}</span>
        <i class="fa fa-angle-right" />
      </button>
      {content()}
    </dialog>
  )
})
