/*
 * Draws the sponsor's tab and, once it is tapped, the card with the button that leads to the
 * sponsor. The shop's options decide whether it shows, which pictures it has and what the button
 * opens.
 */
import { defineComponent, ref } from 'vue'
import { run } from '../kernel/actions'
import { apri_ext, siteAddress } from '../kernel/browserFlow'
import { backup_path } from '../kernel/files'
import { nocache } from '../kernel/http'
import { readCall } from '../kernel/textActions'
import { isOn, option } from '../kernel/texts'
import { addressAction } from '../nav/open'

/** Opens the sponsor's web site, or the page that the shop has written down as a call of `apri`. */
export function sponsor_apri() {
  const link = option('visualizza_sponsor_link')
  if (option('visualizza_sponsor_tipo') === 'link') return apri_ext(siteAddress(link))
  // The option's text is parsed, not evaluated; anything that does not yield a page ends as
  // undefined and the button does nothing.
  const call = /^\s*apri\s*\(/.test(link) ? readCall(link) : undefined
  const opens = call?.do === 'page' ? addressAction(call.url, call.title) : undefined
  if (opens?.do === 'page') run(opens)
}

/** A tab that opens into a card, with a picture for each. */
export const Sponsor = defineComponent(() => {
  // Kept outside the render function, so that the open state survives each redraw.
  const on = ref(false)
  return () => {
    const tab = option('visualizza_sponsor_immagine')
    const card = option('visualizza_sponsor_immagine2')
    if (!isOn('visualizza_sponsor') || !tab || !card) return null
    return (
      <div
        id="sponsor"
        class={{ on: on.value }}
        onClick={() => {
          // Clicks on both buttons bubble up to here: the tab toggles the card, and ENTER opens
          // the sponsor and closes the card again.
          on.value = !on.value
        }}
      >
        <button type="button" aria-label="Sponsor" aria-expanded={on.value}>
          <img id="sponsor_img" src={nocache(backup_path(tab), 1)} alt="" />
          <img id="sponsor_img2" src={nocache(card, 1)} alt="" />
        </button>
        {on.value && (
          <button type="button" id="sponsor_enter" onClick={sponsor_apri}>
            ENTER
          </button>
        )}
      </div>
    )
  }
})
