import { list, number, record, text, words } from '../kernel/records'
import type { Negozio } from '../kernel/types'

/** The shop's points of sale. */
export const readStores = list(
  record<Negozio>({
    id: text,
    nome: words,
    default: text,
    in_area_web: text,
    descrizione: text,
    indirizzo: words,
    cap: text,
    citta: words,
    provincia: words,
    telefono: text,
    cellulare: text,
    email: text,
    gps_coordinate: text,
    neg_fb: text,
    neg_twitter: text,
    neg_instagram: text,
    neg_youtube: text,
    neg_web: text,
    distanza: number,
  }),
)
