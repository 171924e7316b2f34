/*
 * Serves the shop windows to the app: their pages, the wares on them in chunks, a search, single
 * products and what can be changed about them. The parameter tipo decides what vetrina.php
 * answers, and an unknown tipo or id ends in an empty text. Lists carry the short record of the
 * article that a ware shows first, while a product's own page adds pictures and a tree of its
 * variants. All of it is read from windows and attributeSets and nothing is changed.
 */
import { sameId } from '../../../src/kernel/util'
import { picture } from '../../server/pictures'
import type { Instance } from '../../server/registry'
import { legacy } from '../../service'
import type { ShopWindow, Ware } from '../../shop/wares/types'
import {
  type Article,
  amount,
  articleRecord,
  attributeSets,
  findArticle,
  firstArticle,
  pictureOf,
  variantsOf,
  windows,
} from '../wares'

const CHUNK = 20

/** The token of what follows is the number of its chunk; "1" is the first one. */
function chunkOf(wares: Ware[], window: ShopWindow, id: number, token: string | undefined, to: Instance) {
  // A missing, unreadable or negative token counts as 1. With 45 wares, token "2" gives those from
  // index 20 up to 39 and names "3" as the next; chunk 3 ends at 60, past the last ware, and says
  // "no".
  const chunk = Math.max(1, Math.trunc(Number(token)) || 1)
  const end = chunk * CHUNK
  return {
    id: String(id),
    prodotti: wares.slice(end - CHUNK, end).map(ware => articleRecord(firstArticle(ware, window), to)),
    paginazione: end < wares.length ? String(chunk + 1) : 'no',
  }
}

/**
 * NFD splits a letter from its accent so that the accent can be dropped: "Tiramisù" becomes
 * "tiramisu". Tags turn into spaces, not into nothing, or the words on both sides of them would
 * grow together.
 */
const plain = (text = '') =>
  text
    .replace(/<[^>]*>/g, ' ')
    .normalize('NFD')
    .replace(/\p{M}/gu, '')
    .toLowerCase()

/** Every word, wherever it stands. */
function search({ pages }: ShopWindow, text: string) {
  // Both sides go through plain, so accents and capitals do not matter. A text without words
  // leaves an empty list, and then every ware matches.
  const words = plain(text).split(/\s+/).filter(Boolean)
  return pages
    .flatMap(({ wares }) => wares)
    .filter(({ name, description }) => words.every(word => plain(`${name} ${description}`).includes(word)))
}

/**
 * Rounded up, so a length of 1025 gives "2 KB"; a document that is not found gives "0 KB".
 */
const documentSize = (name: string) => `${Math.ceil((picture(name)?.length ?? 0) / 1024)} KB`

/** The first picture of a gallery is the one above it once more. */
function details(article: Article, to: Instance) {
  const { picture, gallery = [], offer } = article
  // Without a gallery the list stays empty, and the main picture goes out in img alone.
  const pictures = gallery.length ? [picture, ...gallery] : []
  return {
    ...articleRecord(article, to),
    img: pictureOf(picture, to),
    gallery: pictures.map(name => ({ src: pictureOf(name, to), src_min: pictureOf(name, to) })),
    offerta_al: offer?.until ?? '',
  }
}

function productRecord(article: Article, to: Instance) {
  const { base, window, author, size, sold, pdf } = article
  const variants = variantsOf(base, window)
  const all = variants.flatMap(({ first, seconds }) => seconds.map(one => ({ first, ...one })))
  // The id of a ware itself matches none of its variants, which are numbered like "12-1", so its
  // first variant is preselected.
  const chosen = all.find(one => one.article.id === article.id) ?? all[0]
  return {
    // What belongs to one variant alone stands with it.
    ...details(base.variants ? { ...base, id: String(base.id), window, base } : article, to),
    autore: author ?? '',
    taglia: size ?? '',
    venduto: sold === undefined ? '' : String(sold),
    pdf: pdf ? `${to.url}/shop/${pdf}` : '',
    pdf_size: pdf ? documentSize(pdf) : '',
    ...(base.variants &&
      chosen && {
        car_primaria: { label: base.variants.first, val: chosen.first },
        car_secondaria: { label: base.variants.second, val: chosen.second },
        car_valori: Object.fromEntries(
          variants.map(({ first, seconds }) => [
            first,
            { list: Object.fromEntries(seconds.map(one => [one.second, { prod: details(one.article, to) }])) },
          ]),
        ),
      }),
  }
}

legacy('vetrina.php', 'anybody', ({ tipo, vetrina, pagina, prodotto, cerca = '', paginazione }, to) => {
  const window = windows(to).find(({ id }) => sameId(id, vetrina))
  if (tipo === 'vetrina' && window)
    return {
      id: String(window.id),
      pagine: window.pages.map(({ id, title }) => ({ id: String(id), titolo: title })),
      negozio: String(window.storeId),
      inlinecart: window.hasInlineCart ? '1' : '0',
      cerca: window.searchHint,
      anteprima: window.preview,
    }
  if (tipo === 'cerca' && window) return chunkOf(search(window, cerca), window, window.id, paginazione, to)
  // Pages are looked up through all windows, as this request need not name one.
  if (tipo === 'pagina')
    for (const window of windows(to))
      for (const { id, wares } of window.pages)
        if (sameId(id, pagina)) return chunkOf(wares, window, id, paginazione, to)
  const article = tipo === 'prodotto' && findArticle(prodotto, to)
  return article ? productRecord(article, to) : ''
})

legacy('attributi.php', 'anybody', ({ id }, to) => {
  // An unknown id falls back to two empty sets and gives an empty list. Removals come first, and
  // the sections are flattened away.
  const { removals = {}, additions = {} } = attributeSets(to).find(one => sameId(one.id, id)) ?? {}
  return [removals, additions]
    .flatMap(sections => Object.values(sections).flat())
    .map(({ id, name, add, remove }) => ({
      id: String(id),
      nome: name,
      prezzo: amount(add),
      prezzo_meno: amount(remove),
    }))
})

legacy('variations.php', 'anybody', ({ productId }, to) => {
  // An unknown product and one without attributes both end without a set, and so with the refusal
  // below. Unlike attributi.php, the answer keeps the sections by name.
  const set = attributeSets(to).find(({ id }) => id === findArticle(productId, to)?.attributes)
  if (!set) return { success: false, message: 'Di questo prodotto non si può cambiare niente.' }
  const sectionsOf = (sections: typeof set.additions) =>
    Object.fromEntries(
      Object.entries(sections).map(([section, all]) => [
        section,
        all.map(({ id, name, add, remove }) => ({
          id: String(id),
          name,
          additionPrice: amount(add),
          removalPrice: amount(remove),
        })),
      ]),
    )
  return { success: true, variations: { removals: sectionsOf(set.removals), additions: sectionsOf(set.additions) } }
})
