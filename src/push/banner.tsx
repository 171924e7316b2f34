import { createApp, nextTick, reactive, shallowRef, type VNodeChild } from 'vue'
import { openDialogs } from '../kernel/dialogs'
import { on } from '../kernel/signals'

type Notice = { content: VNodeChild; tap(): unknown }

const SLIDE_MS = 300
const TICK_MS = 1_000
/** So many ticks without anything new, and the bar goes. */
const PATIENCE = 5

const waiting: Notice[] = []
const shown = shallowRef<Notice>()
const bar = reactive({ isOpen: false, turn: 0 })
let idle = 0
let openedAt = 0
let timer: ReturnType<typeof setInterval> | undefined
let sliding: ReturnType<typeof setTimeout> | undefined

function stop() {
  clearInterval(timer)
  clearTimeout(sliding)
}

function showNext() {
  stop()
  shown.value = waiting.shift()
  if (!bar.isOpen) openedAt = performance.now()
  bar.isOpen = true
  bar.turn++
  sliding = setTimeout(() => {
    if (waiting.length) showNext()
    else timer = setInterval(tick, TICK_MS)
  }, SLIDE_MS)
}

function close() {
  stop()
  idle = 0
  waiting.length = 0
  bar.isOpen = false
}

function tick() {
  if (waiting.length) showNext()
  // Nobody can tap it under a dialog.
  else if (!openDialogs() && ++idle >= PATIENCE) close()
}

function tap(notice: Notice) {
  // It has dropped under a finger that was on its way to the back button.
  if (performance.now() - openedAt < SLIDE_MS) return
  if (waiting.length) showNext()
  else close()
  void notice.tap()
}

const Bar = () => (
  <div id="notification_wrapper" class={['app_banner_layer', { open: bar.isOpen }]} role="status" inert={!bar.isOpen}>
    {shown.value && (
      <button type="button" id="notification_content" key={bar.turn} onClick={() => shown.value && tap(shown.value)}>
        {shown.value.content}
      </button>
    )}
  </div>
)

let isThere = false

/** Screen readers tell only what comes into a bar that is there already. */
async function putInPlace() {
  if (isThere) return
  isThere = true
  const place = document.createElement('div')
  document.getElementById('main')?.append(place)
  createApp(Bar).mount(place)
  await nextTick()
  // Closed it has to be seen first, or the first notice would not slide in.
  void place.offsetHeight
}

/** Shows a notice over the top of whatever is on screen, for a few seconds, after those that came before it. */
export async function mostra_notifica(content: VNodeChild, tap: () => unknown = () => {}) {
  await putInPlace()
  waiting.push({ content, tap })
  if (!bar.isOpen) showNext()
}

on('customerGone', close)
