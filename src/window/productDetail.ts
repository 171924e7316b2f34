import { nocache } from '../kernel/http'
import { byName, list, optional, type Read, record, text, words } from '../kernel/records'
import { type Product, productFields } from './products'

/** One form of a product: its own price, words and pictures. */
export type Variant = Product & {
  /** When its offer ends. */
  offerta_al: string
  img: string
  /** The first of them is `img` once more. */
  gallery: { src: string }[]
}

type Choice = { label: string; val: string }

/** What can be chosen first, each with what can be chosen then. */
type Variants = { name: string; variants: { name: string; variant: Variant }[] }[]

/** A product as its own page tells of it. */
export type ProductDetail = Variant & {
  autore: string
  taglia: string
  /** How often it has been bought. */
  venduto: string
  pdf: string
  pdf_size: string
  /** By the text keys of the two questions; both are there, or none. */
  car_primaria?: Choice
  car_secondaria?: Choice
  car_valori: Variants
}

const variantFields = { ...productFields, offerta_al: words, img: text, gallery: list(record({ src: text })) }
const readSecond = record({ prod: record<Variant>(variantFields) })
const readFirst = record({ list: byName(readSecond) })
const readChoice = optional(record<Choice>({ label: text, val: text }))

const readVariants: Read<Variants> = value =>
  Object.entries(byName(readFirst)(value)).map(([name, { list }]) => ({
    name,
    variants: Object.entries(list).map(([name, { prod }]) => ({ name, variant: prod })),
  }))

export const readProductDetail = record<ProductDetail>({
  ...variantFields,
  autore: words,
  taglia: words,
  venduto: text,
  pdf: text,
  pdf_size: text,
  car_primaria: readChoice,
  car_secondaria: readChoice,
  car_valori: readVariants,
})

/** The form that has been chosen, and what else there is. What is not offered gives way to the first that is. */
export function chosenForm(product: ProductDetail, first?: string, second?: string) {
  const { car_valori: firsts } = product
  const group = firsts.find(({ name }) => name === first) ?? firsts[0]
  const seconds = group?.variants ?? []
  const form = seconds.find(({ name }) => name === second) ?? seconds[0]
  return { firsts, first: group?.name, seconds, second: form?.name, variant: form?.variant ?? product }
}

/** Its picture, and the further ones of its gallery, which begins with that picture once more. */
export const picturesOf = ({ img, gallery }: Variant) =>
  img ? [img, ...gallery.slice(1).map(({ src }) => src)].map(src => nocache(src, 1)) : []
