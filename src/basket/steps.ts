import { reactive } from 'vue'
import { state } from '../kernel/state'
import { isOn } from '../kernel/texts'
import type { View } from '../nav/view'
import { ecommerceCheckSpesaMinima, ecommerceShowSpesaMinimaAlert } from './checks'
import { asksForPayment } from './choices'
import { mayOrder } from './signIn'

export type Step = 'cart' | 'delivery' | 'payment' | 'summary'

/** What stands under a step: the way on, nothing, or only the way back beside what is going on or has gone wrong. */
export type Footer = 'buttons' | 'hidden' | { checking: string } | { failed: string }

/** The steps of the open checkout, the one on screen, and what each has made of its footer. */
export const steps = reactive({
  all: [] as Step[],
  now: 'cart' as Step,
  footers: {} as Partial<Record<Step, Footer>>,
})

/** Which steps there are is settled when the checkout opens. */
export function beginSteps() {
  const all: Step[] = ['cart', 'delivery', 'payment', 'summary']
  steps.all = all.filter(step => (step === 'delivery' ? isOn('consegna') : step !== 'payment' || asksForPayment()))
  steps.now = 'cart'
  steps.footers = {}
}

/** Whatever still comes is for nobody. */
export function endSteps() {
  steps.now = 'cart'
}

const arrivals = new Map<Step, () => unknown>()

/** Called by the page of a step in `onShown`: what it does each time that the customer comes to it. */
export function atStep(view: View, step: Step, arrive: () => unknown) {
  arrivals.set(step, arrive)
  view.atEnd(() => arrivals.get(step) === arrive && arrivals.delete(step))
}

export function setFooter(step: Step, footer: Footer) {
  steps.footers[step] = footer
}

/** Moves to a step, unless something has to be done before. */
export function goToStep(step: Step) {
  if (!steps.all.includes(step) || (step !== 'cart' && !mayOrder())) return
  const isTooLittle = step === 'delivery' && !isOn('consegna_ritiro') && !ecommerceCheckSpesaMinima(state.CARRELLO)
  steps.now = isTooLittle ? 'cart' : step
  if (isTooLittle) void ecommerceShowSpesaMinimaAlert()
  arrivals.get(steps.now)?.()
}

const neighbour = (by: 1 | -1) => steps.all[steps.all.indexOf(steps.now) + by]
export const nextStep = () => neighbour(1)
export const stepBefore = () => neighbour(-1)
