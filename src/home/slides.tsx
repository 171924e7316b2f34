/*
 * Chooses by a content name what stands at the top of the home: the customer's card, a store's
 * presentation or a slide show. The promise of `sliderOf` resolves to a draw function once the
 * data is there; when it rejects, `readSlider` goes on to its next content.
 */
import type { VNodeChild } from 'vue'
import { apri_ext } from '../kernel/browserFlow'
import { Markup } from '../kernel/markup'
import { state } from '../kernel/state'
import { exception, sameId } from '../kernel/util'
import { cardSlides } from './cardSlides'
import { carica_eventi, carica_offerte_prodotti, carica_slider_centrale } from './slideContent'
import { SlideShow } from './slideShow'

/** The last store of this id counts. */
function presentation(id: string) {
  const store = state.GRUPPO?.negozi?.findLast(store => sameId(store.id, id))
  const link = (icon: string, address: string, value?: string) =>
    value && (
      <button type="button" aria-label={value} onClick={() => apri_ext(address + value)}>
        <i class={`fa fa-${icon}`} />
      </button>
    )
  // An unknown id leaves `store` undefined; the box is still drawn, but without buttons, as `link`
  // gives none for a missing value.
  return () => (
    <div id="presentazione" class="home-slides scheda">
      <Markup tag="p" text={store?.descrizione} />
      <div>
        {link('phone', 'tel:', store?.telefono)}
        {link('envelope', 'mailto:', store?.email)}
      </div>
    </div>
  )
}

const readSlides = (content: string) =>
  content === 'eventi'
    ? carica_eventi()
    : content === 'offerte_prodotti'
      ? carica_offerte_prodotti()
      : carica_slider_centrale(content)

/** Draws what the shop has chosen for the top of its home. */
export async function sliderOf(content: string): Promise<() => VNodeChild> {
  if (content === '0') return cardSlides
  if (content.startsWith('presentazione')) return presentation(content.replace('presentazione:', ''))
  const { slides, count } = await readSlides(content)
  // Tests the slides, not `count`: three entries without pictures count 3 but leave nothing to
  // show.
  if (!slides.length) throw exception()
  return () => <SlideShow slides={slides} count={count} />
}
