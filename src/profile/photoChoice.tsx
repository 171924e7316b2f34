import type Cropper from 'cropperjs'
import { defineComponent, onBeforeUnmount, onMounted, ref, shallowRef } from 'vue'
import { rullino_foto, scatta_foto } from '../kernel/device'
import { iconfirm, nessunServizio } from '../kernel/dialogs'
import { capitalize } from '../kernel/format'
import { l } from '../kernel/texts'
import { innerStep, setInnerStep } from '../nav/page'
import { Pulsante } from '../widgets/pulsante'

/** Devices give the bare data of a picture. */
export const asPicture = (data: string) => (data.startsWith('data:') ? data : `data:image/jpeg;base64,${data}`)

type Choice = {
  /** The third button: it takes the picture away, or nothing. */
  third: 'elimina' | 'elimina_foto' | 'annulla'
  /** What happens when the question is dismissed. */
  dismissal?: 'album' | 'nothing'
}

/**
 * Lets the customer take a photo or choose one. Answers the picture's data address, "" when it is to be deleted, and
 * nothing when all stays as it is.
 */
export async function choosePhoto({ third, dismissal = 'album' }: Choice): Promise<string | undefined> {
  const buttons = [l.scatta_foto, l.scegli_foto_esistente, capitalize(l[third])]
  const dismiss = dismissal === 'nothing' ? l.annulla : undefined
  const { answer, dismissed } = await iconfirm(l.scegli_un_opzione, { title: l.imposta_foto, buttons, dismiss })
  if (dismissed && dismiss) return undefined
  if (answer === 2) return third === 'annulla' ? undefined : ''
  const data = await (answer === 1 ? scatta_foto() : rullino_foto())
  return data && asPicture(data)
}

/** The photo of a customer has the same size everywhere. */
const [WIDTH, HEIGHT] = [194, 229]

/** What the frame holds, less its border. */
function cut(image: HTMLImageElement, { x, y, width, height }: Cropper.Data): string {
  const canvas = document.createElement('canvas')
  canvas.width = WIDTH
  canvas.height = HEIGHT
  canvas.getContext('2d')?.drawImage(image, x, y, width - 5, height - 5, 0, 0, WIDTH, HEIGHT)
  return canvas.toDataURL('image/png')
}

/** Lets the customer pick a part of a picture. `onConfirm` gets it as a data address; the button waits for its end. */
export const PhotoCrop = defineComponent({
  props: {
    picture: { type: String, required: true },
    onConfirm: { type: Function as unknown as () => (photo: string) => unknown, required: true },
    onCancel: { type: Function as unknown as () => () => unknown, required: true },
  },
  setup(props) {
    const box = ref<HTMLElement>()
    const image = ref<HTMLImageElement>()
    const cropper = shallowRef<Cropper>()
    let hasGone = false
    // The owner may draw itself anew, with another function.
    const cancel = () => props.onCancel()
    // It takes the place of a form that may have been scrolled.
    onMounted(() => {
      box.value?.scrollIntoView({ block: 'center' })
      setInnerStep(cancel)
    })
    onBeforeUnmount(() => {
      hasGone = true
      if (innerStep() === cancel) setInnerStep(undefined)
      cropper.value?.destroy()
    })

    async function start() {
      const { Cropper } = await import('./cropper')
      if (hasGone || !image.value || cropper.value) return
      const ready = new Cropper(image.value, {
        // The frame stays, and a finger moves the picture behind it; two make it larger.
        aspectRatio: 105 / 124,
        autoCropArea: 1,
        viewMode: 3,
        dragMode: 'move',
        cropBoxMovable: false,
        cropBoxResizable: false,
        guides: false,
        center: false,
        highlight: false,
        // Browsers turn pictures the right way up by themselves.
        checkOrientation: false,
        toggleDragModeOnDblclick: false,
        ready: () => {
          cropper.value = ready
        },
      })
    }
    function fail() {
      props.onCancel()
      void nessunServizio()
    }
    const confirm = () => image.value && cropper.value && props.onConfirm(cut(image.value, cropper.value.getData()))

    return () => (
      <div ref={box} class="photo-crop">
        <div class="photo-crop-frame">
          {!cropper.value && <p role="status">{l.caricamento_in_corso}</p>}
          <img ref={image} src={props.picture} alt="" onLoad={() => start().catch(fail)} onError={fail} />
        </div>
        <div class="photo-crop-buttons">
          <button type="button" class="cancel" aria-label={l.annulla} onClick={props.onCancel}>
            <i class="fa fa-times" />
          </button>
          {cropper.value && (
            <Pulsante class="confirm" aria-label={l.conferma} azione={confirm}>
              <i class="fa fa-check" />
            </Pulsante>
          )}
        </div>
      </div>
    )
  },
})
