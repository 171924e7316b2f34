/** What guests have written in the book of the demo shop, newest first; the same from start to start. */
export type Guest = {
  /**
   * Counts down from 1000 for the newest entry to 1 for the oldest, so a higher id means a later
   * `data`.
   */
  id: number
  nome: string
  /** Seconds since 1970. */
  data: number
  /**
   * From 2 to 5: the draw in `guestBook` gives no single star.
   */
  stelle: number
  /**
   * Pieces joined by a space. It is never empty, because `write` returns at least one piece.
   */
  testo: string
  /** What the house has answered. */
  risposta?: string
}

/** A sentence, and what the house answers when it answers this guest. */
type Piece = string | [text: string, answer: string]

/**
 * Drawn for all ratings: an occasion can stand before praise as well as before a complaint. The
 * order within the list has no meaning, but its length does: adding or removing an entry changes
 * which pieces the same random numbers pick.
 */
const OCCASIONS: Piece[] = [
  [
    'Abbiamo festeggiato qui i sessant’anni di papà, in quattordici.',
    'Ancora tanti auguri al papà da tutta la cucina!',
  ],
  [
    'Il nostro anniversario, stesso tavolo di dieci anni fa.',
    'Il tavolo sotto il glicine è vostro anche l’anno prossimo.',
  ],
  ['Cena dopo teatro, arrivati alle dieci passate.', 'Dopo teatro vi aspettiamo sempre: basta una telefonata.'],
  ['Prima uscita a cena con la bimba di tre mesi.', 'Un bacio alla piccola: la prima pizza gliela offriamo noi.'],
  [
    'Pranzo con i colleghi, avevamo un’ora contata.',
    'Grazie! Per chi ha poco tempo, a pranzo il forno parte alle undici e mezza.',
  ],
  [
    'Laurea di mia sorella, tavolata di diciotto persone.',
    'Complimenti alla dottoressa! La corona d’alloro è ancora appesa in sala.',
  ],
  [
    'Mio nonno non mangiava una pizza da due anni.',
    'Salutateci il nonno: la sua sedia vicino al forno è sempre libera.',
  ],
  ['Siamo di Ferrara e sui cappelletti non scherziamo.', 'Detto da Ferrara è una medaglia. Grazie!'],
  ['Passavamo per caso, pioveva e siamo entrati.', 'Benedetta pioggia!'],
  [
    'Ce l’aveva consigliato il signore della libreria di fronte.',
    'Gli dobbiamo un caffè. Grazie a voi per esservi fidati.',
  ],
  'Ogni venerdì, da quando abitiamo in via dei Tigli.',
  'Una sera qualunque, di quelle in cui nessuno ha voglia di cucinare.',
  'Cena tra vecchi compagni di scuola.',
  'Ultima sera a Bologna prima del treno.',
  'Domenica a pranzo con i suoceri: missione compiuta.',
  'Due giorni in città per la fiera, due volte a cena qui.',
  'Compleanno a sorpresa per Elena, e la sorpresa è riuscita.',
  'Eravamo in sei, con due bambini e un cane.',
  'Serata tra amiche, la prima dopo mesi.',
  'Ci siamo conosciuti qui, a un tavolo per sbaglio in comune.',
  'Appuntamento al buio. Lui così così, la cena ottima.',
  'Torniamo sempre quando vengono a trovarci da fuori.',
  'Cena improvvisata con i vicini di pianerottolo.',
  'Cena veloce prima della partita.',
]

/**
 * Drawn for four and five stars only. One text can take two of them, so a sentence here has to
 * read well right after another dish.
 */
const DISHES: Piece[] = [
  [
    'La margherita è quella giusta: bordo alto, pomodoro vivo, niente di troppo.',
    'La margherita è la prima cosa che impara chi entra in cucina. Grazie!',
  ],
  [
    'I tortellini in brodo mi hanno riportato nella cucina di mia nonna.',
    'Li chiude la signora Ines ogni mattina: le abbiamo letto il messaggio.',
  ],
  ['Le tagliatelle al ragù valgono il viaggio.', 'Il ragù sta sul fuoco cinque ore. Ci fa piacere che si senta.'],
  [
    'La pizza con mortadella e pistacchi non si può spiegare, va ordinata.',
    'La mortadella la mettiamo dopo il forno: il segreto è tutto lì.',
  ],
  ['Lasagne verdi alte quattro dita. Ho chiesto il bis e non me ne pento.', 'Il bis di lasagne non si nega a nessuno.'],
  'La marinara sembra una cosa semplice finché non la fanno così.',
  'Il calzone era grande come un cuscino e l’ho finito lo stesso.',
  'Crescentine gonfie e calde, squacquerone freddo: serve altro?',
  'La gramigna con la salsiccia è il piatto che consiglio a tutti.',
  'L’impasto si digerisce benissimo, la mattina dopo ero già in bici.',
  'Il friggione me lo sarei portato a casa a cucchiaiate.',
  'Ho preso la pizza con le verdure dell’orto: cambiano ogni settimana e si sente.',
  'La parmigiana arriva nel suo coccio, filante, e brucia la lingua a chi ha fretta.',
  'Tigelle a volontà, o almeno così le ho interpretate.',
  'I tortelloni burro e salvia erano sottilissimi, il ripieno quasi una crema.',
  'La pizza bianca con le patate e il rosmarino è da applausi.',
  'La cotoletta alla bolognese non lascia spazio al dolce, ma il dolce l’ho preso uguale.',
  'Il tiramisù è servito in tazza, con il caffè che si sente davvero.',
  'La zuppa inglese è come deve essere, rosa e gialla e senza vergogna.',
  'La torta di riso l’ho mangiata in silenzio. Da me è raro.',
  'Il fiordilatte con le amarene chiude tutto in bellezza.',
  'Passatelli asciutti con i funghi: mai mangiati così.',
  'La pizza con le acciughe e i capperi sa di mare, e il mare è a un’ora da qui.',
  'Vino della casa onesto, il Pignoletto frizzante anche di più.',
  'Anche la pizza senza glutine era buona, e non lo dico mai.',
  'Per mio figlio che è vegano hanno preparato un piatto fuori menù.',
  'Ho assaggiato dal piatto di tutti e avrei voluto ordinare per ultimo.',
  'Il pane lo fanno loro. Ne abbiamo mangiati due cestini prima ancora di ordinare.',
  'Le polpette al sugo sono finite prima della foto.',
  'Sulla diavola il piccante è quello vero: avvisate chi non è abituato.',
  'Porzioni generose, prezzi onesti.',
  'La quattro stagioni ha davvero quattro stagioni, ognuna al suo posto.',
]

/**
 * Besides its own chance, this list fills up short texts: `write` takes from it whenever occasion
 * and dishes have given fewer than two pieces.
 */
const HOUSE: Piece[] = [
  [
    'Il ragazzo con i baffi ci ha consigliato bene dall’antipasto al vino.',
    'Il ragazzo con i baffi si chiama Tommaso, e adesso non lo tiene più nessuno.',
  ],
  [
    'La signora alla cassa si ricordava di noi dopo un anno.',
    'La Marta si ricorda di tutti. Soprattutto di chi lascia il piatto pulito.',
  ],
  ['Hanno acceso una candelina senza che nessuno lo chiedesse.', 'Le candeline le teniamo in tasca. Auguri ancora!'],
  [
    'Per il cane è arrivata la ciotola dell’acqua prima dei nostri menù.',
    'I cani sono clienti come gli altri, e si lamentano meno.',
  ],
  'Servizio svelto ma senza fretta.',
  'Dal nostro tavolo si vedeva il forno: i bambini sono rimasti incantati.',
  'Ci hanno fatto sentire a casa, solo che a casa non si mangia così.',
  'Il pizzaiolo ha regalato a mia figlia una pallina di impasto: non l’ha più mollata.',
  'Sala piena, eppure si riusciva a parlare.',
  'Avevamo dimenticato una sciarpa e ce l’hanno rincorsa fino all’angolo.',
  'Spiegano ogni piatto con piacere, anche quando c’è la fila.',
  'Prenotato dall’app in un attimo, tavolo pronto all’ora giusta.',
  'Mia madre è in sedia a rotelle e non c’è stato nemmeno un gradino di cui preoccuparsi.',
  'Tovaglie di carta e pastelli per i bambini: genitori, segnatevelo.',
  'Conto chiaro, nessuna sorpresa.',
  'Gentili anche al telefono, cosa ormai rara.',
  'Attesa di dieci minuti, con un assaggio di focaccia per ingannarla.',
  'La musica è bassa, grazie.',
  'Ci hanno diviso il conto in sette senza fare una piega.',
  'Si capisce che è una famiglia: litigano piano e sorridono forte.',
]

/** Winter, spring, summer, autumn. */
const SEASONS: Piece[][] = [
  [
    'Fuori gelava, dentro c’era il forno acceso.',
    'Con la nebbia in strada un piatto caldo vale il doppio.',
    'Le lucine nel cortile d’inverno sono un piccolo presepe.',
    'Arrivati infreddoliti, usciti con il cappotto sul braccio.',
    'Il vin brulé offerto sulla porta è stato un bel gesto.',
  ],
  [
    [
      'Il cortile con il glicine in fiore è la cosa più bella di Bologna.',
      'Il glicine ha cent’anni e si commuove facilmente. Grazie!',
    ],
    'Prima cena all’aperto dell’anno, con la giacca ma felici.',
    'Con gli asparagi del momento fanno una pizza da ricordare.',
    'I petali di glicine nel bicchiere: non li ho tolti.',
    'Al tavolo fuori si stava d’incanto.',
  ],
  [
    'In cortile tirava un filo d’aria, in tutta la città no.',
    'Sera d’agosto, mezza Bologna chiusa, loro aperti: grazie.',
    'Anguria offerta a fine cena, come dagli zii.',
    'Quaranta gradi e il pizzaiolo sorrideva: stima infinita.',
    'Pomodori che sapevano di pomodoro.',
  ],
  [
    'Con i primi freddi la pizza con la zucca è un abbraccio.',
    'I porcini erano freschi, si sentiva già dalla porta.',
    'Pioveva forte e ci hanno prestato un ombrello: lo riporto sabato.',
    'Castagne calde insieme al conto, mai visto prima.',
    'La sala con le luci basse d’autunno è perfetta.',
  ],
]

/**
 * Comes last in a text, so when a closing brings its own answer, that answer wins over those of
 * the pieces before it.
 */
const CLOSINGS: Piece[] = [
  ['Il mese prossimo torniamo in dieci, siete avvisati.', 'Avvisati e contenti: aggiungiamo un tavolo.'],
  [
    'Vi ho lasciato un disegno sulla tovaglia, spero vi sia piaciuto.',
    'È appeso vicino alla cassa, con il suo nome sotto.',
  ],
  'Torneremo.',
  'Torneremo presto <3',
  'Consigliatissimo.',
  'Prenotate, soprattutto il sabato.',
  'Bravi tutti.',
  'Cinque stelle perché sei non si può.',
  'Alla prossima!',
  'Non cambiate niente.',
  'Ho già scritto a mezza famiglia di venire.',
  'Un grazie speciale alla cucina.',
  'Da oggi è il nostro posto.',
  'La dieta comincia lunedì.',
  'Se passate da Bologna, fermatevi qui.',
  'Grazie di cuore.',
  'Mi manca già.',
  'Unico rimpianto: non averlo scoperto prima.',
]

/** For four stars: what was missing for the fifth. */
const BUTS: Piece[] = [
  ['Una stella in meno solo per il caffè, arrivato con calma.', 'Ha ragione: il caffè adesso parte insieme al conto.'],
  [
    'Peccato che la crostata fosse già finita.',
    'La prossima volta ce lo dica quando arriva: gliene mettiamo da parte una fetta.',
  ],
  ['Il tavolo vicino alla porta prendeva aria.', 'Grazie della dritta: ora c’è una tenda.'],
  'Sabato sera è un po’ rumoroso, meglio in settimana.',
  'Parcheggiare è un’impresa, ma non è colpa loro.',
  'Avrei voluto più scelta tra i rossi al bicchiere.',
  'Il conto un filo più alto di come lo ricordavo.',
  'Le sedie del cortile non sono le più comode del mondo.',
  'Pizza perfetta, antipasto un po’ piccolo per due.',
  'Per un tavolo abbiamo dovuto provare tre sere.',
]

/** For three stars and fewer. The house answers all of them. */
const COMPLAINTS: [text: string, answer: string][] = [
  [
    'Quaranta minuti per due margherite. Buone, per carità, ma quaranta minuti.',
    'Ha ragione, quella sera il forno ha fatto i capricci. La prossima margherita è nostra ospite.',
  ],
  [
    'Avevo chiesto senza cipolla e la cipolla c’era.',
    'Ci dispiace. Adesso le richieste sono scritte in rosso sulla comanda: ci metta di nuovo alla prova.',
  ],
  [
    'La pizza consegnata a casa era tiepida.',
    'Grazie per avercelo detto: abbiamo cambiato le borse termiche. Ci dia un’altra occasione.',
  ],
  [
    'Avevamo prenotato alle otto e il tavolo si è liberato alle otto e mezza.',
    'Mezz’ora è troppo, e le scuse non la restituiscono. Se torna, l’aperitivo lo offriamo noi.',
  ],
  ['Pasta buona ma troppo salata per i miei gusti.', 'L’abbiamo riassaggiata in cucina e aveva ragione lei. Grazie.'],
  [
    'Sala troppo rumorosa, non riuscivamo a sentirci.',
    'Il sabato è così. Per una cena tranquilla chieda la saletta in fondo: la teniamo per chi vuole parlare.',
  ],
  [
    'Il cameriere era gentile ma si è dimenticato metà dell’ordine.',
    'Era la sua prima sera, ed è migliorato molto. Ci piacerebbe farglielo vedere.',
  ],
  [
    'Mi aspettavo di più, dopo tutto quello che ne dicono.',
    'Ci scriva che cosa non l’ha convinta: leggiamo tutto, e la cucina ascolta.',
  ],
]

/**
 * Used when the house answers but no piece of the text has an answer of its own. These must
 * therefore fit any text of four or five stars.
 */
const THANKS = [
  'Grazie a voi, di cuore.',
  'Messaggio letto ad alta voce in cucina. Applausi.',
  'Che bello leggervi! A presto.',
  'Grazie! Vi aspettiamo.',
  'Parole così ci fanno accendere il forno più volentieri.',
]

/**
 * Split at single spaces: a double space would put an empty name into the deck.
 */
const NAMES =
  'Giulia Marco Francesca Luca Chiara Andrea Sara Matteo Elisa Davide Martina Paolo Anna Simone Laura Stefano Silvia Giorgio Valentina Fabio Irene Nicola Caterina Pietro Beatrice Riccardo Alice Enrico Marta Filippo Teresa Lorenzo Agnese Michele Camilla Antonio Sofia Giovanni Ilaria Emanuele Lucia Roberto Viola Daniele Rosa Tommaso Bianca Alberto Nadia Karim Ioana Yuki Hans Claire'.split(
    ' ',
  )
/**
 * Shown in full after "Famiglia", otherwise cut to the first letter.
 */
const FAMILIES = 'Lodi Ferri Bassi Galli Neri Monti Fabbri Costa Serra Landi Villa Righi Poli Sarti Zini'.split(' ')

/**
 * Both the number of entries and the highest id.
 */
const COUNT = 1_000
/**
 * In seconds, like `Guest.data`; `Date` wants milliseconds, hence the factors of 1000 further
 * down.
 */
const DAY = 86_400

/** Always the same row of numbers from 0 to 1. */
function steadyRandom(seed: number) {
  // The closure keeps `seed` as its state, so each call moves the row on by one number. The steps
  // are those of the Mulberry32 generator.
  return () => {
    // The `| 0` wraps the sum to 32 bits; without it the state would grow until additions lost
    // precision.
    seed = (seed + 0x6d2b79f5) | 0
    // `Math.imul` keeps the low 32 bits of the product, which a plain `*` would round away for
    // large factors.
    let mixed = Math.imul(seed ^ (seed >>> 15), seed | 1)
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61)
    // `>>> 0` makes the value unsigned, so that the quotient is at least 0 and always below 1.
    // `deck` relies on that: an index of `left.length` cannot come up.
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32
  }
}

/**
 * Builds the whole book anew from a fixed seed. Everything random comes from one row of numbers,
 * so the order and number of draws are part of the result: one more call to `random`, `chance` or
 * a deck changes all that follows. Two calls with `now` on the same UTC day and in the same time
 * zone give equal books. On another day the dates move, and with them the seasons that the texts
 * speak of.
 */
export function guestBook(now = Date.now()): Guest[] {
  const random = steadyRandom(1926)
  const chance = (part: number) => random() < part

  /** Gives every piece once before the first one comes again, so that neighbours never say the same. */
  function deck<T>(pieces: readonly T[]) {
    // Starts empty, so the first draw fills it. The copy matters because `splice` takes pieces out
    // in place: working on `pieces` itself would use up the module's lists for the next call of
    // `guestBook`.
    let left: T[] = []
    return () => {
      if (!left.length) left = [...pieces]
      // Takes one piece out and returns it; with three left and a draw of 0.5 it is the one at
      // index 1. The list must not be empty, or this returns undefined.
      return left.splice(Math.floor(random() * left.length), 1)[0]
    }
  }

  // Names and decks are matched by position. Swapping two lists of the same type, such as
  // `OCCASIONS` and `DISHES`, would compile and mix up the texts. All guests share these decks,
  // which is what spreads the pieces over the book.
  const [occasion, dish, house, closing, but, complaint, thanks, name, family] = [
    deck(OCCASIONS),
    deck(DISHES),
    deck(HOUSE),
    deck(CLOSINGS),
    deck(BUTS),
    deck(COMPLAINTS),
    deck(THANKS),
    deck(NAMES),
    deck(FAMILIES),
  ]
  // One deck for each season, in the order of `SEASONS`, so that `write` can pick by index.
  const seasons = SEASONS.map(pieces => deck(pieces))

  function signature() {
    // Drawn once and compared with rising bounds: 8 % families, 12 % couples, 55 % a name with an
    // initial, 25 % a name alone. A draw of 0.5 with Giulia and Ferri gives "Giulia F."
    const kind = random()
    if (kind < 0.08) return `Famiglia ${family()}`
    if (kind < 0.2) return `${name()} e ${name()}`
    return kind < 0.75 ? `${name()} ${family()[0]}.` : name()
  }

  function write(stars: number, month: number): Piece[] {
    // The complaint goes last because the house gives the last answer it finds; an occasion before
    // it may have one too, and that would not reply to the complaint.
    if (stars < 4) return chance(0.5) ? [complaint()] : [occasion(), complaint()]
    // Shifts the months (0 to 11) by one so that December opens the year: 11 gives 0, winter; 2
    // gives 3 / 3 = 1, spring; 7 gives 2, summer; 10 gives 3, autumn.
    const season = seasons[Math.floor(((month + 1) % 12) / 3)]
    const text: Piece[] = []
    if (chance(0.45)) text.push(occasion())
    if (chance(0.85)) text.push(dish())
    if (chance(0.2)) text.push(dish())
    // With no occasion and no dish so far, this is what keeps the text from being empty. `chance`
    // stands first so that its number is drawn in either case; the other way round, short texts
    // would skip a draw and shift the row.
    if (chance(0.35) || text.length < 2) text.push(house())
    if (chance(0.2)) text.push(season())
    // Before the closing, so that the criticism is not the last word when a closing follows.
    if (stars === 4) text.push(but())
    if (chance(0.4)) text.push(closing())
    return text
  }

  // Cut to midnight UTC, so that the book stays the same all day. The loop subtracts at least 600
  // seconds before the first entry, which keeps all dates in the past.
  let time = Math.floor(now / 1000 / DAY) * DAY
  // Runs from newest to oldest, with `time` carried from one entry to the next. The product of two
  // draws averages 0.25, so the gaps average about a day and the thousand entries reach back
  // somewhat less than three years.
  return Array.from({ length: COUNT }, (_, i) => {
    // Some evenings bring several guests to write, and some none.
    time -= Math.floor(random() * random() * 4 * DAY) + 600
    const luck = random()
    // About 72 % five stars, 22 % four, 4.5 % three and 1.5 % two.
    const stelle = luck < 0.72 ? 5 : luck < 0.94 ? 4 : luck < 0.985 ? 3 : 2
    const pieces = write(stelle, new Date(time * 1000).getMonth())
    // Keeps the order of the pieces, so that `at(-1)` below finds the answer to the last one that
    // has any.
    const answers = pieces.flatMap(piece => (typeof piece === 'string' ? [] : [piece[1]]))
    // Fewer than four stars are answered without a draw. Otherwise the house replies to 60 % of
    // the texts that hold a ready answer and to 6 % of the rest, which then get one from `THANKS`.
    const isAnswered = stelle < 4 || (answers.length ? chance(0.6) : chance(0.06))
    return {
      id: COUNT - i,
      nome: signature(),
      data: time,
      stelle,
      testo: pieces.map(piece => (typeof piece === 'string' ? piece : piece[0])).join(' '),
      risposta: isAnswered ? (answers.at(-1) ?? thanks()) : undefined,
    }
  })
}
