import type { MandatoryGroup, MandatoryVariation } from '../cart/types'
import { MandatoryVariationPopupModal } from '../widgets/options'

/** Asks what a dish cannot be opened without, one question after the other. */
export class VariationGroupController {
  constructor(readonly product: { variationGroups: MandatoryGroup[] }) {}

  protected ask(variationGroup: MandatoryGroup): Promise<MandatoryVariation | false> {
    return new MandatoryVariationPopupModal<MandatoryVariation>({ variationGroup }).ask()
  }

  /** What was chosen beyond the dish as it is; nothing when a question was closed. */
  async run(): Promise<MandatoryVariation[] | undefined> {
    const chosen: MandatoryVariation[] = []
    for (const group of this.product.variationGroups) {
      const answer = await this.ask(group)
      if (!answer) return undefined
      if (!answer.isIngredient) chosen.push(answer)
    }
    return chosen
  }
}
