/**
 * Builds the content of two shops as plain data: banners, articles by section and picture
 * galleries. Both builders take the back end's address and get from `writer` a set of helpers
 * bound to it, which fill in the fields that entries have in common and make full picture
 * addresses. Every call makes a new object. Entries refer to galleries and pages by plain strings,
 * so a key and the places that name it have to change together.
 */
type Picture = { src: string; w: number; h: number }

/** An article when it has a picture `foto`, else a category within a category. */
export type Item = {
  /**
   * Numbers for news and showcase entries, a word for the tile "serate".
   */
  id: string | number
  /**
   * Counts from 0 and need not be unique: in the first shop the tile "serate" and news 1 both have
   * 0.
   */
  posizione: number
  foto?: Picture
  foto_cat?: Picture
  /**
   * News fill it with an empty picture, so its presence does not mean that there is something to
   * show: look at `src`.
   */
  foto2?: Picture
  /**
   * Lets titolo, azione, telefono and the like through undeclared; who reads one has to check its
   * type first.
   */
  [field: string]: unknown
}

/** The content of a shop: everything but the stamps of its changes, which follow from it. */
export interface ShopContent {
  /**
   * By section: both shops fill `vetrina` and `novita`.
   */
  articoli: Record<string, Item[]>
  /**
   * By alias, the name with which articles point to a gallery. Sizes are called width and height
   * here, not w and h as in Picture.
   */
  gallery: Record<string, { src: string; width: number; height: number }[]>
  /** Those at the foot of the pages, with what they open. */
  banners: { img: string; azione: string; azione_titolo: string }[]
}

/**
 * Spread first into news and showcase entries, so these fields exist as text even where an entry
 * says nothing: news 2 of the first shop has the label "". Anything spread or written later
 * replaces them.
 */
const EMPTY = { sottotitolo: '', descrizione: '', label: '', url_ext: '', accesso: '', indirizzo: '', action: '' }

/** Its pictures lie under the back end's address. */
function writer(url: string) {
  // An empty name stays empty. Without the `src &&` it would become the address of the folder, and
  // a missing picture would look like a real one.
  const picture = (src: string, w: number, h: number): Picture => ({ src: src && `${url}/shop/${src}`, w, h })
  // `texts` comes last and wins over every default: news 6 of the first shop turns `accesso` from
  // "" into "pubblico". It could replace `id` or `layout` just as well, so mind the keys.
  const news = (id: number, foto: string, texts: Record<string, string>) => ({
    ...EMPTY,
    id,
    posizione: id - 1,
    layout: 'big',
    colore: '',
    foto: picture(foto, 900, 594),
    foto2: picture('', 0, 0),
    smussa_angoli: 12,
    ...texts,
  })

  // The page to open is packed as JSON text into `action`, in place of the empty one. Entry 2 of
  // the first shop gets {"action":"eventi.html","description":"Eventi"}: the outer `action` is the
  // text, the inner one the page.
  const showcase = (id: number, foto: string, titolo: string, sottotitolo: string, page: Record<string, string>) => ({
    ...EMPTY,
    id,
    posizione: id - 1,
    colore: '',
    foto: picture(foto, 900, 594),
    smussa_angoli: 12,
    titolo,
    sottotitolo,
    action: JSON.stringify(page),
  })
  // The order of the names is the order of the pictures: "benvenuto" first gives
  // guida-benvenuto.webp first. The size is written down, not measured, so every guide picture
  // should be 1080 by 1920.
  const guide = (...names: string[]) =>
    names.map(name => ({ src: `${url}/shop/guida-${name}.webp`, width: 1080, height: 1920 }))
  // Here the page is a plain address, with a query if it needs one, and not JSON as in a showcase
  // entry.
  const banner = (name: string, azione: string, azione_titolo: string) => ({
    img: `${url}/shop/banner-${name}.webp`,
    azione,
    azione_titolo,
  })
  return { picture, news, showcase, guide, banner }
}

/**
 * `url` comes without a slash at its end, as the helpers add "/shop/" themselves.
 */
export function tarvelloContent(url: string): ShopContent {
  const { picture, news, showcase, guide, banner } = writer(url)
  // Takes the name without its ending, unlike `picture`, and a size for each photo, since they
  // differ: 1200 by 480 for the long table, 800 by 1100 for the toast.
  const photo = (name: string, width: number, height: number) => ({
    src: `${url}/shop/serate/${name}.jpg`,
    width,
    height,
  })

  // The gallery key "serate" is named in three places: showcase entry 4, the tile's `azione` and
  // `gallery_alias` of news 2. Renaming it means changing all of them.
  return {
    banners: [banner('dove', 'dove_siamo.html', 'Dove siamo'), banner('eventi', 'eventi.html', 'Eventi')],
    articoli: {
      /** For the top of the home. */
      vetrina: [
        showcase(1, 'novita/zucca.jpg', 'È tornata la zucca', 'Cappellacci, vellutata e una pizza tutta nuova', {
          action: 'digital_menu.html',
          storeId: '1',
          catalogId: '1',
          description: 'Il menù',
        }),
        showcase(2, 'event-lunga.webp', 'La lunga notte della pizza', 'Una tavola sola, pizze di due metri', {
          action: 'eventi.html',
          description: 'Eventi',
        }),
        showcase(3, 'novita/bici.jpg', 'Stasera cucini tu? No.', 'In bici da te, dentro le mura in mezz’ora', {
          action: 'selforder_select_order_type.html',
          description: 'Ordina',
        }),
        showcase(4, 'novita/musica.jpg', 'Giovedì in musica', 'Guarda le foto delle nostre serate', {
          action: 'gallery.html',
          alias: 'serate',
          description: 'Le nostre serate',
        }),
      ],
      novita: [
        {
          id: 'serate',
          posizione: 0,
          layout: 'small',
          colore: '',
          accesso: '',
          nome: 'Le foto delle nostre serate',
          azione: 'gallery.html?alias=serate',
          remoto: 0,
          loggato: 2,
          foto_cat: picture('tile-serate.webp', 400, 400),
        },
        news(1, 'novita/zucca.jpg', {
          titolo: 'È tornata la zucca',
          sottotitolo: 'Il menù d’autunno, fino a metà dicembre',
          label: 'nuovo menù',
          descrizione:
            '<p>La Violina di Marta, che coltiva a Castenaso, è arrivata in cucina: la trovi nei cappellacci al burro e salvia, nella vellutata con i crostini e sulla pizza con gorgonzola e noci.</p><p>Fino a metà dicembre, o finché la cantina non è vuota.</p>',
        }),
        news(2, 'novita/musica.jpg', {
          titolo: 'Giovedì in musica',
          sottotitolo: 'Dalle 21, in cortile o nella sala del forno',
          descrizione:
            '<p>Ogni giovedì un tavolo lo lasciamo a chi suona: chitarre, fisarmoniche e qualche volta un contrabbasso che passa appena dalla porta.</p><p>Non c’è supplemento. Se vuoi stare vicino ai musicisti, scrivilo nella prenotazione.</p>',
          gallery_alias: 'serate',
          gallery_titolo: 'Le nostre serate',
        }),
        news(3, 'novita/sfoglia.jpg', {
          titolo: 'Impara a tirare la sfoglia',
          sottotitolo: 'Sabato mattina con Ada, otto posti',
          label: '35 €',
          descrizione:
            '<p>Dieci uova, un chilo di farina e un mattarello lungo un metro: in due ore Ada ti insegna la sfoglia come gliel’ha insegnata sua madre.</p><p>Le tagliatelle te le porti a casa; il ragù lo offriamo noi.</p>',
          telefono: '0510001212',
        }),
        news(4, 'novita/forno.jpg', {
          titolo: 'Il forno si accende anche a pranzo',
          sottotitolo: 'Dal giovedì alla domenica, dalle 12:15',
          descrizione:
            '<p>Ce lo chiedevate da anni. Dal giovedì alla domenica il forno a legna parte alle undici, e alle dodici e un quarto esce la prima pizza.</p>',
        }),
        news(5, 'novita/bici.jpg', {
          titolo: 'Consegniamo in bicicletta',
          sottotitolo: 'Dentro le mura in mezz’ora',
          descrizione:
            '<p>Niente motorini: Samir e Giulia pedalano, la borsa tiene la pizza a sessantacinque gradi e i viali li conoscono meglio dei semafori.</p><p>La consegna è gratuita da 25 euro di ordine.</p>',
        }),
        news(6, 'novita/brindisi.jpg', {
          titolo: 'Dodici vini nuovi, tutti dei Colli',
          sottotitolo: 'Tre al calice, ogni settimana diversi',
          descrizione:
            '<p>Pignoletto, Barbera e un Negretto che non fa quasi più nessuno: la nuova carta nasce da quattro cantine che stanno a meno di mezz’ora da qui.</p>',
          accesso: 'pubblico',
        }),
      ],
    },
    gallery: {
      benvenuto: guide('benvenuto', 'ordina', 'card'),
      serate: [
        photo('101_Cena in cortile', 1200, 800),
        photo('102_Il forno a legna', 1200, 900),
        photo('103_Brindisi di primavera', 800, 1100),
        photo('104_Margherita appena sfornata', 1000, 1000),
        photo('105_Musica dal vivo', 800, 1100),
        photo('106_Sfoglia tirata a mano', 1200, 800),
        photo('107_La tavolata di Ferragosto', 1200, 480),
        photo('108_Il compleanno di Ada', 1000, 800),
        photo('109_Buonanotte Bologna', 800, 1000),
      ],
    },
  }
}

/**
 * Has no gallery of evenings, only the welcome guide, so no article here names a gallery alias.
 */
export function lorvaniContent(url: string): ShopContent {
  const { news, showcase, guide, banner } = writer(url)
  // The part of a showcase entry that opens one page of vetrina.html. `id` is text, as in a query.
  // Within this function the name hides the global `window`.
  const window = (id: string, description: string) => ({ action: 'vetrina.html', id, description })

  // Ids 1 and 6 occur twice, as a query in the banners and through `window` in the showcase, each
  // time with the same title. Keep the two in step.
  return {
    banners: [
      banner('bottega', 'vetrina.html?id=1', 'La bottega'),
      banner('serate', 'vetrina.html?id=6', 'Serate di assaggio'),
    ],
    articoli: {
      /** For the top of the home. */
      vetrina: [
        showcase(1, 'novita-burrata.webp', 'È arrivata la burrata', 'Due volte a settimana, finché ce n’è', {
          ...window('1', 'La bottega'),
        }),
        showcase(
          2,
          'novita-ceste.webp',
          'Un regalo che si mangia',
          'Ceste e scatole, con il biglietto scritto a mano',
          {
            ...window('4', 'Ceste e regali'),
          },
        ),
        showcase(3, 'novita-sfoglia.webp', 'Le mani nella farina', 'Impara a chiudere un tortellino con Ada', {
          ...window('6', 'Serate di assaggio'),
        }),
      ],
      novita: [
        news(1, 'novita-furgone.webp', {
          titolo: 'Il furgone verde è tornato',
          sottotitolo: 'Ogni giorno, in tutta la città',
          descrizione:
            '<p>Ordina quando vuoi: il furgone parte dalla bottega con il freddo giusto, e i formaggi arrivano come stavano al banco.</p>',
        }),
        news(2, 'novita-ceste.webp', {
          titolo: 'Le ceste si fanno insieme',
          sottotitolo: 'Scegli tu che cosa ci va dentro',
          descrizione:
            '<p>Togli il vino, metti la grappa, cambia il fiocco. Le chiudiamo la mattina stessa, con il tuo biglietto.</p>',
        }),
      ],
    },
    gallery: { benvenuto: guide('benvenuto', 'ordina', 'card') },
  }
}
