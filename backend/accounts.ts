/*
 * Holds the customers that a back end starts with, as a factory handed to perInstance, which makes
 * a list with one seeded account. The token is drawn at random whenever the factory runs, so a
 * caller has to read it from the record and cannot write it down beforehand.
 */
import { randomUUID } from 'node:crypto'
import type { Dati } from '../src/kernel/types'
import { perInstance } from './registry'

/**
 * Balances and points are kept as text, "18.50" or "240", so convert them before any sum.
 */
export type Account = Dati & { email: string; password: string; pin: string }

/** The customers of one back end. */
export const accounts = perInstance<Account[]>(() => [
  {
    id: '1001',
    token: randomUUID(),
    nome: 'Giulia',
    cognome: 'Ferri',
    email: 'giulia.ferri@example.com',
    cellulare: '3330001001',
    password: 'margherita',
    data_nascita: '14/05/1990',
    sesso: 'F',
    indirizzo: 'Via delle Acacie 8',
    citta: 'Bologna',
    provincia: 'BO',
    cap: '40138',
    regione: 'Emilia-Romagna',
    professione: '',
    codice_fiscale: '',
    campanello: 'Ferri',
    piano: '2',
    foto: '',
    ultima_modifica_foto: '',
    codice_chiaro: '2700010010014',
    codice_scuro: '9F3A61C07D',
    carta_id: '501',
    pin: '4821',
    tipo_card: 'Tarvello Card',
    tipo_card_grafica: 0,
    tipo_card_grafica_data: '',
    card_scadenza: '31/12/2028',
    giorni_scadenza: '730',
    rinnovabile: '0',
    saldo_punti: '240',
    saldo_credito: '18.50',
    saldo_credito_alt: '0',
    primo_login_bool: false,
    primo_login_mess: '',
    custom_primo_mess: '',
    consentHasExpired: false,
    handleExpiredConsent: false,
    pin_avvio_richiesto: false,
  },
])
