import type { VNodeChild } from 'vue'

/** One of several ways to get an order or to pay it, on a card of its own, within an element of the role "radiogroup". */
export const Choice = (
  props: { id: string; isChosen: boolean; choose(): unknown; note?: string },
  { slots }: { slots: { default?(): VNodeChild } },
) => (
  <button
    type="button"
    id={props.id}
    class="choice scheda"
    role="radio"
    aria-checked={props.isChosen}
    onClick={props.choose}
  >
    <i class={props.isChosen ? 'fa fa-check-circle' : 'fa fa-circle-o'} />
    <span>
      {slots.default?.()}
      {props.note && <small>{props.note}</small>}
    </span>
  </button>
)
Choice.props = ['id', 'isChosen', 'choose', 'note']
