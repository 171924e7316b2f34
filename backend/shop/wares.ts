/** Something that the delicatessen sells. All money is in cents. */
export type Ware = {
  id: number
  name: string
  description: string
  price: number
  /** The name of its picture in `pictures/wares`; several may share one. */
  picture: string
  offer?: { name: string; until: string; price?: number; card?: number }
  /** The id of what can be added to it and left out. */
  attributes?: number
  /** How often it has been bought. */
  sold?: number
  author?: string
  size?: string
  season?: string
  /** A document of `documents`. */
  pdf?: string
  /** What there is to choose, by the text keys of the two questions: `values.intero.dolce` is one variant. */
  variants?: {
    first: string
    second: string
    values: Record<string, Record<string, Partial<Pick<Ware, 'name' | 'description' | 'price' | 'picture' | 'offer'>>>>
  }
}

/** What can be added to a product or left out of it. Ids are its own within a set. */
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

export const ATTRIBUTES: AttributeSet[] = [
  {
    id: 1,
    removals: { '': [{ id: 1, name: 'cetriolini', add: 0, remove: 0 }] },
    additions: {
      Formaggi: [{ id: 11, name: 'stracchino', add: 120, remove: 0 }],
      Verdure: [{ id: 21, name: 'carciofini', add: 80, remove: 0 }],
    },
  },
]

export const WINDOWS: ShopWindow[] = [
  {
    id: 1,
    storeId: 0,
    hasInlineCart: true,
    searchHint: 'Cerca nella bottega',
    preview: '',
    pages: [
      {
        id: 11,
        title: 'Formaggi',
        wares: [
          {
            id: 1001,
            name: 'Pecorino di fossa',
            description: 'Tre mesi sotto terra, un sapore che resta.',
            price: 890,
            picture: 'pecorino',
          },
        ],
      },
      {
        id: 12,
        title: 'Panini',
        wares: [
          {
            id: 1201,
            name: 'Panino al prosciutto',
            description: 'Pane di oggi.',
            price: 550,
            picture: 'panino',
            attributes: 1,
          },
        ],
      },
    ],
  },
]
