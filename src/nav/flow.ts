import type { ModalView } from './modal'
import { type ModalClass, NavigationService } from './stack'

/** The views in which one thing is put together. In the end it closes those that are still open, and no others. */
export class Flow {
  private views = new Set<ModalView>()

  async push<P extends object>(view: ModalClass<P>, title: string | undefined, params: P): Promise<ModalView> {
    const { viewInstance } = await NavigationService.push(view, title, params)
    this.views.add(viewInstance)
    return viewInstance
  }

  async close() {
    for (
      let top = NavigationService.getLast();
      top && this.views.has(top.viewInstance);
      top = NavigationService.getLast()
    )
      await NavigationService.pop({ restoreBreadcrumb: true })
  }
}
