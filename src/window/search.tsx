/*
 * Draws a search form that either stands there for good or, where the slot brings titles, opens
 * over them from a button. While it is open, its `close` is registered as the inner step of the
 * navigation, and `hide` takes that back however the form goes away. A search passes the trimmed
 * words to `onSearch` and leaves the rest to the caller.
 */
import { defineComponent, nextTick, onBeforeUnmount, type PropType, ref } from 'vue'
import { l } from '../kernel/texts'
import { innerStep, setInnerStep } from '../nav/page'
import './search.css'

/**
 * The field that looks for products, in the row under the breadcrumb. Where titles of tabs stand there, it comes over them
 * when it is asked for.
 */
export const SearchBar = defineComponent({
  props: {
    /** What stands in the empty field. */
    hint: { type: String, default: '' },
    /** What has been looked for. */
    text: { type: String, default: '' },
    onSearch: { type: Function as PropType<(text: string) => unknown>, required: true },
  },
  setup(props, { slots }) {
    // Taken over once: a later change of the prop does not reach what stands in the field.
    const text = ref(props.text)
    const isOpen = ref(false)
    const field = ref<HTMLInputElement>()
    const opener = ref<HTMLButtonElement>()

    async function open() {
      isOpen.value = true
      setInnerStep(close)
      // Beside titles the form is drawn only once `isOpen` is set, so there is no field to focus
      // before the next tick.
      await nextTick()
      field.value?.focus({ preventScroll: true })
    }
    function hide() {
      isOpen.value = false
      // Only its own step is withdrawn; one that something else has set since stays.
      if (innerStep() === close) setInnerStep(undefined)
    }
    async function close() {
      hide()
      await nextTick()
      opener.value?.focus({ preventScroll: true })
    }
    // Without this the navigation would keep a step that closes a field no longer there.
    onBeforeUnmount(hide)

    /** Who goes on with the list wants its tabs back. The way back closes the field by itself. */
    function left({ currentTarget, relatedTarget }: FocusEvent) {
      const header = (currentTarget as Element).closest('header')
      // When the whole window loses the focus, the document has none and the field stays open. A
      // tap on nothing focusable has no related target and closes it.
      if (isOpen.value && document.hasFocus() && !header?.contains(relatedTarget as Node | null)) hide()
    }

    function search(event: Event) {
      event.preventDefault()
      const words = text.value.trim()
      if (!words) return
      // Without titles the form stays after a search, so `hide` alone would leave the focus in the
      // field.
      field.value?.blur()
      hide()
      props.onSearch(words)
    }

    return () => {
      // Vue gives comments, bare text and fragments a symbol as their type. A slot that draws
      // `false` yields a comment and so counts as having no titles.
      const titles = slots.default?.().filter(one => typeof one.type !== 'symbol')
      const hasTitles = !!titles?.length
      const name = props.hint || l.search_products
      return (
        <div class="ware-search">
          {titles}
          {hasTitles && (
            <button ref={opener} type="button" aria-label={name} aria-expanded={isOpen.value} onClick={open}>
              <i class="fa fa-search" />
            </button>
          )}
          {(isOpen.value || !hasTitles) && (
            <form role="search" class={{ over: hasTitles }} onSubmit={search} onFocusout={left}>
              <input
                ref={field}
                id="cerca_vetrina"
                type="search"
                autocomplete="off"
                enterkeyhint="search"
                placeholder={name}
                aria-label={name}
                value={text.value}
                onInput={event => {
                  text.value = (event.target as HTMLInputElement).value
                }}
                onKeydown={event => event.key === 'Escape' && hasTitles && close()}
              />
              <button type="submit" aria-label={l.search_products}>
                <i class="fa fa-search" />
              </button>
              {hasTitles && (
                <button type="button" aria-label={l.chiudi} onClick={close}>
                  <i class="fa fa-times" />
                </button>
              )}
            </form>
          )}
        </div>
      )
    }
  },
})
