/*
 * Makes the data that the app shows for one demo shop: the whole Gruppo record for customers, and
 * the home tiles for somebody who works at the till. Both start from tilesOf, which binds the
 * address of the back end once and gives back a function that makes tiles. deskButtons takes
 * finished tiles and writes them as HTML buttons, with remoto choosing between apri_remoto and
 * apri. tarvello first makes the tiles that its lists have in common, then puts them into the
 * options as JSON text. The functions keep nothing between calls, so the address passed in decides
 * where the pictures come from.
 */
import type { Gruppo, LinkRecord } from '../../src/kernel/types'
import { customerForm } from './customerForm'
import type { Right } from './desk'

/** Where the server has the pages that it adds to the app. */
export const REMOTE_PAGES = '/zelto_3.0/area_clienti/mobile/lumenpass2015.9/morvik/'

/**
 * Takes its arguments in two goes, so that a caller names the back end once and then only what
 * differs from tile to tile. Mind the two urls: the outer one goes only into img, while the field
 * url gets the page. The name "menu", for instance, gives an img that ends in
 * /shop/tile-menu.webp. remoto is a string, and '0' is truthy in JavaScript, so it has to be
 * compared with '1', as deskButtons does.
 */
const tilesOf =
  (url: string) =>
  (name: string, descrizione: string, page: string, remoto: '0' | '1' = '0'): LinkRecord => ({
    url: page,
    url_ext: '',
    descrizione,
    img: `${url}/shop/tile-${name}.webp`,
    colore: '#b52d1c',
    remoto,
  })

/** What an operator has on her home screen before everything else: what she may do at the till. */
export function deskTiles(url: string, rights: Right[]): LinkRecord[] {
  // The address matters here for the pictures alone. The pages below stay relative, and whether
  // they are remote is told by the last argument of each call.
  const tile = tilesOf(url)
  // The Record type wants an entry for every Right, so a right added in desk does not compile
  // until it has a tile here. Each entry holds the name of the picture, the label and the next
  // page. That page is written without ".html", because the address below adds it.
  const tiles: Record<Right, [name: string, descrizione: string, next: string]> = {
    incassa: ['cassa', 'Incassa', 'pagamento_importo'],
    ricarica: ['ricarica', 'Ricarica', 'card_ricarica'],
    attiva_card: ['attiva', 'Attiva card', 'card_attiva'],
    trasferisci_credito: ['dona', 'Dai Brezo+', 'carica_manuale_credito'],
  }
  // Only these two rights send something extra to their next page. Each value starts with "&"
  // because it follows pagSuccessiva, which has already opened the query with "?". The type is
  // Partial, so a right without an entry gives undefined, and the address below has to cope with
  // that.
  const more: Partial<Record<Right, string>> = { ricarica: '&creditLimit=1', attiva_card: '&tipo=attiva' }
  // The tiles come in the order of the rights, and a right listed twice would give two tiles. The
  // cash movements stand last and depend on no right: with an empty list they are the only tile
  // left.
  return [
    ...rights.map(right => {
      // The lookup counts on a right that is in the table. A string from elsewhere that is not a
      // Right would give undefined, and taking it apart would throw.
      const [name, descrizione, next] = tiles[right]
      // The way leads through the search for a card, which gets the real target as pagSuccessiva.
      // For ricarica the page becomes
      // cerca_per_card.html?pagSuccessiva=card_ricarica.html&creditLimit=1, and for incassa it
      // ends after pagamento_importo.html. Without the ?? '' the second one would end in the word
      // "undefined". The '1' marks the tile as remote, so deskButtons opens it with apri_remoto.
      return tile(name, descrizione, `cerca_per_card.html?pagSuccessiva=${next}.html${more[right] ?? ''}`, '1')
    }),
    tile('banco', 'Movimenti di cassa', 'transazioni_operatore.html'),
  ]
}

/** The same as buttons in a text. */
export const deskButtons = (tiles: LinkRecord[]) =>
  tiles
    .map(
      ({ url, descrizione, remoto }) =>
        `<p><button class="pulsante" onclick="${remoto === '1' ? 'apri_remoto' : 'apri'}('${url}','${descrizione}')">${descrizione}</button></p>`,
    )
    .join('')

/** The demo shop: a restaurant and pizzeria in Bologna. `url` is the back end that has its pictures. */
export function tarvello(url: string): Gruppo {
  // Gives the full address of a shop picture, so "logo" ends in /shop/logo.webp. The name comes
  // without folder and ending; anything that is not a webp, such as the pdf of the offers, has to
  // spell out its own address.
  const picture = (name: string) => `${url}/shop/${name}.webp`
  // The markers of the map on which a rider is followed: rider, casa and negozio. They are svg
  // files with "pin-" before the name, so picture cannot be used for them.
  const pin = (name: string) => `${url}/shop/pin-${name}.svg`
  // The same maker as for the operator's tiles, so both kinds have the same fields and the same
  // colour.
  const tile = tilesOf(url)
  // This tile and the next are not on the home screen. They are spread into collegamenti_centrali,
  // where img is written after the spread and so replaces the tile picture with a button picture.
  // With the two the other way round, the tile picture would win.
  const menu = tile('menu', 'Il menù', 'digital_menu.html?storeId=1&catalogId=1')
  // The '1' has to be given here, because a tile counts as local when the argument is left out.
  // The spread into collegamenti_centrali carries it along unchanged.
  const oggi = tile('oggi', 'Piatto del giorno', 'oggi.html', '1')
  // Kept under a name of its own, as are ordini and tavolo, because both home lists use it and put
  // the three in different places. A change here reaches the lists for guests and for customers
  // who are logged in.
  const ordina = tile('ordina', 'Ordina', 'selforder_select_order_type.html')
  // Comes after the table for a guest, but before it for somebody who is logged in.
  const ordini = tile('ordini', 'I miei ordini', 'ordini.html')
  // The picture is called "prenota" although the tile says "Al tavolo": the first argument only
  // has to match the file tile-prenota.webp, so the label can change without it.
  const tavolo = tile('prenota', 'Al tavolo', 'selforder_select_table.html')
  // The common end of both home lists, in the order in which it is shown. A guest gets four tiles
  // before these eleven, fifteen in all; a customer who is logged in gets seven before them,
  // eighteen in all. A tile added here therefore turns up in both lists, while one that needs a
  // login belongs in collegamenti_home_loggato alone.
  const tiles = [
    tile('coupon', 'Coupon', 'coupon_new_redirect.html?id=1'),
    tile('brezo', 'Brezo+', 'brezo.html', '1'),
    tile('quartiere', 'Dai vicini', 'coupon_globali_redirect.html'),
    tile('vini', 'I nostri vini', 'vini.html', '1'),
    tile('eventi', 'Eventi', 'eventi.html'),
    tile('serate', 'Le nostre serate', 'gallery.html?alias=serate'),
    tile('regali', 'Regali e codici', 'regali.html', '1'),
    tile('ospiti', 'Libro degli ospiti', 'ospiti.html', '1'),
    tile('volantino', 'Le offerte', 'offerte.html'),
    tile('notifiche', 'Notifiche', 'notifiche.html'),
    tile('dove', 'Dove siamo', 'dove_siamo.html'),
  ]

  // Nearly every value is a string, switches and numbers included, so '0' must not be tested for
  // truth. The tile lists are JSON text, while customerForm and deliveryFormSettings stay objects.
  // What a store lacks is an empty string and not a missing key, as with the telephone of the
  // third one. Some colours have a "#" and others have none, so a new value should keep the form
  // of its field. The texts for a lost password hold a question and a confirmation with "|"
  // between them, and the words in square brackets are placeholders.
  return {
    pid: '27',
    nome_gruppo: 'Tarvello',
    app_nome: 'Tarvello',
    app_icona: picture('icon'),
    app_version: '1.0.0',
    lingua: 'it',
    iosUrl: '',
    androidUrl: '',
    zeltoToken: 'tarvello-demo',
    negozio: 'tarvello',
    logo: picture('logo'),
    percorso_relativo: `${url}/`,
    negozi: [
      {
        id: '1',
        nome: 'Tarvello Centro',
        default: '1',
        in_area_web: '1',
        descrizione: 'Forno a legna, pasta fresca e un cortile con i glicini a due passi dalle torri.',
        indirizzo: 'Via dei Tigli 12',
        cap: '40124',
        citta: 'Bologna',
        provincia: 'BO',
        telefono: '0510001212',
        cellulare: '',
        email: 'centro@tarvello.example',
        gps_coordinate: '44.4938, 11.3426',
        neg_fb: 'facebook.example/tarvello',
        neg_twitter: '',
        neg_instagram: 'instagram.example/tarvello',
        neg_youtube: '',
        neg_web: 'tarvello.example',
      },
      {
        id: '2',
        nome: 'Tarvello Bolognina',
        default: '0',
        in_area_web: '1',
        descrizione: 'La pizza al taglio del quartiere, dietro la stazione.',
        indirizzo: 'Via del Mulino Nuovo 48',
        cap: '40128',
        citta: 'Bologna',
        provincia: 'BO',
        telefono: '0510001213',
        cellulare: '',
        email: 'bolognina@tarvello.example',
        gps_coordinate: '44.5084,11.3447',
        neg_fb: '',
        neg_twitter: '',
        neg_instagram: 'instagram.example/tarvello',
        neg_youtube: '',
        neg_web: '',
      },
      {
        id: '3',
        nome: 'Tarvello ai Giardini',
        default: '0',
        in_area_web: '1',
        descrizione: 'Chiosco estivo sotto le magnolie, con i tavoli sul prato.',
        indirizzo: 'Viale delle Magnolie 7',
        cap: '40136',
        citta: 'Bologna',
        provincia: 'BO',
        telefono: '',
        cellulare: '3330001214',
        email: '',
        gps_coordinate: '',
        neg_fb: '',
        neg_twitter: '',
        neg_instagram: '',
        neg_youtube: '',
        neg_web: '',
      },
    ],
    rivenditore_logo: picture('dealer'),
    rivenditore_sito: 'solvanto.example',
    mess_info: `<p><b>Tarvello</b> è il ristorante-pizzeria della famiglia Tarvello: impasti a lunga lievitazione, pasta tirata a mano e verdure dei contadini qui intorno.</p>
<p><a class="info_link" href="#orari">Orari</a> · <a class="info_link" href="#allergeni">Allergeni</a> · <a class="info_link" href="#storia">La nostra storia</a></p>
<a class="ancora" name="orari"></a><h3>Orari</h3>
<p>Siamo aperti tutte le sere dalle 18:30 alle 23:30 e a pranzo dal giovedì alla domenica.</p>
<p><button class="pulsante" onclick="apri('dove_siamo.html','Dove siamo')">Vieni a trovarci</button></p>
<a class="ancora" name="allergeni"></a><h3>Allergeni</h3>
<p>Nel menù ogni piatto riporta i suoi allergeni. In cucina usiamo glutine, latte, uova e frutta a guscio: se hai un’allergia dillo a chi ti serve, troviamo insieme il piatto giusto. La base senza glutine si prepara a parte, su prenotazione.</p>
<a class="ancora" name="storia"></a><h3>La nostra storia</h3>
<p>Nel 1987 nonna Ines apre una bottega di pasta fresca in Via dei Tigli, con sei sedie e un solo tavolo. Dieci anni dopo arriva il forno a legna, costruito mattone su mattone dallo zio Berto. Oggi in sala ci sono Marta e Tommaso, e la sfoglia si tira ancora sul tagliere di allora.</p>
<p>Il lievito madre ha la nostra età, il basilico viene dal cortile e il pomodoro da tre campi che conosciamo per nome.</p>`,
    mess_intestazione_completa_dati: 'Ci siamo quasi: ci manca solo qualche dato per aprirti la porta.',
    mess_area_card: `<h2>Il tuo posto a tavola</h2>
<p>Accedi o registrati: raccogli punti, usi i coupon, ordini e prenoti.</p>`,
    mess_recupera_password:
      '[app_email] è già dei nostri. Vuoi una nuova password?|Controlla la posta: ti abbiamo mandato una nuova password.',
    mess_recupera_password_sms:
      'Conosciamo già il numero [app_cellulare]. Vuoi una nuova password?|Guarda gli SMS: ti abbiamo mandato una nuova password.',
    mess_conferma_email: `<h2>Manca solo un clic</h2>
<p>Apri il link nell’e-mail che ti abbiamo scritto. Non la trovi? Guarda nello spam e controlla l’indirizzo qui sotto: te ne mandiamo un’altra.</p>`,
    immagine_card: picture('card-numero'),
    mess_utente_card:
      'Mostra la card alla cassa prima di pagare: ogni euro è un punto, e con 100 punti il conto scende di 5 euro.',
    mess_richiedi_card: 'La tua card è quasi pronta: chiedila a chi ti serve la prossima volta che passi da noi.',
    mess_vota_app: 'Ti piace ordinare e prenotare da qui? Raccontalo agli altri con una recensione: ci aiuta molto.',
    mess_sharing: 'Guarda che cosa ho trovato da Tarvello:',
    mess_dove_siamo: 'Entri anche in sedia a rotelle, e davanti alla porta c’è posto per la bici.',
    mess_mostra_negozi_vicini: 'Qual è il più vicino?',
    mess_info_gps: 'Con la tua posizione ti mostriamo il Tarvello più vicino e le offerte dei dintorni.',
    mess_area_premi: 'Ogni euro è un punto: scegli il tuo premio, e vieni a prenderlo quando vuoi.',
    mess_intestazione_trasferisci_credito_alternativo: 'Un Brezo+ passato a un amico vale quanto prima.',
    mess_intestazione_donazione_credito_alternativo: 'Quello che doni arriva tutto intero.',
    mess_invita_amico: 'Invita un amico a cena: <b>un calice per te e uno per lui</b>, appena ha la sua card.',
    mess_inserisci_codice_amico_app_porta_un_amico:
      'Chi ti ha portato da Tarvello? Scrivi qui il suo codice: <b>un calice per te e uno per lui</b>.',
    mess_ordina_due_negozi:
      'Nel carrello hai già i piatti di un altro Tarvello: ogni negozio prepara i suoi. Vuoi svuotarlo e ricominciare qui?',
    mess_ordine_completato: 'Grazie, abbiamo ricevuto il tuo ordine.',
    mess_alert_pagamento_pronto:
      '<h2>Manca solo il pagamento</h2><p>Si apre la pagina della banca. Quando hai finito torni qui da solo.</p>',
    mess_text_in_arrivo: 'in arrivo',
    mess_text_ottenuto: 'già preso',
    mess_text_ottenuti: 'i tuoi',
    mess_text_usati: 'usati',
    mess_text_usato: 'usato il',
    mess_text_ottieni: 'Lo voglio',
    mess_text_usa: 'Usa adesso',
    mess_conferma_coupon: 'Sei davanti a chi ti serve? Un coupon si usa una volta sola.',
    mess_coupon_richiedi_codice_operatore: 'Passa il telefono a chi ti serve: ci scrive il suo codice.',
    mess_coupon_richiedi_codice_ottenimento: 'Per questo coupon serve un codice. Scrivilo qui.',
    mess_coupon_errore_richiedi_codice_operatore: 'Questo codice non va bene. Ricontrollalo e riprova.',
    mess_coupon_ottenuto: 'È tuo! Lo trovi tra i tuoi coupon, pronto da mostrare.',
    mess_coupon_usato: 'Coupon usato. Buon appetito!',
    mess_coupon_solo_donne: 'Questo coupon è per le signore.',
    mess_coupon_solo_uomini: 'Questo coupon è per i signori.',
    mess_acquista_coupon_pagamento: 'Come vuoi pagare?',
    mess_ottieni_coupon_completa_registrazione:
      'Quando hai confermato la registrazione, torna qui e prendi il tuo coupon.',
    mess_leggi_barcode_coupon_a_tempo_credito_alternativo:
      'Inquadra il codice sul tavolo: il coupon che ne esce va usato subito.',
    mess_leggi_barcode_coupon_credito: 'Hai un buono di carta? Inquadralo, e il suo valore passa sulla tua card.',
    mess_leggi_barcode_coupon_credito_alternativo:
      'Al mercato dei contadini ti hanno dato dei Brezo+? Inquadra il foglietto e finiscono sulla tua card.',
    mess_app_protette:
      'Per avvisarti quando l’ordine è pronto, anche a schermo spento, Tarvello deve restare tra le app protette.',
    mess_notifiche_push_non_attive: `<h2>Ti avvisiamo noi?</h2>
<p>Le notifiche sono spente: accendile, e saprai subito quando il tuo ordine è pronto.</p>
<p><button class="pulsante" onclick="openApplicationSettings()">Accendi le notifiche</button></p>
<p><button class="pulsante secondario">Non ora</button></p>`,
    mess_nessun_contenuto: 'Qui non c’è ancora niente: torna a trovarci presto!',
    mess_nessun_evento_oggi: 'Oggi niente in programma, ma il forno è acceso: ti aspettiamo a cena.',
    opzioni: {
      stile_home: 'metro',
      num_colonne_home: '2',
      size_pulsanti_home: 'medium',
      home_pulsanti_label: 'si',
      allinea_testo_pulsanti: '1',
      // Also "vetrina" or another alias of articles, "eventi", "offerte_prodotti" or "presentazione:1".
      slider_home: '0',
      slider_home_offline: '0',
      collegamenti_home: JSON.stringify([ordina, tile('card', 'Accedi', 'login.html'), tavolo, ordini, ...tiles]),
      collegamenti_home_loggato: JSON.stringify([
        ordina,
        tile('card', 'La mia card', 'card.html'),
        ordini,
        tavolo,
        tile('buoni', 'I miei coupon', 'coupon_new_assegnati_redirect.html'),
        tile('premi', 'Premi', 'catalogo_premi.html'),
        tile('amico', 'Porta un amico', 'bring_a_friend.html'),
        ...tiles,
      ]),
      layout_centrali: '1',
      size_pulsanti_centrale: 'medium',
      centrali_pulsanti_label: 'si',
      collegamenti_centrali: JSON.stringify([
        { ce: '1', ...menu, img: picture('button-menu') },
        { ce: '1', ...oggi, img: picture('button-oggi') },
        { ce: '0' },
        { ce: '0' },
      ]),
      header: picture('header'),
      lumenpass_icon: picture('icon'),
      texture: picture('texture'),
      tipo_sfondo: '0',
      visualizza_banner: 'si',
      visualizza_banner_intervallo: '6000',
      visualizza_sponsor: 'si',
      visualizza_sponsor_immagine: picture('sponsor-tab'),
      visualizza_sponsor_immagine2: picture('sponsor-card'),
      visualizza_sponsor_tipo: 'pagina',
      visualizza_sponsor_link: `apri('${url}${REMOTE_PAGES}vini.html', 'I nostri vini')`,
      gallery_guida_colore: '1d2943',
      gallery_guida_marker: 'fff3dc',
      nomi_gallery: 'si',
      pdf: `${url}/shop/volantino.pdf`,
      pdf_data_modifica: '2027-01-11',
      localizationUrl: `${url}/localizations/it.json`,
      valuta: '€',
      valuta_html: '&euro;',
      valuta_alt_abilitata: '1',
      valuta_alt_html: 'Brezo+',
      login_obbligatorio: '0',
      id_paypal: 'tarvello-demo',
      // At "1" somebody of the shop types her code before a coupon counts as used.
      coupon_codice_operatore: '1',
      id_app_facebook: '270027',
      login_email: '1',
      login_card: '1',
      enableGoogleSignIn: '1',
      enableAppleSignIn: '1',
      registrazione: '1',
      // "sms", or "no" where nobody has to confirm.
      // A request that got no answer can be asked about by its name.
      esito_richieste: '1',
      conferma_registrazione: 'email',
      attiva_card_tipo: 'email',
      richiedi_card_tipo: 'autorizzazione',
      // In use only where `useDynamicCustomerForm` is 1.
      customerForm,
      community: 'si',
      mostra_punti: '1',
      mostra_credito: '1',
      showTransactionPoints: '1',
      showTransactionAmount: '1',
      showTransactionNotes: '1',
      dati_modificabili: '1',
      logout_abilitato: '1',
      rinnovo_card_scelta: 'manuale',
      aggiornamento_app_veloce: '0',
      useNewSelforderUx: '1',
      enableOrderAgain: '1',
      showStoreNameInOrders: '1',
      enableFindNearestStore: '1',
      // What a rider has to know. What is "mandatory" keeps an address, or an order, from going on without it.
      deliveryFormSettings: {
        askForFloor: '1',
        askForDoorbell: '1',
        mandatoryDoorbellOnNewAddressCreation: '1',
        askForFloorInCheckout: '1',
        askForDoorbellInCheckout: '1',
      },
      enablePickCoordinatesFromMap: '1',
      enableGeocodingInInsertAddressModal: '1',
      confirmPositionByPickerOnUnexistingHouseNumber: '1',
      storeGroupsStyle: '1',
      abilita_tracciatura_fattorini: '1',
      tracciatura_fattorini_icona: pin('rider'),
      tracciatura_fattorini_icona_cliente: pin('casa'),
      tracciatura_fattorini_icona_negozio: pin('negozio'),
      PushNotificationIconColor: '#b52d1c',
      googleApiKey: 'tarvello-demo',
      colore_app: 'fbf5ea',
      colore_loader: 'b52d1c',
      colore_app_titolo: '8c2217',
    },
  }
}
