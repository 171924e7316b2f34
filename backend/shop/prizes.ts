type PrizeRecord = {
  id: string
  nome: string
  /** A picture of the shop, by its name. */
  img: string
  codice: string
  punti: number
  /** With fewer points, and something to pay at the till. */
  punti2?: number
  punti2_descri?: string
  /** How many there are; without it, as many as are wanted. */
  left?: number
  /** The stores that hand it out. Where there are several, the customer chooses one. */
  stores?: string[]
  /** What goes with it on paper, by the name of the document. */
  pdf?: string
  descrizione: string
}

/** What customers get for their points. */
export const PRIZES: PrizeRecord[] = [
  {
    id: '41',
    nome: 'Un calice della casa',
    img: 'dishes/806',
    codice: 'P-41',
    punti: 50,
    descrizione: 'Sangiovese o Pignoletto: lo scegli al tavolo, insieme alla cena.',
  },
  {
    id: '42',
    nome: 'Il tiramisù di nonna Ines',
    img: 'dishes/701',
    codice: 'P-42',
    punti: 90,
    descrizione:
      'Con i savoiardi fatti in casa e il mascarpone della mattina. <b>Una porzione abbondante</b>, anche da dividere.',
  },
  {
    id: '43',
    nome: 'Una pizza margherita',
    img: 'dishes/201',
    codice: 'P-43',
    punti: 260,
    punti2: 140,
    punti2_descri: 'e 3 € alla cassa',
    descrizione: 'Dal forno a legna, al tavolo o da portare via. Con meno punti paghi la differenza quando la ritiri.',
  },
  {
    id: '44',
    nome: 'Il grembiule di Tarvello',
    img: 'premio-grembiule',
    codice: 'P-44',
    punti: 180,
    left: 12,
    stores: ['1', '2', '3'],
    descrizione: 'Lo stesso che portiamo in cucina: cotone pesante, una tasca per il mestolo, taglia unica.',
  },
  {
    id: '45',
    nome: 'L’olio dei colli di Brisighella',
    img: 'premio-olio',
    codice: 'P-45',
    punti: 320,
    punti2: 200,
    punti2_descri: 'e 5 € alla cassa',
    left: 30,
    stores: ['1', '2'],
    descrizione: 'Mezzo litro di extravergine, del frantoio da cui compriamo il nostro.',
  },
  {
    id: '46',
    nome: 'Una mattina a tirare la sfoglia',
    img: 'event-sfoglina',
    codice: 'P-46',
    punti: 200,
    left: 0,
    pdf: 'sfoglia',
    descrizione: 'Marta ti insegna la sfoglia al mattarello, e il pranzo lo fai con le tue mani.',
  },
  {
    id: '47',
    nome: 'Cena per due',
    img: 'premio-cena',
    codice: 'P-47',
    punti: 1200,
    descrizione: 'Antipasto, primo, dolce e una bottiglia per due persone, tutte le sere da lunedì a giovedì.',
  },
]

type OrderedEntry = { prize: string; code: string; pickedUp?: number }

/** What customers had ordered before, by their ids; the latest first. Their movements tell of it, too. */
export const ORDERED: Record<string, OrderedEntry[]> = {
  1001: [
    { prize: '45', code: 'OLIO-7Q4R' },
    { prize: '46', code: 'SFOGLIA-2M9T', pickedUp: 48 },
  ],
}
