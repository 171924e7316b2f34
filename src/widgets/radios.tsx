import type { VNodeChild } from 'vue'
import './radios.css'

const STEPS: Partial<Record<string, number>> = { ArrowDown: 1, ArrowRight: 1, ArrowUp: -1, ArrowLeft: -1 }

/** Arrows lead from choice to choice. None is taken by them: some cannot be had. */
function moveByArrows(event: KeyboardEvent) {
  const radios = [...(event.currentTarget as Element).querySelectorAll<HTMLElement>('[role=radio]:not(:disabled)')]
  const at = radios.indexOf(event.target as HTMLElement)
  const step = STEPS[event.key]
  const next = step && at >= 0 ? radios.at((at + step) % radios.length) : undefined
  if (!next) return
  event.preventDefault()
  next.focus()
}

type Slots = { slots: { default?(): VNodeChild } }

/** Choices of which one counts. The title is for who does not see the heading among them. */
export const Radios = ({ title }: { title: string }, { slots }: Slots) => (
  <div class="radios" role="radiogroup" aria-label={title} onKeydown={moveByArrows}>
    {slots.default?.()}
  </div>
)

type Props = { id?: string; isChosen: boolean; disabled?: boolean; note?: string; choose(): unknown }

/** One of them, on a card of its own. */
export const Radio = ({ id, isChosen, disabled, note, choose }: Props, { slots }: Slots) => (
  <button
    type="button"
    id={id}
    class="choice scheda"
    role="radio"
    aria-checked={isChosen}
    disabled={disabled}
    onClick={choose}
  >
    <i class={isChosen ? 'fa fa-check-circle' : 'fa fa-circle-o'} />
    <span>
      {slots.default?.()}
      {note && <small>{note}</small>}
    </span>
  </button>
)
Radio.props = ['id', 'isChosen', 'disabled', 'note', 'choose']
