import { sameId } from '../../src/kernel/util'
import { euros } from '../common/money'
import type { Account } from '../people/accounts'
import { pictureSize } from '../server/pictures'
import { type Instance, perInstance } from '../server/registry'
import { ATTRIBUTES, WINDOWS } from '../shop/wares'
import type { ShopWindow, Ware } from '../shop/wares/types'

/** What the shop windows of one back end offer. Tests may change all of it. */
export const windows = perInstance(() => structuredClone(WINDOWS))
export const attributeSets = perInstance(() => structuredClone(ATTRIBUTES))

/** One thing that can be ordered: a ware, or one of its variants, which have ids of their own. */
export type Article = Omit<Ware, 'id' | 'variants'> & { id: string; window: ShopWindow; base: Ware }

/** The variants of a ware by its two questions, in their order. */
export function variantsOf(base: Ware, window: ShopWindow) {
  const { variants, ...shared } = base
  let count = 0
  return Object.entries(variants?.values ?? {}).map(([first, seconds]) => ({
    first,
    seconds: Object.entries(seconds).map(([second, own]) => ({
      second,
      article: { ...shared, ...own, id: `${base.id}-${++count}`, window, base } as Article,
    })),
  }))
}

/** What the page of a ware shows at first. */
export const firstArticle = (base: Ware, window: ShopWindow): Article =>
  variantsOf(base, window)[0]?.seconds[0].article ?? { ...base, id: String(base.id), window, base }

/** By the id of a ware or of a variant. */
export function findArticle(id: unknown, to: Instance): Article | undefined {
  const [baseId] = String(id).split('-')
  for (const window of windows(to))
    for (const base of window.pages.flatMap(({ wares }) => wares)) {
      if (!sameId(base.id, baseId)) continue
      const variants = variantsOf(base, window).flatMap(({ seconds }) => seconds.map(({ article }) => article))
      const { variants: _, ...own } = base
      return sameId(id, base.id) ? { ...own, id: String(id), window, base } : variants.find(one => one.id === id)
    }
  return undefined
}

/** Nothing that is on offer for cards is for who still waits for hers. */
export const hasCard = (who?: Account) => !!who && !/^temp/.test(who.codice_chiaro)

/** What one costs her, in cents. */
export function priceOf({ price, offer }: Pick<Ware, 'price' | 'offer'>, who?: Account) {
  const offered = [offer?.price, hasCard(who) ? offer?.card : 0].filter(one => !!one) as number[]
  return Math.min(price, ...offered)
}

/** Amounts go out as texts. */
export const amount = (of = 0) => euros(of).toFixed(2)

/** Within lists, and as a variant of its product. */
export function articleRecord(article: Article | Ware, to: Instance) {
  const { id, name, description, price, offer, picture, attributes, season } = article
  return {
    id: String(id),
    nome: name,
    prezzo: amount(price),
    offerta_prezzo: amount(offer?.price),
    offerta_prezzo_card: amount(offer?.card),
    offerta_nome: offer?.name ?? '',
    descrizione: description,
    stagione: season ?? '',
    miniatura: pictureOf(picture, to),
    img_size: pictureSize(`wares/${picture}.webp`),
    attributi: String(attributes ?? ''),
    prezzo_attributi: '0',
  }
}

export const pictureOf = (name: string, to: Instance) => `${to.url}/shop/wares/${name}.webp`

/** What has been added to a product and left out of it, as a cart names it, in cents. Nothing when it is not to be had. */
export function attributesPrice(set: number | undefined, chosen: unknown, to: Instance): number | undefined {
  const { removals = {}, additions = {} } = attributeSets(to).find(({ id }) => id === set) ?? {}
  const known = [removals, additions].flatMap(sections => Object.values(sections).flat())
  let sum = 0
  for (const [id, text] of Object.entries(Object(chosen))) {
    if (!text) continue
    const [, sign, name] = /^([+-]) (.+)$/.exec(String(text)) ?? []
    const attribute = known.find(one => sameId(one.id, id) && one.name === name)
    if (!attribute) return undefined
    sum += sign === '+' ? attribute.add : -attribute.remove
  }
  return sum
}
