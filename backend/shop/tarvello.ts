import type { Gruppo, LinkRecord } from '../../src/kernel/types'

/** The demo shop: a restaurant and pizzeria in Bologna. `url` is the back end that has its pictures. */
export function tarvello(url: string): Gruppo {
  const picture = (name: string) => `${url}/shop/${name}.svg`
  const tile = (name: string, descrizione: string, page: string): LinkRecord => ({
    url: page,
    url_ext: '',
    descrizione,
    img: picture(name),
    colore: '#b52d1c',
    remoto: '0',
  })

  const ordina = tile('tile-ordina', 'Ordina ora', 'selforder_select_order_type.html')
  const menu = tile('tile-menu', 'Il menù', 'digital_menu.html')
  const coupon = tile('tile-coupon', 'Coupon', 'coupon_new.html')
  const prenota = tile('tile-prenota', 'Prenota', 'new_booking.html?storeId=1')
  const eventi = tile('tile-eventi', 'Eventi', 'eventi.html')
  const dove = tile('tile-dove', 'Dove siamo', 'dove_siamo.html')
  const notifiche = tile('tile-notifiche', 'Notifiche', 'notifiche.html')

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
        neg_fb: '',
        neg_twitter: '',
        neg_instagram: '',
        neg_youtube: '',
        neg_web: '',
      },
    ],
    mess_info:
      '<p><b>Tarvello</b> è il ristorante-pizzeria della famiglia Tarvello: impasti a lunga lievitazione, pasta tirata a mano e verdure dei contadini qui intorno.</p><p>Siamo aperti tutte le sere dalle 18:30 alle 23:30 e a pranzo dal giovedì alla domenica.</p>',
    mess_sharing: 'Guarda che cosa ho trovato da Tarvello:',
    mess_dove_siamo: 'Il cortile è accessibile anche in sedia a rotelle. Parcheggio convenzionato in Via dei Tigli 20.',
    mess_nessun_contenuto: 'Qui non c’è ancora niente: torna a trovarci presto!',
    mess_nessun_evento_oggi: 'Oggi niente in programma, ma il forno è acceso: ti aspettiamo a cena.',
    opzioni: {
      stile_home: 'metro',
      num_colonne_home: '2',
      size_pulsanti_home: 'medium',
      home_pulsanti_label: 'si',
      allinea_testo_pulsanti: '1',
      slider_home: '0',
      slider_home_offline: '0',
      collegamenti_home: JSON.stringify([
        ordina,
        menu,
        tile('tile-card', 'Accedi', 'login.html'),
        coupon,
        prenota,
        dove,
      ]),
      collegamenti_home_loggato: JSON.stringify([
        ordina,
        menu,
        tile('tile-card', 'La tua card', 'card.html'),
        coupon,
        prenota,
        eventi,
        notifiche,
        dove,
      ]),
      layout_centrali: '1',
      size_pulsanti_centrale: 'medium',
      centrali_pulsanti_label: 'si',
      collegamenti_centrali: JSON.stringify([
        { ce: '1', ...ordina, img: picture('button-ordina'), descrizione: 'Ordina' },
        { ce: '1', ...prenota, img: picture('button-prenota'), descrizione: 'Prenota' },
        { ce: '0' },
        { ce: '0' },
      ]),
      header: picture('header'),
      lumenpass_icon: picture('icon'),
      texture: picture('texture'),
      tipo_sfondo: '0',
      localizationUrl: `${url}/localizations/it.json`,
      valuta: '€',
      valuta_html: '&euro;',
      login_obbligatorio: '0',
      aggiornamento_app_veloce: '0',
      useNewSelforderUx: '1',
      colore_app: 'fbf5ea',
      colore_loader: 'b52d1c',
      colore_app_titolo: '8c2217',
    },
  }
}
