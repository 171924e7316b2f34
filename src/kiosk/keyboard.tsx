import { ref } from 'vue'
import { openDialogs } from '../kernel/dialogs'
import { on } from '../kernel/signals'
import { l } from '../kernel/texts'
import { wait } from '../kernel/util'
import { noteTyped } from '../nav/view'
import { isScanning } from './idle'
import { totemSettings } from './runtime'

/** One key after the other, with blanks between; an empty one leaves its place free. */
const FULL = [
  '1 2 3 4 5 6 7 8 9 0  {bksp}',
  'q w e r t y u i o p ',
  ' a s d f g h j k l  {enter}',
  '{shift} z x c v b n m {shift}',
  '{space}',
]
const DIGITS = ['1 2 3', '4 5 6', '7 8 9', '{bksp} 0 {enter}']

type Props<K extends string> = {
  /** The view and the name of its field, which is the element's id as well. */
  view: Record<NoInfer<K>, string>
  name: K
  label: string
  placeholder?: string
  confirm(): unknown
  onlyNumbers?: boolean
  /** While something is under way. */
  readonly?: boolean
  secret?: boolean
  /** A code that is scanned here is a mistake. */
  typedOnly?: boolean
}

/** Whether the next letter is a capital. */
const isShifted = ref(false)
on('customerGone', () => {
  isShifted.value = false
})

/**
 * A field with the keys to write into it. A scanner writes like a keyboard, wherever the focus is: so the field takes it
 * back, unless somebody leads it elsewhere by keys.
 */
export function KeyboardField<K extends string>(props: Props<K>) {
  const { view, name, label, placeholder, confirm, onlyNumbers, readonly, secret, typedOnly } = props
  const write = (text: string) => {
    if (!readonly) (view as Record<string, string>)[name] = text
  }
  const labels: Record<string, string> = {
    '{bksp}': l.cancella,
    '{enter}': totemSettings().hideNextButtonOnPlaceholderKeyboard ? ' ' : l.next.toLowerCase(),
    '{shift}': l.maiuscolo,
    '{space}': l.spazio,
  }

  function press(key: string) {
    const input = document.getElementById(name) as HTMLInputElement | null
    const isMarked = !!input?.value && input.selectionStart === 0 && input.selectionEnd === input.value.length
    const text = isMarked ? '' : view[name]
    if (key === '{enter}') return confirm()
    if (key === '{shift}') isShifted.value = !isShifted.value
    else if (key === '{bksp}') write(text.slice(0, -1))
    else {
      write(text + (key === '{space}' ? ' ' : isShifted.value ? key.toUpperCase() : key))
      isShifted.value = false
    }
  }

  async function keepFocus({ target }: FocusEvent) {
    // By then it is known where the focus has gone.
    await wait(0)
    const input = target as HTMLInputElement
    if (!openDialogs() && !document.activeElement?.matches(':focus-visible:not(body)'))
      input.focus({ preventScroll: true })
  }

  const keyOf = (key: string) =>
    key ? (
      <button
        type="button"
        tabindex={-1}
        class={{ wide: key === '{space}', named: key.length > 1 }}
        aria-label={labels[key] === ' ' ? l.next : undefined}
        aria-pressed={key === '{shift}' ? isShifted.value : undefined}
        // Two quick taps on two keys are two letters.
        onPointerdown={event => {
          event.preventDefault()
          press(key)
        }}
        onClick={event => event.detail === 0 && press(key)}
      >
        {labels[key] ?? (isShifted.value ? key.toUpperCase() : key)}
      </button>
    ) : (
      <span />
    )

  return (
    <div class={['totem-writing', { digits: onlyNumbers }]}>
      <input
        id={name}
        class={{ secret }}
        aria-label={label}
        placeholder={placeholder}
        autocomplete="off"
        autocapitalize="off"
        spellcheck={false}
        inputmode="none"
        autofocus
        readonly={readonly}
        value={view[name]}
        onInput={event => {
          const input = event.target as HTMLInputElement
          write(input.value)
          noteTyped(view, name, input)
        }}
        onKeydown={event => {
          if (event.key !== 'Enter' || event.isComposing) return
          // Else the key would also close what is said to that.
          event.preventDefault()
          if (typedOnly && isScanning()) write('')
          else confirm()
        }}
        onBlur={keepFocus}
      />
      <div class="totem-keys">
        {(onlyNumbers ? DIGITS : FULL).map(row => (
          <div>{row.split(' ').map(keyOf)}</div>
        ))}
      </div>
    </div>
  )
}
KeyboardField.inheritAttrs = false
