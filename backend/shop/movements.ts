/** What has happened on a card: how many days ago, what kind, the amount, the store, a note. The latest first. */
export type Entry = [daysAgo: number, kind: Kind, amount: number, store: Store, note?: string]

/**
 * The kind decides what the amount of an entry counts: euros for purchases, top-ups and a
 * discount, but points for `regalo` and `premio`. Amounts are written without a sign, because
 * KINDS tells which way they go. A new kind needs its row in KINDS as well, or the Record there no
 * longer compiles.
 */
export type Kind =
  | 'cassa'
  | 'bancomat'
  | 'carta'
  | 'credito'
  | 'ricarica'
  | 'commissione'
  | 'sconto'
  | 'regalo'
  | 'premio'
  | 'altro'
  | 'altroSpeso'
  | 'altroDato'
  | 'attivata'
  | 'versato'

/**
 * Adding amount times sign over a customer's entries gives the balance. For 1001 four top-ups of
 * 50 make 200 and the `credito` entries take 181.5, so 18.5 is left; for 1002 it is 50 - 45 = 5.
 * Counted from the oldest entry on, 1001 gets down to exactly 0 on day 17, so a higher payment
 * before the top-up of day 15 would push her below zero.
 */
type Balance = 'saldo_credito' | 'saldo_credito_alt'
/**
 * Points and balance are independent of each other. Credit earns nothing when it is loaded and one
 * point per euro when it is spent, so the same euro is not rewarded twice.
 */
type KindRecord = {
  tipo: string
  /**
   * Not unique: `sconto` and `premio` share one code, and so do `altro` and `altroDato`. The kind
   * can't be found again from the code alone.
   */
  code: string
  /** For each euro or, of a gift and a prize, for each point. */
  points: number
  /** Which balance of the card it changes, and how. */
  moves?: [balance: Balance, sign: 1 | -1]
}
type Store = 'Centro' | 'Bolognina' | 'Giardini'

/**
 * Points can be negative: a `sconto` of 5 euros costs 5 * 20 = 100 points, as the notes in the
 * entries say, while a `premio` of 200 costs just those 200. A kind without `moves` leaves both
 * balances alone, which is the difference between `altroDato` and `altro`.
 */
export const KINDS: Record<Kind, KindRecord> = {
  cassa: { tipo: 'Acquisto in contanti', code: 'vendita', points: 1 },
  bancomat: { tipo: 'Acquisto con bancomat', code: 'bancomat', points: 1 },
  carta: { tipo: 'Acquisto con carta', code: 'creditcard', points: 1 },
  credito: { tipo: 'Pagato con il credito', code: 'scardnr', points: 1, moves: ['saldo_credito', -1] },
  ricarica: { tipo: 'Ricarica del credito', code: 'cardnr', points: 0, moves: ['saldo_credito', 1] },
  commissione: { tipo: 'Commissione', code: 'pagaContributo', points: 0, moves: ['saldo_credito', -1] },
  sconto: { tipo: 'Sconto con i punti', code: 'scarpnt', points: -20 },
  regalo: { tipo: 'Punti in regalo', code: 'carpnt', points: 1 },
  premio: { tipo: 'Premio ordinato', code: 'scarpnt', points: -1 },
  altro: { tipo: 'Brezo+ ricevuti', code: 'caricaCreditoAlt', points: 0, moves: ['saldo_credito_alt', 1] },
  altroSpeso: { tipo: 'Brezo+ usati', code: 'scaricaCreditoAlt', points: 0, moves: ['saldo_credito_alt', -1] },
  altroDato: { tipo: 'Brezo+ dati', code: 'caricaCreditoAlt', points: 0 },
  attivata: { tipo: 'Card attivata', code: 'attivaCard', points: 0 },
  versato: { tipo: 'Incasso versato', code: 'saldaCircuito', points: 0 },
}

/** By the id of the customer. Each adds up to the balances on her card. */
export const MOVEMENTS: Record<string, Entry[]> = {
  1001: [
    [2, 'credito', 31.5, 'Centro', 'Tavolo 7: due margherite, una bufala, tre bibite'],
    [9, 'bancomat', 24, 'Centro'],
    [15, 'ricarica', 50, 'Centro'],
    [17, 'credito', 18, 'Bolognina', 'Teglia da portare via'],
    [20, 'altro', 32, 'Centro', 'Al mercato dei contadini'],
    [24, 'premio', 200, 'Centro', 'L’olio dei colli di Brisighella'],
    [24, 'carta', 62.5, 'Centro', 'Tavolo 12: cena in quattro'],
    [33, 'cassa', 9.5, 'Bolognina'],
    [41, 'credito', 27, 'Centro'],
    [48, 'credito', 22.5, 'Centro', 'Tagliatelle al ragù e un calice di rosso'],
    [55, 'ricarica', 50, 'Centro'],
    [62, 'premio', 200, 'Centro', 'Una mattina a tirare la sfoglia'],
    [62, 'bancomat', 36, 'Centro'],
    [70, 'cassa', 12, 'Bolognina'],
    [76, 'carta', 48, 'Centro', 'Serata jazz'],
    [84, 'credito', 19.5, 'Centro'],
    [91, 'cassa', 8, 'Bolognina'],
    [103, 'sconto', 5, 'Centro', 'Cinque euro in meno con 100 punti'],
    [103, 'bancomat', 41, 'Centro'],
    [112, 'credito', 14, 'Giardini'],
    [119, 'cassa', 11.5, 'Giardini', 'Due spritz e le olive'],
    [126, 'credito', 23, 'Giardini'],
    [133, 'ricarica', 50, 'Giardini'],
    [140, 'carta', 54, 'Centro'],
    [148, 'cassa', 7.5, 'Giardini'],
    [155, 'cassa', 16, 'Giardini'],
    [163, 'bancomat', 29, 'Giardini', 'Pizza sul prato'],
    [171, 'credito', 26, 'Centro'],
    [180, 'cassa', 10, 'Bolognina'],
    [189, 'sconto', 10, 'Centro', 'Dieci euro in meno con 200 punti'],
    [189, 'carta', 71, 'Centro', 'Tavolo 3: compleanno di Marta'],
    [201, 'bancomat', 21, 'Centro'],
    [210, 'bancomat', 33.5, 'Centro'],
    [219, 'ricarica', 50, 'Centro'],
    [227, 'regalo', 50, 'Centro', 'Buon compleanno, Giulia!'],
    [234, 'cassa', 13, 'Bolognina'],
    [246, 'bancomat', 38, 'Centro'],
    [259, 'cassa', 9, 'Bolognina'],
    [273, 'carta', 62, 'Centro'],
    [288, 'bancomat', 27.5, 'Centro'],
    [304, 'cassa', 15, 'Bolognina'],
    [321, 'bancomat', 34, 'Centro'],
    [340, 'regalo', 20, 'Centro', 'Benvenuta da noi'],
  ],
  1002: [
    [6, 'carta', 84, 'Centro', 'Tavolo 9: cena in cinque'],
    [20, 'cassa', 16, 'Bolognina'],
    [38, 'credito', 45, 'Centro'],
    [52, 'ricarica', 50, 'Centro'],
    [75, 'bancomat', 70, 'Giardini'],
    [300, 'regalo', 1100, 'Centro', 'Dalla tua vecchia tessera'],
  ],
}
