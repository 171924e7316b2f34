type Props = {
  value: string | number
  decrement(): unknown
  increment(): unknown
  /** What is counted, for those who do not see it. */
  label?: string
  isLeast?: boolean
  isMost?: boolean
}

/** A number between two buttons. */
export const Stepper = (props: Props) => (
  <div class="stepper" role="group" aria-label={props.label}>
    <button type="button" aria-label="−" aria-disabled={!!props.isLeast} onClick={props.decrement}>
      <i class="fa fa-minus" />
    </button>
    <output>{props.value}</output>
    <button type="button" aria-label="+" aria-disabled={!!props.isMost} onClick={props.increment}>
      <i class="fa fa-plus" />
    </button>
  </div>
)
