import type { VNodeChild } from 'vue'
import { logo_path } from '../kernel/files'
import { nocache } from '../kernel/http'
import { getInnerW } from '../kernel/metrics'
import { state } from '../kernel/state'

export const logoHeight = () => 0.63 * Math.min(350, getInnerW())

/** The place of the logo, and of what has the size of a card. */
export const logoBox = (content: VNodeChild) => (
  <div id="sliderEventi" class="logo-box" style={{ height: `${logoHeight()}px` }}>
    {content}
  </div>
)

export function homeLogo() {
  const logo = logo_path()
  return logo && <img src={nocache(logo, 1)} alt={state.GRUPPO?.nome_gruppo} />
}
