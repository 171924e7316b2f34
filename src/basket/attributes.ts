import { plainText } from '../kernel/markup'
import { amount, byName, flag, type Known, list, number, record, text } from '../kernel/records'
import { l } from '../kernel/texts'
import { exception } from '../kernel/util'
import { type Attribute, actionIn, type Line } from './lines'

/** Attributes that stand together in the picker. */
export type AttributeGroup = {
  heading?: string
  title?: string
  /** Whether the product has them, so that they can be left out. */
  isRemovable: boolean
  attributes: Attribute[]
}

const readAttribute = record({ id: number, nome: text, prezzo: amount, prezzo_meno: amount })
type Offered = Known<typeof readAttribute>
export const readAttributes = list(readAttribute)

/** What `line` says of each is where its choice begins. Nobody can choose what has no name, in her language for one. */
const begun = (offered: Offered[], line?: Line) =>
  offered.flatMap(({ id = -1, nome, prezzo, prezzo_meno }): Attribute[] => {
    const name = nome || line?.attributi_elenco[id]?.slice(2)
    if (!name || id < 0 || !Number.isInteger(id)) return []
    return [{ id, nome: name, prezzo, prezzo_meno, action: line && actionIn(line, id) }]
  })

/** The plain list. A product that is still to be added only gets more. */
export function plainGroups(answer: unknown, line?: Line): AttributeGroup[] {
  const offered = readAttributes(answer)
  const attributes = begun(offered, line)
  // Something else than attributes would take the choice away.
  if (offered.length && !attributes.length) throw exception()
  return [{ isRemovable: !!line, attributes }]
}

const readVariation = record({ id: number, name: text, additionPrice: amount, removalPrice: amount })
type Variation = Known<typeof readVariation>
const readSections = byName(list(readVariation))
export const readVariations = record({
  success: flag,
  message: text,
  variations: record({ removals: readSections, additions: readSections }),
})

/** The list with headings: first what is in the product, then what can come to it. Throws why there is none. */
export function variationGroups(answer: unknown, line?: Line): AttributeGroup[] {
  const { success, message, variations } = readVariations(answer)
  if (!success) throw exception(message)
  // One that stands in both parts is a single choice, and costs once.
  const known = new Map<number, Attribute>()
  const section = (offered: Variation[]) =>
    begun(
      offered.map(({ id, name, additionPrice, removalPrice }) => ({
        ...{ id, nome: name, prezzo: additionPrice, prezzo_meno: removalPrice },
      })),
      line,
    ).map(one => {
      const same = known.get(one.id) ?? one
      known.set(one.id, same)
      return same
    })

  const removals = Object.values(variations.removals).flatMap(section)
  const additions = Object.entries(variations.additions)
  return [
    ...(removals.length ? [{ heading: l.edit_ingredients, isRemovable: true, attributes: removals }] : []),
    ...additions.map(([name, offered], index) => ({
      heading: index ? undefined : l.add_ingredients,
      title: additions.length > 1 ? plainText(name) : '',
      isRemovable: false,
      attributes: section(offered),
    })),
  ]
}

/**
 * What a tap on plus or minus makes of a choice: the other button takes it back. With headings its own one does, too, as
 * what can only be added has no other.
 */
export function tapped(
  action: Attribute['action'],
  button: NonNullable<Attribute['action']>,
  takesBack: boolean,
): Attribute['action'] {
  if (!action) return button
  return action === button && !takesBack ? action : undefined
}
