import { reactive, Transition } from 'vue'
import { bar } from './bar'

const dimmer = reactive({ shown: false })
let callback = () => {}

/** Darkens the page under the header, below a temporary panel; a tap runs the callback and brightens it again. */
export function layer_opaco_show(onTap = () => {}) {
  callback = onTap
  dimmer.shown = true
}

export function layer_opaco_hide() {
  dimmer.shown = false
}

function tap() {
  callback()
  layer_opaco_hide()
}

export const Dimmer = () => (
  <Transition name="fade">
    {() => dimmer.shown && <div id="layer-opaco" style={{ '--page-top': `${bar.bottom}px` }} onClick={tap} />}
  </Transition>
)
