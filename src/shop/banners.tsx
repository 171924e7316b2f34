import { type FunctionalComponent, ref, shallowReactive, shallowRef, Transition } from 'vue'
import { run } from '../kernel/actions'
import { freshPicture } from '../kernel/cache'
import { webservice } from '../kernel/legacy'
import { type Known, list, record, text, words } from '../kernel/records'
import { l, option } from '../kernel/texts'
import { parseJson } from '../kernel/util'
import { addressAction } from '../nav/open'
import { wantsNoMotion } from '../nav/scroll'

const readEntry = record({ img: text, azione: text, azione_titolo: words })
type Entry = Known<typeof readEntry>

const INTERVAL_MS = 5_000

const banners = shallowRef<Entry[]>([])
const current = ref(0)
/** Who reads can do without what moves beside it. */
const paused = ref(wantsNoMotion())
let next: ReturnType<typeof setTimeout>

/** Shows the shop's advertising, one picture after the other, until the user stops it. */
export async function banner_pubblica() {
  const answer = parseJson(await webservice('banner.php', {}, { quiet: true }))
  const entries = list(readEntry)(answer).filter(({ img }) => img)
  if (!entries.length) return
  // The next picture must be there when its turn comes.
  for (const { img } of entries) new Image().src = freshPicture(img)
  banners.value = entries
  banner_cicla(0)
}

function banner_cicla(contatore: number) {
  current.value = contatore
  const { length } = banners.value
  const interval = Number(option('visualizza_banner_intervallo'))
  clearTimeout(next)
  if (length > 1 && !paused.value)
    next = setTimeout(banner_cicla, interval > 0 ? interval : INTERVAL_MS, (contatore + 1) % length)
}

function toggle() {
  paused.value = !paused.value
  banner_cicla(current.value)
}

function draw({ img, azione, azione_titolo }: Entry) {
  const picture = <img id="bannerimg" src={img} alt="" />
  const opens = addressAction(azione, azione_titolo)
  if (!opens) return <div key={current.value}>{picture}</div>
  return (
    <button type="button" key={current.value} aria-label={azione_titolo} onClick={() => run(opens)}>
      {picture}
    </button>
  )
}

/** How the bars make room for somebody who writes: a style sheet would search the whole page for the field, each time. */
const room = ref<string[]>([])
const makeRoom = (field: EventTarget | null) => {
  const is = (selector: string) => field instanceof Element && field.matches(selector)
  room.value = is(':read-write, .form *') ? ['away', is(':read-write, :focus-visible') ? 'at-once' : ''] : []
}
document.addEventListener('focusin', ({ target }) => makeRoom(target))
document.addEventListener('focusout', ({ relatedTarget }) => makeRoom(relatedTarget))

/** What joins the bars with its first use. */
export const lateBars = shallowReactive<FunctionalComponent[]>([])

/** The room of what the shop advertises, so that it covers no end of a page and no control. */
export const Bars: FunctionalComponent = (_, { slots }) => (
  <div id="banner_br" class={room.value}>
    {slots.default?.()}
    {lateBars.map(Bar => (
      <Bar />
    ))}
  </div>
)

export const Banner = () => {
  const entry = banners.value[current.value]
  return (
    entry && (
      <div id="banner">
        <Transition name="fade">{() => draw(entry)}</Transition>
        {banners.value.length > 1 && (
          <button
            type="button"
            class="banner-pause"
            aria-label={l.ferma_la_pubblicita}
            aria-pressed={paused.value}
            onClick={toggle}
          >
            <i class={`fa fa-${paused.value ? 'play' : 'pause'}`} />
          </button>
        )}
      </div>
    )
  )
}
