/*
 * Asks one question per view until a format and a composition are settled, then opens the selector
 * for the tastes. The constructor starts the work: the configuration is loaded, preset ids that
 * match exactly one entry are taken over, and askForNextParamToCollect decides what to ask. That
 * method reads the stored answers afresh on each call, and every answer calls it again, so there
 * is no step counter. All views are pushed on one Flow, which is closed when the selector
 * confirms.
 */
import type { Id } from '../cart/types'
import { handleException } from '../kernel/dialogs'
import { capitalize } from '../kernel/format'
import { recordOf, zeltoServerGet } from '../kernel/jsonApi'
import { amount, id, type Known, list, record, words } from '../kernel/records'
import { l } from '../kernel/texts'
import type { ExceptionRecord } from '../kernel/types'
import { sameId } from '../kernel/util'
import { Flow } from '../nav/flow'
import { type Option, OptionsListModal } from '../widgets/options'
import { type Composition, type Format, SelforderDishTastesSelector } from './tastes'

const compositions = list(record<Composition>({ id, description: words, parts: amount, basePortionId: id }))
/** How many tastes there are to choose, in which formats. */
const readConfig = record({ formats: list(record<Format>({ id, name: words, compositions })), compositions })
type Config = Known<typeof readConfig>

type Options = {
  formatId?: Id | null
  compositionId?: Id | null
  category?: { id: Id }
  pluId?: Id
  compositeProductId?: Id | null
}

/** The one that is meant. A name that several have means none. */
function only<T extends { id: Id }>(all: T[], id?: Id | null): T | undefined {
  // With ids 3, 3 and 5, asking for 3 finds two entries and gives undefined, so the customer is
  // asked instead.
  const found = all.filter(one => sameId(one.id, id))
  return found.length === 1 ? found[0] : undefined
}

/** Leads through a composed dish: its format, the number of its tastes, and the tastes. Asks only what is left open. */
export class DishComposerController {
  protected flow = new Flow()
  protected config?: Config
  protected format?: Format
  protected composition?: Composition

  constructor(readonly options: Options) {
    // The promise is not awaited, so start deals with a failed load itself.
    void this.start()
  }

  private async start() {
    const { pluId = '', formatId, compositionId } = this.options
    try {
      const asked = zeltoServerGet(`out/selforder/categories/${encodeURIComponent(pluId)}/options`)
      this.config = readConfig(recordOf(await this.flow.load(asked)))
    } catch (failure) {
      return handleException(failure as ExceptionRecord)
    }
    // Presets must be in place before the first question, since whatever is set here is not asked.
    this.format = only(this.config.formats, formatId)
    this.composition = only(this.config.compositions, compositionId)
    await this.askForNextParamToCollect()
  }

  protected askForNextParamToCollect(): Promise<unknown> {
    const { formats = [] } = this.config ?? {}
    // Fills only a gap and keeps a preset. One format needs no question; none or several lead to
    // the list.
    if (formats.length === 1) this.format ??= formats[0]
    if (!this.format)
      return this.choose(
        l.format,
        l.selforder_which_format_you_prefer,
        formats,
        ({ name }) => name,
        format => {
          this.format = format
          // The compositions offered depend on the format. Without this, someone who goes back and
          // takes another format would keep the old composition and skip its question. A preset
          // composition is dropped here too.
          this.composition = undefined
        },
      )
    const { compositions } = this.format
    if (compositions.length === 1) this.composition ??= compositions[0]
    if (!this.composition)
      return this.choose(
        l.selforder_tastes_number,
        l.selforder_how_much_tastes_you_prefer,
        compositions,
        ({ description }) => description,
        composition => {
          this.composition = composition
        },
      )
    return this.pickTastes(this.format, this.composition)
  }

  /** The list stays under what follows: whoever goes back can choose anew. */
  protected choose<T>(title: string, message: string, all: T[], label: (one: T) => string, take: (one: T) => void) {
    return this.flow.push(OptionsListModal<Option<T>>, capitalize(title), {
      message: capitalize(message),
      options: all.map(value => ({ value, label: label(value) })),
      confirmCallback: (value: T) => {
        // Has to come first, because the next step is worked out from what is stored.
        take(value)
        return this.askForNextParamToCollect()
      },
    })
  }

  protected pickTastes(format: Format, composition: Composition): Promise<unknown> {
    const { category, compositeProductId, pluId } = this.options
    return this.flow.push(SelforderDishTastesSelector, capitalize(l.selforder_pick_tastes), {
      ...{ format, composition, category, compositeProductId, pluId },
      confirmCallback: () => this.exit(),
    })
  }

  /** The dish is in the cart. */
  protected exit(): unknown {
    return this.flow.close()
  }
}
