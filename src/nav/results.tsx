import { type FunctionalComponent, nextTick, type VNodeChild } from 'vue'
import { run } from '../kernel/actions'
import { capitalize } from '../kernel/format'
import { Markup } from '../kernel/markup'
import { state } from '../kernel/state'
import { l } from '../kernel/texts'
import { registerOnLeaveCallback } from './bar'
import { Failure, Message } from './message'
import { focusPage } from './page'
import { place } from './places'

export const UPDATE_NEEDED = "Per accedere a quest'area è necessario effettuare un aggiornamento"

/** A message in place of a page. */
function show(luogo: string, draw: () => VNodeChild) {
  state.mainLoader = false
  place(luogo, draw)
  // Keys go on from what is there now.
  void nextTick(focusPage)
}

const DONE = 'fa fa-check-circle result-done'

export const successPage = (luogo: string, text: string, onContinue: () => unknown, icon?: string) =>
  show(luogo, () => <Message icon={icon || DONE} text={text} onTap={onContinue} button={capitalize(l.continua)} />)

export const errorPage = (luogo: string, text: string, onBack?: () => unknown) =>
  show(luogo, () => (
    <Message icon="fa fa-times-circle result-error" text={text} onTap={onBack} button={onBack && l.back} />
  ))

export const noConnectionPage = (luogo: string, retry: () => unknown) => show(luogo, () => <Failure retry={retry} />)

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
  const update = () => run({ do: 'updateContent' })
  show(luogo, () => <Message icon="fa fa-cloud-download" text={UPDATE_NEEDED} onTap={update} />)
  state.updateBar = true
  registerOnLeaveCallback(() => {
    state.updateBar = false
  })
}
