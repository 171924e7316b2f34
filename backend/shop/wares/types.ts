/** Something that the delicatessen sells. All money is in cents. */
export type Ware = {
  id: number
  name: string
  description: string
  price: number
  /** The name of its picture in `pictures/wares`; several may share one. */
  picture: string
  /** Those of further pictures, for its own page. */
  gallery?: string[]
  /** `card` is for customers with a card, on top of the general offer. */
  offer?: { name: string; until: string; price?: number; card?: number }
  /** The id of what can be added to it and left out. */
  attributes?: number
  /** How often it has been bought. */
  sold?: number
  author?: string
  size?: string
  /** Lists call it the teacher. */
  season?: string
  /** A document of `documents`. */
  pdf?: string
  /** What there is to choose, by the text keys of the two questions: `values.intero.dolce` is one variant. */
  variants?: { first: string; second: string; values: Record<string, Record<string, Variant>> }
}

/** What it leaves out is as the product has it. */
export type Variant = Partial<Pick<Ware, 'name' | 'description' | 'price' | 'picture' | 'gallery' | 'offer'>>

/** What can be added to a product or left out of it, by sections. Ids are its own within a set. */
export type AttributeSet = {
  id: number
  removals: Record<string, WareAttribute[]>
  additions: Record<string, WareAttribute[]>
}

export type WareAttribute = { id: number; name: string; add: number; remove: number }

export type ShopWindow = {
  id: number
  /** Whose products these are; 0 for all stores. */
  storeId: number
  /** Whether products can be added from the list. */
  hasInlineCart: boolean
  searchHint: string
  /** What stands on the button of a document. */
  preview: string
  pages: { id: number; title: string; wares: Ware[] }[]
}
