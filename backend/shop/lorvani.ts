import type { Gruppo } from '../../src/kernel/types'
import { tarvello } from './tarvello'

/** Its houses stand where the map has these addresses. */
const STORES = [
  {
    nome: 'Lorvani Centro',
    descrizione: 'Il banco dei salumi, la pasta fresca e sei sgabelli per chi non riesce ad aspettare casa.',
    indirizzo: 'Strada Maggiore 24',
    cap: '40125',
    telefono: '0510003101',
    email: 'centro@lorvani.example',
    gps_coordinate: '44.4938, 11.3480',
  },
  {
    nome: 'Lorvani Bolognina',
    descrizione: 'Qui c’è il forno: il pane esce alle otto, alle undici e alle quattro.',
    indirizzo: 'Via del Mulino Nuovo 30',
    cap: '40128',
    telefono: '0510003102',
    email: 'bolognina@lorvani.example',
    gps_coordinate: '44.5076, 11.3442',
  },
  {
    nome: 'Lorvani ai Giardini',
    descrizione: 'Panini, taglieri e vino fresco, sotto gli alberi.',
    indirizzo: 'Viale delle Magnolie 20',
    cap: '40136',
    telefono: '0510003103',
    email: 'giardini@lorvani.example',
    gps_coordinate: '44.4835, 11.3573',
  },
]

/** In place of what the restaurant says. */
const TEXTS: Partial<Gruppo> = {
  mess_info: `<p><b>Lorvani</b> è una bottega di Bologna: formaggi, salumi, pasta tirata a mano e qualche bottiglia. Assaggiamo tutto prima di metterlo al banco.</p>
<p><a class="info_link" href="#orari">Orari</a> · <a class="info_link" href="#consegna">Consegna</a> · <a class="info_link" href="#storia">La nostra storia</a></p>
<a class="ancora" name="orari"></a><h3>Orari</h3>
<p>Tutti i giorni dalle 8; il forno della Bolognina riposa tra le 13:30 e le 16.</p>
<p><button class="pulsante" onclick="apri('dove_siamo.html','Dove siamo')">Vieni a trovarci</button></p>
<a class="ancora" name="consegna"></a><h3>Consegna</h3>
<p>Il nostro furgone gira per tutta la città, con il freddo giusto per i formaggi. Se passi tu, trovi la spesa pronta al banco.</p>
<a class="ancora" name="storia"></a><h3>La nostra storia</h3>
<p>Nel 1962 Berto Lorvani vende formaggi da un carretto; l’anno dopo affitta una porta e due vetrine in Strada Maggiore. Il carretto è ancora lì, e tiene il pane.</p>`,
  mess_area_card: `<h2>La carta di bottega</h2>
<p>Accedi o registrati: raccogli punti, hai i prezzi per chi torna e ordini da casa.</p>`,
  mess_utente_card:
    'Mostra la card alla cassa prima di pagare: ogni euro è un punto, e con 100 punti la spesa scende di 5 euro.',
  mess_richiedi_card: 'La tua card è quasi pronta: chiedila al banco la prossima volta che passi.',
  mess_vota_app: 'Ti piace fare la spesa da qui? Raccontalo agli altri con una recensione: ci aiuta molto.',
  mess_sharing: 'Guarda che cosa ho trovato da Lorvani:',
  mess_info_gps: 'Con la tua posizione ti mostriamo la bottega più vicina.',
  mess_invita_amico: 'Invita un amico in bottega: <b>un calice per te e uno per lui</b>, appena ha la sua card.',
  mess_inserisci_codice_amico_app_porta_un_amico:
    'Chi ti ha portato da Lorvani? Scrivi qui il suo codice: <b>un calice per te e uno per lui</b>.',
  mess_ordina_due_negozi:
    'Nel carrello hai già la spesa di un’altra bottega, e ognuna prepara la sua. Vuoi svuotarlo e ricominciare qui?',
  mess_ordine_completato: '<h2>Grazie!</h2><p>Abbiamo ricevuto il tuo ordine, e siamo già al banco.</p>',
  mess_app_protette:
    'Per avvisarti quando la spesa è pronta, anche a schermo spento, Lorvani deve restare tra le app protette.',
  mess_nessun_contenuto: 'Qui non c’è niente: prova con un altro scaffale, o con un’altra parola.',
  mess_nessun_evento_oggi: 'Oggi niente in programma, ma il banco è aperto.',
}

/** The other demo shop: a delicatessen that sells from its shop windows. */
export function lorvani(url: string): Gruppo {
  const restaurant = tarvello(url)
  const tile = (picture: string, descrizione: string, page: string) => ({
    url: page,
    url_ext: '',
    descrizione,
    img: `${url}/shop/${picture}.webp`,
    colore: '#2f6a48',
    remoto: '0',
  })
  const windows = [
    tile('tile-bottega', 'La bottega', 'vetrina.html?id=1'),
    tile('wares/panino-crudo', 'Panini e piatti', 'vetrina.html?id=2'),
    tile('wares/pane', 'Il forno', 'vetrina.html?id=5'),
    tile('wares/vino-rosso', 'L’enoteca', 'vetrina.html?id=3'),
    tile('wares/cesta', 'Ceste e regali', 'vetrina.html?id=4'),
    tile('wares/serata-formaggi', 'Serate di assaggio', 'vetrina.html?id=6'),
  ]
  const shelves = windows.map(
    ({ img, descrizione, url }) =>
      `<button onclick="apri('${url}','${descrizione}')"><i style="background-image:url(${img})"></i><span>${descrizione}</span></button>`,
  )
  const others = [
    tile('tile-ordini', 'I miei ordini', 'ordini.html'),
    tile('tile-dove', 'Dove siamo', 'dove_siamo.html'),
    tile('wares/serata-vini', 'Porta un amico', 'bring_a_friend.html'),
  ]
  const { useNewSelforderUx: _, ...opzioni } = restaurant.opzioni
  return {
    ...restaurant,
    ...TEXTS,
    // For the home of the web version on a desktop.
    mess_homepage_web: `<h2>La bottega di Bologna</h2><div class="shop-windows">${shelves.join('')}</div>`,
    pid: '31',
    nome_gruppo: 'Lorvani',
    app_nome: 'Lorvani',
    negozio: 'lorvani',
    negozi: STORES.map((store, index) => ({
      id: String(index + 1),
      default: index ? '0' : '1',
      in_area_web: '1',
      citta: 'Bologna',
      provincia: 'BO',
      cellulare: '',
      neg_fb: '',
      neg_twitter: '',
      neg_instagram: 'instagram.example/lorvani',
      neg_youtube: '',
      // Without it the store cannot be chosen for an order.
      neg_web: 'lorvani.example',
      delivery: '1',
      takeaway: '1',
      ...store,
    })),
    opzioni: {
      ...opzioni,
      collegamenti_home: JSON.stringify([...windows, tile('tile-card', 'Accedi', 'login.html'), ...others]),
      collegamenti_home_loggato: JSON.stringify([...windows, tile('tile-card', 'La mia card', 'card.html'), ...others]),
      layout_centrali: '0',
      visualizza_sponsor_link: "apri('vetrina.html?id=3', 'L’enoteca')",
      gallery_guida_colore: '1f3f2f',
      gallery_guida_marker: 'f7eed8',
      PushNotificationIconColor: '#2f6a48',
      colore_app: 'f7f1e1',
      colore_loader: '2f6a48',
      colore_app_titolo: '24523a',

      // "2" shows the products without selling them; `nascondi_prezzi: '1'` keeps their prices to the shop.
      prodotti_ordinabili: '1',
      // At "1" what can be added to a product stands in sections.
      // What can be added to a sandwich stands in sections, apart from what is in it.
      useAdvancedVariationPicker: '1',
      automaticallyOpenCartAfterProductAdded: '',
      // In euros. `orario_disponibile_ordini: { da: '08:00', a: '20:00' }` would take orders within these hours only.
      spesa_minima: '10',

      consegna: '1',
      // "corriere" or "ritiro"; neither is chosen for her without it.
      consegna_default: '',
      consegna_corriere: '1',
      consegna_corriere_etichetta: 'Il nostro furgone',
      consegna_corriere_costo: '5.5',
      // "fisso" for an amount, "perc" for a part of the goods.
      consegna_corriere_costo_tipo: 'fisso',
      consegna_corriere_orario: '1',
      // Asks for doorbell and floor, and whether the van goes there.
      consegna_corriere_opzioni: '1',
      kml: '1',
      consegna_ritiro: '1',
      consegna_ritiro_orario: '1',
      // "utente": she chooses who prepares it; "default": always `scelta_negozio_default`.
      scelta_negozio: 'utente',
      mostraStimaTempoConsegna: '1',

      pagamento: '1',
      // "contrassegno", "paypal" or "prepagata".
      pagamento_default: 'contrassegno',
      pagamento_consegna: '1',
      pagamento_consegna_etichetta: 'Contanti alla consegna',
      pagamento_consegna_etichetta2: 'Alla cassa',
      pagamento_consegna_costo: '1.00',
      pagamento_paypal: '1',
      pagamento_prepagata: '1',
    },
  }
}
