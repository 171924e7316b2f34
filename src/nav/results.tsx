import type { FunctionalComponent } from 'vue'
import { run } from '../kernel/actions'
import { capitalize } from '../kernel/format'
import { Markup, plainText } from '../kernel/markup'
import { state } from '../kernel/state'
import { l } from '../kernel/texts'
import { registerOnLeaveCallback } from './bar'
import { place } from './places'

/** Full-area messages in place of a page. What comes from outside is markup of the shop or the server. */
type Result = {
  luogo: string
  icon: string
  text: string
  onTap?: () => unknown
  /** Stands in the icon's own button. */
  caption?: string
  button?: string
}

export const UPDATE_NEEDED = "Per accedere a quest'area è necessario effettuare un aggiornamento"

const draw = ({ icon, text, onTap, caption, button }: Omit<Result, 'luogo'>) => (
  <div class="result totalW">
    {onTap ? (
      <button
        type="button"
        class="result-icon"
        aria-label={caption ? undefined : plainText(text)}
        // The named button does the same.
        aria-hidden={!!button}
        tabindex={button ? -1 : 0}
        onClick={onTap}
      >
        <i class={icon} />
        {caption}
      </button>
    ) : (
      <i class={icon} />
    )}
    <Markup {...{ role: 'alert' }} class="descrizione" text={text} />
    {button && (
      <button type="button" class="pulsante titoli" onClick={onTap}>
        {button}
      </button>
    )}
  </div>
)

function show({ luogo, ...message }: Result) {
  state.mainLoader = false
  place(luogo, () => draw(message))
}

const DONE = 'fa fa-check-circle result-done'

export const successPage = (luogo: string, text: string, onContinue: () => unknown, icon = DONE) =>
  show({ luogo, icon, text, onTap: onContinue, button: capitalize(l.continua) })

export const errorPage = (luogo: string, text: string) => show({ luogo, icon: 'fa fa-times-circle result-error', text })

const noConnection = (retry: () => unknown) => ({
  icon: 'fa fa-refresh',
  text: state.GRUPPO?.mess_connessione_assente || l.controlla_connessione,
  onTap: retry,
  caption: l.retry,
})

export const noConnectionPage = (luogo: string, retry: () => unknown) => show({ luogo, ...noConnection(retry) })

/** The same in a part of a screen that asks the server by itself. */
export const NoConnection = ({ retry }: { retry(): unknown }) => draw(noConnection(retry))

/**
 * Stands where there is nothing to show: why, as markup, and what leads on. The shop has a text of its own for places
 * without one.
 */
export const Nothing: FunctionalComponent<{ text?: string }> = ({ text }, { slots }) => (
  <div class="nothing titoli colore_titolo_articolo">
    <Markup text={text || state.GRUPPO?.mess_nessun_contenuto || l.nothing_here} />
    {slots.default?.()}
  </div>
)

/** The update bar comes up with the page, and goes with it. */
export function updatePage(luogo: string) {
  show({ luogo, icon: 'fa fa-cloud-download', text: UPDATE_NEEDED, onTap: () => run({ do: 'updateContent' }) })
  state.updateBar = true
  registerOnLeaveCallback(() => {
    state.updateBar = false
  })
}
