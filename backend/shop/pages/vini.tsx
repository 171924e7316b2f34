/*
 * Fetches the wine list by sections and shows it under anchor tabs with a search field. The tabs
 * hold functions, not finished content, so a section is filtered by the current search whenever it
 * is drawn. Tapping a wine opens a view with its details and pairings. The bottles are drawn here
 * as SVG, with a label computed from the wine's names, so the list needs no pictures.
 */
import {
  type AnchorTabs,
  amount,
  capitalize,
  currency,
  type Known,
  list,
  ModalView,
  NavigationService,
  number,
  Page,
  record,
  SimpleTabs,
  setupAnchorTabs,
  text,
  words,
  zeltoServerGet,
} from 'app'

const readWine = record({
  name: words,
  winery: words,
  grape: words,
  place: words,
  year: text,
  glass: number,
  bottle: amount,
  about: words,
  pairing: list(words),
})
const readSections = list(record({ title: words, wines: list(readWine) }))
type Wine = Known<typeof readWine>
type Section = Known<typeof readSections>[number]

/**
 * The outlines are drawn for the 60 by 180 box of `Bottle`, where the label has a fixed place,
 * from 9 to 51 across and 100 to 146 down. A new shape has to be about that wide at that height,
 * and its neck has to fit under the capsule.
 */
const BORDEAUX = 'M23.500 6h13v48c0 10 13 12 13 30v90q0 4-4 4h-31q-4 0-4-4V84c0-18 13-20 13-30z'
const BURGUNDY = 'M24 6h12v38c0 22 16 30 16 52v78q0 4-4 4H12q-4 0-4-4V96c0-22 16-30 16-52z'
const FLUTE = 'M25 6h10v30c0 30 12 50 12 80v58q0 4-4 4H17q-4 0-4-4v-58c0-30 12-50 12-80z'

/** Shape, glass and capsule by section; some grapes have a bottle of their own. */
const BOTTLES: Record<string, [shape: string, glass: string, capsule: string]> = {
  Bollicine: [BURGUNDY, '#2f4a2c', '#d9a441'],
  Bianchi: [BURGUNDY, '#a9a955', '#f3e2b4'],
  'Rosati e orange': [BORDEAUX, '#e58a73', '#fff6e6'],
  'Rossi di casa': [BORDEAUX, '#2b2320', '#b52d1c'],
  "Rossi d'Italia": [BORDEAUX, '#2a2f22', '#1d2943'],
  'Grandi bottiglie': [BORDEAUX, '#241a1c', '#8c2217'],
  Dolci: [FLUTE, '#b9772a', '#3d6a34'],
}

/** Paper and ink of a label, and what is printed on it. */
const COLOURS = [
  ['#fffdf8', '#b52d1c'],
  ['#fbf1dc', '#1d2943'],
  ['#fffdf8', '#3d6a34'],
  ['#1d2943', '#e9c46a'],
  ['#f6e3c8', '#8c2217'],
]
/**
 * Drawn as lines without a fill. Steps as short as `h.1` show as dots, because `Bottle` uses round
 * line ends.
 */
const PRINTS = [
  'M10 128q9-11 18-3 10-14 24 0v8H10z',
  'M30 108a10 10 0 1 0 .1 0zM30 102v4M44 118h4M12 118h4M20 108l-3-3M40 108l3-3',
  'M30 106q13 12 0 26-13-14 0-26M30 112v24',
  'M22 132v-16h3v-5h3v5h4v-5h3v5h3v16z',
  'M30 105l11 14-11 14-11-14zM30 112l6 7-6 7-6-7z',
  'M16 112h28M16 118h28M16 124h28M16 130h28',
  'M24 112h.1M30 112h.1M36 112h.1M27 118h.1M33 118h.1M30 124h.1',
]

const Bottle = ({ wine, section }: { wine: Wine; section: string }) => {
  // The section's title is the key, so it has to match the server's spelling exactly. A title that
  // isn't in the table gets the bottle of "Rossi di casa".
  const [shape, glass, capsule] = BOTTLES[section] ?? BOTTLES['Rossi di casa']
  // Not random: the same name and winery give the same number, and so the same label in the list
  // and in the view. Each letter multiplies by 31 and adds its code, and the remainder keeps the
  // sum below 9973. For the single letter "A", 7 * 31 + 65 is 282, which picks index 2 among the
  // five colours and index 2 among the seven prints. As 5 and 7 share no factor, colours and
  // prints can meet in 35 pairs.
  const chance = [...(wine.name + wine.winery)].reduce((sum, letter) => (sum * 31 + letter.charCodeAt(0)) % 9973, 7)
  const [paper, ink] = COLOURS[chance % COLOURS.length]
  return (
    <svg class="bottle" viewBox="0 0 60 180" aria-hidden="true">
      <path d={shape} fill={glass} />
      <path d="M23 5q0-3 3-3h8q3 0 3 3v26H23z" fill={capsule} />
      <path d="M9 100h42v46H9z" fill={paper} />
      <path d={PRINTS[chance % PRINTS.length]} fill="none" stroke={ink} stroke-width="2.500" stroke-linecap="round" />
      <path d="M17 140h26" stroke={ink} stroke-width="2" opacity=".6" />
      <path d="M15 172V92q0-10 6-18" fill="none" stroke="#fff" stroke-width="3" stroke-linecap="round" opacity=".35" />
    </svg>
  )
}

const Prices = ({ wine: { glass, bottle } }: { wine: Wine }) => (
  <span class="wine-prices">
    {glass && (
      <span>
        <i class="fa fa-wine-glass" title="Al calice" /> {currency(glass)}
      </span>
    )}
    <span>
      <i class="fa fa-wine-bottle" title="In bottiglia" /> {currency(bottle)}
    </span>
  </span>
)

/**
 * The section's title comes along with the wine because a wine doesn't know its section, and
 * `Bottle` needs it for the shape.
 */
class WineView extends ModalView<{ wine: Wine; section: string }> {
  about() {
    const { about, grape, place, year, winery } = this.params.wine
    return (
      <>
        <p>{about}</p>
        <dl>
          <dt>Uve</dt>
          <dd>{grape}</dd>
          <dt>Zona</dt>
          <dd>{place}</dd>
          <dt>Annata</dt>
          <dd>{year}</dd>
          <dt>Cantina</dt>
          <dd>{winery}</dd>
        </dl>
      </>
    )
  }

  pairing() {
    return (
      <ul>
        {this.params.wine.pairing.map(dish => (
          <li>{capitalize(dish)}</li>
        ))}
      </ul>
    )
  }

  content() {
    const { wine, section } = this.params
    return (
      <article class="wine-view">
        <header>
          <Bottle wine={wine} section={section} />
          <div>
            <small>{section}</small>
            <h2 class="colore_titolo_articolo">{wine.name}</h2>
            <span>{wine.winery}</span>
            <Prices wine={wine} />
          </div>
        </header>
        <SimpleTabs
          tabs={[
            { title: 'Il vino', content: this.about },
            { title: 'Da provare con', content: this.pairing },
          ]}
        />
      </article>
    )
  }
}

/**
 * NFD splits an accented letter into the letter and its mark, so that the marks can be matched by
 * themselves. What is typed and what is searched both pass through here, or they wouldn't compare.
 */
const plain = (text: string) => text.normalize('NFD').replace(/\p{M}/gu, '').toLowerCase()

/** The shop's wine list. */
export default class Vini extends Page {
  sections: Section[] = []
  tabs?: AnchorTabs
  searched = ''

  override async onShown() {
    this.sections = readSections((await this.load(zeltoServerGet('out/shop/wines'))).data)
    // Built after the sections have been read, since the titles of the tabs come from them.
    // `noResults` holds when no section has a match left.
    this.tabs = setupAnchorTabs(
      this.sections.map(section => ({ title: section.title, content: () => this.section(section) })),
      { searchCallback: this.search, noResults: () => !this.sections.some(section => this.found(section).length) },
    )
  }

  search(text: string) {
    this.searched = plain(text.trim())
  }

  found({ wines }: Section) {
    // The four fields are joined with spaces, so one search may run from the end of one into the
    // start of the next. Year, description and pairings aren't searched. An empty search matches
    // every wine.
    return wines.filter(({ name, winery, grape, place }) =>
      plain(`${name} ${winery} ${grape} ${place}`).includes(this.searched),
    )
  }

  section(section: Section) {
    const wines = this.found(section)
    // A section without matches gives `false`, so its heading disappears together with its wines.
    return (
      wines.length > 0 && (
        <>
          <h2 class="colore_titolo_articolo">{section.title}</h2>
          <div class="wines scheda">
            {wines.map(wine => (
              <button
                type="button"
                key={wine.name}
                class="wine"
                onClick={() => NavigationService.push(WineView, wine.name, { wine, section: section.title })}
              >
                <Bottle wine={wine} section={section.title} />
                <span class="wine-text">
                  <b>{wine.name}</b>
                  <span>{wine.grape}</span>
                  <span>{`${wine.place}, ${wine.year}`}</span>
                </span>
                <Prices wine={wine} />
              </button>
            ))}
          </div>
        </>
      )
    )
  }

  override briciola_extension() {
    // Header and content come from the same tabs, and both are undefined until `onShown` has set
    // them up.
    return this.tabs?.header()
  }

  content() {
    return this.tabs?.content()
  }
}
