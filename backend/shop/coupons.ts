const MINUTE = 60_000
const HOUR = 60 * MINUTE
const DAY = 24 * HOUR

/** What the shop offers to its customers. All money is in cents, all times count from the moment the shop opens. */
export type Offer = {
  id: string
  /** The page of its category; none for one that only a code brings. */
  page?: string
  nome: string
  descrizione: string
  condizioni?: string
  sconto?: string
  /** Under the shop's pictures. */
  foto: string
  /** What it is worth, and what it costs the customer instead. */
  price?: number
  reduced?: number
  /** Pieces left; none where there is no limit. */
  left?: number
  arrives?: number
  ends?: number
  /** How long a copy can be used, from the moment she has it. */
  lasts?: number
  /** She pays for it. */
  isSold?: boolean
  needsLogin?: boolean
  needsPush?: boolean
  /** What has to be typed to get it; `friend` for the code of any other customer. */
  code?: string | 'friend'
  for?: 'F' | 'M'
  /** A copy can be spent little by little. */
  credit?: number
  /** What the till reads. */
  symbology?: 'barcode' | 'qrcode'
  /** What it does for an order from the app. */
  order?: OrderCoupon
}

/** All money is in cents. */
export type OrderCoupon = {
  /** Off every dish. */
  percent?: number
  /** Off the order. */
  amount?: number
  isBroughtFree?: boolean
  /** One of these dishes, for so much. */
  gift?: { dishes: number[]; price: number }
}

/** The pages of a category, with their titles. */
export const CATEGORIES: Record<string, { id: string; titolo: string }[]> = {
  1: [{ id: '11', titolo: 'Per te' }],
  2: [
    { id: '21', titolo: 'In sala' },
    { id: '22', titolo: 'A casa' },
    { id: '23', titolo: 'Feste e compleanni' },
  ],
}

export const OFFERS: Offer[] = [
  {
    id: '101',
    page: '11',
    nome: 'Un tiramisù per due',
    descrizione:
      '<p>Lo prepariamo la mattina con il mascarpone di giornata. Tu porti qualcuno con cui dividerlo: <b>il dolce lo offriamo noi</b>.</p>',
    condizioni: '<p>A cena, con almeno due piatti. Un coupon per tavolo.</p>',
    foto: 'dishes/701.webp',
    price: 600,
    reduced: 0,
    lasts: 30 * DAY,
    needsLogin: true,
    order: { gift: { dishes: [701], price: 0 } },
  },
  {
    id: '102',
    page: '11',
    nome: 'Margherita a 5 euro',
    descrizione:
      '<p>La pizza con cui si giudica una pizzeria. Pomodoro passato a mano, fior di latte, basilico del cortile.</p>',
    condizioni: '<p>In sala o da asporto, dal lunedì al giovedì.</p>',
    sconto: '30%',
    foto: 'dishes/201.webp',
    price: 750,
    reduced: 500,
    left: 18,
    ends: 2 * DAY + 5 * HOUR,
    lasts: 14 * DAY,
    needsLogin: true,
    order: { gift: { dishes: [201], price: 500 } },
  },
  {
    id: '103',
    page: '11',
    nome: 'La parola della settimana',
    descrizione:
      '<p>Ogni lunedì Marta scrive una parola sulla lavagna all’ingresso. Chi la trova beve un calice di Pignoletto con noi.</p>',
    condizioni: '<p>La parola di questa settimana è <b>GLICINE</b>: non dirlo a nessuno.</p>',
    foto: 'event-calici.webp',
    price: 450,
    reduced: 0,
    lasts: 7 * DAY,
    needsLogin: true,
    code: 'GLICINE',
  },
  {
    id: '104',
    page: '11',
    nome: 'Cena per due, in due',
    descrizione:
      '<p>Due antipasti, due primi e una bottiglia della casa. La compri adesso e la usi quando vuoi: arrivi, mostri il codice, ti siedi.</p>',
    condizioni: '<p>Prenota se vieni di venerdì o sabato. Vale sei mesi.</p>',
    sconto: '20 euro',
    foto: 'event-mani.webp',
    price: 6900,
    reduced: 4900,
    left: 7,
    lasts: 180 * DAY,
    needsLogin: true,
    isSold: true,
  },
  {
    id: '105',
    page: '11',
    nome: 'Ti ha mandato un amico?',
    descrizione:
      '<p>Scrivi il suo codice: per te c’è un tagliere di benvenuto, per lui 20 punti. Il suo codice lo trova in “Porta un amico”.</p>',
    foto: 'dishes/102.webp',
    price: 900,
    reduced: 0,
    lasts: 30 * DAY,
    code: 'friend',
  },
  {
    id: '106',
    page: '11',
    nome: 'Il primo cappellaccio',
    descrizione:
      '<p>Quando apriamo il vassoio dei cappellacci di zucca, i primi dodici li mangia chi ha le notifiche accese.</p>',
    foto: 'dishes/404.webp',
    price: 1100,
    reduced: 600,
    left: 12,
    lasts: DAY,
    needsPush: true,
  },
  {
    id: '107',
    page: '11',
    nome: 'Mezzanotte di polpette',
    descrizione: '<p>Alle undici la cucina dovrebbe chiudere. Invece frigge: polpette al sugo e pane, un euro.</p>',
    foto: 'dishes/504.webp',
    price: 500,
    reduced: 100,
    arrives: 3 * MINUTE,
    lasts: 2 * HOUR,
    needsLogin: true,
  },
  {
    id: '108',
    page: '11',
    nome: 'Torta di riso della nonna Ines',
    descrizione: '<p>Ne facciamo una sola, e finisce sempre prima delle nove.</p>',
    foto: 'dishes/704.webp',
    price: 500,
    reduced: 250,
    left: 0,
    needsLogin: true,
  },
  {
    id: '109',
    page: '11',
    nome: 'Otto marzo tutto l’anno',
    descrizione: '<p>Un calice e una ciotola di olive per le signore che cenano insieme, ogni mercoledì.</p>',
    foto: 'dishes/101.webp',
    price: 600,
    reduced: 0,
    lasts: 30 * DAY,
    needsLogin: true,
    for: 'F',
  },
  {
    id: '201',
    page: '21',
    nome: 'Il caffè lo offriamo noi',
    descrizione: '<p>A pranzo, con un primo. Ristretto, lungo o macchiato: decidi tu.</p>',
    foto: 'event-lunga.webp',
    price: 150,
    reduced: 0,
    lasts: 30 * DAY,
    needsLogin: true,
    order: { gift: { dishes: [808], price: 0 } },
  },
  {
    id: '202',
    page: '22',
    nome: 'Consegna gratis stasera',
    descrizione: '<p>Resta sul divano: la strada la facciamo noi, e non la mettiamo nel conto.</p>',
    foto: 'dishes/206.webp',
    price: 250,
    reduced: 0,
    lasts: DAY,
    needsLogin: true,
    order: { isBroughtFree: true },
  },
  {
    id: '203',
    page: '23',
    nome: 'Una candelina in più',
    descrizione: '<p>Nella settimana del compleanno la torta la portiamo noi, con la candelina già accesa.</p>',
    foto: 'dishes/703.webp',
    price: 2200,
    reduced: 0,
    lasts: 7 * DAY,
    needsLogin: true,
  },
]

/** Offers of all the shops of the circle: who uses one has it. */
export const GLOBAL_OFFERS: Offer[] = [
  {
    id: '301',
    nome: 'Gelato da Bruna',
    descrizione: '<p>Due passi dopo cena: da Bruna, in Via dei Tigli 20, il cono piccolo costa la metà.</p>',
    condizioni: '<p>Fino a mezzanotte, mostrando questo coupon.</p>',
    sconto: '50%',
    foto: 'dishes/706.webp',
    price: 300,
    reduced: 150,
    ends: 9 * DAY,
    lasts: 3 * DAY,
    needsLogin: true,
  },
  {
    id: '302',
    nome: 'Un libro e un calice',
    descrizione: '<p>Alla libreria del Portico, ogni giovedì: compri un libro, il calice lo mettiamo noi.</p>',
    foto: 'event-vinili.webp',
    price: 500,
    reduced: 0,
    left: 40,
    lasts: 30 * DAY,
    needsLogin: true,
    code: 'PORTICO',
  },
  {
    id: '303',
    nome: 'Teatro del Pozzo, due al prezzo di uno',
    descrizione: '<p>Per la commedia del sabato. Finiti in un giorno: il prossimo mese ne mettiamo di più.</p>',
    foto: 'event-jazz.webp',
    price: 2400,
    reduced: 1200,
    left: 0,
    needsLogin: true,
  },
]

/** What some customers have from before, by their ids: how long ago, and how long ago they used it. */
export const GIVEN: { customer: string; offer: string; got: number; used?: number }[] = [
  { customer: '1001', offer: '201', got: 2 * DAY },
  { customer: '1001', offer: '202', got: 40 * DAY, used: 39 * DAY },
  { customer: '1002', offer: '201', got: 12 * DAY, used: 3 * DAY },
]

/** A code on paper, scanned or typed: it brings a coupon for a while, or credit in cents. It works once. */
export type PaperCode = {
  nome: string
  lasts?: number
  credit?: number
  isOther?: boolean
  burnt?: { by: unknown; message: string }
}

export const PAPER_CODES: Record<string, PaperCode> = {
  'SPRITZ-18': { nome: 'Spritz dell’aperitivo', lasts: 30 * MINUTE },
  'BUONO-10': { nome: 'Buono da 10 euro', credit: 1000 },
  'SEMI-25': { nome: 'Mercato dei contadini', credit: 2500, isOther: true },
}

/** Who may mark a coupon as used on a customer's phone. */
export const OPERATORS = [
  { codice: '7391', nome: 'Marta' },
  { codice: '2846', nome: 'Tommaso' },
]
