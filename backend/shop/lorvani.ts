import type { Gruppo } from '../../src/kernel/types'
import { tarvello } from './tarvello'

/** The other demo shop: a delicatessen that sells from its shop windows. */
export function lorvani(url: string): Gruppo {
  const restaurant = tarvello(url)
  const tile = (name: string, descrizione: string, page: string) => ({
    url: page,
    url_ext: '',
    descrizione,
    img: `${url}/shop/tile-${name}.webp`,
    colore: '#3d5a3c',
    remoto: '0',
  })
  const shopping = [
    tile('menu', 'La bottega', 'vetrina.html?id=1'),
    tile('ordini', 'I miei ordini', 'ordini.html'),
    tile('dove', 'Dove siamo', 'dove_siamo.html'),
  ]
  const { useNewSelforderUx: _, ...opzioni } = restaurant.opzioni
  return {
    ...restaurant,
    pid: '31',
    nome_gruppo: 'Lorvani',
    app_nome: 'Lorvani',
    negozio: 'lorvani',
    negozi: restaurant.negozi?.map(store => ({
      ...store,
      nome: store.nome.replace('Tarvello', 'Lorvani'),
      neg_web: '1',
      delivery: '1',
      takeaway: '1',
    })),
    opzioni: {
      ...opzioni,
      collegamenti_home: JSON.stringify([...shopping, tile('card', 'Accedi', 'login.html')]),
      collegamenti_home_loggato: JSON.stringify([...shopping, tile('card', 'La mia card', 'card.html')]),
      prodotti_ordinabili: '1',
      consegna: '1',
      consegna_corriere: '1',
      consegna_corriere_etichetta: 'Il nostro furgone',
      consegna_corriere_costo: '5.5',
      // "fisso" for an amount, "perc" for a part of the goods.
      consegna_corriere_costo_tipo: 'fisso',
      consegna_corriere_orario: '1',
      consegna_corriere_opzioni: '1',
      consegna_ritiro: '1',
      consegna_ritiro_orario: '1',
      consegna_default: '',
      kml: '1',
      scelta_negozio: 'utente',
      mostraStimaTempoConsegna: '1',
      spesa_minima: '10',
      pagamento: '1',
      pagamento_consegna: '1',
      pagamento_consegna_etichetta: 'Contanti alla consegna',
      pagamento_consegna_etichetta2: 'Alla cassa',
      pagamento_consegna_costo: '1.00',
      pagamento_paypal: '1',
      pagamento_prepagata: '1',
      pagamento_default: 'contrassegno',
      useAdvancedVariationPicker: '',
      automaticallyOpenCartAfterProductAdded: '',
    },
  }
}
