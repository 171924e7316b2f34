import type { ModalView } from './modal'
import { type ModalClass, NavigationService } from './stack'

/** The views in which one thing is put together. In the end it closes those, what they have opened, and no others. */
export class Flow {
  private views = new Set<ModalView>()

  async push<P extends object>(view: ModalClass<P>, title: string | undefined, params: P): Promise<ModalView> {
    const { viewInstance } = await NavigationService.push(view, title, params)
    this.views.add(viewInstance)
    return viewInstance
  }

  async close() {
    const isOpen = () => NavigationService.stack.some(({ viewInstance }) => this.views.has(viewInstance))
    while (isOpen()) await NavigationService.pop({ restoreBreadcrumb: true })
  }
}
