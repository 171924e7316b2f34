/*
 * Fetches the shop's banners and shows them in turn. banner_pubblica fills the shared list and
 * starts banner_cicla, which moves the shared index by timer; Banner redraws whenever either
 * changes.
 */
import { ref, shallowRef, Transition } from 'vue'
import { run } from '../kernel/actions'
import { webservice } from '../kernel/legacy'
import { option } from '../kernel/texts'
import { parseJson } from '../kernel/util'
import { addressAction } from '../nav/open'

type Entry = { img: string; azione?: string; azione_titolo?: string }

const INTERVAL_MS = 5_000

const banners = shallowRef<Entry[]>([])
const current = ref(0)

/** Shows the shop's advertising, one picture after the other, for as long as the app runs. */
export async function banner_pubblica() {
  const answer = parseJson(await webservice('banner.php', {}, { quiet: true }))
  // Anything but an array counts as empty, and entries that are null or lack a picture are
  // dropped.
  const list: Entry[] = Array.isArray(answer) ? answer.filter(entry => entry?.img) : []
  if (!list.length) return
  // The next picture must be there when its turn comes.
  for (const { img } of list) new Image().src = img
  banners.value = list
  banner_cicla(0)
}

function banner_cicla(contatore: number) {
  current.value = contatore
  const { length } = banners.value
  const interval = Number(option('visualizza_banner_intervallo'))
  // With three pictures the index runs 0, 1, 2, 0; a single one needs no timer. An interval that
  // is zero, negative or no number falls back to 5 seconds.
  if (length > 1) setTimeout(banner_cicla, interval > 0 ? interval : INTERVAL_MS, (contatore + 1) % length)
}

function draw({ img, azione, azione_titolo }: Entry) {
  const picture = (
    <img
      id="bannerimg"
      src={img}
      alt=""
      onError={event => {
        ;(event.target as HTMLElement).hidden = true
      }}
    />
  )
  const opens = addressAction(azione, azione_titolo)
  // The key changes with the index, so Vue makes a new element: the transition has something to
  // fade, and a picture hidden after an error does not hide the next.
  if (!opens) return <div key={current.value}>{picture}</div>
  return (
    <button type="button" key={current.value} aria-label={azione_titolo} onClick={() => run(opens)}>
      {picture}
    </button>
  )
}

export const Banner = () => {
  const entry = banners.value[current.value]
  return entry && <div id="banner">{<Transition name="fade">{() => draw(entry)}</Transition>}</div>
}
