import type { VNodeChild } from 'vue'
import { isConnected } from '../kernel/http'
import { getInnerW } from '../kernel/metrics'
import { state } from '../kernel/state'
import { getLocalStorageItem, setLocalStorageItem } from '../kernel/storage'
import { option } from '../kernel/texts'
import { slideSize } from '../widgets/slideSize'

type Draw = () => VNodeChild

/** The logo, and beside it the customer's card. */
const CARD = '0'

export const offlineContent = () => option('slider_home_offline') || CARD
const onlineContent = () => (isConnected() ? option('slider_home') || CARD : offlineContent())

const hasCard = () => state.LOGIN && !!state.DATI?.codice_chiaro && !state.DATI.codice_chiaro.startsWith('temp')

/** All but the logo comes after the home, with scripts of their own. Rejects when there is nothing to show. */
export const sliderOf = (content: string): Promise<Draw> => import('./slides').then(slides => slides.sliderOf(content))

/**
 * Draws what the shop wants at the top of its home, or without a network. What cannot be had leaves its place to the next,
 * down to the customer's card, and to the logo, for which there is nothing to draw here.
 */
export async function readSlider(contents = [onlineContent(), offlineContent()]): Promise<Draw | undefined> {
  for (const content of new Set([...contents, CARD]))
    try {
      if (content === CARD && !hasCard()) break
      return await sliderOf(content)
    } catch (failure) {
      console.warn(failure)
    }
  return undefined
}

/** How high the slider was last, by what it showed. */
const ROOM = 'home_slider'
type Room = { content: string; width: number; height: number }

/** Room for a caption of two lines. */
const CAPTION = 56

/** The pictures come after the tiles, and must not move them under a finger. */
export function sliderRoom(): number {
  const content = onlineContent()
  const last = getLocalStorageItem<Room>(ROOM)
  if (last?.content === content && last.width === getInnerW()) return last.height
  const hasPictures = content !== CARD && !content.startsWith('presentazione')
  return hasPictures ? slideSize(3, getInnerW(), state.IMAGES_RATIO).height + CAPTION : 0
}

export function keepSliderRoom() {
  const height = document.querySelector<HTMLElement>('#home_fixed_block > .home-slides')?.offsetHeight
  if (height) setLocalStorageItem(ROOM, { content: onlineContent(), width: getInnerW(), height } satisfies Room)
}
