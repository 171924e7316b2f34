/** A number between two buttons. */
export const Stepper = (props: { value: string | number; decrement(): unknown; increment(): unknown }) => (
  <div class="stepper">
    <button type="button" aria-label="−" onClick={props.decrement}>
      <i class="fa fa-minus" />
    </button>
    <output>{props.value}</output>
    <button type="button" aria-label="+" onClick={props.increment}>
      <i class="fa fa-plus" />
    </button>
  </div>
)
