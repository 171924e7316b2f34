import {
  computed,
  defineComponent,
  markRaw,
  onBeforeUnmount,
  onMounted,
  reactive,
  ref,
  shallowReactive,
  toRaw,
  type VNodeChild,
  watch,
} from 'vue'
import { type LegacyFields, webserviceAsync } from '../kernel/legacy'
import { asItIs, list, type Read } from '../kernel/records'
import { l } from '../kernel/texts'
import type { RequestRecord } from '../kernel/types'
import { Failure } from '../nav/message'
import { Nothing } from '../nav/results'
import { distanceIn, scrollBackBy, scrollerOf } from '../nav/scroll'

/** Where a page begins, in the service's own words. */
type Start = string | number | undefined

/** How a service hands out its pages. */
type Paging = {
  /** The field that asks for a page, and its value for the first one. */
  key: string
  first: Start
  /** The field of the answer that holds the items. */
  items: string
  /** None after the last page. */
  next(answer: Record<string, Start>): Start
  /** When a later page fails, those that have come stay on screen. */
  keepsRows: boolean
  /** Whether every page says under the same key where the next one begins: what says neither that nor has items is none. */
  isToken?: boolean
  /** A page without items is the last one, whatever token it has. In place of the first, an empty text says the same. */
  endsEmpty?: boolean
}

const byOffset: Paging = {
  key: 'offset',
  first: 0,
  items: 'list',
  next: ({ next }) => (next && next !== '0' ? next : undefined),
  keepsRows: false,
}

/** For services that answer a token for the next page, and "no" with the last one. Some want none (null) for the first. */
export const byToken = (items: string, first: string | null = '1'): Paging => ({
  key: 'paginazione',
  first: first ?? undefined,
  items,
  isToken: true,
  next: ({ paginazione }) => (paginazione === 'no' || paginazione === '' ? undefined : (paginazione ?? undefined)),
  keepsRows: true,
})

type Options<T, A> = {
  /** How each item is read, and what the answer tells besides its items. */
  item: Read<T>
  answer?: Read<A>
  fields?: LegacyFields
  paging?: Paging
  /** An answer that is refused ends the list: whoever refuses it goes on from there. */
  accepts?(answer: A): boolean
  /** What the device keeps of the first page, for when there is no network. */
  spare?: { keep(answer: unknown): unknown; read(): Promise<unknown> }
}

/** What has no id is never the same thing. */
const idOf = (item: object) => Reflect.get(item, 'id') ?? item
const byId = <T extends object>(items: T[]) => new Map(items.map(item => [idOf(item), item]))

/** Only a row that tells something new is drawn again, and none loses the focus. */
function renewed<T extends object>(known: T | undefined, item: T): T {
  if (!known) return item
  return JSON.stringify(known) === JSON.stringify(item) ? known : Object.assign(known, item)
}

let places = 0
/** Where the rows stood, for the next time they are drawn: how far above the screen's top which group began. */
const newPlace = () => markRaw({ id: ++places, heights: [] as number[], group: 0, above: 0, focused: -1 })

/**
 * The items of a legacy service that answers page by page. They outlive the screen that draws them, so that a page may
 * keep them: `list = kept('guests', () => new PagedList('guests.php', { item: readGuest }))`.
 */
export class PagedList<T extends object, A extends object = object> {
  items: T[] = []
  /** The latest answer, for what it tells besides its items. */
  answer?: A
  status: 'ready' | 'loading' | 'failed' = 'ready'
  isComplete = false
  failedAt = 0
  place = newPlace()
  fields: LegacyFields
  readonly paging: Paging
  private next: Start
  private isAnew = false
  private request = markRaw(new AbortController())

  constructor(
    private readonly service: string,
    private readonly options: Options<T, A>,
  ) {
    this.fields = options.fields ?? {}
    this.paging = options.paging ?? byOffset
    this.next = this.paging.first
    // biome-ignore lint/correctness/noConstructorReturn: as with views, every later use goes through the live form
    return reactive(this) as this
  }

  /** Asks for the next page, unless one is on its way or there is none. */
  async load() {
    if (this.status === 'loading' || this.isComplete) return
    const { key } = this.paging
    const { signal } = this.request
    this.status = 'loading'
    const fields = { ...this.fields, [key]: this.next }
    const record = await webserviceAsync(this.service, fields, { json: true, signal }).catch(this.withoutJson)
    if (signal.aborted) return
    if (!record || !this.isPage(record.responseJSON)) {
      if (!this.items.length) await this.takeSpare()
      if (signal.aborted) return
      this.status = 'failed'
      this.failedAt = Date.now()
      return
    }
    const { responseJSON } = record
    const answer = markRaw((this.options.answer?.(responseJSON) ?? {}) as A)
    if (this.options.accepts?.(answer) === false) return
    if (this.isAnew) Object.assign(this, { items: [], place: newPlace(), isAnew: false })
    if (this.next === this.paging.first) this.options.spare?.keep(responseJSON)
    this.answer = answer
    const come = this.itemsOf(responseJSON)
    this.items.push(...come)
    const isEnd = this.paging.endsEmpty && !come.length
    this.next = isEnd ? undefined : this.paging.next(Object(responseJSON))
    this.isComplete = this.next === undefined
    this.failedAt = 0
    this.status = 'ready'
  }

  /** Servers in trouble answer, too: "false", or a record of what has happened. An empty one says that there is nothing. */
  private isPage(answer: unknown) {
    const { key, items, isToken } = this.paging
    if (!isToken) return true
    const said = Object(answer)
    return said[items] instanceof Object || key in said || (answer === said && !Object.keys(said).length)
  }

  private withoutJson = ({ status, responseText }: RequestRecord) =>
    this.paging.endsEmpty && !this.items.length && status === 200 && !responseText ? { responseJSON: {} } : undefined

  /** Some services say "false" where they have none. */
  private itemsOf(answer: unknown): T[] {
    return list(asItIs)(Object(answer)[this.paging.items]).filter(Boolean).map(this.options.item)
  }

  /** It stands in until the first page itself has come. */
  private async takeSpare() {
    const spare = await this.options.spare?.read()
    if (spare) Object.assign(this, { items: this.itemsOf(spare), isAnew: true })
  }

  /**
   * Asks again for all that has come, since some of it may have changed. What is on screen stays in its place meanwhile,
   * and when nothing comes.
   */
  async renew() {
    if (!this.answer) return
    const fresh = new PagedList<T, A>(this.service, { ...this.options, fields: this.fields })
    this.request.abort()
    const request = markRaw(new AbortController())
    Object.assign(this, { request, status: 'loading' })
    fresh.request = request
    do await fresh.load()
    while (fresh.status === 'ready' && !fresh.isComplete && fresh.items.length < this.items.length)
    if (request.signal.aborted) return
    if (fresh.status === 'ready') {
      const known = byId(this.items)
      const { answer, next, isComplete } = fresh
      const items = [...byId(fresh.items)].map(([id, item]) => renewed(known.get(id), item))
      Object.assign(this, { items, answer, next, isComplete, isAnew: false })
    }
    this.status = 'ready'
  }

  /** Begins again, for another search for instance. What is on screen stays until the answer has come. */
  restart(fields = this.fields) {
    this.request.abort()
    this.request = markRaw(new AbortController())
    Object.assign(this, { fields, next: this.paging.first, isComplete: false, isAnew: true, status: 'ready' })
    return this.load()
  }
}

const keys = new WeakMap<object, number>()
let keyCount = 0
function keyOf(item: object) {
  const raw = toRaw(item)
  const key = keys.get(raw) ?? ++keyCount
  keys.set(raw, key)
  return key
}

type Rows<T extends object> = { list: PagedList<T>; row(item: T): VNodeChild }

/** Every item is a component of its own, so that a change in it redraws nothing else. */
const Row = defineComponent(
  <T extends object>(props: { item: T; row: Rows<T>['row'] }) =>
    () => <div role="listitem">{props.row(props.item)}</div>,
  { props: ['item', 'row'] },
)

/**
 * Browsers leave out groups of rows that are far from the screen. Single rows would do as well, but scrolling past them
 * costs more: each that comes or goes moves all others. Where they stand in two, three or four columns, groups are full.
 */
const GROUP = 24

/** A change in one group, or a new one at the end, leaves the others as they are. */
const Group = defineComponent(
  <T extends object>(props: Rows<T> & { group: number; isEmpty: boolean }) => {
    const items = computed<T[]>(before => {
      const now = props.list.items.slice(props.group * GROUP, (props.group + 1) * GROUP)
      return now.length === before?.length && now.every((item, i) => item === before[i]) ? before : now
    })
    return () => {
      const { list, group, isEmpty, row } = props
      const height = list.place.heights[group]
      return (
        <div
          role="none"
          style={{
            containIntrinsicBlockSize: height && `auto ${height}px`,
            minHeight: isEmpty ? `${height}px` : undefined,
          }}
        >
          {!isEmpty && items.value.map(item => <Row key={keyOf(item)} item={item} row={row} />)}
        </div>
      )
    }
  },
  { props: ['list', 'row', 'group', 'isEmpty'] },
)

/** A server that fails is not asked again with every move of a finger. */
const PAUSE_MS = 1_000

const ShownRows = defineComponent(
  <T extends object>(props: Rows<T>) => {
    const { list } = props
    const { place } = list
    const box = ref<HTMLElement>()
    const end = ref<HTMLElement>()
    let scroller = document.documentElement
    const groups = () => [...(box.value?.children ?? [])] as HTMLElement[]

    /** Who comes back sees at once where she was. The rest of a long list follows, what is nearest first. */
    const distance = (group: number) => Math.abs(group - place.group)
    const toCome = shallowReactive(new Set([...place.heights.keys()].filter(group => distance(group) > 1)))
    async function fill() {
      for (const group of [...toCome].sort((one, other) => distance(one) - distance(other))) {
        await new Promise(requestAnimationFrame)
        toCome.delete(group)
      }
    }

    /** The next page is asked for as soon as the sign at the end comes into view. */
    function check() {
      const { top = 0, height = 0 } = end.value?.getBoundingClientRect() ?? {}
      const isSeen = height > 0 && top <= scroller.getBoundingClientRect().bottom
      if (isSeen && Date.now() - list.failedAt > PAUSE_MS) void list.load()
    }

    /** In a tab that is not chosen, rows have no place. */
    const isHidden = () => !box.value?.getClientRects().length

    function returnToPlace() {
      const group = groups()[place.group]
      if (!group || isHidden()) return
      const distance = distanceIn(scroller, group) + place.above
      // A list that has not been scrolled yet begins below what stands above it.
      if (place.heights.length || distance < 0) scrollBackBy(scroller, distance)
      const focused = groups()[Math.floor(place.focused / GROUP)]?.children[place.focused % GROUP]
      focused?.querySelector<HTMLElement>('button, a, [tabindex]')?.focus({ preventScroll: true })
    }

    function remember() {
      if (isHidden()) return
      const { top } = scroller.getBoundingClientRect()
      const boxes = groups().map(group => group.getBoundingClientRect())
      place.heights = boxes.map(({ height }) => height)
      place.group = Math.max(
        0,
        boxes.findIndex(({ bottom }) => bottom > top),
      )
      place.above = top - (boxes[place.group]?.top ?? top)
    }

    function onFocusin({ target }: FocusEvent) {
      const rows = groups().findIndex(group => group.contains(target as Node))
      const inside = [...(groups()[rows]?.children ?? [])].findIndex(one => one.contains(target as Node))
      place.focused = rows * GROUP + inside
    }

    const observer = new ResizeObserver(check)
    onMounted(() => {
      if (!box.value) return
      scroller = scrollerOf(box.value) ?? scroller
      returnToPlace()
      void fill()
      scroller.addEventListener('scroll', check, { passive: true })
      observer.observe(scroller)
      // A group has its true height only when the browser has begun to draw it.
      observer.observe(box.value)
      if (!list.items.length) void list.load()
    })
    onBeforeUnmount(() => {
      remember()
      scroller.removeEventListener('scroll', check)
      observer.disconnect()
    })
    watch(() => list.status, check, { flush: 'post' })

    return () => (
      <>
        <div ref={box} class="paged-list" role="list" onFocusin={onFocusin}>
          {Array.from({ length: Math.ceil(list.items.length / GROUP) }, (_, group) => (
            <Group key={group} list={list} row={props.row} group={group} isEmpty={toCome.has(group)} />
          ))}
        </div>
        {!list.isComplete && (
          <div ref={end} class="paged-end">
            {list.status === 'failed' ? (
              <button type="button" onClick={() => list.load()}>
                <i class="fa fa-refresh" /> {l.controlla_connessione}
              </button>
            ) : (
              <div
                class={['preloader', { late: !list.items.length }]}
                role="status"
                aria-label={l.caricamento_in_corso}
              />
            )}
          </div>
        )}
      </>
    )
  },
  { props: ['list', 'row'] },
)

/**
 * Draws a list, and asks for its next page when its end is scrolled into view. `row` draws one item: a method of the
 * page, since a new function with every drawing would draw every row anew.
 */
export const PagedRows = defineComponent(
  <T extends object>(props: Rows<T> & { /** Markup, in place of the shop's own text. */ empty?: string }) => {
    // Coming back to a list that has failed tries again.
    if (props.list.status === 'failed') void props.list.load()
    return () => {
      const { list, row, empty } = props
      const hasNone = !list.items.length
      if (list.status === 'failed' && (hasNone || !list.paging.keepsRows)) return <Failure retry={() => list.load()} />
      if (hasNone && list.isComplete) return <Nothing text={empty} />
      return <ShownRows key={list.place.id} list={list} row={row} />
    }
  },
  { props: ['list', 'row', 'empty'] },
)
