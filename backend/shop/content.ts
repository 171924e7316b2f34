import type { Articolo, Gallery, Picture } from '../../src/info/types'

/** The content of a shop: everything but the stamps of its changes, which follow from it. */
export interface ShopContent {
  articoli: Record<string, Omit<Articolo, 'ultima_modifica'>[]>
  gallery: Record<string, Gallery['immagini']>
}

const EMPTY = { sottotitolo: '', descrizione: '', label: '', url_ext: '', accesso: '', indirizzo: '', action: '' }

export function tarvelloContent(url: string): ShopContent {
  const photo = (name: string, width: number, height: number) => ({
    src: `${url}/shop/serate/${name}.jpg`,
    width,
    height,
  })
  const picture = (src: string, w: number, h: number): Picture => ({ src: src && `${url}/shop/${src}`, w, h })
  const news = (id: number, foto: string, texts: Partial<Articolo>) => ({
    ...EMPTY,
    id,
    posizione: id - 1,
    layout: 'big' as const,
    colore: '',
    foto: picture(`novita/${foto}.jpg`, 900, 594),
    foto2: picture('', 0, 0),
    smussa_angoli: 12,
    ...texts,
  })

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

  return {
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
        news(1, 'zucca', {
          titolo: 'È tornata la zucca',
          sottotitolo: 'Il menù d’autunno, fino a metà dicembre',
          label: 'nuovo menù',
          descrizione:
            '<p>La Violina di Marta, che coltiva a Castenaso, è arrivata in cucina: la trovi nei cappellacci al burro e salvia, nella vellutata con i crostini e sulla pizza con gorgonzola e noci.</p><p>Fino a metà dicembre, o finché la cantina non è vuota.</p>',
        }),
        news(2, 'musica', {
          titolo: 'Giovedì in musica',
          sottotitolo: 'Dalle 21, in cortile o nella sala del forno',
          descrizione:
            '<p>Ogni giovedì un tavolo lo lasciamo a chi suona: chitarre, fisarmoniche e qualche volta un contrabbasso che passa appena dalla porta.</p><p>Non c’è supplemento. Se vuoi stare vicino ai musicisti, scrivilo nella prenotazione.</p>',
          gallery_alias: 'serate',
          gallery_titolo: 'Le nostre serate',
        }),
        news(3, 'sfoglia', {
          titolo: 'Impara a tirare la sfoglia',
          sottotitolo: 'Sabato mattina con Ada, otto posti',
          label: '35 €',
          descrizione:
            '<p>Dieci uova, un chilo di farina e un mattarello lungo un metro: in due ore Ada ti insegna la sfoglia come gliel’ha insegnata sua madre.</p><p>Le tagliatelle te le porti a casa; il ragù lo offriamo noi.</p>',
          telefono: '0510001212',
        }),
        news(4, 'forno', {
          titolo: 'Il forno si accende anche a pranzo',
          sottotitolo: 'Dal giovedì alla domenica, dalle 12:15',
          descrizione:
            '<p>Ce lo chiedevate da anni. Dal giovedì alla domenica il forno a legna parte alle undici, e alle dodici e un quarto esce la prima pizza.</p>',
        }),
        news(5, 'bici', {
          titolo: 'Consegniamo in bicicletta',
          sottotitolo: 'Dentro le mura in mezz’ora',
          descrizione:
            '<p>Niente motorini: Samir e Giulia pedalano, la borsa tiene la pizza a sessantacinque gradi e i viali li conoscono meglio dei semafori.</p><p>La consegna è gratuita da 25 euro di ordine.</p>',
        }),
        news(6, 'brindisi', {
          titolo: 'Dodici vini nuovi, tutti dei Colli',
          sottotitolo: 'Tre al calice, ogni settimana diversi',
          descrizione:
            '<p>Pignoletto, Barbera e un Negretto che non fa quasi più nessuno: la nuova carta nasce da quattro cantine che stanno a meno di mezz’ora da qui.</p>',
          accesso: 'pubblico',
        }),
      ],
    },
    gallery: {
      benvenuto: ['benvenuto', 'ordina', 'card'].map(name => ({
        src: `${url}/shop/guida-${name}.webp`,
        width: 1080,
        height: 1920,
      })),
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
