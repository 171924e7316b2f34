import { loadHere, screenOnTop } from './modal'
import { type ModalClass, NavigationService, type Stacked } from './stack'

/** The views in which one thing is put together. In the end it closes those, what they have opened, and no others. */
export class Flow {
  private views = new Set<Stacked>()

  /** Reads what it begins with. Whoever has opened something else meanwhile is not disturbed: this never resolves then. */
  async load<T>(promise: Promise<T>): Promise<T> {
    const screen = screenOnTop()
    const isLeft = () => screenOnTop() !== screen
    const never = new Promise<never>(() => {})
    try {
      const answer = await loadHere(promise)
      return isLeft() ? never : answer
    } catch (reason) {
      if (isLeft()) return never
      throw reason
    }
  }

  async push<P extends object>(view: ModalClass<P>, title: string | undefined, params: P): Promise<Stacked> {
    const { viewInstance } = await NavigationService.push(view, title, params)
    this.views.add(viewInstance)
    return viewInstance
  }

  async close() {
    const isOpen = () => NavigationService.stack.some(({ viewInstance }) => this.views.has(viewInstance))
    while (isOpen()) await NavigationService.pop({ restoreBreadcrumb: true })
  }
}
